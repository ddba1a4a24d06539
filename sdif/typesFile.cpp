// Types files: the three header chunks as plain text, each in braces behind its name.

#include "sdif/chunks.h"
#include "sdif/parser.h"
#include "sdif/reporting.h"

namespace {

constexpr SdifSignature endSignatures[] = {sdif::signatureOf("ENDF"), sdif::signatureOf("SDFC")};
constexpr SdifSignature endOfChunk = sdif::signatureOf("ENDC");

/** Reads the chunk of this name; false when it was the end of the file. */
bool readChunk(SdifFile* file, sdif::TextSource& text, SdifSignature signature)
{
    if (signature == sdif::nameValuesSignature) {
        SdifNameValuesLNewTable(file->NameValues, SDIF_TABLE_STREAM);
        sdif::parseNameValuesInBraces(file, text, true);
    } else if (signature == sdif::typesSignature) {
        sdif::parseTypesInBraces(file, text);
    } else if (signature == sdif::streamIDsSignature) {
        sdif::parseStreamIDsInBraces(file, text);
    } else if (signature == endSignatures[0] || signature == endSignatures[1]) {
        return false;
    } else if (signature == endOfChunk) {
        sdif::report(file, SdifErrSyntax, "Attempt to read 'SDFC' failed");
        return false;
    } else {
        sdif::report(file, SdifErrSyntax, "It is not a chunk name : '%s'", SdifSignatureToString(signature));
    }
    return true;
}

}

void sdif::readTypesFile(SdifFile* file)
{
    TextSource text(file->TextStream);
    SdifSignature signature;
    text.readSignature(signature);
    if (signature != fileSignature) {
        report(file, SdifErrBadHeader, "'%s' not correctly read\t: '%s'.", "SDIF",
               SdifSignatureToString(signature));
    }
    while (text.readSignature(signature) != endOfText && readChunk(file, text, signature)) {
    }
}
