// Files built byte by byte, and a look at what the library reports.
#pragma once

#include "sdif/file.h"
#include "sdif/reporting.h"
#include "tests/temporaryFile.h"

#include <bit>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <string>
#include <unistd.h>
#include <vector>

/** Big-endian bytes, field after field. */
class Bytes : public std::string
{
public:
    Bytes& text(const std::string& characters)
    {
        append(characters);
        return *this;
    }
    Bytes& u32(uint32_t value) { return number(value, 4); }
    Bytes& f32(float value) { return number(std::bit_cast<uint32_t>(value), 4); }
    Bytes& f64(double value) { return number(std::bit_cast<uint64_t>(value), 8); }
    Bytes& zeros(size_t n)
    {
        append(n, '\0');
        return *this;
    }
    // Negating the unsigned size wraps around, so the remainder is what is missing up to the next
    // multiple of 8: 13 bytes get 3 zeros, 16 get none. It counts from the start of the whole
    // string, so whatever stands before must be aligned too.
    Bytes& pad() { return zeros(-size() % 8); }

    Bytes& fileHeader() { return text("SDIF").u32(8).u32(3).u32(1); }
    Bytes& frame(const std::string& signature, uint32_t size, double time, uint32_t stream, uint32_t matrices)
    {
        return text(signature).u32(size).f64(time).u32(stream).u32(matrices);
    }
    Bytes& matrix(const std::string& signature, uint32_t type, uint32_t rows, uint32_t columns)
    {
        return text(signature).u32(type).u32(rows).u32(columns);
    }
    /** A header chunk with its text, a character a row, or all of them in one row. */
    Bytes& chunk(const std::string& signature, uint32_t stream, const std::string& content,
                 bool inOneRow = false)
    {
        // The zero behind the text counts as well. A frame's size starts behind its size field: 16
        // bytes for time, stream and matrix count, 16 for the matrix header, then the padded text.
        // A text of 11 characters has a count of 12, padded to 16, and so a size of 48.
        const auto count = uint32_t(content.size() + 1);
        frame(signature, 32 + (count + 7) / 8 * 8, -1.7976931348623157e308, stream, 1);
        matrix(signature, 0x0301, inOneRow ? 1 : count, inOneRow ? count : 1);
        return text(content).zeros(1).pad();
    }

private:
    Bytes& number(uint64_t value, int width)
    {
        // The highest byte goes first: a width of 4 shifts by 24, 16, 8 and 0, so 0x0301 becomes
        // 0, 0, 3, 1.
        for (int shift = 8 * (width - 1); shift >= 0; shift -= 8) push_back(char(value >> shift));
        return *this;
    }
};

/** The codes of everything that is reported while it lives. */
class Reports
{
public:
    std::vector<unsigned> codes;
    std::vector<std::string> texts;

private:
    // Declared behind the vectors, so that it is built after them and destroyed before them: its
    // callback writes to both through this.
    sdif::ReportScope scope{[this](const sdif::Report& report) {
        codes.push_back(report.code);
        texts.push_back(report.text);
    }};
};

/** What SdifReadFile or readPath deliver: a line a frame and matrix. */
struct Transcript
{
    std::string text;

    // The reader holds a pointer to this transcript, which must stay in place until the reading is
    // done.
    sdif::FileReader reader() { return {nullptr, frame, nullptr, matrix, nullptr, this}; }

    static std::string of(const std::string& path)
    {
        Transcript transcript;
        sdif::readPath(path.c_str(), transcript.reader());
        return transcript.text;
    }

private:
    static int frame(SdifFile* file, void* self)
    {
        char line[100];
        std::snprintf(line, sizeof line, "%s %u %g\n", SdifSignatureToString(SdifFCurrFrameSignature(file)),
                      SdifFCurrID(file), SdifFCurrTime(file));
        static_cast<Transcript*>(self)->text += line;
        // Nonzero asks for the matrices of this frame too.
        return 1;
    }
    static int matrix(SdifFile* file, int, void* self)
    {
        std::string& text = static_cast<Transcript*>(self)->text;
        text += std::string("  ") + SdifSignatureToString(SdifFCurrMatrixSignature(file));
        // A matrix without columns may announce any number of rows.
        const uint32_t rows = SdifFCurrNbCol(file) > 0 ? SdifFCurrNbRow(file) : 0;
        // The library counts rows and columns from 1. Values are parted by spaces and rows by
        // semicolons, so two rows of two give "1 2; 3 4", and an empty matrix leaves its signature
        // alone on the line.
        for (uint32_t row = 1; row <= rows; ++row) {
            text += row == 1 ? " " : "; ";
            for (uint32_t column = 1; column <= SdifFCurrNbCol(file); ++column) {
                char value[40];
                std::snprintf(value, sizeof value, column == 1 ? "%g" : " %g",
                              SdifMatrixDataGetValue(SdifFCurrMatrixData(file), row, column));
                text += value;
            }
        }
        text += "\n";
        return 1;
    }
};
