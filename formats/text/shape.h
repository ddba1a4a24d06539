// Finds out how many lines a text table has, and which of its columns hold times, labels and values. The file
// doesn't say it, so the whole table is looked through before the first frame is read.
#pragma once

#include "core/track/layout.h"
#include "formats/text/tokens.h"

#include <array>

/** Columns count from 0. A column is the position of a token on its line. */
struct TavoTextShape
{
    explicit TavoTextShape(TavoTextFile& file);

    /** How many values a frame of this layout gets from the longest line. */
    int64_t countValues(const TavoTrackLayout& layout) const;
    bool hasNumbers() const { return timeColumn >= 0; }
    /** The column of the times for a track of this layout, or -1. */
    int64_t getTimeColumn(const TavoTrackLayout& layout) const;
    /** Whether a token is a value, if its column isn't that of times or labels. In a table of cells, every
        cell of a column with numbers is one: a word or an empty cell is a missing value. */
    bool isValue(const TavoTextToken& token, int64_t column) const
    {
        if (cells.empty()) return token.kind == TavoTextToken::Number;
        return column < int64_t(cells.size()) && hasValues(column);
    }

    int64_t numLines = 0;     // without the line of titles
    int64_t labelColumn = -1; // that of the last word; among cells preferably one of words
    bool irregular = false;   // lengths differ among the lines with a word, or among those without
    bool hasTitles = false;   // the first line names the columns of cells
    /** Whether the first line of a table without cells looks like titles: words where numbers follow. */
    bool mayHaveTitles = false;

private:
    using Token = TavoTextToken;
    using Kinds = std::vector<uint8_t>; // of the cells of a line

    void scanTokens(TavoTextFile& file);
    void scanCells(TavoTextFile& file);
    void findTitles(const Kinds& firstLine);
    void chooseColumns();
    /** Whether the column holds values: plain numbers, or at least as many numbers with a unit as words. */
    bool hasValues(int64_t column) const
    {
        const auto& count = cells[column];
        return count[Token::Number] > 0 ||
               (count[Token::Quantity] > 0 && count[Token::Quantity] >= count[Token::Word]);
    }
    uint32_t countTexts(int64_t column) const
    {
        return cells[column][Token::Word] + cells[column][Token::Nothing];
    }

    int64_t timeColumn = -1; // that of the first number; among cells preferably one without texts
    bool hasTotals = false;  // the first column has numbers, but for a word such as "total" in the last line
    int64_t numColumns = 0;  // of the longest line
    bool longestHasWord = false; // whether there is a word in one of the longest lines
    /** How many cells of each column are of which kind, titles aside. A word that is the same as the
        latest one above it counts as Nothing, and a sign for a missing value (or a title like it)
        also as Mark. Empty in a table without cells. */
    std::vector<std::array<uint32_t, Token::Empty + 1>> cells;
};
