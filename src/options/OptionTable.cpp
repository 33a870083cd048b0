#include "options/OptionTable.h"

const Option* FindOption(DWORD dwID) {
    for (const auto getOptions :
         {GetPageOptions, GetExtraSheetOptions, GetQualityOptions, GetColorOptions, GetFinishingOptions, GetJobOptions, GetLockOptions})
        for (const Option& option : getOptions())
            if (option.dwID == dwID) return &option;
    return nullptr;
}
