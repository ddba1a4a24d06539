// The settings of a box's editor, kept as texts.
//
// There is one table for the whole editor and one for each view (track). An entry is the name of a setting
// and its values as words, floats with six decimals: "opacity", "0.500000". Entries are in the order in which
// they were last set. In a patch file, a table is one text: "name values, name values".
#pragma once

#include <max/atoms.h>

#include <span>
#include <string>
#include <vector>

struct TavoViewSetting
{
    std::string key;
    std::string values;
};
using TavoSettingTable = std::vector<TavoViewSetting>;

/** Identifies a track, so that the settings of its view find it again after tracks have moved: by its
    `arrival` in its container, or else by its name. */
struct TavoTrackMark
{
    const void* container = nullptr;
    int64_t arrival = 0;
    t_symbol* name = nullptr;

    bool operator==(const TavoTrackMark&) const = default;
};

struct TavoViewSettings
{
    TavoSettingTable global;
    std::vector<TavoSettingTable> views; // in the order of `tracks`
    std::vector<TavoTrackMark> tracks;   // the order of tracks by which `views` was last sorted
};

/** Puts an entry at the end of a table, in place of an earlier one of that key. */
void tavoSettings_put(TavoSettingTable& table, const std::string& key, const std::string& values);
/** Numbers and symbols as words between blanks. */
std::string tavoSettings_toText(std::span<const t_atom> atoms);
/** Words back to numbers and symbols. */
std::vector<t_atom> tavoSettings_toAtoms(const std::string& text);
/** Whether a symbol that was written into a text is read back as the same symbol. */
bool tavoSettings_isWord(const t_symbol* symbol);

std::string tavoSettings_serialise(const TavoSettingTable& table);
/** The items of a text: the atoms of each, name first. */
std::vector<std::vector<t_atom>> tavoSettings_parse(const std::string& text);
