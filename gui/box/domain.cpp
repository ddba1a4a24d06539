// The message "domain": which part of the axis that all views share is shown.

#include "core/support/atomValues.h"
#include "core/support/hash.h"
#include "editors/container/domainEngine.h"
#include "editors/container/editorContainer.h"
#include "gui/box/itavo.h"
#include "gui/bridge/editorHost.h"

namespace {

std::optional<double> numberAt(std::span<const t_atom> atoms, size_t i)
{
    return i < atoms.size() && tavoAtom_isNumber(atoms[i]) ? std::optional(tavoAtom_getNumber(atoms[i]))
                                                           : std::nullopt;
}

/** No value for -1, which means "keep the present one". */
std::optional<double> unlessKept(std::optional<double> number)
{
    return number == -1 ? std::nullopt : number;
}

/** The range that the keyword "min", "max" or "bounds" makes of the present one. With "min" and "max", a
    second number is the width of the new range. */
ValueRange withEnds(ValueRange range, std::string_view keyword, double first, std::optional<double> second)
{
    if (keyword == "min") return {first, second ? first + *second : range.upper};
    if (keyword == "max") return {second ? first - *second : range.lower, first};
    return {first, second.value_or(range.upper)};
}

bool setsEnds(std::string_view keyword)
{
    return keyword == "min" || keyword == "max" || keyword == "bounds";
}

int applyDomainMessage(EditorContainer& editors, std::string_view keyword, std::span<const t_atom> atoms)
{
    DomainEngine& engine = editors.domainEngine();
    if (keyword == "reset") {
        engine.resetDomain();
        return 1;
    }
    if (!setsEnds(keyword) && keyword != "range" && keyword != "morva") return 0;
    const auto first = numberAt(atoms, 0), second = numberAt(atoms, 1);
    if (!first) return -1;
    if (keyword == "range") engine.setDomainCentreAndRange({}, unlessKept(first));
    if (keyword == "morva") engine.setDomainCentreAndRange(unlessKept(first), unlessKept(second));
    if (!setsEnds(keyword)) return 1;
    const auto [from, to] = withEnds(editors.getDomain().shown, keyword, *first, second);
    if (from != to) engine.setDomain({std::min(from, to), std::max(from, to)});
    return 1;
}

/** Without views there is no domain, so the new ends are only stored in the settings. */
int noteEnds(ValueRange& domain, std::string_view keyword, std::span<const t_atom> atoms)
{
    if (!setsEnds(keyword)) return 1;
    const auto first = numberAt(atoms, 0);
    if (!first) return -1;
    domain = withEnds(domain, keyword, *first, keyword == "bounds" ? numberAt(atoms, 1) : std::nullopt);
    return 1;
}

void outputDomain(ITavo* x)
{
    const t_atom atoms[] = {tavoAtom_fromSym(gensym("bounds")), tavoAtom_fromFloat(x->settings.domain.lower),
                            tavoAtom_fromFloat(x->settings.domain.upper)};
    itavo_outputLater(x, gensym("domain"), atoms);
}

}

int itavo_applyDomainProperty(ITavo* x, t_symbol* keyword, std::span<const t_atom> atoms)
{
    EditorContainer& editors = x->host->editors();
    const bool hasDomain = editors.getDomainExtent() > 0;
    const int result = hasDomain ? applyDomainMessage(editors, keyword->s_name, atoms)
                                 : noteEnds(x->settings.domain, keyword->s_name, atoms);
    if (result > 0 && hasDomain) x->settings.domain = editors.getDomain().shown;
    if (result > 0) itavo_refreshLayers(x);
    outputDomain(x);
    return result;
}

void itavo_resetDomain(ITavo* x)
{
    itavo_applyDomainProperty(x, gensym("reset"), {});
}
