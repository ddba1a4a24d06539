/* A C program that uses the SDIF library as another external would: through its header and its exported names. */

#include "sdif/sdif.h"

#include <stdio.h>
#include <string.h>

/* The loop that runs once makes the macro a single statement. A failed check returns 1 from the
   enclosing function, which in main becomes the exit status. */
#define CHECK(condition)                                                                                     \
    do {                                                                                                     \
        if (!(condition)) {                                                                                  \
            fprintf(stderr, "line %d: %s\n", __LINE__, #condition);                                          \
            return 1;                                                                                        \
        }                                                                                                    \
    } while (0)

/* Adds row 1, column 2 of the current matrix to the double behind userData; indices count from 1. */
static int sumUp(SdifFile* file, int matrixIndex, void* userData)
{
    (void)matrixIndex;
    *(double*)userData += SdifMatrixDataGetValue(SdifFCurrMatrixData(file), 1, 2);
    return 1;
}

int main(int argc, char** argv)
{
    const char* path = argc > 1 ? argv[1] : "plainC.sdif";
    const SdifSignature peaks = SdifStringToSignature("1TRC");
    SdifFile* file;
    double sum = 0;
    int i;

    SdifGenInitCond(NULL);
    CHECK(gSdifPredefinedTypes != NULL);
    /* Both lookups search the same table, so they must yield the same pointer. */
    CHECK(SdifGetMatrixType(gSdifPredefinedTypes->MatrixTypesTable, peaks) ==
          (MatrixType*)SdifGetFrameType(gSdifPredefinedTypes->MatrixTypesTable, peaks));

    file = SdifFOpen(path, SdifWriteMode);
    CHECK(file != NULL);
    /* The table must exist before the pair goes in, and both precede writing the ASCII chunks. */
    SdifNameValuesLNewTable(SdifFNameValueList(file), SDIF_TABLE_STREAM);
    SdifNameValuesLPutCurrNVT(SdifFNameValueList(file), "Author", "nobody");
    SdifFWriteGeneralHeader(file);
    SdifFWriteAllASCIIChunks(file);
    for (i = 0; i < 10; ++i) {
        const float values[4] = {1, (float)i, 3, 4};
        /* 24 bytes of frame header, then 16 of matrix header and 4 * 4 of data; 32 needs no
           padding to a multiple of 8. */
        CHECK(SdifFWriteFrameAndOneMatrix(file, peaks, 1, i, peaks, SdifFloat4, 1, 4, values) == 24 + 32);
    }
    /* Closing flushes the frames before the path is read again. */
    SdifFClose(file);

    CHECK(SdifReadSimple(path, sumUp, &sum) > 10 * 56);
    /* Column 2 held 0 to 9, which floats represent exactly, so == is reliable. */
    CHECK(sum == 45);
    remove(path);
    SdifGenKill();
    return 0;
}
