// Options that refuse what conflicts with other settings ask the rules that all settings pass, as the property sheet does.
#pragma once
#include <vector>
#include "constraint/SettingsGate.h"
#include "options/OptionTable.h"

// Tries a change on a copy. False: the rules take it back.
template<class Change, class Test>
bool IsPossible(const OptionCall& call, Change change, Test isKept) {
    std::vector<BYTE> copy = CopyDevMode(&call.devMode);
    const Settings settings(&call.printer, reinterpret_cast<DEVMODEW*>(copy.data()));
    change(settings);
    return MakeValid(call.printer, *settings.pDevMode) && isKept(settings);
}

template<class Change, class Test>
bool ChangeIfPossible(const OptionCall& call, Change change, Test isKept) {
    if (!IsPossible(call, change, isKept)) return false;
    change(call.settings);
    return true;
}
