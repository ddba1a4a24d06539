// An overview of a file: which frames and matrices it holds, how many, how large, and when.

#include "sdif/file.h"
#include "sdif/memory.h"

#include <algorithm>
#include <cfloat>

namespace {

// Summarises a file as a flat array of elements, one for each kind of frame in a stream and one
// for each kind of matrix within such a frame kind. SdifQuery reads the file with two callbacks:
// countFrame updates a frame element and makes it current, and countMatrix then files matrices
// under it. A matrix element's Parent is the index of its frame element; a frame element has -1.
constexpr int growth = 1024;

void widen(double& min, double& max, double value)
{
    min = std::min(min, value);
    max = std::max(max, value);
}

bool grow(SdifQueryTree& tree)
{
    const int size = tree.AllocatedElements + growth;
    void* grown = std::realloc(tree.Elements, size_t(size) * sizeof(SdifQueryElement));
    if (!grown) {
        sdif::report(nullptr, SdifErrMemory, "SdifQueryTree elements");
        return false;
    }
    // The array may have moved, so element pointers and references from before are invalid, while
    // indexes still hold.
    tree.Elements = static_cast<SdifQueryElement*>(grown);
    tree.AllocatedElements = size;
    return true;
}

int countFrame(SdifFile* file, void* userData)
{
    auto& tree = *static_cast<SdifQueryTree*>(userData);
    const FrameHeader& frame = *file->CurrFramH;
    const int index = SdifQueryTreeFindOrAddElement(&tree, frame.Signature, -1, frame.NumID);
    if (index < 0) return 0;
    // Taken after the search, because adding an element can move the array.
    SdifQueryElement& element = tree.Elements[index];
    ++element.Count;
    widen(tree.StartTime, tree.EndTime, frame.Time);
    widen(element.TimeMin, element.TimeMax, frame.Time);
    widen(element.NbMatrixMin, element.NbMatrixMax, frame.NbMatrix);
    tree.CurrentFrameElement = index;
    return 1;
}

int countMatrix(SdifFile* file, int, void* userData)
{
    auto& tree = *static_cast<SdifQueryTree*>(userData);
    const MatrixHeader& matrix = *file->CurrMtrxH;
    const int index =
        SdifQueryTreeFindOrAddElement(&tree, matrix.Signature, tree.CurrentFrameElement, 0xFFFFFFFF);
    if (index < 0) return 0;
    SdifQueryElement& element = tree.Elements[index];
    ++element.Count;
    widen(element.NbRowMin, element.NbRowMax, matrix.NbRow);
    widen(element.NbColMin, element.NbColMax, matrix.NbCol);
    return 0;
}

}

SdifQueryTree* SdifCreateQueryTree(int max)
{
    auto* tree = sdif::newRecord<SdifQueryTree>("SdifQueryTree allocation");
    if (!tree) return nullptr;
    max = std::max(max, 1);
    tree->Elements = static_cast<SdifQueryElement*>(std::calloc(size_t(max), sizeof(SdifQueryElement)));
    if (!tree->Elements) {
        sdif::report(nullptr, SdifErrMemory, "SdifQueryTree elements");
        std::free(tree);
        return nullptr;
    }
    tree->AllocatedElements = max;
    return SdifInitQueryTree(tree);
}

// Keeps the array for reuse. SdifQuery does not call this, so querying again without it adds to
// the earlier counts.
SdifQueryTree* SdifInitQueryTree(SdifQueryTree* tree)
{
    tree->NbElements = 0;
    tree->NbMatrixElements = 0;
    tree->CurrentFrameElement = 0;
    // Reversed limits let the first frame set both: a time of 0.5 gives 0.5 for each. Without
    // frames, StartTime stays above EndTime.
    tree->StartTime = DBL_MAX;
    tree->EndTime = -DBL_MAX;
    return tree;
}

void SdifFreeQueryTree(SdifQueryTree* tree)
{
    if (!tree) return;
    std::free(tree->Elements);
    std::free(tree);
}

size_t SdifQuery(const char* name, SdifOpenFileFunc openFile, SdifQueryTree* tree)
{
    return SdifReadFile(name, openFile, countFrame, countMatrix, nullptr, nullptr, tree);
}

int SdifQueryTreeFindOrAddElement(SdifQueryTree* tree, SdifSignature signature, int parent, uint32_t streamID)
{
    // The frames of different streams mostly alternate, and matrices follow their frame, so the element is
    // usually found close behind the last one.
    int i = tree->CurrentFrameElement;
    // Tries each element once, wrapping at the end: with 5 elements and 3 current, the order is 3,
    // 4, 0, 1, 2.
    for (int left = tree->NbElements; left > 0; --left, ++i) {
        if (i >= tree->NbElements) i = 0;
        const SdifQueryElement& element = tree->Elements[i];
        if (element.Signature == signature && element.StreamID == streamID && element.Parent == parent)
            return i;
    }
    if (tree->NbElements == tree->AllocatedElements && !grow(*tree)) return -1;

    constexpr double min = DBL_MAX;
    constexpr double max = -DBL_MAX;
    // Count starts at 0 because the callbacks add one for new and found elements alike.
    tree->Elements[tree->NbElements] = {signature, 0,   parent, streamID, min, max,
                                        min,       max, min,    max,      min, max};
    if (parent != -1) ++tree->NbMatrixElements;
    return tree->NbElements++;
}
