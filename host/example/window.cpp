// A window of its own for the numbers of a store: a patcher with a box on that store in it.
//
// Nothing but patchers and their boxes: what is seen in them is the boxes' matter. Main thread only.

#include <string>

#include "example.h"

t_object* storeWindow_new(const Store* store, t_object* opener)
{
    const std::string title = std::string(store_name(store)->s_name) + " of patcher " +
                              jpatcher_get_name(jbox_get_patcher(opener))->s_name;
    t_dictionary* attributes = dictionary_new();
    dictionary_appendsym(attributes, gensym("title"), gensym(title.c_str()));
    auto* window = static_cast<t_object*>(object_new(gensym("nobox"), gensym("jpatcher"), attributes));
    object_free(attributes);

    // A name may hold blanks and quotes, so it goes in as it is and not through the text of the new box.
    t_object* box = newobject_sprintf(window, "@maxclass newobj @text host.example");
    object_attr_setsym(box, gensym("name"), store_name(store));
    return window;
}
