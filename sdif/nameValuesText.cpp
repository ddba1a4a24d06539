// The text of name-value tables: a line holds a name, a tab and a value.

#include "sdif/chunks.h"
#include "sdif/parser.h"
#include "sdif/reporting.h"

#include <cstring>

namespace {

void put(SdifFile* file, const char* name, const char* value)
{
    if (SdifNameValuesLGetCurrNVT(file->NameValues, name)) {
        sdif::report(file, SdifErrRedefined, "NameValue : %s ", name);
    } else {
        SdifNameValuesLPutCurrNVT(file->NameValues, name, value);
    }
}

/** Adds the lines of the text to the current table, up to the first line without a tab or a line feed. The
 *  text is changed: zero bytes are written over the tabs and line feeds. */
void parseLines(SdifFile* file, char* text)
{
    for (;;) {
        char* tab = text + std::strcspn(text, "\t\n");
        if (*tab != '\t') return;
        char* lineFeed = std::strchr(tab, '\n');
        if (!lineFeed) return;
        *tab = *lineFeed = 0;
        put(file, text, tab + 1);
        text = lineFeed + 1;
    }
}

/** Reads one line with its line feed, after skipping empty lines. False at the end of the text, and at a
 *  closing brace; nothing after the brace is read. */
bool readLine(sdif::TextSource& text, char* line, size_t size)
{
    int character = text.next();
    while (character == '\n' || character == '\r') character = text.next();
    if (character == sdif::endOfText || character == '}') return false;
    size_t length = 0;
    while (character != sdif::endOfText && character != '\n' && character != '\r' && length + 2 < size) {
        line[length++] = char(character);
        character = text.next();
    }
    // When a line is too long for the buffer, its rest is read as the next line, beginning with this
    // character.
    if (length + 2 >= size) text.putBack(character);
    line[length] = '\n';
    line[length + 1] = 0;
    return true;
}

/** Lines of types files may end in blanks and a semicolon. */
void removeLineEnd(char* line)
{
    size_t length = std::strlen(line);
    while (length > 0 && sdif::isSpace(line[length - 1])) --length;
    if (length > 0 && line[length - 1] == ';') --length;
    std::strcpy(line + length, "\n");
}

}

void sdif::parseNameValuesInBraces(SdifFile* file, TextSource& text, bool semicolons)
{
    char line[maxWordSize + 2];
    const int ending = text.readWordAfterSpaces(line, maxWordSize, reservedChars);
    if (!SdifTestCharEnd(file, ending, '{', line, *line != 0, "Begin of NameValue Table declarations"))
        return;
    while (readLine(text, line, sizeof line)) {
        if (semicolons) removeLineEnd(line);
        parseLines(file, line);
    }
}

size_t sdif::readNameValuesChunk(SdifFile* file)
{
    SdifNameValuesLNewTable(file->NameValues, SDIF_TABLE_STREAM);
    if (file->CurrFramH->NbMatrix == 0) {
        TextSource text(file->Stream);
        parseNameValuesInBraces(file, text, false);
        return text.count();
    }

    return readTexts(file, [file](ChunkText& text) {
        if (text.columns() != 1) {
            report(file, SdifErrSyntax, "Name-Value Table text matrix must have exactly one column!");
        }
        parseLines(file, text.string()->Str);
    });
}
