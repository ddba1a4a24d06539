// Each handler reads its arguments and leaves the work to the functions for attributes.

#include "maxhelpers/methods/handlers.h"

#include "maxhelpers/attributes/dictionaries.h"
#include "maxhelpers/attributes/state.h"
#include "maxhelpers/documentation/page.h"
#include "maxhelpers/files.h"
#include "maxhelpers/messages/text.h"
#include "maxhelpers/methods/object.h"

#include <max/max.h>

#include <memory>

using namespace dovramax;

namespace {

using OwnDictionary = std::unique_ptr<t_dictionary, decltype(&dictobj_release)>;

bool beginsWithSymbol(long ac, const t_atom* av)
{
    return ac > 0 && av->a_type == A_SYM;
}

}

void dovramax_generatexml(t_object* x)
{
    GenerateXmlDocumentation(x, DocumentationStylesheet, SortAlphabetically, DocumentationCopyright);
}

void dovramax_version(t_object* x)
{
    const MaxAttribute version(x, "externalversion");
    if (version.IsNull()) return object_error(x, "Couldnt get external version");
    const auto label = version.ReadSubAttribute("label").atoms;
    if (beginsWithSymbol(std::ssize(label), label.data()))
        object_post(x, "Version %s", label[0].a_w.w_sym->s_name);
    else
        object_post(x, "unknown version");
}

void dovramax_postattributes(t_object* x, t_symbol*, long ac, const t_atom* av)
{
    if (ac == 0)
        dovramax_postallattributes(x);
    else if (ac == 1 && beginsWithSymbol(ac, av))
        PostValueOfAttribute(x, av->a_w.w_sym->s_name);
    else
        ObjectErrorAtoms(x, ac, av, "invalid message : postattributes");
}

void dovramax_postallattributes(t_object* x)
{
    const AttributeNames names = GetStorableAttributes(x);
    object_post(x, "found %d attributes", int(names.size()));
    for (const std::string& name : names) PostValueOfAttribute(x, name);
}

void dovramax_reset(t_object* x, t_symbol*, long ac, const t_atom* av)
{
    if (ac == 0)
        ResetAllAttributesToDefault(x);
    else if (ac == 1 && beginsWithSymbol(ac, av))
        ResetAttributeToDefault(x, av->a_w.w_sym->s_name, false, true);
    else
        ObjectErrorAtoms(x, ac, av, "invalid message : reset");
}

void dovramax_dump(t_object* x, t_symbol*, long ac, const t_atom* av)
{
    void* outlet = GetDumpOutlet(x);
    if (!outlet) return;
    if (ac == 0)
        DumpAttributes(x, outlet);
    else if (beginsWithSymbol(ac, av))
        DumpAttribute(x, av->a_w.w_sym, outlet);
    else
        ObjectErrorAtoms(x, ac, av, "invalid message : dump");
}

void dovramax_dumpdict(t_object* x, t_symbol*, long ac, const t_atom* av)
{
    const OwnDictionary d(ac == 0 ? AttributesToDictionary(x) : dictionary_new(), &dictobj_release);
    for (long i = 0; i < ac; i++) {
        if (av[i].a_type != A_SYM) return ObjectErrorAtoms(x, ac, av, "invalid message : dumpdict");
        AppendAttributeToDictionary(x, d.get(), av[i].a_w.w_sym);
    }
    OutputDictionaryThroughDumpOutlet(x, d.get());
}

void dovramax_dictionary(t_object* x, t_symbol* name)
{
    const OwnDictionary d(dictobj_findregistered_retain(name), &dictobj_release);
    if (!d)
        object_error(x, "unable to reference dictionary named %s", name->s_name);
    else if (!SetAttributesFromDictionary(x, d.get()))
        object_error(x, "error parsing dictionary named %s", name->s_name);
}

void dovramax_exportdict(t_object* x, t_symbol*, long ac, const t_atom* av)
{
    const OwnDictionary d(AttributesToDictionary(x), &dictobj_release);
    const std::string path = beginsWithSymbol(ac, av) ? av->a_w.w_sym->s_name : SaveJsonFileDialog();
    if (!path.empty()) WriteDictionaryAsJson(x, d.get(), path);
}

void dovramax_postdspstatus(t_object* x)
{
    DspSwitches switches;
    object_method(x, gensym(DspSwitches::methodName), &switches);
    const bool muted = switches.muted || x->z_disabled;
    object_post(x, "dsp processing is %s", muted ? "muted" : switches.bypassed ? "bypassed" : "enabled");
    object_post(x, "dsp is %s", sys_getdspstate() ? "on" : "off");
}
