// Finds out how many lines a text table has, and which of its columns hold times, labels and values. The file
// doesn't say it, so the whole table is looked through before the first frame is read.
#pragma once

#include "core/track/layout.h"
#include "formats/text/tokens.h"

/** Columns count from 0. A column is the position of a token on its line. */
struct TavoTextShape
{
    explicit TavoTextShape(TavoTextFile& file);

    /** How many values a frame of this layout gets from the longest line. */
    int64_t countValues(const TavoTrackLayout& layout) const;
    /** Whether a token is a value, if its column isn't that of times or labels. In a table of cells, every
        cell of a column with numbers is one: a word or an empty cell is a missing value. */
    bool isValue(const TavoTextToken& token, int64_t column) const
    {
        if (cells.empty()) return token.kind == TavoTextToken::Number;
        return column < int64_t(cells.size()) && hasValues(column);
    }

    int64_t numLines = 0;     // without the line of titles
    int64_t timeColumn = -1;  // that of the first number; among cells preferably one without words
    int64_t labelColumn = -1; // that of the last word; among cells preferably one without numbers
    bool irregular = false;   // lengths differ among the lines with a word, or among those without
    bool hasTitles = false;   // the first line names the columns of cells
    /** Whether the first line of a table without cells looks like titles: words where numbers follow. */
    bool mayHaveTitles = false;

private:
    void scanTokens(TavoTextFile& file);
    void scanCells(TavoTextFile& file);
    void findTitles(const std::vector<uint8_t>& firstLine);
    void chooseColumns();
    bool hasValues(int64_t column) const { return cells[column] & (Numbers | Units); }

    int64_t numColumns = 0;      // of the longest line
    bool longestHasWord = false; // whether there is a word in one of the longest lines

    /** What there is in a column of cells, titles aside. */
    enum : uint8_t
    {
        Numbers = 1,
        Words = 2,
        Units = 4 // numbers with a unit, or words that begin with a number
    };
    std::vector<uint8_t> cells; // for each column; empty in a table without cells
};
