// Attributes into and out of the host's dictionaries, and such a dictionary as a JSON file.
//
// The key of an entry is the attribute's name. The caller owns all dictionaries, also those that are made
// here. When an entry can't be read or set, the object reports it and the others are still handled. Main
// thread only.
#pragma once

#include <max/dictionaries.h>

#include <string>

namespace dovramax {

void AppendAttributeToDictionary(t_object* x, t_dictionary* d, t_symbol* name);
/** A new dictionary of all storable attributes. */
t_dictionary* AttributesToDictionary(t_object* x);

// These register the dictionary under a new name, send "dictionary name", and empty it afterwards.
bool OutletDictionary(void* outlet, t_dictionary* d);
void OutputDictionary(t_object* x, void* outlet, t_dictionary* d);
void OutputDictionaryThroughDumpOutlet(t_object* x, t_dictionary* d);

/** Writes each entry on a line of its own. When the file can't be written, this is reported, and an old file
    is unchanged. */
bool WriteDictionaryAsJson(t_object* x, const t_dictionary* d, const std::string& path);

/** Keys that name no attribute are passed over. */
bool SetAttributesFromDictionary(t_object* x, t_dictionary* d);
// Each of these functions sets one attribute from the entry of its name, which must exist and have this type.
bool SetFloatAttributeFromDictionary(t_object* x, const t_dictionary* d, t_symbol* key);
bool SetLongAttributeFromDictionary(t_object* x, const t_dictionary* d, t_symbol* key);
bool SetSymbolAttributeFromDictionary(t_object* x, const t_dictionary* d, t_symbol* key);
bool SetAtomAttributeFromDictionary(t_object* x, const t_dictionary* d, t_symbol* key);

// For the new routines of classes that are made from a dictionary, with their arguments.
bool ProcessAttributeDictionaryArgument(t_object* x, long ac, const t_atom* av, bool check);
/** Only the attributes whose names follow, as C strings. */
bool SetAttributesFromDictionaryArgument(t_object* x, long ac, const t_atom* av, unsigned numNames, ...);

}
