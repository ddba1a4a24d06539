// The headers, the row and the matrix that a handle stands on.

#include "sdif/memory.h"
#include "sdif/values.h"

#include <algorithm>

namespace {

/** Room that is made for the matrices of a frame before any has come. */
constexpr uint32_t maxExpectedMatrices = 1024;

}

FrameHeader* SdifFCreateCurrFramH(SdifFile* file, SdifSignature signature)
{
    if (!file->CurrFramH) {
        file->CurrFramH = SdifCreateFrameHeaderEmpty(signature);
    } else {
        file->CurrFramH->Signature = signature;
    }
    return file->CurrFramH;
}

MatrixHeader* SdifFCreateCurrMtrxH(SdifFile* file)
{
    if (!file->CurrMtrxH) file->CurrMtrxH = SdifCreateMatrixHeaderEmpty();
    return file->CurrMtrxH;
}

FrameHeader* SdifFSetCurrFrameHeader(SdifFile* file, SdifSignature signature, uint32_t size,
                                     uint32_t nbMatrix, uint32_t numID, double time)
{
    FrameHeader* header = SdifFCreateCurrFramH(file, signature);
    if (header) *header = {signature, size, nbMatrix, numID, time};
    return header;
}

MatrixHeader* SdifFSetCurrMatrixHeader(SdifFile* file, SdifSignature signature, uint32_t dataType,
                                       uint32_t nbRow, uint32_t nbCol)
{
    MatrixHeader* header = SdifFCreateCurrMtrxH(file);
    if (!header) return nullptr;
    *header = {signature, dataType, nbRow, nbCol};
    SdifReInitOneRow(file->CurrOneRow, dataType, nbCol);
    return header;
}

SdifSignature SdifFCurrSignature(SdifFile* file)
{
    return file->CurrSignature;
}
SdifSignature SdifFCleanCurrSignature(SdifFile* file)
{
    return file->CurrSignature = 0;
}
SdifSignature SdifFCurrFrameSignature(SdifFile* file)
{
    return file->CurrFramH->Signature;
}
uint32_t SdifFCurrID(SdifFile* file)
{
    return file->CurrFramH->NumID;
}
double SdifFCurrTime(SdifFile* file)
{
    return file->CurrFramH->Time;
}
uint32_t SdifFCurrNbMatrix(SdifFile* file)
{
    return file->CurrFramH->NbMatrix;
}
SdifSignature SdifFCurrMatrixSignature(SdifFile* file)
{
    return file->CurrMtrxH->Signature;
}
uint32_t SdifFCurrDataType(SdifFile* file)
{
    return file->CurrMtrxH->DataType;
}
uint32_t SdifFCurrNbRow(SdifFile* file)
{
    return file->CurrMtrxH->NbRow;
}
uint32_t SdifFCurrNbCol(SdifFile* file)
{
    return file->CurrMtrxH->NbCol;
}

MatrixData* SdifFCurrMatrixData(SdifFile* file)
{
    return file->CurrMtrxData;
}
void* SdifFCurrMatrixDataPointer(SdifFile* file)
{
    return file->CurrMtrxData->Data;
}
OneRow* SdifFCurrOneRow(SdifFile* file)
{
    return file->CurrOneRow;
}
void* SdifFCurrOneRowData(SdifFile* file)
{
    return file->CurrOneRow->Data;
}

double SdifFCurrOneRowCol(SdifFile* file, uint32_t column)
{
    return SdifOneRowGetValue(file->CurrOneRow, column);
}

double SdifFCurrOneRowColName(SdifFile* file, MatrixType* type, const char* columnName)
{
    return SdifOneRowGetValueColName(file->CurrOneRow, type, columnName);
}

OneRow* SdifFSetCurrOneRow(SdifFile* file, const void* values)
{
    OneRow* row = file->CurrOneRow;
    std::memcpy(row->Data, values, size_t(SdifSizeofDataType(row->DataType)) * row->NbData);
    return row;
}

OneRow* SdifFSetCurrOneRowCol(SdifFile* file, uint32_t column, double value)
{
    return SdifOneRowPutValue(file->CurrOneRow, column, value);
}

SdifSignature SdifFIsInMtrxUsed(SdifFile* file, SdifSignature signature)
{
    return SdifIsInSignatureTab(file->MtrxUsed, signature);
}

SignatureTab* SdifFPutInMtrxUsed(SdifFile* file, SdifSignature signature)
{
    return SdifAddToSignatureTab(file->MtrxUsed, signature);
}

SignatureTab* SdifFReInitMtrxUsed(SdifFile* file)
{
    // The table grows when more are put in: a frame may announce any number.
    return SdifReInitSignatureTab(file->MtrxUsed, std::min(file->CurrFramH->NbMatrix, maxExpectedMatrices));
}
