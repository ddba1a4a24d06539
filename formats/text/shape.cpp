// A line of cells is one of titles when it is the first one, has no number, and has a word where other lines
// have numbers.

#include "formats/text/shape.h"

#include <algorithm>
#include <cmath>

namespace {

bool hasNumber(const TavoTextToken& token)
{
    return token.kind == TavoTextToken::Number ||
           (token.kind == TavoTextToken::Word && !std::isnan(token.number));
}

}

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
    int64_t line = 0, length = 0;
    size_t column = 0;
    bool isBlank = true, firstHasNumber = false;
    for (TavoTextToken token; file.nextToken(token, true);) {
        if (column == cells.size()) cells.push_back(0);
        if (hasNumber(token)) {
            cells[column] |= Numbers;
            if (timeColumn < 0) timeColumn = int64_t(column);
        }
        firstHasNumber |= line == 0 && token.kind == TavoTextToken::Number;
        if (token.kind == TavoTextToken::Word) cells[column] |= line == 0 ? Title : Words;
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
    hasTitles = !firstHasNumber &&
                std::ranges::any_of(cells, [](uint8_t held) { return (held & Title) && (held & Numbers); });
    numLines -= hasTitles;
    chooseLabels();
}

void TavoTextShape::chooseLabels()
{
    const int words = hasTitles ? Words : Words | Title;
    int64_t amongNumbers = -1;
    for (int64_t c = 0; c < int64_t(cells.size()); ++c)
        if (cells[c] & words) (cells[c] & Numbers ? amongNumbers : labelColumn) = c;
    if (labelColumn < 0) labelColumn = amongNumbers;
}

int64_t TavoTextShape::countValues(const TavoTrackLayout& layout) const
{
    const bool withLabels = layout.extraType == TavoExtraLabel;
    const bool withTimes = layout.timeTags && timeColumn >= 0;
    if (cells.empty()) return numColumns - withTimes - (withLabels && longestHasWord);
    const int64_t numbers = std::ranges::count_if(cells, [](uint8_t held) { return held & Numbers; });
    return numbers - withTimes - (withLabels && labelColumn >= 0 && (cells[labelColumn] & Numbers));
}
