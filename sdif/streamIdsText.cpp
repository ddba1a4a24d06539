// Reads the text of the stream id table. For example, " 3 synth:part1/voice;" tells that stream 3 comes from
// "synth" and is its "part1/voice".

#include "sdif/chunks.h"
#include "sdif/parser.h"
#include "sdif/reporting.h"

#include <cstdlib>

namespace {

/** Reads an entry after its id. Returns the character read last, which is ';' when the entry is valid. */
int parseStream(SdifFile* file, sdif::TextSource& text, uint32_t numID)
{
    char source[sdif::maxWordSize];
    char treeWay[sdif::maxWordSize];
    int ending = text.readWordAfterSpaces(source, sizeof source, sdif::wordEndChars);
    if (!SdifTestCharEnd(file, ending, ':', source, 0, "Stream ID Source")) return ending;
    ending = text.readAll(treeWay, sizeof treeWay, ";");
    if (!SdifTestCharEnd(file, ending, ';', treeWay, 0, "end of Stream ID TreeWay")) return ending;
    SdifStreamIDTablePutSID(file->StreamIDsTable, numID, source, treeWay);
    return ending;
}

int parseEntry(SdifFile* file, sdif::TextSource& text, const char* id, int ending)
{
    if (!sdif::isSpace(ending)) {
        sdif::report(file, SdifErrSyntax, "Wait a space_char after NumId '%s', read char: (%d) '%c'", id,
                     ending, ending);
        return ending;
    }
    const auto numID = uint32_t(std::strtoul(id, nullptr, 10));
    if (!SdifStreamIDTableGetSID(file->StreamIDsTable, numID)) return parseStream(file, text, numID);
    sdif::report(file, SdifErrRedefined, "StreamID : %u ", numID);
    return 0;
}

/** Reads entries up to the end of the text, or to a closing brace in the place of an entry. */
void parseEntries(SdifFile* file, sdif::TextSource& text)
{
    char id[sdif::maxWordSize];
    for (;;) {
        int ending = text.next();
        while (sdif::isSpace(ending)) ending = text.next();
        if (ending == sdif::endOfText || ending == '}') return;
        text.putBack(ending);

        ending = parseEntry(file, text, id, text.readWord(id, sizeof id, sdif::wordEndChars));
        if (ending == ';' || ending == sdif::endOfText) continue;
        // Behind a bad entry, reading goes on with the next one.
        SdifTestCharEnd(file, text.skipUntil(";"), ';', "", 0, "end of Stream ID skiped missing");
    }
}

}

void sdif::parseStreamIDsInBraces(SdifFile* file, TextSource& text)
{
    char word[maxWordSize];
    const int ending = text.readWordAfterSpaces(word, sizeof word, reservedChars);
    if (!SdifTestCharEnd(file, ending, '{', word, *word != 0, "Begin of StreamID declarations")) return;
    parseEntries(file, text);
    file->StreamIDsRead = 1;
}

size_t sdif::readStreamIDsChunk(SdifFile* file)
{
    if (file->CurrFramH->NbMatrix > 0) {
        file->StreamIDsRead = 1;
        return readTexts(file, [file](ChunkText& chunk) {
            TextSource text(chunk.string());
            parseEntries(file, text);
        });
    }
    if (file->StreamIDsRead) report(file, SdifErrOnlyOneChunk, "1IDS");
    TextSource text(file->Stream);
    parseStreamIDsInBraces(file, text);
    return text.count();
}
