// Options that refuse what conflicts with other settings ask the rules that all settings pass, as the property sheet does.
#pragma once
#include "constraint/SettingsGate.h"
#include "options/OptionTable.h"

template<class Change, class Test>
bool ChangeIfPossible(const OptionCall& call, Change change, Test isKept) {
    if (!IsPossible(call.settings, change, isKept)) return false;
    change(call.settings);
    return true;
}
