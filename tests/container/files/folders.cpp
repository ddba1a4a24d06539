// "readfolder" in folders that a patch can't make: with sub-folders, and with links that lead back.

#include "core/container/listeners.h"
#include "tests/container/runningData.h"
#include "tests/temporaryFile.h"

namespace {

class Folders : public RunningBoxes
{
protected:
    Folders()
    {
        std::filesystem::create_directories(file.folder / "b/c");
        for (const char* name : {"b/inner.txt", "b/c/deep.txt", "z.last.txt"})
            std::ofstream(file.folder / name) << "1";
        std::filesystem::create_directory_symlink(file.folder, file.folder / "b/c/up");
    }

    /** Answers the names of the buffers. */
    std::string readFolder(const std::string& options)
    {
        send(box, "clearall");
        send(box, "readfolder " + file.folder.string() + " @buffername filename " + options);
        host::settle();
        std::string names;
        for (int b = 0; b < container->numBuffers; ++b)
            if (const t_symbol* name = tavoContainer_getBufferName(container, b))
                names += std::string(" ") + name->s_name;
        return names;
    }

    const TemporaryFile file{"1", "a.txt"};
    t_object* box = host::makeBox("box", "tavo folders");
    TavoContainer* container = &maxTavo_findByName(gensym("folders"))->container;
};

}

TEST_F(Folders, everyFolderIsReadOnce)
{
    EXPECT_EQ(readFolder(""), " a z");
    EXPECT_EQ(readFolder("@recursive yes"), " a deep inner z");
    EXPECT_EQ(container->numTracks, 1);
    EXPECT_EQ(readFolder("@recursive 1 @matching z.last"), " deep inner z");
    EXPECT_EQ(readFolder("@type audio sound audio sound audio txt"), " a z");
    EXPECT_EQ(takeConsole(), std::vector<std::string>());
}

TEST_F(Folders, listenersHearOfAllFilesAtOnce)
{
    int changes = 0;
    tavoContainer_addListener(container, &changes,
                              [](void* count, TavoContainer*, int, int, int event, int, void*) {
                                  *static_cast<int*>(count) += event == TavoContentChanged;
                              });
    readFolder("@recursive 1");
    tavoContainer_removeListener(container, &changes);
    EXPECT_EQ(changes, 1);
}
