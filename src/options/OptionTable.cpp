#include "options/OptionTable.h"

const Option* FindOption(DWORD dwID) {
    for (const auto getOptions : {GetPageOptions, GetExtraSheetOptions, GetLockOptions})
        for (const Option& option : getOptions())
            if (option.dwID == dwID) return &option;
    return nullptr;
}
