// Each message is one record: what the host needs, and what the reference page says.

#include "maxhelpers/methods/registration.h"

#include "maxhelpers/attributes/state.h"
#include "maxhelpers/documentation/records.h"
#include "maxhelpers/methods/handlers.h"

#include <max/console.h>

namespace dovramax {

namespace {

struct Message
{
    const char* name;
    int arguments;
    method handler;
    const char* description = nullptr;
    bool takesAttribute = false;
};

void add(t_class* c, const Message& message)
{
    if (class_addmethod(c, message.handler, message.name, message.arguments, 0) != MAX_ERR_NONE)
        post("error when adding method %s", message.name);
    if (message.description) class_doc_method(c, message.name, message.description);
    if (message.takesAttribute) class_doc_method_arg(c, message.name, "name of the attribute", "symbol");
}

constexpr char opensWindow[] =
    "opens the Graphical User Interface window. (or brings the window to front if it was already opened)";

}

void class_addmethod_gimme(t_class* c, const char* name, method handler)
{
    add(c, {name, A_GIMME, handler});
}

void class_addmethod_nothing(t_class* c, const char* name, method handler)
{
    add(c, {name, A_NOTHING, handler});
}

void class_addmethod_intarg(t_class* c, const char* name, method handler)
{
    add(c, {name, A_LONG, handler});
}

void class_addmethod_floatarg(t_class* c, const char* name, method handler)
{
    add(c, {name, A_FLOAT, handler});
}

void class_addmethod_sym(t_class* c, const char* name, method handler)
{
    add(c, {name, A_SYM, handler});
}

void class_addmethod_bang(t_class* c, method handler)
{
    add(c, {"bang", A_NOTHING, handler});
}

void class_addmethod_int(t_class* c, method handler)
{
    add(c, {"int", A_LONG, handler});
}

void class_addmethod_float(t_class* c, method handler)
{
    add(c, {"float", A_FLOAT, handler});
}

void class_addmethod_anything(t_class* c, method handler)
{
    add(c, {"anything", A_GIMME, handler});
}

void class_addmethod_fullpacket(t_class* c, method handler)
{
    add(c, {"FullPacket", A_GIMME, handler});
}

void class_addmethod_dictionary(t_class* c, method handler)
{
    add(c, {"dictionary", A_SYM, handler});
}

void class_add_dsp64(t_class* c, method handler)
{
    add(c, {"dsp64", A_CANT, handler});
}

void class_add_assist(t_class* c, method handler)
{
    add(c, {"assist", A_CANT, handler});
}

void class_add_lookandfeel(t_class* c, method handler)
{
    add(c, {"lookandfeel", A_GIMME, handler});
}

void class_add_dblclick(t_class* c, method handler)
{
    add(c, {"dblclick", A_CANT, handler, opensWindow});
}

void class_add_window(t_class* c, method open, method close)
{
    add(c, {"open", A_NOTHING, open, opensWindow});
    class_add_dblclick(c, open);
    add(c, {"wclose", A_NOTHING, close, "closes the Graphical User Interface window."});
}

void class_add_postdspstate(t_class* c, method handler)
{
    add(c, {"postdspstate", A_NOTHING, handler, "post information about the dsp connections."});
}

void class_add_common_methods(t_class* c)
{
    add(c,
        {"generatexml", A_NOTHING, asMethod(dovramax_generatexml), "this method is for service use only."});
    add(c,
        {"version", A_NOTHING, asMethod(dovramax_version), "post version of the object to the Max window."});
    add(c, {"postattributes", A_GIMME, asMethod(dovramax_postattributes),
            "post the value of an attribute to Max window. <br/> if no attribute name is specified this post "
            "the value of all attributes.",
            true});
    add(c, {"getvalueof", A_CANT, asMethod(dovramax_getvalueof)});
    add(c, {"setvalueof", A_CANT, asMethod(dovramax_setvalueof)});
    add(c, {"preset", A_NOTHING, asMethod(dovramax_preset)});
    add(c, {"recallpreset", A_GIMME, asMethod(dovramax_recallpreset),
            "this method is provided for compatibility with the Max/MSP <m>preset</m> object. This method is "
            "called by the preset object when recalling a preset. This should not be used in any other "
            "situation."});
    class_add_exportdict(c);
    class_add_dumpdict(c);
    class_add_dictionary(c);
}

void class_add_dump(t_class* c)
{
    add(c, {"dump", A_GIMME, asMethod(dovramax_dump),
            "dump value of an attribute. <br/> if no attribute-name is specified this will dump the value of "
            "all attributes.",
            true});
}

void class_add_reset(t_class* c)
{
    add(c, {"reset", A_GIMME, asMethod(dovramax_reset),
            "reset one attribute to its default value. <br/> if no attribute name is specified this will "
            "reset the value of all attributes.",
            true});
}

void class_add_dumpdict(t_class* c)
{
    add(c, {"dumpdict", A_GIMME, asMethod(dovramax_dumpdict),
            "outputs current state as a dictionary (through the dump outlet)."});
}

void class_add_dictionary(t_class* c)
{
    add(c, {"dictionary", A_SYM, asMethod(dovramax_dictionary)});
    class_doc_method(c, "readdict", "receives and parses a dictionary (of attributes).");
}

void class_add_exportdict(t_class* c)
{
    add(c, {"exportdict", A_GIMME, asMethod(dovramax_exportdict), "export current state as a JSON file."});
}

void class_add_postdspstatus(t_class* c, method getSwitches)
{
    add(c, {"postdspstatus", A_NOTHING, asMethod(dovramax_postdspstatus),
            "post information about the dsp status in the Max window."});
    if (getSwitches) add(c, {DspSwitches::methodName, A_CANT, getSwitches});
}

void class_set_dictionary_constructor(t_class* c)
{
    class_setflags(c, CLASS_FLAG_NEWDICTIONARY);
}

}
