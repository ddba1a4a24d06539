// Boxes that are freed while they run their own message: the receiver of an answer may delete the box that
// sent it.

#include "tests/container/runningData.h"

#include <max/max.h>

namespace {

/** Frees a box when it gets a message. */
struct Killer
{
    // The header has to stand first, as the host takes a pointer to the struct for a t_object.
    t_object object;
    // Not owned until a message arrives. A second message would free the same box again, so the
    // sender must stop after its first answer.
    t_object* victim;
    int messages;
};
t_class* killerClass = nullptr;

void* newKiller(t_symbol*, long, t_atom*)
{
    return object_alloc(killerClass);
}

void kill(Killer* x, t_symbol*, long, t_atom*)
{
    x->messages++;
    object_free(x->victim);
}

class OwnMessages : public RunningBoxes
{
protected:
    OwnMessages()
    {
        killerClass = class_new("killer", asMethod(&newKiller), nullptr, sizeof(Killer), nullptr, A_GIMME, 0);
        class_addmethod(killerClass, asMethod(&kill), "anything", A_GIMME, 0);
        class_register(gensym("box"), killerClass);
    }
};

}

TEST_F(OwnMessages, endWithTheBox)
{
    // The preparations below leave two buffers, two tracks and two info entries, so that a message
    // can have more to send after the answer that ends its box.
    for (const char* message : {"clearall", "clearbuffers", "addbuffer", "movebuffer 2 1", "getinfobuffer 0",
                                "buffer 1 getinfo", "buffer 1 track 1 get", "buffer 1 track 1 cut",
                                "track 1 dump", "track 0 getsize", "track 0 getinfo"}) {
        SCOPED_TRACE(message);
        t_object* box = host::makeBox("box", "tavo doomed");
        for (const char* first :
             {"infobuffer 1 a 1", "infobuffer 1 b 2", "addbuffer", "addtrack level", "addtrack marks",
              "track 0 append 1 2 3", "track 0 info a 1", "track 0 info b 2"})
            send(box, first);
        t_object* killer = host::makeBox("killer", "killer");
        auto* x = reinterpret_cast<Killer*>(killer);
        x->victim = box;
        // Connected only after the preparations, so that none of their output can reach the killer
        // early.
        host::connect(box, 0, killer, 0);
        send(box, message);
        host::settle();
        EXPECT_EQ(x->messages, 1);
        // The container goes too, as this box was its only user.
        EXPECT_EQ(maxTavo_findByName(gensym("doomed")), nullptr);
        // Only the killer is left to delete; it has already freed the box.
        host::deleteBox(killer);
    }
}
