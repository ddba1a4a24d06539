// Reads words and other tokens from a text, which is either a stream or a growable string.
#pragma once

#include "sdif/sdif.h"

namespace sdif {

/** Functions that return the character that ended a token return this value when the text ended instead. */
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

    /** Skips spaces and reads a signature of up to four characters. A character that ends it earlier is
     *  consumed. */
    int readSignature(SdifSignature& signature);
    /** Reads a word up to a stop character, or to spaces that are followed by a stop character. Returns -1
     *  when something else follows the spaces. */
    int readWord(char* buffer, size_t size, const char* stopChars);
    int readWordAfterSpaces(char* buffer, size_t size, const char* stopChars);
    /** Reads everything up to a stop character, spaces included. */
    int readAll(char* buffer, size_t size, const char* stopChars);
    /** Skips characters up to a stop character, or to a character that no text contains. */
    int skipUntil(const char* stopChars);
    /** Skips everything up to and including the next `character`. */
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
