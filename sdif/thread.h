// What each thread has of its own: the stock that lists take their nodes from, and the texts of the
// signatures that it asked for last.
#pragma once

#include "sdif/sdif.h"

namespace sdif {

constexpr uint32_t nodesPerBlock = 1024;
constexpr int numSignatureTexts = 8;

struct ThreadRecord
{
    ThreadRecord();
    ~ThreadRecord();

    ListNStock ownNodes;
    ListNStock* nodes = &ownNodes;
    char signatureTexts[numSignatureTexts][5] = {};
    int nextSignatureText = 0;
};

ThreadRecord& threadRecord();

/** While it lives, lists of this thread take their nodes from `stock`: for lists that outlive the thread. */
class NodeStockScope
{
public:
    explicit NodeStockScope(ListNStock& stock) : former(threadRecord().nodes)
    {
        threadRecord().nodes = &stock;
    }
    ~NodeStockScope() { threadRecord().nodes = former; }
    NodeStockScope(const NodeStockScope&) = delete;
    NodeStockScope& operator=(const NodeStockScope&) = delete;

private:
    ListNStock* former;
};

}
