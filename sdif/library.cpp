// The state of the whole library: its predefined types, and where they come from.

#include "sdif/memory.h"
#include "sdif/parser.h"
#include "sdif/thread.h"

#include <filesystem>
#include <mutex>
#include <string>

namespace {

constexpr const char* defaultTypesFile = "SdifTypes.STYP";
constexpr const char* release = "3.11.3";

std::mutex initMutex;

/** The predefined types outlive the thread that happens to set the library up. */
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

void closePredefinedTypes()
{
    const sdif::NodeStockScope nodes(predefinedNodes);
    SdifFClose(gSdifPredefinedTypes);
    gSdifPredefinedTypes = nullptr;
    SdifDrainListNodeStock();
}

}

uint32_t gSdifInitialised = 0;
SdifFile* gSdifPredefinedTypes = nullptr;

void SdifGenInit(const char* typesFileName)
{
    if (gSdifInitialised) closePredefinedTypes();
    gSdifInitialised = 1;
    if (!SdifStdErr) SdifStdErr = stderr;
    SdifSetStdIOBinary();
    SdifInitListNodeStock(sdif::nodesPerBlock);
    SdifInitSelect();

    const sdif::NodeStockScope nodes(predefinedNodes);
    gSdifPredefinedTypes = SdifFOpen("Predefined", SdifNoStreamMode);
    if (!gSdifPredefinedTypes) return;
    const std::string name = typesFileName && *typesFileName ? typesFileName : findTypesFile();
    SdifFLoadPredefinedTypes(gSdifPredefinedTypes, name.c_str());
}

void SdifGenInitCond(const char* typesFileName)
{
    const std::lock_guard lock(initMutex);
    if (!gSdifInitialised) SdifGenInit(typesFileName);
}

void SdifGenKill(void)
{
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
