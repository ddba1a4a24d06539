// Outlets, inlets and cords.
//
// An outlet's cords are an unchangeable list that a change replaces, so a message walks down its cords
// without holding a lock, while another thread or the receivers change them. It passes by receivers that are
// gone by then. Sending allocates nothing.

#include <algorithm>

#include "internal.h"

namespace {

// The test is "greater than", so 250 sends can be nested in one thread and the 251st is refused.
constexpr int deepestNesting = 250; // of messages that cause messages; a loop of cords ends here

// Held for every change to an outlet's cords or an object's `sources`, so that the two agree.
// setCords, removeTarget and emptyOutlet don't take it themselves: addCord and removeCords hold it
// around them.
std::mutex cordsLock;

// Puts a whole new list in place. A send that loaded the old one keeps it alive through its shared
// pointer and finishes with it.
void setCords(Outlet& outlet, std::vector<Inlet> cords)
{
    outlet.cords = std::make_shared<const std::vector<Inlet>>(std::move(cords));
}

// Right to left, then bottom to top, then the higher inlet first: a box at x = 200 gets the
// message before one at x = 100.
bool isServedBefore(const Inlet& a, const Inlet& b)
{
    const t_rect& ra = a.object->b_patching_rect;
    const t_rect& rb = b.object->b_patching_rect;
    return std::make_tuple(ra.x, ra.y, a.number) > std::make_tuple(rb.x, rb.y, b.number);
}

// Takes out the cords to all inlets of the target at once.
void removeTarget(Outlet& outlet, const t_object* target)
{
    std::vector<Inlet> cords = *outlet.cords.load();
    std::erase_if(cords, [&](const Inlet& inlet) { return inlet.object == target; });
    setCords(outlet, std::move(cords));
}

// The targets must forget the outlet before its list is emptied, as the list is what leads to
// them. A target with two cords comes up twice; the second erase finds nothing.
void emptyOutlet(Outlet& outlet)
{
    for (const Inlet& inlet : *outlet.cords.load()) std::erase(inlet.object->o_host->sources, &outlet);
    setCords(outlet, {});
}

// Counts the sends in progress on this thread. The destructor counts down on each way out of send,
// also the early one.
class Nesting
{
public:
    Nesting() { ++depth; }
    ~Nesting() { --depth; }
    bool isTooDeep() const { return depth > deepestNesting; }

private:
    static thread_local int depth;
};
thread_local int Nesting::depth = 0;

/** Any address that is not NULL says that a message went out. */
void* const sent = &cordsLock;

// Answers NULL when nothing went out, and `sent` otherwise, even if the outlet has no cords.
void* send(void* out, t_symbol* selector, long ac, const t_atom* av)
{
    if (!out || ac < 0 || ac > MAX_LIST_ATOMS) return nullptr;
    const auto* outlet = static_cast<const Outlet*>(out);
    const Nesting nesting;
    if (nesting.isTooDeep()) {
        object_error(outlet->owner, "stack overflow: a loop of cords");
        return nullptr;
    }
    host::observeOutput(outlet, selector, ac, av);
    const Cords cords = outlet->cords.load();
    for (const Inlet& inlet : *cords)
        if (host::liveNumber(inlet.object) == inlet.life)
            host::deliverOrComplain(inlet.object, inlet.number, selector, ac, av);
    return sent;
}

// Runs as the proxy's free routine. The loop in freeRecord, which frees the last proxy until none
// is left, ends only because each one leaves the list here.
void freeProxy(Proxy* proxy)
{
    std::erase(proxy->owner->o_host->proxies, proxy);
}

t_class* proxyClass()
{
    static t_class* c = class_new("proxy", nullptr, asMethod(freeProxy), sizeof(Proxy), nullptr, 0);
    return c;
}

}

// Outlets are made from right to left, so number 0 is the one made last: of three, number 0 is at
// index 2. NULL past the last one lets callers count up until they meet it.
Outlet* host::outletAt(t_object* x, int number)
{
    const auto& outlets = x->o_host->outlets;
    const int count = static_cast<int>(outlets.size());
    return number < 0 || number >= count ? nullptr : outlets[count - 1 - number].get();
}

// The reverse of outletAt, hence the search from the end: of three outlets, the one made first has
// number 2.
int host::numberOf(const Outlet* outlet)
{
    const auto& outlets = outlet->owner->o_host->outlets;
    auto found = std::find_if(outlets.rbegin(), outlets.rend(), [&](auto& o) { return o.get() == outlet; });
    return static_cast<int>(found - outlets.rbegin());
}

// The leftmost inlet is there without a proxy, and so are signal inlets: with `signalInlets` = 3,
// the numbers 0, 1 and 2 need none.
bool host::hasInlet(t_object* x, int number)
{
    const hostrecord& record = *x->o_host;
    if (number == 0 || (number > 0 && number < record.signalInlets)) return true;
    return std::any_of(record.proxies.begin(), record.proxies.end(),
                       [&](const Proxy* proxy) { return proxy->number == number; });
}

void host::addCord(Outlet* from, Inlet to)
{
    to.life = liveNumber(to.object);
    std::lock_guard guard(cordsLock);
    std::vector<Inlet> cords = *from->cords.load();
    for (const Inlet& inlet : cords) {
        if (inlet.object == to.object && inlet.number == to.number) return;
    }
    // The list stays sorted as it grows; upper_bound puts a cord behind those of equal rank.
    cords.insert(std::upper_bound(cords.begin(), cords.end(), to, isServedBefore), to);
    setCords(*from, std::move(cords));
    std::vector<Outlet*>& sources = to.object->o_host->sources;
    // Once per outlet, however many inlets it feeds, since removeTarget clears them all in one go.
    if (std::find(sources.begin(), sources.end(), from) == sources.end()) sources.push_back(from);
}

// Cuts both directions, while the outlets still exist: otherwise the targets' `sources` would keep
// pointers to outlets that go with the record.
void host::removeCords(t_object* x)
{
    std::lock_guard guard(cordsLock);
    for (auto& outlet : x->o_host->outlets) emptyOutlet(*outlet);
    for (Outlet* source : std::exchange(x->o_host->sources, {})) removeTarget(*source, x);
}

// The object's record owns the outlet; the pointer stays good when the vector grows, because the
// vector holds only unique pointers.
void* outlet_new(void* x, const char* type)
{
    if (!host::isLive(x)) return nullptr;
    auto outlet = std::make_unique<Outlet>();
    outlet->owner = static_cast<t_object*>(x);
    outlet->type = type && *type ? gensym(type) : nullptr;
    return outlet->owner->o_host->outlets.emplace_back(std::move(outlet)).get();
}

void* bangout(void* x)
{
    return outlet_new(x, "bang");
}

void* intout(void* x)
{
    return outlet_new(x, "int");
}

void* floatout(void* x)
{
    return outlet_new(x, "float");
}

void* listout(void* x)
{
    return outlet_new(x, "list");
}

void* outlet_bang(void* outlet)
{
    return send(outlet, common_symbols_gettable()->s_bang, 0, nullptr);
}

void* outlet_int(void* outlet, t_atom_long n)
{
    t_atom a;
    atom_setlong(&a, n);
    return send(outlet, common_symbols_gettable()->s_int, 1, &a);
}

void* outlet_float(void* outlet, double f)
{
    t_atom a;
    atom_setfloat(&a, f);
    return send(outlet, common_symbols_gettable()->s_float, 1, &a);
}

void* outlet_list(void* outlet, t_symbol*, long ac, const t_atom* av)
{
    return send(outlet, common_symbols_gettable()->s_list, ac, av);
}

void* outlet_anything(void* outlet, t_symbol* selector, long ac, const t_atom* av)
{
    return selector ? send(outlet, selector, ac, av) : nullptr;
}

// Chooses the message by the first atom: `set 5` goes out as "set" with 5, `1 2` as a list, `0.5`
// as a float. The type is tested too, because a symbol atom may hold the very symbol that stands
// for nothing.
void* outlet_atoms(void* outlet, long ac, const t_atom* av)
{
    if (ac < 1 || !av) return nullptr;
    const t_symbol* nothing = common_symbols_gettable()->s_nothing;
    t_symbol* selector = atom_getsym(av);
    if (av->a_type == A_SYM || selector != nothing) return send(outlet, selector, ac - 1, av + 1);
    if (ac > 1) return outlet_list(outlet, nullptr, ac, av);
    return send(outlet,
                av->a_type == A_FLOAT ? common_symbols_gettable()->s_float : common_symbols_gettable()->s_int,
                ac, av);
}

// The proxy is an object of its own, but its owner's list makes it count as an inlet and has it
// freed with the owner.
void* proxy_new(void* x, long id, long* stuffloc)
{
    if (!host::isLive(x)) return nullptr;
    auto* proxy = static_cast<Proxy*>(object_alloc(proxyClass()));
    if (!proxy) return nullptr;
    proxy->owner = static_cast<t_object*>(x);
    proxy->number = id;
    proxy->variable = stuffloc;
    proxy->owner->o_host->proxies.push_back(proxy);
    return proxy;
}

long proxy_getinlet(t_object* x)
{
    return host::isLive(x) ? x->o_host->currentInlet.load() : 0;
}
