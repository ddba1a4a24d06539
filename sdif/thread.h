// Data that each thread has for itself: the stock from which its lists take their nodes, and the texts of the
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

/** As long as this object lives, lists on this thread take their nodes from `stock`. This is for lists that
 *  outlive the thread. */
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
