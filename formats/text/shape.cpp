// A line of cells is one of titles when it is the first one, has no number, and has a word where other lines
// have numbers. Numbers with a unit, as in "440 Hz", may be values or titles, so they don't decide it.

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
        columns[column] |= (token.hasNumber() ? Numbers : 0) | (token.kind == TavoTextToken::Word ? Words : 0);
        if (line > 0 && timeColumn < 0 && token.hasNumber()) timeColumn = int64_t(column);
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
    for (size_t c = 0; c < firstLine.size(); ++c) hasTitles |= firstLine[c] == Words && (cells[c] & Numbers);
    hasTitles &= std::ranges::find(firstLine, Numbers) == firstLine.end();
    if (hasTitles)
        --numLines;
    else
        addFirstLine(firstLine);
    chooseLabels();
}

void TavoTextShape::addFirstLine(const std::vector<uint8_t>& columns)
{
    for (size_t c = columns.size(); c-- > 0;) {
        cells[c] |= columns[c];
        if (columns[c] & Numbers) timeColumn = int64_t(c);
    }
}

void TavoTextShape::chooseLabels()
{
    int64_t amongNumbers = -1;
    for (int64_t c = 0; c < int64_t(cells.size()); ++c)
        if (cells[c] & Words) (cells[c] & Numbers ? amongNumbers : labelColumn) = c;
    if (labelColumn < 0) labelColumn = amongNumbers;
}

int64_t TavoTextShape::countValues(const TavoTrackLayout& layout) const
{
    const bool withLabels = layout.extraType == TavoExtraLabel;
    const bool withTimes = layout.timeTags && timeColumn >= 0;
    if (cells.empty()) return numColumns - withTimes - (withLabels && longestHasWord);
    const int64_t numbers = std::ranges::count_if(cells, [](uint8_t held) { return held & Numbers; });
    const bool labelsAreTimes = withTimes && labelColumn == timeColumn; // as in "5 s"
    const bool labelsAreNumbers = labelColumn >= 0 && (cells[labelColumn] & Numbers);
    return numbers - withTimes - (withLabels && labelsAreNumbers && !labelsAreTimes);
}
