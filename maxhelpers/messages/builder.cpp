// Builds messages and sends them through outlets. Every way of sending ends in one of the host's three outlet
// calls, with a count that fits.

#include "maxhelpers/messages/builder.h"

#include "maxhelpers/messages/text.h"

#include <max/console.h>
#include <max/outlets.h>

#include <algorithm>
#include <utility>

namespace dovramax {

namespace {

bool isOfKind(char kind, const t_atom& atom)
{
    switch (atom.a_type) {
    case A_LONG: return kind == 'i' || kind == 'l' || kind == 'n';
    case A_FLOAT: return kind == 'f' || kind == 'n';
    case A_SYM: return kind == 's';
    default: return false;
    }
}

void sendAlways(void* outlet, t_symbol* selector, MaxMessage& message)
{
    outlet_anything(outlet, selector, SendableCount(message.GetSize()), message.GetAtomSequence().data());
}

}

long SendableCount(size_t count)
{
    return long(std::min<size_t>(count, MAX_LIST_ATOMS));
}

uint32_t MaxMessage::AppendAtoms(const t_atom* av, uint32_t n)
{
    const std::vector<t_atom> added(av, av + n); // they may be this message's own
    atoms.insert(atoms.end(), added.begin(), added.end());
    return n;
}

uint32_t MaxMessage::AppendMessage(const MaxMessage& other)
{
    return AppendAtoms(other.atoms.data(), uint32_t(other.atoms.size()));
}

bool MaxMessage::AppendArguments(const char* format, int n, va_list values, const std::vector<t_atom>& former)
{
    bool known = true;
    const std::string_view kinds = std::string_view(format).substr(0, size_t(std::max(n, 0)));
    for (size_t i = 0; i < kinds.size(); i++) {
        const char kind = kinds[i];
        if (kind == 'f')
            Append(float(va_arg(values, double)));
        else if (kind == 'i' || kind == 'l')
            Append(va_arg(values, int));
        else if (kind == 's')
            Append(va_arg(values, t_symbol*));
        else {
            known = false;
            if (i < former.size()) atoms.push_back(former[i]);
        }
    }
    return known;
}

void MaxMessage::AppendFormatted(const char* format, int n, ...)
{
    va_list values;
    va_start(values, n);
    AppendArguments(format, n, values);
    va_end(values);
}

void MaxMessage::AppendSelectorFormatted(t_symbol* selector, const char* format, int n, ...)
{
    Append(selector);
    va_list values;
    va_start(values, n);
    AppendArguments(format, n, values);
    va_end(values);
}

void MaxMessage::OutletAtoms(void* outlet, bool clear)
{
    if (!atoms.empty()) outlet_atoms(outlet, SendableCount(atoms.size()), atoms.data());
    if (clear) Clear();
}

void MaxMessage::OutletList(void* outlet, bool clear)
{
    if (!atoms.empty()) outlet_list(outlet, gensym("list"), SendableCount(atoms.size()), atoms.data());
    if (clear) Clear();
}

void MaxMessage::OutletAnything(void* outlet, t_symbol* selector, bool clear)
{
    if (!atoms.empty()) sendAlways(outlet, selector, *this);
    if (clear) Clear();
}

void MaxMessage::OutletAnythingSingleMessage(void* outlet, t_symbol* selector, const char* format, int n, ...)
{
    const std::vector<t_atom> former = std::exchange(atoms, {});
    va_list values;
    va_start(values, n);
    if (!AppendArguments(format, n, values, former))
        post("unexpected atom type in MaxMessage::OutletAnythingSingleMessage");
    va_end(values);
    if (n > 0) sendAlways(outlet, selector, *this);
}

void MaxMessage::Post(bool clear)
{
    post("%s", ToString().c_str());
    if (clear) Clear();
}

void MaxMessage::ObjectPost(t_object* x, const std::string& name, bool clear)
{
    ObjectPostAtoms(x, std::ssize(atoms), atoms.data(), name);
    if (clear) Clear();
}

std::string MaxMessage::ToString() const
{
    std::string text;
    AtomsToString(std::ssize(atoms), atoms.data(), text);
    return text;
}

bool MaxMessage::CheckTypes(const std::string& signature) const
{
    return !atoms.empty() && signature.size() <= atoms.size() &&
           std::equal(signature.begin(), signature.end(), atoms.begin(), isOfKind);
}

template <typename Number>
void OutletNumbers(void* outlet, t_symbol* selector, long count, const Number* values)
{
    const size_t sent = size_t(SendableCount(size_t(std::max(count, 0L))));
    MaxMessage message(sent);
    message.AppendAll(values, sent);
    sendAlways(outlet, selector, message);
}
template void OutletNumbers(void*, t_symbol*, long, const float*);
template void OutletNumbers(void*, t_symbol*, long, const double*);
template void OutletNumbers(void*, t_symbol*, long, const t_atom_long*);

void OutletTyped(void* outlet, t_symbol* selector, const char* format, int n, ...)
{
    va_list values;
    va_start(values, n);
    OutletArguments(outlet, selector, format, n, values);
    va_end(values);
}

void OutletArguments(void* outlet, t_symbol* selector, const char* format, int n, va_list values)
{
    MaxMessage message;
    message.AppendArguments(format, n, values);
    sendAlways(outlet, selector, message);
}

}
