// A pool of list nodes that live for ever.
//
// Listener lists of tracks and of containers take their nodes from one pool a kind and give them back, so
// adding a listener rarely allocates and a stale node is never unmapped memory. `Node` has a member `next`.
#pragma once

#include <mutex>
#include <new>

template <typename Node>
class TavoNodePool
{
public:
    /** A node with default values, or NULL without memory. */
    Node* take()
    {
        std::lock_guard guard(mutex);
        Node* node = free;
        if (!node) return new (std::nothrow) Node{};
        free = node->next;
        *node = Node{};
        return node;
    }

    void giveBack(Node* node)
    {
        std::lock_guard guard(mutex);
        node->next = free;
        free = node;
    }

    /** Gives back the nodes of a list for which `unwanted` is true. */
    template <typename Predicate>
    void giveBackIf(Node** list, Predicate unwanted)
    {
        for (Node** link = list; *link;) {
            Node* node = *link;
            if (!unwanted(*node)) {
                link = &node->next;
                continue;
            }
            *link = node->next;
            giveBack(node);
        }
    }

private:
    std::mutex mutex;
    Node* free = nullptr;
};
