#include "options/OptionTable.h"

namespace {
constexpr std::span<const Option> (*THEMES[])() = {
    GetPageOptions,       GetExtraSheetOptions, GetQualityOptions,         GetColorOptions,        GetFinishingOptions, GetJobOptions,
    GetModelOptions,      GetDeviceOptions,     GetPrinterLanguageOptions, GetNotificationOptions, GetLockOptions,      GetLoginOptions,
    GetStoredListOptions, GetSnmpOptions,       GetPolicyOptions,
};
}   // namespace

const Option* FindOption(DWORD dwID) {
    for (const auto getOptions : THEMES)
        for (const Option& option : getOptions())
            if (option.dwID == dwID) return &option;
    return nullptr;
}
