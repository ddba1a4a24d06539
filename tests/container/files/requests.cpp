// File requests during which the container, its buffers and tracks, or the box change.

#include "container/files/requests.h"
#include "container/box/tavoClass.h"
#include "container/clipboard/store.h"
#include "container/messages/reply.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "tests/container/runningData.h"

#include <filesystem>

namespace {

using Lines = std::vector<std::string>;

class FileRequests : public RunningData
{
protected:
    FileRequests()
    {
        tavoClipboard_init();
        tavo_initClass();
        t_object* source = host::makeBox("source", "tavo source");
        send(source, "addtrack", gensym("level"));
        send(source, "writeall", file);
        host::settle();
        takeConsole();
    }
    ~FileRequests() override { std::filesystem::remove_all(folder); }

    static void send(t_object* box, const char* message, t_symbol* word)
    {
        t_atom atom;
        atom_setsym(&atom, word);
        host::send(box, 0, gensym(message), 1, &atom);
    }

    static std::string makeFolder()
    {
        std::string name = std::filesystem::temp_directory_path() / "fileRequests.XXXXXX";
        return mkdtemp(name.data());
    }

    const std::string folder = makeFolder();
    t_symbol* const file = gensym((folder + "/saved.tavo").c_str());
};

}

TEST_F(FileRequests, indicesThatDoNotExistAreAFailure)
{
    MaxTavo* data = maxTavo_findByName(gensym("source"));
    const struct
    {
        int (*run)(TavoArgs&, TavoFileRequest&);
        int buffer, trackIndex, status;
        const char* problem;
    } cases[] = {
        {maxTavo_readFile, 1, -1, TavoFileInvalidBuffer, "invalid buffer index 2 in ask message"},
        {maxTavo_readFile, 0, 1, TavoFileFailed, "invalid track index 2 in ask message"},
        {maxTavo_writeFile, 1, -1, TavoFileInvalidBuffer, "invalid buffer index 2 in ask message"},
        {maxTavo_writeFile, 0, 1, TavoFileFailed, "invalid track index 2 in ask message"},
    };
    for (const auto& [run, buffer, trackIndex, status, problem] : cases) {
        int answered = 0;
        TavoReplyList pending;
        const TavoReplyCallback note = [](void* owner, const TavoReply& reply) {
            *static_cast<int*>(owner) = reply.status;
        };
        const TavoContext context = {
            .data = data, .warn = &data->object, .reply = tavoReply_new(&answered, pending, note, nullptr)};
        TavoArgs args(context, gensym("ask"), 0, nullptr);
        TavoFileRequest request{.buffer = buffer, .trackIndex = trackIndex, .file = file};
        EXPECT_EQ(run(args, request), status);
        host::settle();
        EXPECT_EQ(answered, status);
        EXPECT_EQ(takeConsole(), Lines{problem});
    }
}

TEST_F(FileRequests, whatIsDoneInPartIsToldAndDone)
{
    MaxTavo* data = maxTavo_findByName(gensym("source"));
    const TavoContext context = {.data = data, .warn = &data->object};
    const auto run = [&](int (*request)(TavoArgs&, TavoFileRequest&), t_symbol* path) {
        TavoArgs args(context, gensym("ask"), 0, nullptr);
        TavoFileRequest whole{.file = path};
        EXPECT_EQ(request(args, whole), TavoFileDone);
        return takeConsole();
    };
    while (data->container.numTracks < 1000) addTrack(data);
    EXPECT_EQ(run(maxTavo_writeFile, file), Lines{});
    addTrack(data);
    EXPECT_EQ(run(maxTavo_writeFile, file), Lines{"not all tracks fit into Tavo file"});
    EXPECT_EQ(run(maxTavo_readFile, file), Lines{});
    EXPECT_EQ(data->container.numTracks, 1000);

    // A copy that was interrupted between two frames.
    tavoTrack_setSize(tavoContainer_getTrack(&data->container, 0, 0), 2);
    tavoTrack_commit(tavoContainer_getTrack(&data->container, 0, 0));
    EXPECT_EQ(run(maxTavo_writeFile, file), Lines{});
    constexpr int frameSize = 48;
    std::filesystem::resize_file(file->s_name, std::filesystem::file_size(file->s_name) - frameSize);
    EXPECT_EQ(run(maxTavo_readFile, file),
              Lines{"file '" + std::string(file->s_name) + "' is damaged, a part of its data is missing"});
    EXPECT_EQ(tavoContainer_getTrack(&data->container, 0, 0)->size, 1);
}

TEST_F(FileRequests, anAnswerEndsWithItsBox)
{
    t_object* box = host::makeBox("box", "tavo short");
    send(box, "readall", file);
    host::deleteBox(box);
    host::settle();
    EXPECT_EQ(maxTavo_findByName(gensym("short")), nullptr);
}

TEST_F(FileRequests, aFileIsReadForThoseWhoStay)
{
    t_object* gone = host::makeBox("gone", "tavo common");
    host::makeBox("stays", "tavo common");
    host::onScheduler([&] { send(gone, "readall", file); });
    host::deleteBox(gone);
    host::settle();
    EXPECT_EQ(maxTavo_findByName(gensym("common"))->container.numTracks, 1);
}
