// The numbers and words of a text file, one after the other. The file is read through a buffer of fixed size,
// however long the file and its lines are.
//
// Some tables consist of cells that are separated by commas, semicolons or tabs, as spreadsheets write them.
// Then each cell is a token, even an empty one (cells.cpp).
//
// In all other tables, tokens are separated by white space; "$", "'", "," and ";" are tokens of their own.
// Double quotes make a single word of everything between them, and a backslash makes the next character an
// ordinary one.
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
        Quantity, // a cell that begins with a number, as "440 Hz" and "$5" do, but also "808 kick"
        Word,
        Mark, // a comma or a semicolon between tokens
        Empty // a cell without anything
    } kind = Nothing;
    double number = 0.0;   // NaN for a word
    std::string word;      // of a cell: its text, also when that is a number
    bool isQuoted = false; // only set for cells
    bool endsLine = false;

    /** Whether it is a number, with or without a unit. */
    bool hasNumber() const { return kind == Number || kind == Quantity; }
};

/** The most characters of a word without quotes. In quotes it may have 64 times as many: a label can be a
    whole note, but a quote that is never closed must not take the rest of a long file. */
constexpr size_t tavoText_longestBareWord = 1023;
constexpr size_t tavoText_longestWord = 64 * tavoText_longestBareWord;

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
    /** Whether a quote was never closed, so that what follows it was lost. */
    bool hasOpenQuote() const { return openQuote; }
    /** The character between the cells of the table; 0 when it has tokens between white space instead. */
    char cellSeparator() const { return separator; }

    /** Goes to the first token, and finds out whether the table has cells. False when the beginning of the
        file doesn't look like text. */
    bool begin();
    /** Goes back to the first token. */
    void rewind();

    /** Reads the next token; false at the end of the file. When `convert` is false, numbers aren't converted,
        which saves most of the time, and `number` isn't set. */
    bool nextToken(TavoTextToken& token, bool convert);

private:
    void refill();
    int peek();
    bool skipWhiteSpace();
    bool takePlainNumber(TavoTextToken& token, bool convert);
    void takeAnything(TavoTextToken& token);
    bool isClosedOnLine();
    void takeQuoted(TavoTextToken& token);

    bool looksLikeCells();
    bool nextCell(TavoTextToken& token);
    bool takePlainCell(TavoTextToken& token);
    void takeCell(TavoTextToken& token);
    bool takeQuotedText(std::string& text);
    bool isBlank(int character) const;
    bool isEscape();

    std::FILE* file;
    std::vector<char> buffer;
    const char* next = nullptr;
    const char* end = nullptr; // a blank stands here
    bool isLast = false;       // the file ends with the buffer
    bool failed = false;
    bool openQuote = false;
    char lineEnd = '\n';
    char separator = 0;
    bool isInLine = false; // the last cell had a separator behind it
    bool isPath = false;   // the cell begins as C:\sounds does, with a backslash that isn't doubled
};
