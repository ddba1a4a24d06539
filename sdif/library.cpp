// Sets up the library: its predefined types and where they are read from.

#include "sdif/memory.h"
#include "sdif/parser.h"
#include "sdif/thread.h"

#include <filesystem>
#include <mutex>
#include <string>

namespace {

constexpr const char* defaultTypesFile = "SdifTypes.STYP";
constexpr const char* release = "3.11.3";

std::recursive_mutex setUpMutex;

/** The list nodes of the predefined types have a stock of their own, because these types outlive the thread
 *  that sets up the library. */
ListNStock predefinedNodes = {nullptr, sdif::nodesPerBlock, 0, 0, nullptr};

bool exists(const std::string& path)
{
    std::error_code error;
    return std::filesystem::exists(path, error);
}

/** The types file to read when the caller names none; empty for the built-in types. */
std::string findTypesFile()
{
    const char* variable = std::getenv("SDIFTYPES");
    const std::string name = variable ? variable : defaultTypesFile;
    const std::string baseName = SdifBaseName(name.c_str());
    if (exists(baseName)) return baseName;
    return variable ? name : "";
}

/** Opens a new handle for the predefined types. The old one is never freed, because types of open files may
 *  refer to its types. */
bool openPredefinedTypes()
{
    SdifFile* types = SdifFOpen("Predefined", SdifNoStreamMode);
    if (!types) return false;
    SdifFAddUserData(types, gSdifPredefinedTypes);
    gSdifPredefinedTypes = types;
    return true;
}

void closePredefinedTypes()
{
    const sdif::NodeStockScope nodes(predefinedNodes);
    while (SdifFile* types = gSdifPredefinedTypes) {
        gSdifPredefinedTypes = static_cast<SdifFile*>(SdifFGetUserData(types, 0));
        SdifFClose(types);
    }
    SdifDrainListNodeStock();
}

}

uint32_t gSdifInitialised = 0;
SdifFile* gSdifPredefinedTypes = nullptr;

void SdifGenInit(const char* typesFileName)
{
    const std::lock_guard lock(setUpMutex);
    gSdifInitialised = 1;
    if (!SdifStdErr) SdifStdErr = stderr;
    SdifSetStdIOBinary();
    SdifInitListNodeStock(sdif::nodesPerBlock);
    SdifInitSelect();

    const sdif::NodeStockScope nodes(predefinedNodes);
    if (!openPredefinedTypes()) return;
    const std::string name = typesFileName && *typesFileName ? typesFileName : findTypesFile();
    SdifFLoadPredefinedTypes(gSdifPredefinedTypes, name.c_str());
}

void SdifGenInitCond(const char* typesFileName)
{
    const std::lock_guard lock(setUpMutex);
    if (!gSdifInitialised) SdifGenInit(typesFileName);
}

void SdifGenKill(void)
{
    const std::lock_guard lock(setUpMutex);
    if (!gSdifInitialised) return;
    closePredefinedTypes();
    SdifDrainListNodeStock();
    gSdifInitialised = 0;
}

void SdifFLoadPredefinedTypes(SdifFile* file, const char* typesFileName)
{
    if (typesFileName && *typesFileName) {
        if (SdifFOpenText(file, typesFileName, SdifNoStreamMode)) {
            sdif::readTypesFile(file);
            return;
        }
        sdif::notice("Load Coded Predefinied Types, it can be incomplete (file not found)\n");
    }
    sdif::loadBuiltInTypes(file);
}

void SdifPrintVersion(void)
{
    if (!SdifStdErr) SdifStdErr = stderr;
    std::fputs("SDIF Library\n", SdifStdErr);
    std::fprintf(SdifStdErr, "Format version : %d\n", SdifFormatVersion);
    std::fprintf(SdifStdErr, "Release: %s, %s\n", release, __DATE__);
}
