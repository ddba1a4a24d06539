// The numbers and words of a text file, one after the other.
//
// Tokens are separated by white space; "$", "'", "," and ";" are tokens of their own. Double quotes make a
// single word of everything between them, and a backslash makes the next character an ordinary one. The file
// is read through a buffer of fixed size, however long the file and its lines are.
#pragma once

#include <cstdio>
#include <optional>
#include <string>
#include <vector>

struct TavoTextToken
{
    enum
    {
        Nothing, // "()", or a word that is too long: it takes up a column but has no value
        Number,
        Word
    } kind = Nothing;
    double number = 0.0;
    std::string word;
    bool endsLine = false;
};

/** The most characters of a word without quotes. In quotes it may have 64 times as many: a label can be a
    whole note, but a quote that is never closed must not take the rest of a long file. */
constexpr size_t tavoText_longestBareWord = 1023;

/** The number that an unquoted token stands for; no value when the token is a word. */
std::optional<double> tavoText_toNumber(std::string_view text);

class TavoTextFile
{
public:
    explicit TavoTextFile(const char* path);
    ~TavoTextFile();
    TavoTextFile(const TavoTextFile&) = delete;
    TavoTextFile& operator=(const TavoTextFile&) = delete;

    bool isOpen() const { return file != nullptr; }
    bool hasFailed() const { return failed; }

    /** Goes back to the first token. False when the beginning of the file doesn't look like text. */
    bool rewind();

    /** Reads the next token; false at the end of the file. When `convert` is false, numbers aren't converted,
        which saves most of the time, and `number` isn't set. */
    bool nextToken(TavoTextToken& token, bool convert);

private:
    void refill();
    bool skipWhiteSpace();
    bool takePlainNumber(TavoTextToken& token, bool convert);
    void takeAnything(TavoTextToken& token);
    void takeQuoted(TavoTextToken& token);

    std::FILE* file;
    std::vector<char> buffer;
    const char* next = nullptr;
    const char* end = nullptr; // a blank stands here
    bool isLast = false;       // the file ends with the buffer
    bool failed = false;
};
