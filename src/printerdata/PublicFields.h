// The part of a device mode that every program knows.
#pragma once
#include <vector>
#include "platform/base.h"

// What every printer of this driver lets programs set; some have more.
inline constexpr DWORD DEFAULT_FIELDS = DM_ORIENTATION | DM_PAPERSIZE | DM_COPIES | DM_DEFAULTSOURCE | DM_PRINTQUALITY | DM_COLOR |
                                        DM_DUPLEX | DM_TTOPTION | DM_COLLATE | DM_BITSPERPEL | DM_ICMMETHOD | DM_ICMINTENT;

void CorrectPublicFields(DEVMODEW& devMode);                        // what no printer could make sense of
void MergePublicFields(const DEVMODEW& source, DEVMODEW& target);   // those that the source's dmFields names, and its size
bool IsOldForm(const DEVMODEW& devMode);                            // as programs of older systems have it
std::vector<BYTE> WidenOldForm(const DEVMODEW& old);                // private area included
