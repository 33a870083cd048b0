#include "options/OptionTable.h"
#include <algorithm>

namespace {
constexpr std::span<const OptionRow> (*THEMES[])() = {
    GetPageOptions,
    GetExtraSheetOptions,
    GetTabOptions,
    GetCustomPaperOptions,
    GetQualityOptions,
    GetColorOptions,
    GetFinishingOptions,
    GetJobOptions,
    GetModelOptions,
    GetDeviceOptions,
    GetPrinterLanguageOptions,
    GetNotificationOptions,
    GetLockOptions,
    GetLoginOptions,
    GetStoredListOptions,
    GetSnmpOptions,
    GetPolicyOptions,
};
}   // namespace

const OptionRow* FindOption(DWORD dwID) {
    for (const auto getOptions : THEMES)
        for (const OptionRow& option : getOptions())
            if (option.dwID == dwID) return &option;
    return nullptr;
}

std::vector<const OptionRow*> GetAllOptions() {
    std::vector<const OptionRow*> all;
    for (const auto getOptions : THEMES)
        for (const OptionRow& option : getOptions()) all.push_back(&option);
    std::ranges::sort(all, {}, &OptionRow::dwID);
    return all;
}
