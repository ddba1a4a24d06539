// Token readers, and the checks that the parser makes on what they return.

#include "sdif/tokens.h"
#include "sdif/reporting.h"

#include <cstdio>
#include <cstring>

namespace sdif {

namespace {

// Reads tokens one character at a time through TextSource, which hides whether the text is a
// stream or a string, and returns the character that ended each token. Inside, the end of the text
// is endOfText; the C functions pass their results through outside() before callers see them. The
// stream variants go through onStream, which also adds up the characters consumed. The SdiffScan
// functions don't use TextSource: they convert values with fscanf.
bool isOneOf(int character, const char* characters)
{
    // strchr also finds the terminator of the list, so 0 has to be excluded. So does endOfText,
    // because 0x10000 converted to a char is 0. Bytes above 127 arrive as negative values and
    // match nothing.
    return character > 0 && character < endOfText && std::strchr(characters, character);
}

bool isPrintable(int character)
{
    return character >= ' ' && character < 127;
}

/** Converts the internal value for the end of a text to 4, which callers of the library expect. */
int outside(int ending)
{
    return ending == endOfText ? 4 : ending;
}

}

bool isSpace(int character)
{
    return isOneOf(character, " \t\n\v\f\r");
}

int TextSource::next()
{
    if (stream) {
        const int character = std::getc(stream);
        // This test comes before the cast, because the byte 0xFF becomes -1 as well.
        if (character == EOF) return endOfText;
        ++numRead;
        return static_cast<signed char>(character);
    }
    // SdifStringGetC marks the end with 0, so the end has to be tested before it is called.
    if (SdifStringIsEOS(string)) return endOfText;
    ++numRead;
    return SdifStringGetC(string);
}

void TextSource::putBack(int character)
{
    // next() didn't count the end of the text, so there is nothing to take back.
    if (character == endOfText) return;
    --numRead;
    // A string just steps back by one, so the character must be the one read last. A stream needs
    // the unsigned value: -23 goes back as the byte 0xE9.
    if (string) {
        SdifStringUngetC(string);
    } else if (std::ungetc(static_cast<unsigned char>(character), stream) == EOF) {
        report(nullptr, SdifErrEndOfFile, "ungetc failed : (%d,%c) ", character, character);
    }
}

int TextSource::afterSpaces()
{
    int character = next();
    while (isSpace(character)) character = next();
    return character;
}

void TextSource::skipSpaces()
{
    const int character = afterSpaces();
    // A string may end here without a report.
    if (character == endOfText && stream) report(nullptr, SdifErrEndOfFile, "SdiffReadSpace");
    putBack(character);
}

int TextSource::tooLong(char* buffer, size_t length)
{
    // The readers call this before they store a character that doesn't fit, so the terminator
    // takes the last byte. With size 4, "abcd" leaves "abc" in the buffer, and the 'd' is
    // consumed.
    buffer[length] = 0;
    report(nullptr, SdifErrTokenTooLong, "%s", buffer);
    return -1;
}

int TextSource::readSignature(SdifSignature& signature)
{
    char bytes[4] = {};
    signature = 0;
    int character = afterSpaces();
    for (int i = 0;; character = next()) {
        // The signature stays 0 here, even when some of its characters were read.
        if (character == endOfText) return endOfText;
        if (isOneOf(character, wordEndChars)) break;
        bytes[i] = char(character);
        // Four characters end the signature without reading further: "ABCD;" returns 'D' and
        // leaves ';' unread, while "AB;" returns ';' and has consumed it. SdifTestSignature relies
        // on this difference.
        if (++i == 4) break;
    }
    signature = _SdifStringToSignature(bytes);
    return character;
}

int TextSource::readWord(char* buffer, size_t size, const char* stopChars)
{
    for (size_t length = 0;; ++length) {
        const int character = next();
        // Stop characters are tested before spaces, so with wordEndChars a space ends the word at
        // once and is returned.
        const bool ends = character == 0 || character == endOfText || isOneOf(character, stopChars);
        if (ends || isSpace(character)) {
            buffer[length] = 0;
            if (ends) return character;
            const int further = afterSpaces();
            // Spaces before a stop character are dropped: "abc  ;" gives "abc" and returns ';'.
            // For "abc de" the result is -1, and the 'd' is already consumed.
            return further == endOfText || isOneOf(further, stopChars) ? further : -1;
        }
        if (length + 1 >= size) return tooLong(buffer, length);
        buffer[length] = char(character);
    }
}

int TextSource::readWordAfterSpaces(char* buffer, size_t size, const char* stopChars)
{
    skipSpaces();
    return readWord(buffer, size, stopChars);
}

int TextSource::readAll(char* buffer, size_t size, const char* stopChars)
{
    for (size_t length = 0;; ++length) {
        const int character = next();
        if (character == endOfText || isOneOf(character, stopChars)) {
            buffer[length] = 0;
            return character;
        }
        if (length + 1 >= size) return tooLong(buffer, length);
        buffer[length] = char(character);
    }
}

int TextSource::skipUntil(const char* stopChars)
{
    int character = next();
    // Control characters, negative values and endOfText are neither printable nor spaces, so they
    // end the loop too. The caller has to look at the result to learn whether a stop character was
    // found.
    while (!isOneOf(character, stopChars) && (isPrintable(character) || isSpace(character)))
        character = next();
    return character;
}

void TextSource::skipPast(int character)
{
    // Without the second condition, a text that lacks the character would keep this loop running
    // forever.
    for (int read = next(); read != character && read != endOfText;) read = next();
}

}

using sdif::TextSource;

namespace {

/** Runs a reader on a stream and adds what it consumed to the caller's counter. */
template <class Read>
int onStream(FILE* stream, size_t* nbCharRead, Read read)
{
    // The source holds no characters of its own, so a new one for each call loses nothing between
    // calls. Its count starts at 0 and is added to the caller's counter, which can thus run over
    // many calls.
    TextSource text(stream);
    const int ending = read(text);
    *nbCharRead += text.count();
    return sdif::outside(ending);
}

template <class Value>
size_t scan(FILE* stream, const char* format, Value* destination, size_t n)
{
    // Stops at the first value that can't be converted and returns how many were stored: "12 7 x"
    // with n = 3 gives 2. The format must fit the type of the destination.
    size_t i = 0;
    while (i < n && std::fscanf(stream, format, destination + i) == 1) ++i;
    return i;
}

}

int SdiffGetSignature(FILE* stream, SdifSignature* signature, size_t* nbCharRead)
{
    return onStream(stream, nbCharRead, [&](TextSource& text) { return text.readSignature(*signature); });
}

int SdiffGetSignaturefromSdifString(SdifString* string, SdifSignature* signature)
{
    // The read position is kept in the string itself, so the next call goes on where this
    // temporary source stopped.
    return sdif::outside(TextSource(string).readSignature(*signature));
}

int SdiffGetString(FILE* stream, char* buffer, size_t size, size_t* nbCharRead)
{
    return onStream(stream, nbCharRead, [&](TextSource& text) {
        text.skipSpaces();
        const int ending = text.readWord(buffer, size, sdif::reservedChars);
        if (ending != -1) return ending;
        // readWord returns -1 both for a full buffer and for a word followed by something
        // unexpected. The length tells them apart: with size 4, "abcd" leaves "abc" and counts as
        // too long, while "ab c" leaves "ab" and is reported as cut.
        if (std::strlen(buffer) + 1 >= size) return int(SdifErrTokenTooLong);
        sdif::report(nullptr, SdifErrWordCut, "%s", buffer);
        return -1;
    });
}

int SdiffGetStringUntil(FILE* stream, char* buffer, size_t size, size_t* nbCharRead, const char* stopChars)
{
    return onStream(stream, nbCharRead,
                    [&](TextSource& text) { return text.readWordAfterSpaces(buffer, size, stopChars); });
}

int SdiffGetStringUntilfromSdifString(SdifString* string, char* buffer, size_t size, const char* stopChars)
{
    return sdif::outside(TextSource(string).readWordAfterSpaces(buffer, size, stopChars));
}

int SdiffGetWordUntil(FILE* stream, char* buffer, size_t size, size_t* nbCharRead, const char* stopChars)
{
    return onStream(stream, nbCharRead,
                    [&](TextSource& text) { return text.readWord(buffer, size, stopChars); });
}

int SdiffGetWordUntilfromSdifString(SdifString* string, char* buffer, size_t size, const char* stopChars)
{
    return sdif::outside(TextSource(string).readWord(buffer, size, stopChars));
}

int SdiffGetStringWeakUntil(FILE* stream, char* buffer, size_t size, size_t* nbCharRead,
                            const char* stopChars)
{
    return onStream(stream, nbCharRead,
                    [&](TextSource& text) { return text.readAll(buffer, size, stopChars); });
}

int SdiffGetStringWeakUntilfromSdifString(SdifString* string, char* buffer, size_t size,
                                          const char* stopChars)
{
    return sdif::outside(TextSource(string).readAll(buffer, size, stopChars));
}

int SdifSkipASCIIUntil(FILE* stream, size_t* nbCharRead, const char* stopChars)
{
    return onStream(stream, nbCharRead, [&](TextSource& text) { return text.skipUntil(stopChars); });
}

int SdifSkipASCIIUntilfromSdifString(SdifString* string, size_t* nbCharRead, const char* stopChars)
{
    TextSource text(string);
    const int ending = text.skipUntil(stopChars);
    *nbCharRead += text.count();
    return sdif::outside(ending);
}

int SdifIsAReservedChar(int character)
{
    return sdif::isOneOf(character, sdif::reservedChars);
}

int SdifTestCharEnd(SdifFile* file, int charRead, int expected, const char* textRead, int hasText,
                    const char* where)
{
    // Parsers pass endOfText, while callers of the C functions pass a value converted before.
    // Converting again leaves 4 as it is, so both work.
    charRead = sdif::outside(charRead);
    // With hasText set, even the expected character fails. The parser of stream ids uses this to
    // refuse a word in front of '{'.
    if (charRead == expected && !hasText) return 1;
    sdif::report(file, SdifErrSyntax, "In %s, Attempt to read '%c' (%d): actually read '%s%c' (%d) ", where,
                 expected, expected, textRead, charRead, charRead);
    return 0;
}

int SdifTestSignature(SdifFile* file, int charRead, SdifSignature signature, const char* where)
{
    if (signature == 0) {
        sdif::report(file, SdifErrBadString,
                     "Empty Signature (probably there are two consecutive reserved characters ,;{}: )");
        return 0;
    }
    // A full signature ends with its own fourth character. A reserved character or a space here
    // means that it was ended early, with fewer than four.
    if (!SdifIsAReservedChar(charRead) && !sdif::isSpace(charRead)) return 1;
    sdif::report(file, SdifErrBadString,
                 "%s Invalid character in signature : '%s'. Last char read : '%c' (hex: %x)", where,
                 SdifSignatureToString(signature), charRead, charRead);
    return 0;
}

size_t SdiffScanFloat4(FILE* stream, float* destination, size_t n)
{
    return scan(stream, "%f", destination, n);
}
size_t SdiffScanFloat8(FILE* stream, double* destination, size_t n)
{
    return scan(stream, "%lf", destination, n);
}
size_t SdiffScanInt1(FILE* stream, int8_t* destination, size_t n)
{
    // The signed integer formats take the base from the prefix, so "0x10" gives 16 and "010" gives
    // 8. The unsigned ones below read decimal digits only.
    return scan(stream, "%hhi", destination, n);
}
size_t SdiffScanInt2(FILE* stream, int16_t* destination, size_t n)
{
    return scan(stream, "%hi", destination, n);
}
size_t SdiffScanInt4(FILE* stream, int32_t* destination, size_t n)
{
    return scan(stream, "%i", destination, n);
}
size_t SdiffScanUInt1(FILE* stream, uint8_t* destination, size_t n)
{
    return scan(stream, "%hhu", destination, n);
}
size_t SdiffScanUInt2(FILE* stream, uint16_t* destination, size_t n)
{
    return scan(stream, "%hu", destination, n);
}
size_t SdiffScanUInt4(FILE* stream, uint32_t* destination, size_t n)
{
    return scan(stream, "%u", destination, n);
}
size_t SdiffScanChar(FILE* stream, char* destination, size_t n)
{
    // The space in the format skips white space, which %c alone would store.
    return scan(stream, " %c", destination, n);
}
