// Looks through a text table to find out its shape. In a table of cells, the first line holds the titles of
// the columns if it has no number, and has a word where other lines have numbers. A cell such as "63 Hz" may
// be a value, a title or a label, so it decides nothing where other cells are clearer.

#include "formats/text/shape.h"

#include <algorithm>

TavoTextShape::TavoTextShape(TavoTextFile& file)
{
    if (file.cellSeparator())
        scanCells(file);
    else
        scanTokens(file);
}

void TavoTextShape::scanTokens(TavoTextFile& file)
{
    int64_t lengths[2] = {}; // lengths of the last line without a word and of the last line with one
    int64_t column = 0;
    bool hasWord = false;
    for (TavoTextToken token; file.nextToken(token, false);) {
        if (token.kind == TavoTextToken::Number && timeColumn < 0) timeColumn = column;
        if (token.kind == TavoTextToken::Word) labelColumn = column;
        hasWord |= token.kind == TavoTextToken::Word || token.kind == TavoTextToken::Mark;
        ++column;
        if (!token.endsLine) continue;
        if (numLines == 0) mayHaveTitles = column > 1 && timeColumn < 0;
        ++numLines;
        if (column > numColumns) longestHasWord = false;
        longestHasWord |= hasWord && column >= numColumns;
        numColumns = std::max(numColumns, column);
        irregular |= lengths[hasWord] > 0 && lengths[hasWord] != column;
        lengths[hasWord] = column;
        column = 0;
        hasWord = false;
    }
    mayHaveTitles &= timeColumn >= 0;
}

void TavoTextShape::scanCells(TavoTextFile& file)
{
    std::vector<uint8_t> firstLine;
    int64_t line = 0, length = 0;
    size_t column = 0;
    bool isBlank = true;
    for (TavoTextToken token; file.nextToken(token, true);) {
        std::vector<uint8_t>& columns = line == 0 ? firstLine : cells;
        if (column == columns.size()) columns.push_back(0);
        if (token.kind == TavoTextToken::Number) columns[column] |= Numbers;
        if (token.kind == TavoTextToken::Word) columns[column] |= token.hasNumber() ? Units : Words;
        isBlank &= token.kind == TavoTextToken::Empty;
        ++column;
        if (!token.endsLine) continue;
        ++line;
        if (!isBlank) { // spreadsheets may end with lines of empty cells
            numLines = line;
            irregular |= length > 0 && length != int64_t(column);
            length = int64_t(column);
        }
        column = 0;
        isBlank = true;
    }
    cells.resize(std::max(cells.size(), firstLine.size()));
    findTitles(firstLine);
    chooseColumns();
}

void TavoTextShape::findTitles(const std::vector<uint8_t>& firstLine)
{
    for (size_t c = 0; c < firstLine.size(); ++c)
        hasTitles |= firstLine[c] == Words && ((cells[c] & Numbers) || cells[c] == Units);
    hasTitles &= std::ranges::find(firstLine, Numbers) == firstLine.end();
    numLines -= hasTitles;
    for (size_t c = 0; c < firstLine.size() && !hasTitles; ++c) cells[c] |= firstLine[c];
}

/** Times are in the first column with numbers, and labels in the last one with words. Columns that hold
    nothing else are preferred. */
void TavoTextShape::chooseColumns()
{
    int bestTimes = 0, bestLabels = 0;
    for (int64_t c = 0; c < int64_t(cells.size()); ++c) {
        const int held = cells[c];
        const int asTimes = hasValues(c) ? 1 + !(held & Words) : 0;
        const int asLabels =
            held & (Words | Units) ? 1 + ((held & Words) && !(held & Numbers)) + (held == Words) : 0;
        if (asTimes > bestTimes) timeColumn = c;
        if (asLabels > 0 && asLabels >= bestLabels) labelColumn = c;
        bestTimes = std::max(bestTimes, asTimes);
        bestLabels = std::max(bestLabels, asLabels);
    }
}

int64_t TavoTextShape::countValues(const TavoTrackLayout& layout) const
{
    const bool withLabels = layout.extraType == TavoExtraLabel;
    const bool withTimes = layout.timeTags && timeColumn >= 0;
    if (cells.empty()) return numColumns - withTimes - (withLabels && longestHasWord);
    int64_t count = 0;
    for (int64_t c = 0; c < int64_t(cells.size()); ++c)
        count += hasValues(c) && !(withTimes && c == timeColumn) && !(withLabels && c == labelColumn);
    return count;
}
