// The records of threads, and the stocks of list nodes in them.
//
// A stock takes nodes from large blocks and reuses nodes that were freed, so the many small lists of a file
// need no allocation for each node. The blocks of a stock are only freed all together, so every list must be
// emptied before its stock is freed.

#include "sdif/thread.h"
#include "sdif/memory.h"

#include <algorithm>

namespace sdif {

ThreadRecord::ThreadRecord()
{
    SdifInitListNStock(&ownNodes, nodesPerBlock);
}

ThreadRecord::~ThreadRecord()
{
    SdifListNStockMakeEmpty(&ownNodes);
}

ThreadRecord& threadRecord()
{
    thread_local ThreadRecord record;
    return record;
}

}

ListNStock gSdifListNodeStock = {};

ListNStock* SdifListNodeStock(void)
{
    return sdif::threadRecord().nodes;
}

void SdifInitListNodeStock(uint32_t nodesPerBlock)
{
    ListNStock* stock = SdifListNodeStock();
    // A stock with blocks is left as it is, because its nodes may be in use.
    if (!stock->Blocks) SdifInitListNStock(stock, nodesPerBlock);
}

void SdifDrainListNodeStock(void)
{
    SdifListNStockMakeEmpty(SdifListNodeStock());
}

void SdifInitListNStock(ListNStock* stock, uint32_t nodesPerBlock)
{
    // Node 0 of a block isn't handed out: it links to the block before.
    *stock = {.Blocks = nullptr,
              .NodesPerBlock = std::max(nodesPerBlock, 2u),
              .NbBlocks = 0,
              .NextFree = 0,
              .Trash = nullptr};
}

void SdifListNStockMakeEmpty(ListNStock* stock)
{
    while (stock->Blocks) stock->Blocks = SdifKillListNStock(stock->Blocks);
    SdifInitListNStock(stock, stock->NodesPerBlock);
}

ListNode* SdifNewStock(ListNStock* stock)
{
    auto* block = static_cast<ListNode*>(std::calloc(stock->NodesPerBlock, sizeof(ListNode)));
    if (!block) {
        sdif::report(nullptr, SdifErrMemory, "ListNStock allocation");
        return nullptr;
    }
    block->Next = stock->Blocks;
    stock->Blocks = block;
    stock->NextFree = 1;
    ++stock->NbBlocks;
    return block;
}

ListNode* SdifKillListNStock(ListNode* block)
{
    ListNode* previous = block->Next;
    std::free(block);
    return previous;
}

ListNode* SdifGetNewNode(ListNStock* stock)
{
    return stock->Trash ? SdifGetNewNodeFromTrash(stock) : SdifGetNewNodeFromStock(stock);
}

ListNode* SdifGetNewNodeFromTrash(ListNStock* stock)
{
    ListNode* node = stock->Trash;
    if (node) stock->Trash = node->Next;
    return node;
}

ListNode* SdifGetNewNodeFromStock(ListNStock* stock)
{
    if ((!stock->Blocks || stock->NextFree >= stock->NodesPerBlock) && !SdifNewStock(stock)) return nullptr;
    return &stock->Blocks[stock->NextFree++];
}

void SdifPutNodeInTrash(ListNStock* stock, ListNode* node)
{
    node->Next = stock->Trash;
    stock->Trash = node;
}
