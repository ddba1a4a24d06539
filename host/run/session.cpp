// Commands of a script, and the form of what comes out.

#include "session.h"

#include "scriptObjects.h"

#include <cstdio>
#include <sstream>
#include <utility>

namespace {

// Does one line of a script at a time and collects what the host reports. `perform` parses the
// line and hands `run` to `host::perform`; reports come back through `output` and `console`, which
// form lines and pass them to `show`, and `perform` takes the collected lines as its answer.
// `lock` guards them, so that several threads may report. The folder's path is put in for `$tmp`
// on the way in and taken out again on the way out.
std::string quoted(t_symbol* symbol)
{
    t_atom a;
    atom_setsym(&a, symbol);
    return host::textOf(1, &a);
}

/** Numbers and lists that begin with one stand alone; all else has its selector in front. */
std::string messageText(t_symbol* selector, long ac, const t_atom* av)
{
    // The list 1 2 is written "1 2", but a list that begins with a symbol keeps its selector:
    // without it, "list a 1" would read as the message `a`.
    const bool numeric = ac > 0 && (av->a_type == A_LONG || av->a_type == A_FLOAT);
    const t_common_symbols_table& s = *common_symbols_gettable();
    const bool plain = numeric && (selector == s.s_int || selector == s.s_float || selector == s.s_list);
    const std::string atoms = host::textOf(ac, av);
    if (plain) return atoms;
    return quoted(selector) + (ac > 0 ? " " + atoms : "");
}

void replaceAll(std::string& text, const std::string& from, const std::string& to)
{
    // Goes on behind what was put in, so a `to` that contains `from` isn't replaced again. `from`
    // must not be empty.
    for (size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

}

Session::Session(std::string folder) : temporary(std::move(folder))
{
    host::start(*this);
}

Session::~Session()
{
    // Has to be set first, as no `perform` will collect `shown` after this: `output` now drops
    // messages, and `show` prints.
    ending = true;
    host::perform(&freeScriptObjects);
    // Through `perform`, so that a box that hangs while it is freed is reported, too.
    host::perform(&host::stop);
}

std::vector<std::string> Session::perform(const std::string& line)
{
    Command command = parseCommand(line);
    command.text = withTemporary(command.text);
    std::string problem;
    host::perform([&] {
        try {
            run(command);
        } catch (const Malformed& malformed) {
            // Carried out of the host's call as text, to be thrown once `shown` is emptied.
            problem = malformed.what();
        }
    });
    std::lock_guard guard(lock);
    // Emptied even when there is a problem, or this command's lines would be part of the next
    // answer.
    const std::vector<std::string> all = std::exchange(shown, {});
    if (!problem.empty()) throw Malformed(problem);
    return all;
}

void Session::run(const Command& command)
{
    t_object* box = nullptr;
    switch (command.kind) {
    case Command::Nothing: return;
    case Command::HostsOwnWord: return runWord(*this, command.word, command.text);
    case Command::MakeBox:
        // Called only for its exception: a quote that isn't closed is refused before a box is
        // made.
        readAtoms(command.text);
        if (host::findBox(command.box.name) || findScriptObject(command.box.name))
            error("there is a box named %s already", command.box.name.c_str());
        else
            host::makeBox(command.box.name, command.text);
        return;
    case Command::SendAtoms: {
        const Message message = readMessage(command.text);
        if ((box = boxNamed(command.box.name)))
            host::send(box, command.box.number, message.selector, (long)message.atoms.size(),
                       message.atoms.data());
        return;
    }
    case Command::ConnectTo:
        box = boxNamed(command.box.name);
        // The target is looked up even when the first box is missing, so two wrong names give two
        // errors.
        if (t_object* target = boxNamed(command.target.name); box && target)
            host::connect(box, command.box.number, target, command.target.number);
        return;
    case Command::DeleteBox:
        if ((box = boxNamed(command.box.name))) host::deleteBox(box);
        return;
    }
}

void Session::show(const std::string& line)
{
    std::string text = line;
    replaceAll(text, temporary, "$tmp");
    std::lock_guard guard(lock);
    if (ending)
        std::fprintf(stderr, "%s\n", text.c_str());
    else
        shown.push_back(trimmed(text));
}

void Session::output(t_object* box, int outlet, t_symbol* selector, long ac, const t_atom* av)
{
    const std::string name = host::nameOf(box);
    if (name.empty() || ending) return;
    show(name + (outlet > 0 ? ":" + std::to_string(outlet) : "") + " " + messageText(selector, ac, av));
}

void Session::console(host::Line kind, t_object* source, const std::string& text)
{
    const std::string name = host::nameOf(source) + nameOfScriptObject(source);
    std::string start = "post:";
    if (kind != host::Line::Post) {
        start = kind == host::Line::Error ? "error" : "warning";
        start += name.empty() ? ":" : " " + name + ":";
    }
    std::istringstream lines(trimmed(text));
    std::string line;
    // Runs at least once, so that an empty post still gives "post:". In a longer text each line
    // gets the start again.
    do {
        std::getline(lines, line);
        show(start + " " + line);
    } while (!lines.eof());
}

/** `$tmp` becomes the folder's path, but for one with a backslash before it. */
std::string Session::withTemporary(std::string text) const
{
    const std::string word = "$tmp";
    for (size_t at = text.find(word); at != std::string::npos; at = text.find(word, at)) {
        // The backslash stays in the text. Where that is read as atoms, `readAtoms` removes it,
        // and `\$tmp` ends as the symbol $tmp.
        if (at > 0 && text[at - 1] == '\\') {
            at += word.size();
        } else {
            text.replace(at, word.size(), temporary);
            at += temporary.size();
        }
    }
    return text;
}

t_object* boxNamed(const std::string& name)
{
    t_object* box = host::findBox(name);
    if (!box) box = findScriptObject(name);
    if (!box) error("there is no box named %s", name.c_str());
    return box;
}

std::vector<t_atom> readAtoms(const std::string& text)
{
    std::vector<t_atom> atoms;
    if (!host::parseAtoms(text, atoms)) throw Malformed("a quote isn't closed");
    return atoms;
}

Message readMessage(const std::string& text)
{
    const t_common_symbols_table& s = *common_symbols_gettable();
    Message message{.atoms = readAtoms(text)};
    if (message.atoms.empty()) throw Malformed("the message is missing");
    const short first = message.atoms[0].a_type;
    if (first == A_SYM) {
        message.selector = message.atoms[0].a_w.w_sym;
        message.atoms.erase(message.atoms.begin());
    } else {
        // "1 2" is a list, "5" an int and "5." a float. "set 5" went the other way, with `set` as
        // its selector and 5 left over.
        message.selector = message.atoms.size() > 1 ? s.s_list : first == A_LONG ? s.s_int : s.s_float;
    }
    return message;
}
