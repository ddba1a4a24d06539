// The message "domain": which part of the axis that all views share is shown.

#include "core/support/atomValues.h"
#include "core/support/hash.h"
#include "editors/container/domainEngine.h"
#include "editors/container/editorContainer.h"
#include "gui/box/screen.h"
#include "gui/bridge/editorHost.h"

namespace {

std::optional<double> numberAt(std::span<const t_atom> atoms, size_t i)
{
    return i < atoms.size() && tavoAtom_isNumber(atoms[i]) ? std::optional(tavoAtom_getNumber(atoms[i]))
                                                           : std::nullopt;
}

/** No value for -1, which means "keep the present one": no extent is negative. */
std::optional<double> unlessKept(std::optional<double> number)
{
    return number == -1 ? std::nullopt : number;
}

/** The ends that the keyword "min", "max" or "bounds" makes of the present ones, in any order. With "min" and
    "max", a second number is the width of the new range. */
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

bool hasViews(const ITavo* x)
{
    return x->views->getNumEditors() > 0;
}

/** The part that is shown, or without views, the one that the first views will show. */
ValueRange shownDomain(const ITavo* x)
{
    return hasViews(x) ? x->views->editors().getDomain().shown : x->settings.domain;
}

void show(ITavo* x, ValueRange part)
{
    if (hasViews(x))
        x->views->editors().domainEngine().setDomain(part);
    else
        x->screen->awaitedDomain = x->settings.domain = part;
}

void showAll(ITavo* x)
{
    x->screen->awaitedDomain.reset();
    x->screen->givenDomain = {};
    if (hasViews(x)) x->views->editors().domainEngine().resetDomain();
}

void setEnds(ITavo* x, std::string_view keyword, double first, std::optional<double> second)
{
    GivenEnds& given = x->screen->givenDomain;
    const ValueRange ends = withEnds(given.orElse(shownDomain(x)), keyword, first, second);
    if (ends.extent() != 0) show(x, between(ends.lower, ends.upper));
    given = {ends, shownDomain(x)};
}

/** Returns 1, 0 or -1 like `itavo_applyDomainProperty`. */
int applyDomainMessage(ITavo* x, std::string_view keyword, std::span<const t_atom> atoms)
{
    if (keyword == "reset") {
        showAll(x);
        return 1;
    }
    if (!setsEnds(keyword) && keyword != "range" && keyword != "morva") return 0;
    const auto first = numberAt(atoms, 0), second = numberAt(atoms, 1);
    if (!first) return -1;
    if (setsEnds(keyword)) {
        setEnds(x, keyword, *first, second);
    } else if (hasViews(x)) {
        DomainEngine& engine = x->views->editors().domainEngine();
        if (keyword == "range") engine.setDomainCentreAndRange({}, unlessKept(first));
        if (keyword == "morva") engine.setDomainCentreAndRange(first, unlessKept(second));
    }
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
    const int result = applyDomainMessage(x, keyword->s_name, atoms);
    if (result > 0) x->settings.domain = shownDomain(x);
    if (result > 0) itavo_refreshLayers(x);
    outputDomain(x);
    return result;
}

void itavo_showDomainAgain(ITavo* x, ValueRange part)
{
    if (hasViews(x)) show(x, part);
    x->settings.domain = shownDomain(x);
    itavo_refreshLayers(x);
    outputDomain(x);
}

void itavo_resetDomain(ITavo* x)
{
    itavo_applyDomainProperty(x, gensym("reset"), {});
}
