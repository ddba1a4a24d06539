// The text of a JSON file as a tree to read from.
#pragma once

#include "formats/tree/tree.h"

/** NULL when the file can't be read or is no JSON. A document that is no object has no members. */
std::unique_ptr<TavoTreeObject> tavoJson_parse(const char* path);
