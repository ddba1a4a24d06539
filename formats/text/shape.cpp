// Looks through a text table to find out its shape. In a table of cells, the first line holds the titles of
// the columns if it has no number, and has a word where other lines have numbers.
//
// Words among numbers may stand for missing values, but "808 kick" among words is a name. So numbers with a
// unit only make a column of values if they aren't outnumbered by words. A word that repeats the word above
// it isn't counted again, and "n/a" among numbers is no name.

#include "formats/text/shape.h"

#include <algorithm>
#include <string>

namespace {

constexpr std::string_view missingValues[] = {"n/a", "N/A", "#N/A", "NA", "null"};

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
        if (token.kind == Token::Number && timeColumn < 0) timeColumn = column;
        if (token.kind == Token::Word) labelColumn = column;
        hasWord |= token.kind == Token::Word || token.kind == Token::Mark;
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
    Kinds firstLine, kinds;
    std::vector<std::string> words; // the latest word of each column
    int64_t line = 0, length = 0;
    bool endsWithWord = false;
    for (TavoTextToken token; file.nextToken(token, true);) {
        const size_t column = kinds.size();
        kinds.push_back(token.kind);
        if (kinds.size() > cells.size()) cells.resize(kinds.size());
        if (token.kind == Token::Word) {
            if (column >= words.size()) words.resize(column + 1);
            if (token.word == words[column]) kinds[column] = Token::Nothing;
            words[column] = token.word;
            cells[column][Token::Mark] += std::ranges::count(missingValues, token.word);
        }
        if (!token.endsLine) continue;

        if (line++ == 0)
            firstLine = kinds;
        else
            for (size_t c = 0; c < kinds.size(); ++c) ++cells[c][kinds[c]];
        const bool isBlank = std::ranges::all_of(kinds, [](int kind) { return kind == Token::Empty; });
        if (!isBlank) { // spreadsheets may end with lines of empty cells
            numLines = line;
            irregular |= length > 0 && length != int64_t(kinds.size());
            length = int64_t(kinds.size());
            endsWithWord = kinds[0] == Token::Word;
        }
        kinds.clear();
    }
    findTitles(firstLine);
    chooseColumns();
    hasTotals = endsWithWord && cells[0][Token::Number] > 0 && countTexts(0) == 1;
}

void TavoTextShape::findTitles(const Kinds& firstLine)
{
    for (size_t c = 0; c < firstLine.size(); ++c) {
        const bool isOfUnits = cells[c][Token::Quantity] > 0 && countTexts(c) == 0;
        hasTitles |= firstLine[c] == Token::Word && (cells[c][Token::Number] > 0 || isOfUnits);
    }
    hasTitles &= std::ranges::find(firstLine, Token::Number) == firstLine.end();
    numLines -= hasTitles;
    for (size_t c = 0; c < firstLine.size() && !hasTitles; ++c) ++cells[c][firstLine[c]];
}

/** Times are in the first column of numbers, preferably one without texts. Labels are in the last column of
    words. If there is none, one that also has numbers will do, since names may begin with numbers. */
void TavoTextShape::chooseColumns()
{
    int bestTimes = 0, bestLabels = 1;
    for (int64_t c = 0; c < int64_t(cells.size()); ++c) {
        const uint32_t numbers = cells[c][Token::Number], units = cells[c][Token::Quantity];
        const uint32_t texts = countTexts(c), missing = numbers > 0 ? cells[c][Token::Mark] : 0;
        const int asTimes = hasValues(c) ? 1 + (texts == 0) : 0;
        const int asLabels = units + texts > missing ? 1 + (texts > 0 && numbers == 0) + !hasValues(c) : 0;
        if (asTimes > bestTimes) timeColumn = c;
        if (asLabels >= bestLabels) labelColumn = c;
        bestTimes = std::max(bestTimes, asTimes);
        bestLabels = std::max(bestLabels, asLabels);
    }
}

/** A "total" below the times doesn't make the next column the times, unless the first column has the
    labels. */
int64_t TavoTextShape::getTimeColumn(const TavoTrackLayout& layout) const
{
    if (!layout.timeTags) return -1;
    const bool isOfNames = layout.extraType == TavoExtraLabel && labelColumn == 0;
    return hasTotals && !isOfNames ? 0 : timeColumn;
}

int64_t TavoTextShape::countValues(const TavoTrackLayout& layout) const
{
    const bool withLabels = layout.extraType == TavoExtraLabel;
    const int64_t times = getTimeColumn(layout);
    if (cells.empty()) return numColumns - (times >= 0) - (withLabels && longestHasWord);
    int64_t count = 0;
    for (int64_t c = 0; c < int64_t(cells.size()); ++c)
        count += hasValues(c) && c != times && !(withLabels && c == labelColumn);
    return count;
}
