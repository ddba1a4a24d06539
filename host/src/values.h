// Values that own what is in them: the atoms of dictionaries and atom arrays, and their way to JSON and back.
#pragma once

#include <string>

#include <max/dictionaries.h>

namespace host {

/** Whether the atom holds an object of that class of data: "dictionary", "atomarray" or "string". */
bool holds(const t_atom& a, const char* classname);
/** The atom with copies of the dictionaries, atom arrays and strings in it. */
t_atom copyValue(const t_atom& a);
/** Frees the dictionary, atom array or string in the atom. Other objects belong to somebody else. */
void freeValue(t_atom& a);

/** JSON with every float as exact as it is. `readable` writes them as short as `textOf` does. */
std::string toJson(const t_dictionary* d, bool readable = false);
/** NULL and an error text when it is no JSON object. The caller frees the dictionary. */
t_dictionary* fromJson(const std::string& text, std::string& error);

/** Read and write the JSON text as a file. A new file is written beside the old one and replaces it when it
    is complete. */
t_dictionary* readJsonFile(const std::string& path, std::string& error);
bool writeJsonFile(const std::string& path, const t_dictionary* d);

}
