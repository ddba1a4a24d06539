// The state that every view has, in small records by subject, with the values that a new view starts from.
//
// Anybody may read them. Where `WexaEditor` has a setter, write through it: it also reaches the editors inside the
// view, and derives what depends on the value.
#pragma once

#include "editors/framework/interfaces/editorAtom.h"
#include "editors/framework/interfaces/numbers.h"

#include <juce_graphics/juce_graphics.h>
#include <optional>
#include <vector>

using Indices = std::vector<int>;

/** The values that a view shows. */
struct EditorBounds
{
    ValueRange shown{0, 1};
    ValueRange data{0, 1};          // as last computed from the data
    std::optional<ValueRange> user; // as last given; they return when the automatic modes are switched off
    bool areDefault = true;         // until any are set
    int autoBounds = 0;             // 0 off, 1 extrema, 2 second extrema
    int mainAutoBounds = 0;         // the same for the whole box; wins over `autoBounds`

    int autoMode() const { return mainAutoBounds > 0 ? mainAutoBounds : autoBounds; }
    bool areAutomatic() const { return autoBounds != 0 || mainAutoBounds != 0; }
};

/** Where a view's data lie in the domain. Sampled views have frame i at `getFrameOrigin` + i * scale. */
struct EditorDomain
{
    double scale = 1;            // ms a frame, for frames at a steady rate
    double shift = 0;            // ms by which the user has moved the frames from their own times
    ValueRange data{0, 1};       // as last computed from the data
    juce::String align = "time"; // views with the same word share a domain
};

/** A colour that follows others until it is set. */
struct DerivedColour
{
    juce::Colour colour;
    bool isAutomatic = true;
};

struct EditorColours
{
    static inline const juce::Colour defaultBackground{0xffffffff}, defaultForeground{0xff000000},
        defaultHighlight{0xff9acd32}, lightGrey{0xffd3d3d3};

    juce::Colour background = defaultBackground;
    juce::Colour foreground = defaultForeground;
    juce::Colour stave = defaultForeground;
    juce::Colour highlight = defaultHighlight;
    juce::Colour progress, defaultProgress;
    DerivedColour selection, envelope, inactive;
    float selectionAlpha = 0.6f; // of the automatic selection colour; some views choose another

    juce::String modeName;
    std::vector<juce::Colour> pattern;
    juce::StringArray patternNames;
    std::vector<double> weights; // of single columns in the mode "foreshades"; those behind the list have 0
    juce::Colour gradientStart = defaultForeground, gradientEnd = defaultBackground;
    juce::StringArray gradientNames{"black", "white"};
    bool foregroundGradientOn = false;
    std::vector<ValueRange> map; // "depth": the values that the colours span, for each parameter
    int mapSize = 0;             // how many ranges the view keeps

    float backgroundAlpha = 0; // the container's opacity
    float opacity = 0;         // how far the columns that are not foremost fade
};

struct EditorStyle
{
    int fontSize = 10;
    int fontStyle = 0; // JUCE's style flags
    juce::String fontName = "Arial";
    int thickness = 1;
    double pointDiameter = 5;
    int inset = 0;
    int foremostColumn = 0;
    bool showPoints = true; // "pointsinshape"
    bool showMeans = false;
    bool showName = false;
    bool showExtraInfo = false; // the bounds
    bool showValueAxis = false; // the shown domain
    bool showColumnNames = false;
    bool inspectorVisible = true;
    juce::String layoutName; // of the view's columns: "juxtaposed" or "superposed"
};

/** A view's place among the others. */
struct EditorPlacement
{
    juce::String editorName;
    juce::String placeholderLabel; // also the name of its tab
    juce::String mixedLayout = "superposed";
    int displayOrder = -1;
    bool visible = true; // false collapses the view to its placeholder
    bool isForemost = false;
    bool hideNotForemost = false;
    bool hasRangeRuler = true;
    bool bypassImageCache = false; // never stretch the old picture to a new size
    int linkedTrackNumber = -1;
    juce::String linkedTrackId; // wins over the number
    juce::String snapConfig;    // how thumbnails show the view, and two items of that text:
    juce::String snapInterface;
    bool snapVisible = true;
};

/** Which buffers' tracks a view draws, and how. */
struct EditorBuffers
{
    bool allBuffersVisible = false; // else only the current buffer is drawn, and the rest here has no effect
    bool allBuffersShown = true;    // else only those of `visibleIndices` count as visible
    Indices visibleIndices;
    bool hiddenByHand = false; // clicks have made `visibleIndices`, not a message
    Indices inactiveIndices;
    int referenceIndex = 0; // the one buffer that `otherFade` leaves alone, or -1
    float otherFade = 0;
    bool drawInvisible = false;
    float invisibleFade = 0.9f;
    juce::Colour invisibleColour = EditorColours::lightGrey;
    bool useInvisibleColour = false;
    juce::Colour inactiveColour = EditorColours::lightGrey;
};

enum class HighlightMode
{
    index,
    indexAndBuffer
};

enum class ProgressMode
{
    rectangle,
    bar,
    foreground
};

/** What is drawn on the layers above the view. */
struct EditorOverlays
{
    HighlightMode highlightMode = HighlightMode::index;
    ProgressMode progressMode = ProgressMode::bar;
    double progress = -1;
    bool showProgress = false;
};

enum HeaderVisibility : int
{
    allHeaders,
    columnHeaders,
    rowHeaders,
    noHeaders
};

enum ToolbarVisibility : int
{
    toolbarInvisible,
    toolbarShown,
    toolbarRetractable
};

/** The look of views that are tables. */
struct EditorTableStyle
{
    static inline const juce::Colour defaultGrid{240, 240, 240},
        defaultHeaderBorder = juce::Colour(220, 220, 220).darker(0.1f);

    int headerVisible = allHeaders;
    int headerFontStyle = juce::Font::italic;
    juce::String headerFontName = "Arial";
    juce::Colour headerBackground = EditorColours::defaultBackground;
    juce::Colour headerForeground = EditorColours::defaultForeground;
    juce::Colour headerBorder = defaultHeaderBorder;
    juce::Colour grid = defaultGrid;
    bool gridVisible = true;
    bool scrollbarsVisible = true;
    int toolbarVisible = toolbarRetractable;
};

/** Which columns of the track a view shows. */
struct EditorColumns
{
    Indices visibleIndices;
    juce::StringArray visibleNames; // also the visible columns of a summary
    std::vector<EditorAtom> chosen; // the visible columns as the user gave them, if any was given by name
    juce::StringArray order;
    juce::StringArray additionalSummaryColumns;
};

/** The texts in which the parameters of a view were last given. The views keep the parameters themselves. */
struct EditorParamTexts
{
    juce::String columns, displayRanges, autoDisplayRanges, dataRanges;
    juce::String temporaryColumns;       // pairs of parameter and column
    juce::String temporaryDisplayRanges; // triples of parameter, lower and upper end
};

/** What the mouse is doing in a view. Off screen JUCE knows nothing of hovering, so that is kept here too. */
struct EditorGestures
{
    bool areaSelecting = false;
    /** The track in which the place for a paste was clicked, or set by a message: its `identify` number. The
        view may show another track now. */
    int64_t placeTrack = 0;
    bool regionSelecting = false;
    bool dragging = false;
    bool drawing = false;
    std::optional<juce::Point<int>> hover;
    std::optional<juce::Path> lasso;
    std::optional<juce::Rectangle<int>> zoomRectangle;
};

/** A press of the mouse and how far it has been dragged since, in pixels of the view. */
struct MouseDrag
{
    juce::Point<int> press;
    juce::Point<int> distance;
    bool shift = false;
    bool alt = false;

    juce::Point<int> pointer() const { return press + distance; }
};

/** Whether two pixels are so near that they belong to one click or double click: hands shake. */
inline bool areOneClick(juce::Point<int> press, juce::Point<int> pixel)
{
    constexpr int reach = 5;
    const juce::Point<int> way = press - pixel;
    return std::max(std::abs(way.x), std::abs(way.y)) <= reach;
}

/** The strip of a view in which one column is drawn: its first x or y pixel on the value axis, and its size. */
struct ColumnBand
{
    int start = 0;
    int size = 0;
};
