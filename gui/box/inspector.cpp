// What the application's inspector offers for the current view: which of the "view_" attributes mean
// something for its kind, and what may be chosen for them. Attributes are named here without that prefix.

#include "core/support/hash.h"
#include "editors/container/editorContainer.h"
#include "gui/box/work.h"
#include "gui/bridge/conversions.h"
#include "gui/bridge/editorHost.h"
#include "gui/properties/viewProperties.h"

#include <max/max.h>

namespace {

#define PROGRESS " showprogress progresscolor progressmode"
#define PLOT PROGRESS " showname domainalign"
#define FONT " fontsize fontstyle fontname"
#define BOUNDS " bounds autobounds"
#define CURVE PLOT BOUNDS " shape envelopecolor"
#define COLUMNS                                                                                              \
    CURVE FONT " thickness opacity foremost colormode layout visibleindices showcolnames visiblecolumns "    \
               "domainoffset colorpattern"
#define SOME_BUFFERS " visiblebufferindices allbuffersvisible buffersopacity foremostvisiblebuffer"
#define BUFFERS                                                                                              \
    SOME_BUFFERS " showinvisiblebuffers invisiblebuffersopacity invisiblebufferscolor inactivebufferindices"
#define RANGES " paramdisplayrange paramautodisplayrange paramdatarange depth"
#define TABLE                                                                                                \
    FONT " header_visible header_fgcolor header_bgcolor header_bordercolor header_fontstyle header_fontname" \
         " grid_visible grid_color scrollbars_visible toolbar_visible columnsize rowsize"

constexpr const char* waveShapes = "lines steps points zerosteps envelope peaks zeropeaks linesteps";
constexpr const char* curveShapes = "bpf steps envelope fixedsteps linesteps peaks zeropeaks";
constexpr const char* boundsModes = "off minmax reminmax meanstddev";
constexpr const char* columnBoundsModes = "off minmax reminmax meanstddev mainminmax";
constexpr const char* columnColours = "fgcolor rainbow pattern gradient foreshades";

struct Offer
{
    std::string_view kind;
    const char* enabled;
    const char* untouched = ""; // attributes that keep their state; all others are greyed out
    // What the inspector offers as values of each attribute: "-" for nothing, null to keep the present
    // choices.
    const char* shape = "-";
    const char* mode = "-";
    const char* autoBounds = nullptr;
    const char* colourMode = nullptr;
    const char* highlightMode = "-";
};

constexpr Offer offers[] = {
    {.kind = "wave",
     .enabled = CURVE " thickness showmean domainoffset",
     .untouched = "inset",
     .shape = waveShapes,
     .autoBounds = boundsModes},
    {.kind = "multiwave",
     .enabled = COLUMNS " showmean",
     .untouched = "inset",
     .shape = waveShapes,
     .autoBounds = columnBoundsModes,
     .colourMode = columnColours},
    {.kind = "bpf",
     .enabled = CURVE BUFFERS " pointsinshape thickness pointdiam",
     .untouched = "domainoffset inset",
     .shape = curveShapes,
     .autoBounds = boundsModes},
    {.kind = "multibpf",
     .enabled = COLUMNS " pointsinshape pointdiam",
     .untouched = "inset",
     .shape = curveShapes,
     .autoBounds = columnBoundsModes,
     .colourMode = columnColours},
    {.kind = "spline",
     .enabled = CURVE " mode pointdiam domainoffset",
     .untouched = "inset",
     .shape = "spline envelope splinerect enveloperect",
     .mode = "quadratic cubic quadraticlocked cubiclocked",
     .autoBounds = boundsModes},
    {.kind = "markers",
     .enabled = PLOT FONT SOME_BUFFERS " shape paramcols thickness inactivecolor domainoffset allowinspector",
     .untouched = "highlight_mode",
     .shape = "slight solid",
     .highlightMode = nullptr},
    {.kind = "matrix", .enabled = TABLE, .untouched = "showname"},
    {.kind = "info", .enabled = TABLE},
    {.kind = "summary",
     .enabled = TABLE PROGRESS " visiblesummarycolumns columnsizes columnorder",
     .untouched = "inactivecolor"},
    {.kind = "sonogram",
     .enabled = PLOT BOUNDS RANGES " opacity colormode colorgradientbounds domainoffset",
     .untouched = "inset",
     .autoBounds = boundsModes,
     .colourMode = "fgcolor rainbow"},
    {.kind = "pixels",
     .enabled = PLOT RANGES " bounds colormode domainoffset",
     .colourMode = "fgcolor rainbow binary"},
    {.kind = "score",
     .enabled = PLOT BOUNDS " shape stavecolor colormode colorgradientbounds paramcols domainoffset inset",
     .shape = "staves pianoroll",
     .autoBounds = "off minmax reminmax",
     .colourMode = "fgcolor rainbow faderainbow gradient"},
    {.kind = "scatterplot",
     .enabled = PLOT BOUNDS RANGES BUFFERS
     " paramcols highlight_color highlight_mode inactivecolor linkedtrackid domainoffset",
     .untouched = "visibleindices",
     .autoBounds = boundsModes,
     .highlightMode = "index indexandbuffer"},
    {.kind = "traces",
     .enabled =
         PLOT RANGES " shape bounds colormode fgcolorgradient colorgradientbounds paramcols domainoffset",
     .untouched = "highlight_mode inset",
     .shape = "lines steps",
     .colourMode = "fgcolor rainbow faderainbow",
     .highlightMode = nullptr},
};
constexpr Offer withoutView = {.kind = "", .enabled = PROGRESS, .untouched = "invisiblebufferscolor inset"};

using Names = std::vector<t_symbol*>;

Names attributesIn(const char* words)
{
    Names names;
    for (const juce::String& word : juce::StringArray::fromTokens(words, false))
        if (word.isNotEmpty()) names.push_back(itavo_stringToSymbol("view_" + word));
    return names;
}

/** The attributes that only some kinds of view enable. All other attributes are never greyed out. */
Names switchedAttributes()
{
    Names all;
    for (const Offer& offer : offers)
        for (t_symbol* name : attributesIn(offer.enabled))
            if (std::ranges::count(all, name) == 0) all.push_back(name);
    return all;
}

void setChoices(ITavo* x, const char* attribute, const char* choices)
{
    if (choices) object_attr_addattr_parse(&x->obj.object, attribute, "enumvals", gensym("atom"), 0, choices);
}

void applyOffer(ITavo* x, const Offer& offer)
{
    static const Names switched = switchedAttributes();
    const Names enabled = attributesIn(offer.enabled), untouched = attributesIn(offer.untouched);
    for (t_symbol* name : switched)
        if (std::ranges::count(untouched, name) == 0)
            object_attr_setdisabled(x, name, std::ranges::count(enabled, name) == 0);
    setChoices(x, "view_shape", offer.shape);
    setChoices(x, "view_mode", offer.mode);
    setChoices(x, "view_autobounds", offer.autoBounds);
    setChoices(x, "view_colormode", offer.colourMode);
    setChoices(x, "view_highlight_mode", offer.highlightMode);
}

std::string interfacesOf(const WexaEditor& editor)
{
    const DataRead read(*editor.getInterface(), editor.data);
    std::string kinds;
    for (const InterfaceChoice& choice : editor.getInterface()->getInterfaces(editor.data))
        kinds += (kinds.empty() ? "" : " ") + std::string(choice.kind);
    return kinds;
}

void itavo_setViewTrackEnum(ITavo* x)
{
    std::vector<t_atom> names;
    for (const auto& editor : x->views->editors().getEditors())
        names.push_back(tavoAtom_fromSym(itavo_stringToSymbol(editor->getEditorName())));
    if (names.empty()) return setChoices(x, "view_track", "0");
    object_attr_addattr_atoms(&x->obj.object, "view_track", "enumvals", gensym("atom"), 0,
                              std::min(long(names.size()), long(itavoMaxTrackViews)), names.data());
}

/** Sets the choices and greys out attributes for the current view. */
void itavo_refreshViewAttributes(ITavo* x)
{
    const WexaEditor* editor = x->views->getEditor(ViewIndex(x->settings.viewTrack));
    setChoices(x, "view_interface", editor ? interfacesOf(*editor).c_str() : "-");
    const Offer* offer = std::ranges::find(offers, editor ? editor->getInterface()->kind : "", &Offer::kind);
    applyOffer(x, offer != std::end(offers) ? *offer : withoutView);
}

}

void itavo_refreshViewAttributeLists(ITavo* x)
{
    itavo_refreshViewAttributes(x);
    itavo_setViewTrackEnum(x);
}

void itavo_touchViewAttributes(ITavo* x)
{
    itavo_touch(x, gensym("view_track"));
    for (const ViewProperty* property : viewPropertiesIn<&PropertyOptions::inInspector>())
        if (property->options.inInspector > 0)
            itavo_touch(x, itavo_stringToSymbol("view_" + itavo_keyOf(*property)));
}
