// Frames in memory: a header, and a matrix for each component of the frame's type, in the order of the
// components.

#include "sdif/file.h"
#include "sdif/memory.h"

#include <algorithm>

namespace {

/** What every FrameData really is. */
struct SizedFrameData : FrameData
{
    uint32_t numSlots;
};

}

FrameHeader* SdifCreateFrameHeader(SdifSignature signature, uint32_t size, uint32_t nbMatrix, uint32_t numID,
                                   double time)
{
    auto* header = sdif::newRecord<FrameHeader>("FrameHeader allocation");
    if (header) *header = {signature, size, nbMatrix, numID, time};
    return header;
}

FrameHeader* SdifCreateFrameHeaderEmpty(SdifSignature signature)
{
    return SdifCreateFrameHeader(signature, SdifSizeOfFrameHeader(), 0, 0, 0.0);
}

void SdifKillFrameHeader(FrameHeader* header)
{
    if (!header) sdif::report(nullptr, SdifErrFreeNull, "FrameHeader free");
    std::free(header);
}

FrameData* SdifCreateFrameData(HashTable* frameTypes, SdifSignature signature, uint32_t numID, double time)
{
    const FrameType* type = SdifGetFrameType(frameTypes, signature);
    if (!type) {
        sdif::report(nullptr, SdifErrNotFound, "Frame Type '%s'", SdifSignatureToString(signature));
        return nullptr;
    }
    auto* frame = sdif::newRecord<SizedFrameData>("FrameData allocation");
    if (!frame) return nullptr;
    frame->numSlots = type->NbComponents;
    frame->Header = SdifCreateFrameHeader(signature, SdifSizeOfFrameHeader(), 0, numID, time);
    frame->Matrix_s =
        static_cast<MatrixData**>(std::calloc(std::max(type->NbComponents, 1u), sizeof(MatrixData*)));
    if (frame->Header && frame->Matrix_s) return frame;
    sdif::report(nullptr, SdifErrMemory, "FrameData allocation");
    std::free(frame->Header);
    std::free(frame->Matrix_s);
    std::free(frame);
    return nullptr;
}

void SdifKillFrameData(HashTable*, FrameData* frame)
{
    if (!frame) return;
    if (frame->Matrix_s) {
        // Matrices are put in order, so the header knows how many there are.
        for (uint32_t i = 0; i < frame->Header->NbMatrix; ++i) SdifKillMatrixData(frame->Matrix_s[i]);
        std::free(frame->Matrix_s);
    } else {
        sdif::report(nullptr, SdifErrFreeNull, "FrameData->Matrix_s free");
    }
    SdifKillFrameHeader(frame->Header);
    std::free(frame);
}

FrameData* SdifFrameDataPutNthMatrixData(FrameData* frame, uint32_t n, MatrixData* matrix)
{
    FrameHeader& header = *frame->Header;
    if (n != header.NbMatrix + 1 || n > static_cast<SizedFrameData*>(frame)->numSlots) {
        sdif::report(nullptr, SdifErrOrder, "in FrameData '%s' ID:%u T:%g with Last:%d YourNth:%d",
                     SdifSignatureToString(header.Signature), header.NumID, header.Time, int(header.NbMatrix),
                     int(n));
        return nullptr;
    }
    frame->Matrix_s[n - 1] = matrix;
    header.NbMatrix = n;
    header.Size = sdif::frameSizeField(header.Size + matrix->Size);
    return frame;
}

FrameData* SdifFrameDataPutComponentMatrixData(HashTable* frameTypes, FrameData* frame,
                                               const char* componentName, MatrixData* matrix)
{
    const FrameHeader& header = *frame->Header;
    FrameType* type = SdifGetFrameType(frameTypes, header.Signature);
    if (!type) {
        sdif::report(nullptr, SdifErrNotFound, "Frame Type '%s'", SdifSignatureToString(header.Signature));
        return nullptr;
    }
    const Component* component = SdifFrameTypeGetComponent(type, componentName);
    if (!component) {
        sdif::report(nullptr, SdifErrNotFound, "'%s' not a component of '%s' Frame Type", componentName,
                     SdifSignatureToString(header.Signature));
        return nullptr;
    }
    if (matrix->Header->Signature != component->MtrxS) {
        sdif::report(nullptr, SdifErrOrder,
                     "F:%s ID:%u T:%g\n   '%s' is not matrix type of %s\n   '%s' waiting",
                     SdifSignatureToString(header.Signature), header.NumID, header.Time,
                     SdifSignatureToString(matrix->Header->Signature), componentName,
                     SdifSignatureToString(component->MtrxS));
        return nullptr;
    }
    return SdifFrameDataPutNthMatrixData(frame, component->Num, matrix);
}

MatrixData* SdifFrameDataGetNthMatrixData(FrameData* frame, uint32_t n)
{
    return n >= 1 && n <= frame->Header->NbMatrix ? frame->Matrix_s[n - 1] : nullptr;
}

MatrixData* SdifFrameDataGetComponentMatrixData(HashTable* frameTypes, FrameData* frame,
                                                const char* componentName)
{
    const SdifSignature signature = frame->Header->Signature;
    FrameType* type = SdifGetFrameType(frameTypes, signature);
    if (!type) {
        sdif::report(nullptr, SdifErrNotFound, "'%s' Frame Type", SdifSignatureToString(signature));
        return nullptr;
    }
    const Component* component = SdifFrameTypeGetComponent(type, componentName);
    if (!component) {
        sdif::report(nullptr, SdifErrNotFound, "'%s' is not a component of '%s' Frame Type", componentName,
                     SdifSignatureToString(signature));
        return nullptr;
    }
    return SdifFrameDataGetNthMatrixData(frame, component->Num);
}
