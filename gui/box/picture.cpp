// "writepict": what the box shows, as a PNG or JPEG file of the editors' size.

#include "container/files/paths.h"
#include "editors/container/editorContainer.h"
#include "gui/box/screen.h"
#include "gui/box/work.h"
#include "gui/bridge/editorHost.h"
#include "gui/tables/access.h"
#include "maxhelpers/liveObjects.h"
#include "maxhelpers/newFile.h"

#include <fstream>

namespace {

constexpr uint32_t fileType(const char (&code)[5])
{
    return uint32_t(code[0]) << 24 | uint32_t(code[1]) << 16 | uint32_t(code[2]) << 8 | uint32_t(code[3]);
}

std::string askForFile(long ac, const t_atom* av)
{
    constexpr uint32_t types[] = {fileType("PNG "), fileType("JPEG")};
    return ac > 0 && av->a_type == A_SYM ? tavoFile_getDefaultPathName(av->a_w.w_sym->s_name)
                                         : tavoFile_saveDialog(types);
}

juce::Image takePicture(ITavo* x)
{
    itavo_settleViews(x);
    const ITavoEntry entry(x);
    // Waits for writers, because no later paint corrects a file.
    const ContainerLock lock(tavoObj_container(&x->obj));
    if (itavo_takeInvalidLayers(x)) jbox_redraw(&x->obj.object);
    EditorContainer& editors = x->views->editors();
    if (editors.getBounds().isEmpty()) return {};
    juce::Image picture(juce::Image::ARGB, editors.getWidth(), editors.getHeight(), true);
    using enum EditorLayer;
    for (const EditorLayer layer : {background, cursor, highlight, progress}) {
        juce::Graphics g(picture);
        editors.paintLayer(g, layer);
    }
    return picture;
}

bool write(const juce::Image& picture, juce::ImageFileFormat&& format, const std::string& path)
{
    juce::MemoryOutputStream bytes;
    if (picture.isNull() || !format.writeImageToStream(picture, bytes)) return false;
    TavoNewFile file(path.c_str());
    std::ofstream out(file.path(), std::ios::binary);
    out.write(static_cast<const char*>(bytes.getData()), std::streamsize(bytes.getDataSize()));
    out.close();
    return out && file.takePlace();
}

}

void itavo_writePict(ITavo* x, t_symbol*, long ac, t_atom* av)
{
    if (ac > 1) return itavo_error(x, "several words for a picture: put a name with blanks into quotes");
    const TavoWeakObject box(x); // the patch may free the box while the dialog is open
    std::string path = askForFile(ac, av);
    if (path.empty() || !box) return;
    const std::string extension = tavoFile_getExtension(path);
    const bool isJpeg = extension == "jpeg" || extension == "jpg";
    if (!isJpeg) path = tavoFile_withoutExtension(path) + ".png";
    const juce::Image picture = takePicture(x);
    if (!(isJpeg ? write(picture, juce::JPEGImageFormat(), path)
                 : write(picture, juce::PNGImageFormat(), path)))
        itavo_error(x, "cannot write picture %s", path.c_str());
}
