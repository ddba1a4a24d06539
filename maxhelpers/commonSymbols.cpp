// A text's place in the list is its index. The comma and the empty text are entries like all others, and
// sorting or tidying the list would give other externals wrong symbols.

#include "maxhelpers/commonSymbols.h"

#include <iterator>

t_symbol** _dovramax_common_symbols = nullptr;

namespace {

// Ten to a line: the first stands at index 0, 10, 20 …
// clang-format off
constexpr const char* texts[] = {
    "active", "add", "air", "annotation", "anchor", "angular", "aperture", "append", "area", "areas",
    "attr_modified", "autodrywet", "autofrontback", "axis", "az", "azim", "azimelev", "azimuth", "background", "backgroundcolor",
    "bang", "barycenter", "binaural", "bitdepth", "bgcolor", "blocksize", "bpatcher", "bpc", "bril", "buffer",
    "buffering", "buffername", "buffer_modified", "buffersize", "buffer~", "bug", "bypass", "cascade", "cascades", "category",
    "channel", "cluster", "clear", "cm", "color", "colormap", "column", ",", "count", "crit",
    "crossfadetime", "cursor", "cursorcolor", "cutoff", "curvecolor", "dB", "dblclick", "decoding", "default", "deg",
    "delay", "delays", "description", "digest", "direct", "directeq", "dirty", "dist", "distr", "distance",
    "dontreset", "done", "doppler", "down", "drywet", "drop", "dropmode", "dsp_add64", "dynamic", "early",
    "echodensity", "emitter", "", "enabled", "end", "enumvals", "error", "face", "fact", "fadein",
    "fadeout", "false", "fftsize", "fh", "filelist", "filename", "filesaved", "filesize", "filter", "fir",
    "fgcolor", "fl", "float", "float64", "folder", "font", "free", "freq", "freqs", "format",
    "front", "frontback", "frontal", "fullpath", "FullPacket", "g0", "G0", "gh", "Gh", "gl",
    "Gl", "gm", "Gm", "gain", "gains", "getname", "globalsymbol_binding", "globalsymbol_unbinding", "grids", "gridcolor",
    "groupref", "header", "heaviness", "height", "hidden", "hint", "ignoreclick", "iir", "irsaved", "image",
    "infinite", "inputdelay", "inputlevel", "interpolationmode", "interpolationtime", "invisible", "iterations", "kemar", "KEMAR", "kurtosis",
    "label", "latency", "length", "level", "levels", "list", "listener", "liveness", "locked", "long",
    "lookat", "low", "m", "magnitude", "marker", "markerspos", "matrix", "max", "maxvalue", "maxorder",
    "min", "minvalue", "mode", "mouse", "mm", "multipleoutlets", "mute", "name", "namespace", "nativewindow",
    "nearfield", "noise", "none", "norm", "normalize", "null", "numanchors", "numchannels", "numcols", "numdelays",
    "numinputs", "numinternals", "numleds", "nummarkers", "numoutputs", "numrows", "numsources", "numreverbs", "numspeakers", "offset",
    "omni", "options", "order", "orientation", "output", "outputlevel", "overlap", "oversampling", "overwrite", "panning",
    "parallel", "parameter_enable", "params", "patching_position", "patching_rect", "patching_size", "patcherview", "pause", "peak", "peakhold",
    "peripheric", "perform", "phase", "phi", "pitch", "post", "pres", "presentation", "presentation_position", "presentation_rect",
    "presentation_size", "progress", "Q", "rad", "radius", "ramp", "rate", "recallpreset", "receiver", "rect",
    "remove", "renderer", "reset", "reverb", "rms", "robust", "roll", "rolloff", "room", "roomsize",
    "route", "row", "rt10", "rt20", "rt30", "samplerate", "samples", "selected", "selection", "selstart",
    "selend", "shape", "showcursor", "size", "sizeinsamps", "solo", "soundspeed", "source", "sources", "sourcecolor",
    "orbonamespace", "span", "speaker", "speakers", "spread", "spreadxyz", "sr", "standard", "start", "status",
    "stereo", "subgain", "subtype", "sum", "symbol", "tab", "taps", "thickness", "threshold", "times",
    "tmax", "tod", "top", "tr0", "trl", "trm", "trh", "trans2bin", "trim", "true",
    "type", "units", "unwrap", "varname", "verbose", "velocity", "viewername", "visible", "vzoom", "warning",
    "waveform", "wclose", "weights", "wfs", "width", "window", "windowmoveable", "windowresizeable", "windowsize", "windowtitle",
    "windowtopleft", "x", "xy", "xyz", "y", "ymax", "ymin", "yaw", "z", "zoom",
    "zoomfactor", "zoomlock", "ad", "ade", "ae", "aed", "azim++", "dist++", "dist*=", "elev",
    "elevation", "elev++", "orbo3", "x++", "y++", "z++", "airfreq", "cluster_distr", "cluster_end", "cluster_start",
    "crossearselection", "dbap", "delayscorrection", "distanceattenuation", "early_distr", "early_end", "early_shape", "early_start", "early_width", "env",
    "hlshelf", "panr", "transaural", "sourcespositions", "speakerspositions", "hrtffile", "nearfieldhrtffile", "nfcompensationfilters", "warmth", "prer",
    "revp", "gainscorrection", "sourcemute", "sourcesolo", "pan_rev", "modaldensity", "vbap", "vbap2d", "hoa2d", "hoa3d",
    "nfchoa2d", "nfchoa3d", "orientationmode", "reverb_start", "roomairabsorption", "roomairrolloff", "numcascades", "reverberance", "listenerposition", "listeneryaw",
    "listenerpitch", "listenerroll", "transauralfile", "showaperture", "showcriteria", "showviewer", "speakerseq", "speakerstimealignment", "reverbid", "rpy",
    "outputfiltersfreq", "outputfiltersQ", "outputfiltersgain", "outputfilterstype", "sourceairabsorption", "roomactive", "_parameter_initial", "_parameter_initial_enable", "_parameter_invisible", "_parameter_longname",
    "_parameter_order", "_parameter_shortname", "_parameter_type", "annotation_name",
};
// clang-format on
static_assert(std::size(texts) == dovramax::NumCommonSymbols);

t_symbol* symbols[dovramax::NumCommonSymbols];

}

t_symbol** dovramax::dovramax_common_symbols_gettable()
{
    for (int i = 0; i < NumCommonSymbols; i++) symbols[i] = gensym(texts[i]);
    return symbols;
}

t_symbol** dovramax::InitCommonSymbols()
{
    common_symbols_init();
    return _dovramax_common_symbols = dovramax_common_symbols_gettable();
}

void class_initDovraMax(t_class*)
{
    dovramax::InitCommonSymbols();
}
