// Words out of a text, which is either a stream or a growable string.
#pragma once

#include "sdif/sdif.h"

namespace sdif {

/** What a reader returns for the character that ended its token when the text ended instead. */
constexpr int endOfText = 0x10000;

constexpr const char* reservedChars = ",;{}:";
constexpr const char* wordEndChars = ",;{}: \t\n\v\f\r";
constexpr size_t maxWordSize = 1024;

bool isSpace(int character);

class TextSource
{
public:
    explicit TextSource(FILE* stream) : stream(stream) {}
    explicit TextSource(SdifString* string) : string(string) {}

    /** The next character as a signed value, or endOfText. */
    int next();
    void putBack(int character);
    /** Characters read and not put back. */
    size_t count() const { return numRead; }

    /** Up to four characters, after spaces; what ended them is consumed, unless it was the fourth. */
    int readSignature(SdifSignature& signature);
    /** Up to a stop character, or a space that is followed by one; else the result is -1. */
    int readWord(char* buffer, size_t size, const char* stopChars);
    int readWordAfterSpaces(char* buffer, size_t size, const char* stopChars);
    /** Up to a stop character, with the spaces. */
    int readAll(char* buffer, size_t size, const char* stopChars);
    /** To a stop character, or the first that no text holds. */
    int skipUntil(const char* stopChars);
    /** Past the next `character`, whatever comes before it. */
    void skipPast(int character);
    void skipSpaces();

private:
    int afterSpaces();
    static int tooLong(char* buffer, size_t length);

    FILE* stream = nullptr;
    SdifString* string = nullptr;
    size_t numRead = 0;
};

}
