// Which view shows which interface. A new view is a new row.

#include "editors/framework/editor/editor.h"

#include <string_view>

namespace {

struct Row
{
    std::string_view interfaceName;
    ViewCreator* create;
};

constexpr Row views[] = {
    // clang-format off
    {"wave", &createWaveEditor},
    {"buffer_wave", &createWaveEditor},
    {"multiwave", &createMultiwaveEditor},
    {"buffer_multiwave", &createMultiwaveEditor},
    {"pixels", &createPixelsEditor},
    {"buffer_pixels", &createPixelsEditor},
    {"sonogram", &createSonogramEditor},
    {"markers", &createMarkersEditor},
    {"bufferchooser_markers", &createIndexChooserMarkersEditor},
    {"score", &createScoreEditor},
    {"traces", &createTracesEditor},
    {"bpf", &createBpfEditor},
    {"multibpf", &createMultibpfEditor},
    {"spline", &createSplineEditor},
    {"matrix", &createMatrixEditor},
    {"buffer_matrix", &createMatrixEditor},
    {"info", &createMatrixEditor},
    {"buffers_info", &createMatrixEditor},
    {"buffers_summary", &createMatrixEditor},
    {"summary", &createSummaryEditor},
    {"scatterplot", &createScatterplotEditor},
    // clang-format on
};

}

std::unique_ptr<WexaEditor> createView(const ViewBinding& binding)
{
    for (const Row& row : views)
        if (row.interfaceName == binding.table.name) return row.create(binding);
    // A table with a name of its own says by its kind which view suits it.
    for (const Row& row : views)
        if (row.interfaceName == binding.table.kind) return row.create(binding);
    return nullptr;
}
