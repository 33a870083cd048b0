// The part of a device mode that every program knows.
#pragma once
#include <vector>
#include "platform/base.h"

void CorrectPublicFields(DEVMODEW& devMode);                        // what no printer could make sense of
void MergePublicFields(const DEVMODEW& source, DEVMODEW& target);   // those that the source's dmFields names, and its size
bool IsOldForm(const DEVMODEW& devMode);                            // as programs of older systems have it
std::vector<BYTE> WidenOldForm(const DEVMODEW& old);                // private area included
