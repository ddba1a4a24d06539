// File dialogs and drops, in which a script stands for the user.
//
// An answer waits for the next dialog; without one the dialog is cancelled at once.

#include <filesystem>
#include <optional>
#include <utility>

#include "internal.h"

namespace fs = std::filesystem;

namespace {

std::optional<std::string> nextAnswer;
std::string nextOpenPrompt, nextSavePrompt;
std::string latest;

/** The four characters of a type code, as far as they are characters. */
std::string typeName(t_fourcc code)
{
    std::string name;
    for (int shift = 24; shift >= 0; shift -= 8) {
        const char c = (char)(code >> shift);
        if (c > ' ' && c <= '~') name += c;
    }
    return name;
}

/** Shows a dialog: notes what it asks, and answers what the script chose. */
std::optional<fs::path> ask(const char* kind, std::string& prompt, const char* offered, const t_fourcc* types,
                            short count)
{
    std::vector<t_atom> question(2);
    atom_setsym(&question[0], gensym(kind));
    atom_setsym(&question[1], gensym(std::exchange(prompt, "").c_str()));
    if (offered) atom_setsym(&question.emplace_back(), gensym(offered));
    for (short i = 0; types && i < count; i++)
        atom_setsym(&question.emplace_back(), gensym(typeName(types[i]).c_str()));
    latest = host::textOf((long)question.size(), question.data());

    const auto answer = std::exchange(nextAnswer, std::nullopt);
    if (!answer) return {};
    std::error_code ignored;
    return fs::absolute(*answer, ignored).lexically_normal();
}

/** Splits the chosen path as callers want it; non-zero when there is none. */
short choose(const std::optional<fs::path>& chosen, char* name, short* vol)
{
    if (!chosen || !name || !vol) return 1;
    const std::string file = chosen->filename().string();
    if (file.size() >= MAX_FILENAME_CHARS) return 1;
    strncpy_zero(name, file.c_str(), MAX_FILENAME_CHARS);
    *vol = host::folderNumber(chosen->parent_path().string());
    return 0;
}

/** A file that is being dragged, and what the box under it wants of it. */
struct Drag
{
    t_object header;
    t_symbol* path;
    t_symbol* message;
    t_atomarray* atoms;
};

void drag_free(Drag* x)
{
    object_free(x->atoms);
}

t_class* dragClass()
{
    static t_class* c = class_new("jdrag", nullptr, asMethod(&drag_free), sizeof(Drag), nullptr, A_CANT, 0);
    return c;
}

/** Asks one of the box's methods for drags. */
void offer(t_object* box, const char* question, Drag* drag)
{
    if (drag->message || !box->o_class->methods.contains(gensym(question))) return;
    t_object* view = jpatcher_get_firstview(jbox_get_patcher(box));
    object_method(box, gensym(question), drag, view);
}

}

void host::answerDialog(const std::string* path)
{
    nextAnswer = path ? std::optional(*path) : std::nullopt;
}

std::string host::latestDialog()
{
    return latest;
}

void open_promptset(const char* text)
{
    nextOpenPrompt = text ? text : "";
}

void saveas_promptset(const char* text)
{
    nextSavePrompt = text ? text : "";
}

short open_dialog(char* name, short* volptr, t_fourcc* typeptr, const t_fourcc* types, short ntypes)
{
    const short cancelled = choose(ask("open", nextOpenPrompt, nullptr, types, ntypes), name, volptr);
    if (cancelled) return cancelled;
    char whole[MAX_PATH_CHARS];
    short folder = 0;
    t_fourcc type = 0;
    if (path_topathname(*volptr, name, whole) == 0) locatefile_extended(whole, &folder, &type, nullptr, 0);
    if (typeptr) *typeptr = type;
    return 0;
}

short saveasdialog_extended(char* name, short* vol, t_fourcc* type, const t_fourcc* typelist, short numtypes)
{
    if (type && typelist && numtypes > 0) *type = typelist[0];
    return choose(ask("save", nextSavePrompt, name, typelist, numtypes), name, vol);
}

short getfolder(short* vol)
{
    const auto chosen = ask("folder", nextOpenPrompt, nullptr, nullptr, 0);
    if (!chosen || !vol) return 1;
    *vol = host::folderNumber(chosen->string());
    return 0;
}

void host::dropFile(t_object* box, const std::string& path)
{
    auto* drag = (Drag*)object_alloc(dragClass());
    std::error_code ignored;
    drag->path = gensym(fs::absolute(path, ignored).lexically_normal().c_str());
    drag->atoms = atomarray_new(0, nullptr);
    offer(box, "acceptsdrag_locked", drag);
    offer(box, "acceptsdrag_unlocked", drag);
    if (drag->message) {
        t_atom file;
        atom_setsym(&file, drag->path);
        atomarray_appendatom(drag->atoms, &file);
        long ac = 0;
        t_atom* av = nullptr;
        atomarray_getatoms(drag->atoms, &ac, &av);
        deliverOrComplain(box, 0, drag->message, ac, av);
    } else {
        object_error(box, "doesn't take dropped files");
    }
    object_free(drag);
}

long jdrag_matchdragrole(t_object*, t_symbol* role, long)
{
    return role == gensym("file");
}

void jdrag_box_add(t_object* drag, t_object*, t_symbol* message, long ac, const t_atom* av)
{
    auto* x = (Drag*)drag;
    x->message = message;
    atomarray_setatoms(x->atoms, ac, av);
}
