// Writes and reads frames of 48 bytes with one matrix of two floats, as a container file holds for every
// frame of a track. The baseline is one fwrite or fread of the same bytes for each frame.

#include "bench/figures.h"
#include "bench/plainFile.h"
#include "sdif/file.h"

#include <filesystem>
#include <string>

namespace {

// Compares the SDIF library with plain file access, for writing, for reading with the values and
// for reading without them. All benchmarks use one temporary file and overwrite it. Each one that
// reads therefore calls writeFile first, outside its timed loop, and doesn't depend on which
// benchmark ran before.
constexpr int numFrames = 1'000'000;
constexpr SdifSignature signature = 0x4D303030; // M000

const std::string path = std::filesystem::temp_directory_path() / "sdifFramesBench.sdif";

void countBytes(benchmark::State& state)
{
    // Only the frames count, 48 million bytes per iteration. The file's header and type
    // declarations are left out.
    state.SetBytesProcessed(state.iterations() * numFrames * plainFrameSize);
}

void writeFile()
{
    SdifGenInitCond(nullptr);
    SdifFile* file = sdif::openPath(path.c_str(), SdifWriteMode);
    MatrixType* matrixType = SdifCreateMatrixType(signature, nullptr);
    SdifMatrixTypeInsertTailColumnDef(matrixType, "x");
    SdifMatrixTypeInsertTailColumnDef(matrixType, "y");
    // The types must be in the file's tables before SdifFWriteAllASCIIChunks, which writes the
    // declarations from there.
    SdifPutMatrixType(file->MatrixTypesTable, matrixType);
    FrameType* frameType = SdifCreateFrameType(signature, nullptr);
    SdifFrameTypePutComponent(frameType, signature, "Track-0-MatrixData");
    SdifPutFrameType(file->FrameTypesTable, frameType);
    SdifFWriteGeneralHeader(file);
    SdifFWriteAllASCIIChunks(file);
    for (int i = 0; i < numFrames; ++i) {
        const float values[] = {float(i), 1};
        // The size leaves out the signature and the size field themselves. 16 bytes are the time,
        // the stream and the number of matrices; 24 are a matrix header of 16 and two floats of 4.
        // With the 8 bytes left out, this makes the 48 of plainFrameSize.
        SdifFSetCurrFrameHeader(file, signature, 16 + 24, 1, 0, i * 0.001);
        SdifFWriteFrameHeader(file);
        SdifFWriteMatrix(file, signature, SdifFloat4, 1, 2, values);
    }
    sdif::closeFile(file);
}

void writeFrames(benchmark::State& state)
{
    for (auto _ : state) writeFile();
    countBytes(state);
}
BENCHMARK(writeFrames);

void writeSameBytes(benchmark::State& state)
{
    for (auto _ : state) writePlainFrames(path, numFrames);
    countBytes(state);
}
BENCHMARK(writeSameBytes);

void readFrames(benchmark::State& state)
{
    writeFile();
    double sum = 0;
    // The function captures nothing, so the sum reaches it through userData. It adds the first
    // column of each matrix, and the cast relies on the matrices being written as SdifFloat4.
    const sdif::FileReader reader = {
        .matrixData =
            [](SdifFile* file, int, void* sum) {
                *static_cast<double*>(sum) += *static_cast<float*>(SdifFCurrMatrixDataPointer(file));
                return 1;
            },
        .userData = &sum,
    };
    for (auto _ : state) sdif::readPath(path.c_str(), reader);
    benchmark::DoNotOptimize(sum);
    countBytes(state);
}
BENCHMARK(readFrames);

void skipFrames(benchmark::State& state)
{
    writeFile();
    // No matrixData function is given, so the values are never handed over.
    const sdif::FileReader reader = {.matrix = [](SdifFile*, int, void*) { return 0; }};
    for (auto _ : state) sdif::readPath(path.c_str(), reader);
    countBytes(state);
}
BENCHMARK(skipFrames);

void readSameBytes(benchmark::State& state)
{
    // The baseline reads the SDIF file as mere bytes, so both sides read the same file. Its header
    // passes as a few more frames.
    writeFile();
    for (auto _ : state) benchmark::DoNotOptimize(readPlainFrames(path));
    countBytes(state);
}
BENCHMARK(readSameBytes);

const Baselines baselines = {
    {"writeFrames", "writeSameBytes"},
    {"(read|skip)Frames", "readSameBytes"},
};

}
