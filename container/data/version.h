// Which version of the package this is, for the console and for "getversion".
#pragma once

struct TavoVersion
{
    int major, minor, patch;
};

constexpr TavoVersion tavoVersion = {1, 10, 12};
constexpr const char* tavoVersionDate = "21/12/2024";
