// Lists that cross the interface: a head with the number of items, and the items behind it.
#pragma once
#include <vector>
#include "options/OptionTable.h"

// The head's number is the room that the caller has; the list's own number takes its place.
template<class Item>
OptionResult AnswerList(COUNTED_LIST& head, const std::vector<Item>& items) {
    const DWORD dwRoom = head.dwCount;
    head.dwCount = static_cast<DWORD>(items.size());
    if (items.size() > dwRoom) return OPTERR_ARGUMENT;
    if (!items.empty()) std::memcpy(static_cast<void*>(&head + 1), items.data(), items.size() * sizeof(Item));
    return DONE;
}

template<class Item>   // the number has been checked: nobody knows how much memory the caller has
std::vector<Item> TakeList(const COUNTED_LIST& head) {
    std::vector<Item> items(head.dwCount);
    if (!items.empty()) std::memcpy(static_cast<void*>(items.data()), &head + 1, items.size() * sizeof(Item));
    return items;
}
