// The attributes of an object: listing, ordering and counting them.
//
// The storable attributes, in alphabetical order, are the state of an object. An attribute is storable when
// it is visible, the user can read and set it, and it isn't one that the host adds to every object. Main
// thread only.
#pragma once

#include "maxhelpers/attributes/handle.h"

namespace dovramax {

using AttributeNames = std::vector<std::string>;

/** Any other number keeps the host's order. */
enum : int
{
    SortAlphabetically = 1,
    SortByOrder = 2
};

void GetAttributeNames(t_object* x, AttributeNames& names, int sortMode);
void SortAttributeNamesByOrder(t_object* x, AttributeNames& names);
/** Negative when a comes first. Attributes without an order come last. */
int CompareAttributeOrder(const MaxAttribute& a, const MaxAttribute& b);
void FilterStorableAttributes(t_object* x, AttributeNames& names);
AttributeNames GetStorableAttributes(t_object* x, int sortMode = SortAlphabetically);

/** An attribute's values. If they can't be read, there are none, and the object reports a bug in the function
    named `reader`. */
AttributeValue ReadAttribute(t_object* x, const std::string& name, const char* reader);
/** Whether the object has the attribute. If not, the object reports an error. */
bool RequireAttribute(t_object* x, const std::string& name);

long GetNumberOfAtomsNeededToStoreAttribute(t_object* x, const std::string& name);
long GetNumberOfAtomsNeededToStoreAttributes(t_object* x, const AttributeNames& names);
long GetNumberOfAttributes(t_object* x);
long GetNumberOfVisibleAttributes(t_object* x);
t_symbol* GetAttributeNameSymbol(void* attribute);

t_max_err SetLongAttribute(t_object* x, t_symbol* name, t_atom_long value);
t_max_err SetFloatAttribute(t_object* x, t_symbol* name, float value);

}
