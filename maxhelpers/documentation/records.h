// How a class documents itself for its reference page.
//
// The class declares the attributes "classdescription", "classdigest", "classseealso" and "externalversion",
// whose labels are the texts. Everything that is registered here afterwards is stored as attributes of
// "classdescription", as long as the class exists. Main thread only.
#pragma once

#include <max/dictionaries.h>

#include <string>
#include <vector>

namespace dovramax {

void class_doc_arg(t_class* c, const char* name, const char* description, const char* type);
void class_doc_method(t_class* c, const char* message, const char* description);
/** The message must have been documented. */
void class_doc_method_arg(t_class* c, const char* message, const char* name, const char* type);

// Inlets and outlets are documented from left to right; those that are skipped are "not documented".
void class_doc_inlet(t_class* c, int index, const char* text);
void class_doc_outlet(t_class* c, int index, const char* text);
void class_doc_array_add_description(t_class* c, const char* record, int index, const char* text);

// These functions read the texts for the reference page. If the class has no "classdescription", they post
// that in the name of `reader`.

/** "arguments" (name, description and type of each), "inlets" or "outlets". */
std::vector<std::string> class_doc_texts(t_class* c, const char* record, const char* reader);
/** For each message its name, its description, an empty text, and the name and type of each argument. */
std::vector<std::vector<std::string>> class_doc_methods(t_class* c, const char* reader);

}
