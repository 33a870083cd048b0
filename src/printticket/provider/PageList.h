// Lists of pages as tickets tell them: "2,5,9-12".
#pragma once
#include <optional>
#include <span>
#include <string>
#include <vector>
#include "platform/base.h"

struct PageRange {
    WORD wFirst, wLast;
    bool Holds(LONG lPage) const { return lPage >= wFirst && lPage <= wLast; }
};

std::u16string FormatPageList(std::span<const WORD> pages, PageRange allowed);   // "0" when none of them is allowed
// In the order of the text, each page once. Nothing when any of it is wrong, or when there are more pages than allowed.
std::optional<std::vector<WORD>> ParsePageList(std::u16string_view text, PageRange allowed, SIZE_T nMostPages);
