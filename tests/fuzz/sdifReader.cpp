// Any bytes at all, read as an SDIF file: by the whole-file reader, row by row, and as a query with a
// selection.

#include "sdif/file.h"
#include "sdif/reporting.h"
#include "tests/memoryFile.h"

#include <cstdio>
#include <string>

namespace {

double touchMatrix(SdifFile* file)
{
    const MatrixHeader& header = *file->CurrMtrxH;
    if (header.NbRow == 0 || header.NbCol == 0) return 0;
    return SdifMatrixDataGetValue(SdifFCurrMatrixData(file), header.NbRow, header.NbCol);
}

void readWhole(const std::string& path)
{
    sdif::readPath(path.c_str(),
                   {.matrixData = [](SdifFile* file, int, void*) { return int(touchMatrix(file) != 1); }});
}

void readRows(const std::string& path)
{
    SdifFile* file = sdif::openPath(path.c_str(), SdifReadMode);
    size_t bytes = SdifFReadGeneralHeader(file);
    if (bytes > 0) SdifFReadAllASCIIChunks(file);
    while (bytes > 0 && SdifFCurrSignature(file) != 0) {
        SdifFReadFrameHeader(file);
        for (uint32_t i = 0; i < SdifFCurrNbMatrix(file) && SdifFReadMatrixHeader(file) > 0; ++i) {
            const uint32_t columns = SdifFCurrNbCol(file);
            for (uint32_t row = 0; row < SdifFCurrNbRow(file) && SdifFReadOneRow(file) > 0; ++row) {
                SdifFCurrOneRowCol(file, columns);
            }
        }
        SdifFGetSignature(file, &bytes);
    }
    SdifFClose(file);
}

void query(const std::string& path)
{
    SdifQueryTree* tree = SdifCreateQueryTree(16);
    SdifQuery((path + "::#0-100").c_str(), nullptr, tree);
    SdifFreeQueryTree(tree);
}

}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static const bool isSetUp = [] {
        SdifStdErr = std::fopen("/dev/null", "w"); // notices
        SdifGenInitCond(nullptr);
        return true;
    }();
    (void)isSetUp;
    const sdif::ReportScope quiet([](const sdif::Report&) {});
    const MemoryFile file(data, size);
    readWhole(file.path);
    readRows(file.path);
    query(file.path);
    return 0;
}
