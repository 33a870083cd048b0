// The part of a device mode that every program knows.
#pragma once
#include <array>
#include <vector>
#include "platform/base.h"

// What every printer of this driver lets programs set; some have more.
inline constexpr DWORD DEFAULT_FIELDS = DM_ORIENTATION | DM_PAPERSIZE | DM_COPIES | DM_DEFAULTSOURCE | DM_PRINTQUALITY | DM_COLOR |
                                        DM_DUPLEX | DM_TTOPTION | DM_COLLATE | DM_BITSPERPEL | DM_ICMMETHOD | DM_ICMINTENT;

void CorrectPublicFields(DEVMODEW& devMode);                        // what no printer could make sense of
void MergePublicFields(const DEVMODEW& source, DEVMODEW& target);   // those that the source's dmFields names, and its size
bool IsOldForm(const DEVMODEW& devMode);                            // as programs of older systems have it
std::vector<BYTE> WidenOldForm(const DEVMODEW& old);                // private area included

// The name tells which printer's lists settings go by: what takes them over bears it until they are merged.
class CLentDeviceName {
public:
    CLentDeviceName(const DEVMODEW& lender, DEVMODEW* const& pBorrower);   // which may be replaced meanwhile
    ~CLentDeviceName();
    CLentDeviceName(const CLentDeviceName&) = delete;
    CLentDeviceName& operator=(const CLentDeviceName&) = delete;

private:
    DEVMODEW* const& m_pBorrower;
    std::array<BYTE, sizeof(DEVMODEW::dmDeviceName)> m_own;
};
