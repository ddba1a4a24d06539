// Type declarations.
//
//     1MTD XABC {Frequency, Amplitude}        the columns of a matrix type
//     1FTD XFRM {XABC Peaks; 1LAB Name;}      the matrices of a frame type
//
// Some files have invalid declarations, because column names were once written without a check. After an
// error inside a declaration, reading continues after its closing brace, so that only the names in it are
// lost.

#include "sdif/chunks.h"
#include "sdif/parser.h"
#include "sdif/reporting.h"
#include "sdif/tokens.h"
#include "sdif/types.h"

namespace {

using sdif::endOfText;

// Parses type declarations and enters their columns and components in the types of `file`.
// `parseString` and `parseBraces` are the two ways in: each reads a signature and hands over to
// `parseMatrixType` or `parseFrameType`, which read the rest of that declaration from the same
// `text`. After an error in its body, a declaration is consumed up to its closing brace before
// control returns, so the loops can go on with the next one. `word` is shared by all methods and
// overwritten by each `readWord`, so a name must be used before the next read.
class TypesParser
{
public:
    TypesParser(SdifFile* file, sdif::TextSource& text) : file(file), text(text) {}

    /** A text of declarations alone. */
    void parseString(const SdifString& string);
    /** Reads declarations up to a closing brace. True when the brace comes in the place of a declaration, as
     *  it should. */
    bool parseBraces();

private:
    void parseMatrixType();
    void parseFrameType();
    /** False behind the last one. */
    bool parseComponent(FrameType* type);

    bool openDeclaration(const char* where);
    void skipDeclaration(const char* stopChars, const char* where);
    void giveUp(int lastRead);
    int readWord() { return text.readWordAfterSpaces(word, sizeof word, sdif::reservedChars); }

    SdifFile* file;
    sdif::TextSource& text;
    char word[sdif::maxWordSize] = "";
};

// `string` must be the one that `text` reads from, since the error message takes its position from
// it. Only the end of the text ends the loop; an unknown signature is reported and reading goes on
// right behind it.
void TypesParser::parseString(const SdifString& string)
{
    for (;;) {
        SdifSignature signature;
        const int ending = text.readSignature(signature);
        if (ending == endOfText) return;
        if (signature == sdif::matrixTypeSignature) {
            parseMatrixType();
        } else if (signature == sdif::frameTypeSignature) {
            parseFrameType();
        } else if (ending != '}') {
            sdif::report(file, SdifErrSyntax,
                         "Waiting for signature '%s' or '%s', read '%s' (end char %c=%d) at position %d, "
                         "\nremaining input '%.100s'",
                         "1MTD", "1FTD", SdifSignatureToString(signature), ending, ending,
                         int(string.NbCharRead), string.Str + string.NbCharRead);
        }
    }
}

bool TypesParser::parseBraces()
{
    for (;;) {
        SdifSignature signature;
        const int ending = text.readSignature(signature);
        if (ending == endOfText) return false;
        // In `... }` the brace follows no signature, and the result is true. In `1MTD}` a
        // signature was begun, so it is reported and the result is false, which keeps the caller
        // from setting `TypeDefRead`.
        if (ending == '}') {
            if (signature) sdif::report(file, SdifErrSyntax, "%s", SdifSignatureToString(signature));
            return signature == 0;
        }
        if (signature == sdif::matrixTypeSignature) {
            parseMatrixType();
        } else if (signature == sdif::frameTypeSignature) {
            parseFrameType();
        } else {
            sdif::report(file, SdifErrSyntax, "Wait '%s' or '%s' : '%s'", "1MTD", "1FTD",
                         SdifSignatureToString(signature));
            skipDeclaration("}:[]", "end of unknown type def skiped missing");
        }
    }
}

void TypesParser::parseMatrixType()
{
    SdifSignature signature;
    int ending = text.readSignature(signature);
    if (!SdifTestSignature(file, ending, signature, "Matrix")) return giveUp(ending);
    MatrixType* type = sdif::declareMatrixType(file, signature);
    if (!type) return giveUp(ending);
    // A complete declaration leaves `ModifMode` at 0, and a second declaration of the same type
    // gets the same object back. When this test refuses it, the body is skipped and the columns
    // stay as they were.
    if (!SdifTestMatrixTypeModifMode(file, type)) {
        return skipDeclaration("}:[];", "end of matrix type skiped missing");
    }
    if (!openDeclaration("Matrix Type")) return;

    while ((ending = readWord()) == ',') SdifMatrixTypeInsertTailColumnDef(type, word);
    // The loop ends with the last name still in `word`. For `{Frequency, Amplitude}` it inserts
    // Frequency at the comma, and Amplitude is inserted below, after the brace has been checked.
    // An empty word, as in `{}`, adds no column. On an error the columns read so far stay and
    // `ModifMode` isn't cleared.
    if (!SdifTestCharEnd(file, ending, '}', word, 0, "end of matrix type missing")) return giveUp(ending);
    if (*word) SdifMatrixTypeInsertTailColumnDef(type, word);
    type->ModifMode = 0;
}

void TypesParser::parseFrameType()
{
    SdifSignature signature;
    const int ending = text.readSignature(signature);
    if (!SdifTestSignature(file, ending, signature, "Frame")) return giveUp(ending);
    FrameType* type = sdif::declareFrameType(file, signature);
    if (!type) return giveUp(ending);
    if (!SdifTestFrameTypeModifMode(file, type)) {
        return skipDeclaration("}:[]", "end of frame type skiped missing");
    }
    if (!openDeclaration("Frame")) return;

    while (parseComponent(type)) {
    }
}

// Reads one `XABC Peaks;`. After an error the rest of the declaration is already skipped, so the
// caller must stop at false and not read on.
bool TypesParser::parseComponent(FrameType* type)
{
    SdifSignature signature;
    int ending = text.readSignature(signature);
    if (ending == endOfText) return false;
    if (ending == '}') {
        if (signature) {
            sdif::report(file, SdifErrSyntax, "Incomplete Component : '%s%c'",
                         SdifSignatureToString(signature), ending);
        }
        // Only the closing brace completes the type, even behind an incomplete component. The end
        // of the text or an invalid component leaves the mode as it was.
        type->ModifMode = 0;
        return false;
    }
    // The name is read only if the signature passed. `ending` is assigned inside the condition so
    // that `giveUp` gets the last character read, whichever test failed.
    const bool complete =
        SdifTestSignature(file, ending, signature, "matrix signature of Component") &&
        SdifTestCharEnd(file, ending = readWord(), ';', word, 0, "Component must be finished by ';'");
    if (!complete) {
        giveUp(ending);
        return false;
    }
    // If the matrix type fails the test, only this component is left out; the result is still true
    // and the next one is read.
    if (SdifTestMatrixType(file, signature)) SdifFrameTypePutComponent(type, signature, word);
    return true;
}

/** Reads the opening brace of a declaration. Only spaces may come before it. */
bool TypesParser::openDeclaration(const char* where)
{
    const int ending = readWord();
    // A word in front of the brace is an error too, which the `*word != 0` condition passes on.
    if (SdifTestCharEnd(file, ending, '{', word, *word != 0, where)) return true;
    giveUp(ending);
    return false;
}

void TypesParser::skipDeclaration(const char* stopChars, const char* where)
{
    // Stopping at a character other than the brace is reported, and `giveUp` then skips the rest.
    // In `{a:b}` the search stops at the colon and goes on behind the brace.
    const int ending = text.skipUntil(stopChars);
    if (!SdifTestCharEnd(file, ending, '}', "", 0, where)) giveUp(ending);
}

/** Skips the rest of an invalid declaration. */
void TypesParser::giveUp(int lastRead)
{
    // If the brace was the last character read, the declaration is already over. Skipping again
    // would swallow the whole next declaration.
    if (lastRead != '}' && lastRead != endOfText) text.skipPast('}');
}

}

size_t SdifFGetAllTypefromSdifString(SdifFile* file, SdifString* string)
{
    sdif::TextSource text(string);
    TypesParser(file, text).parseString(*string);
    return text.count();
}

void sdif::parseTypesInBraces(SdifFile* file, TextSource& text)
{
    char word[maxWordSize];
    const int ending = text.readWordAfterSpaces(word, sizeof word, reservedChars);
    if (!SdifTestCharEnd(file, ending, '{', word, *word != 0, "Begin of Types declarations")) return;
    if (TypesParser(file, text).parseBraces()) file->TypeDefRead = 1;
}

size_t sdif::readTypesChunk(SdifFile* file)
{
    // The text is either in matrices of the chunk's frame or directly in the stream, in braces.
    // With matrices, `TypeDefRead` is set before parsing, whatever the text contains.
    if (file->CurrFramH->NbMatrix > 0) {
        file->TypeDefRead = 1;
        return readTexts(file,
                         [file](ChunkText& text) { SdifFGetAllTypefromSdifString(file, text.string()); });
    }
    // A second chunk is reported but still read, so its declarations count as well.
    if (file->TypeDefRead) report(file, SdifErrOnlyOneChunk, "1TYP");
    TextSource text(file->Stream);
    parseTypesInBraces(file, text);
    return text.count();
}
