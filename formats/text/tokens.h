// The numbers and words of a text file, one after the other.
//
// White space parts them; "$", "'", "," and ";" are words of their own. Double quotes make one word of
// anything, and a backslash takes the next character as it is. The file passes through a buffer of fixed
// size, however long it and its lines are.
#pragma once

#include <cstdio>
#include <optional>
#include <string>
#include <vector>

struct TavoTextToken
{
    enum
    {
        Nothing, // "()", or a word that is too long: it takes a column and says nothing
        Number,
        Word
    } kind = Nothing;
    double number = 0.0;
    std::string word;
    bool endsLine = false;
};

/** What a token without quotes is as a number; nothing when it is a word. */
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

    /** Goes to the first token. False when the file begins like no text. */
    bool rewind();

    /** False at the end of the file. Without `convert`, which takes most of the time, numbers have no value. */
    bool nextToken(TavoTextToken& token, bool convert);

private:
    void refill();
    bool skipWhiteSpace();
    bool takePlainNumber(TavoTextToken& token, bool convert);
    void takeAnything(TavoTextToken& token);

    std::FILE* file;
    std::vector<char> buffer;
    const char* next = nullptr;
    const char* end = nullptr; // a blank stands here
    bool isLast = false;       // the file ends with the buffer
    bool failed = false;
};
