// Singly linked lists with one iteration position.
//
// `Curr` is the element that the iteration returned last, null before the first. Functions that must not
// disturb a caller's iteration walk along the nodes instead.

#include "sdif/memory.h"
#include "sdif/thread.h"

List* SdifCreateList(SdifKiller killer)
{
    List* list = sdif::newRecord<List>("List allocation");
    if (list) list->Killer = killer;
    return list;
}

void SdifMakeEmptyList(List* list)
{
    while (list->Head) SdifKillListHead(list);
}

void SdifKillList(List* list)
{
    if (!list) {
        sdif::report(nullptr, SdifErrFreeNull, "KillList");
        return;
    }
    SdifMakeEmptyList(list);
    std::free(list);
}

List* SdifListPutTail(List* list, void* data)
{
    ListNode* node = SdifCreateListNode(nullptr, data);
    if (!node) return nullptr;
    (list->Tail ? list->Tail->Next : list->Head) = node;
    list->Tail = node;
    ++list->NbData;
    return list;
}

List* SdifListPutHead(List* list, void* data)
{
    ListNode* node = SdifCreateListNode(list->Head, data);
    if (!node) return nullptr;
    list->Head = node;
    if (!list->Tail) list->Tail = node;
    ++list->NbData;
    return list;
}

void* SdifListGetHead(List* list)
{
    list->Curr = list->Head;
    return list->Head ? list->Head->Data : nullptr;
}

void* SdifListGetTail(List* list)
{
    return list->Tail ? list->Tail->Data : nullptr;
}

void* SdifListGetCurr(List* list)
{
    return list->Curr ? list->Curr->Data : nullptr;
}

int SdifListInitLoop(List* list)
{
    list->Curr = nullptr;
    return list->Head != nullptr;
}

int SdifListIsNext(List* list)
{
    return list->Head && list->Curr != list->Tail;
}

void* SdifListGetNext(List* list)
{
    if (!list->Curr) return SdifListGetHead(list);
    if (list->Curr == list->Tail) {
        sdif::report(nullptr, SdifErrIndex, "ListGetNext error, current node is the tail");
        return nullptr;
    }
    list->Curr = list->Curr->Next;
    return list->Curr->Data;
}

int SdifListIsEmpty(List* list)
{
    return list->Head == nullptr;
}

uint32_t SdifListGetNbData(List* list)
{
    return list->NbData;
}

List* SdifKillListHead(List* list)
{
    if (!list->Head) {
        sdif::report(nullptr, SdifErrFreeNull, "KillListHead");
        return nullptr;
    }
    if (list->Curr == list->Head) list->Curr = nullptr;
    list->Head = SdifKillListNode(list->Head, list->Killer);
    if (!list->Head) list->Tail = nullptr;
    --list->NbData;
    return list;
}

List* SdifKillListCurr(List* list)
{
    if (!list->Curr) {
        sdif::report(nullptr, SdifErrFreeNull, "KillListCurr");
        return nullptr;
    }
    if (list->Curr == list->Head) return SdifKillListHead(list);

    ListNode* before = list->Head;
    while (before->Next != list->Curr) before = before->Next;
    if (list->Curr == list->Tail) list->Tail = before;
    before->Next = SdifKillListNode(list->Curr, list->Killer);
    list->Curr = before->Next;
    --list->NbData;
    return list;
}

List* SdifListConcat(List* list, List* other)
{
    // The number of elements is taken before the loop, because a list may be appended to itself.
    ListNode* node = other->Head;
    for (uint32_t left = other->NbData; left > 0; --left, node = node->Next) {
        if (!SdifListPutTail(list, node->Data)) return nullptr;
    }
    return list;
}

ListNode* SdifCreateListNode(ListNode* next, void* data)
{
    ListNode* node = SdifGetNewNode(SdifListNodeStock());
    if (node) *node = {next, data};
    return node;
}

ListNode* SdifKillListNode(ListNode* node, SdifKiller killer)
{
    ListNode* next = node->Next;
    if (killer) killer(node->Data);
    SdifPutNodeInTrash(SdifListNodeStock(), node);
    return next;
}
