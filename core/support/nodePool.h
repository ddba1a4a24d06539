// A pool of list nodes whose memory is never freed.
//
// All listener lists of tracks share a pool of nodes, and so do those of containers. Adding a listener rarely
// allocates, and a stale pointer to a node still points to valid memory. `Node` has a member `next`.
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
