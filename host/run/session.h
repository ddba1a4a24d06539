// One run of a patch script: does its commands and notes what comes out of each.
#pragma once

#include <atomic>
#include <mutex>
#include <string>
#include <vector>

#include "host/src/control.h"
#include "script.h"

class Session : private host::Observer
{
public:
    /** Starts the host. `temporary` is the folder that `$tmp` stands for. */
    explicit Session(std::string temporary);
    /** What is posted while the host stops goes to the terminal. */
    ~Session();

    /** Does a line and answers what came out, in the order in which it did. Throws Malformed. When the host
        hangs, says what each thread waits for and ends the program. */
    std::vector<std::string> perform(const std::string& line);

    /** Adds a line to what came out. */
    void show(const std::string& line);

private:
    void output(t_object* box, int outlet, t_symbol* selector, long ac, const t_atom* av) override;
    void console(host::Line kind, t_object* source, const std::string& text) override;
    void run(const Command& command);
    std::string withTemporary(std::string text) const;

    const std::string temporary;
    std::mutex lock;
    std::vector<std::string> shown;
    std::atomic<bool> ending = false;
};

/** The box of that name; NULL, with an error among what comes out, when there is none. */
t_object* boxNamed(const std::string& name);

/** A message as it is sent: a selector, and the atoms behind it. */
struct Message
{
    t_symbol* selector = nullptr;
    std::vector<t_atom> atoms;
};
/** Throws Malformed. */
Message readMessage(const std::string& text);
/** Throws Malformed when a quote isn't closed. */
std::vector<t_atom> readAtoms(const std::string& text);

/** The host's own words (words.cpp). Throws Malformed. */
void runWord(Session& session, const std::string& word, const std::string& text);
