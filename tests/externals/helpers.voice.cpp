// An external that is built on the helper library, as its users would write one: a voice with a few
// attributes, all the common messages, a reference page, and messages that read and write a buffer~.

#include "maxhelpers/attributeTable.h"
#include "maxhelpers/buffers.h"
#include "maxhelpers/commonSymbols.h"
#include "maxhelpers/documentation/records.h"
#include "maxhelpers/files.h"
#include "maxhelpers/messages/text.h"
#include "maxhelpers/methods/handlers.h"
#include "maxhelpers/methods/object.h"
#include "maxhelpers/methods/registration.h"
#include "maxhelpers/record.h"

#include <max/max.h>

using namespace dovramax;

namespace {

// Makes a signal box whose attributes lie in the fields of a record and whose messages read, write
// and resize a buffer~ given by name. ext_main builds the class in steps: attributes first, then
// their defaults and descriptions, then the reference page and the messages, and registration at
// the end. The attribute table finds the fields by offset, so a field and its row have to change
// together. What is written to a buffer~ is kept in the record, beyond the end of the message.
struct Voice
{
    t_pxobject object;
    double gain = 0.5;
    int32_t mode = 0;
    t_symbol* title = gensym("untitled");
    float range[2] = {20, 2000};
    int32_t mute = 0;
    std::vector<double> samples; // until they have been written
};

t_class* voiceClass;

void* newVoice(t_symbol*, long ac, t_atom* av)
{
    auto* x = maxRecord_new<Voice>(voiceClass);
    DspSetup(&x->object, 1, 1, true);
    CreateDumpOutlet(&x->object);
    // Comes last, so that attributes typed into the box replace the values the fields already
    // have.
    attr_args_process(x, short(ac), av);
    return x;
}

void freeVoice(Voice* x)
{
    // Works on the object inside the record, so it has to run before the record is destroyed.
    DspFree(&x->object);
    maxRecord_destroy(x);
}

void getSwitches(Voice* x, DspSwitches* switches)
{
    switches->muted = x->mute;
}

/** "read buffer~ channel frames" */
void readSamples(Voice* x, t_symbol*, long ac, t_atom* av)
{
    MaxMessage arguments;
    arguments.AppendAtoms(av, uint32_t(ac));
    // Looks at the third atom only if there is one; a shorter message counts as 0 here and is left
    // to the type check.
    const long asked = ac > 2 ? atom_getlong(av + 2) : 0;
    // A negative number has to stop here, since as a size_t it would ask for an enormous vector.
    if (!arguments.CheckTypes("sii") || asked < 0)
        return ObjectErrorAtoms(&x->object, ac, av, "invalid message : read");
    t_symbol* name = atom_getsym(av);
    // One frame more than the buffer~ has is enough for GetSamples to refuse the number.
    std::vector<double> values(size_t(std::min(asked, GetNumSamples(name) + 1)));
    // If 5000 frames are asked of a buffer~ that has 100, only 101 values are allocated. Nothing
    // is dumped when GetSamples refuses.
    if (GetSamples(name, values.data(), std::ssize(values), atom_getlong(av + 1)))
        dovramax_dumpout_doubles(&x->object, gensym("samples"), int(values.size()), values.data());
}

/** "write buffer~ channel values …"; it bangs when they are in. */
void writeSamples(Voice* x, t_symbol*, long ac, t_atom* av)
{
    // A name and a channel are required, but no values: "write b 1" passes on an empty list.
    if (ac < 2) return;
    x->samples.clear();
    for (long i = 2; i < ac; i++) x->samples.push_back(atom_getfloat(av + i));
    // The pointer leads into the record, not into a local vector, so it stays valid after the
    // return until the next write or the end of the box.
    SetSamples(atom_getsym(av), x->samples.data(), std::ssize(x->samples), atom_getlong(av + 1));
    dovramax_bangdumpout_deferred(&x->object);
}

/** "resize buffer~ frames" */
void resize(Voice* x, t_symbol*, long ac, t_atom* av)
{
    // Any other number of atoms leaves the name null, and the calls below are made with that.
    t_symbol* name = ac == 2 ? atom_getsym(av) : nullptr;
    if (t_buffer_obj* buffer = get_buffer(name)) resize_buffer(buffer, atom_getlong(av + 1), true);
    // Asked for after the resizing, so the answer is the size the buffer~ has now, whether or not
    // it changed.
    dovramax_dumpout_anything(&x->object, gensym("size"), "ii", 2, int(GetNumSamples(name)),
                              int(GetNumChannels(name)));
}

void locate(Voice* x, t_symbol* name)
{
    if (std::string path; LocateFile(&x->object, name, path)) dovramax_poststrings(&x->object, {path});
}

// A row with an offset leads to a field, and its type has to fit: float64 for the double gain,
// float32 with an array size of 2 for range. Rows without one hold texts about the class. Some
// labels mix tags, entities and bare signs, so whatever turns them into a page has to handle all
// three.
const MaxAttributeRow attributes[] = {
    {.name = "classdescription",
     .type = "symbol",
     .label = "helpers.voice is <b>one</b> helpers.voice, &lt; 2 & > 0.",
     .invisible = true},
    {.name = "classdigest", .type = "symbol", .label = "Sings & hums", .invisible = true},
    {.name = "classseealso", .type = "symbol", .label = "tavo, buffer~", .invisible = true},
    {.name = "externalversion", .type = "symbol", .label = "1.2", .invisible = true},
    {.name = "title", .type = "symbol", .offset = offsetof(Voice, title)},
    {.name = "gain",
     .type = "float64",
     .offset = offsetof(Voice, gain),
     .label = "Gain <b>< 1</b>",
     .order = "2"},
    {.name = "mode", .type = "long", .offset = offsetof(Voice, mode), .label = "Mode", .choices = "sing hum"},
    {.name = "range", .type = "float32", .offset = offsetof(Voice, range), .arraySize = 2},
    {.name = "mute", .type = "long", .offset = offsetof(Voice, mute), .invisible = true},
};

}

extern "C" void ext_main(void*)
{
    t_class* c = voiceClass = class_new("helpers.voice", asMethod(newVoice), asMethod(freeVoice),
                                        sizeof(Voice), nullptr, A_GIMME, 0);
    class_initDovraMax(c);
    class_dspinit(c);
    maxClass_addAttributes(c, attributes);
    // Properties are attached to attributes by name, so this has to follow maxClass_addAttributes.
    // The defaults here repeat the initial values in Voice, 0.5, 0 and 20 to 2000, and must be
    // changed with them.
    class_attr_addattr_parse(c, "gain", "default", gensym("float64"), 0, "0.5");
    // The text is parsed into atoms; the inner quotes keep its words together as one symbol.
    class_attr_addattr_parse(c, "gain", "description", gensym("symbol"), 0, "\"How <i>loud</i> it is\"");
    class_attr_addattr_parse(c, "mode", "default", gensym("long"), 0, "0");
    class_attr_addattr_parse(c, "mode", "dontreset", gensym("long"), 0, "1");
    class_attr_addattr_parse(c, "range", "default", gensym("atom"), 0, "20 2000");

    class_doc_arg(c, "title", "What it's called", "symbol");
    class_doc_inlet(c, 0, "signal & messages");
    class_doc_outlet(c, 1, "signal");
    class_add_common_methods(c);
    class_add_dump(c);
    class_add_reset(c);
    class_add_postdspstatus(c, asMethod(getSwitches));
    class_addmethod_gimme(c, "read", asMethod(readSamples));
    class_addmethod_gimme(c, "write", asMethod(writeSamples));
    class_addmethod_gimme(c, "resize", asMethod(resize));
    class_addmethod_sym(c, "locate", asMethod(locate));
    class_register(gensym("box"), c);
}
