// What can be done with an option: one row for each number. Most rows only name a field of the settings; options with rules of
// their own name their two functions.
#pragma once
#include <cstring>
#include <limits>
#include <optional>
#include <span>
#include <type_traits>
#include <vector>
#include "common/Secrets.h"
#include "options/OptionErrors.h"
#include "options/OptionRecords.h"
#include "settings/SettingFields.h"

class CDriverControl;
class CPrinterData;

// What every function of an option gets. All of it is there: the way through the table checks it.
struct OptionCall {
    CDriverControl& control;
    CPrinterData& printer;
    const Settings& settings;
    DEVMODEW& devMode;
    PD_MAIN& main;
    PRINTER_SETUP& setup;
    const MD_BASE& model;
};

struct OptionResult {
    constexpr OptionResult(OptionError eCode) : dwAnswer(eCode == OPTERR_NONE), dwCode(eCode) {}
    constexpr OptionResult(DWORD dwAnswer, DWORD dwCode, bool bRecorded = true)
        : dwAnswer(dwAnswer), dwCode(dwCode), bRecorded(bRecorded) {}

    DWORD dwAnswer, dwCode;
    bool bRecorded = true;   // as the last error
};
inline constexpr OptionResult DONE = OPTERR_NONE;
inline constexpr OptionResult DONE_SILENTLY = {1, OPTERR_NONE, false};
inline constexpr OptionResult REFUSED_SILENTLY = {0, OPTERR_NONE, false};
constexpr OptionResult Answer(DWORD dwAnswer) { return {dwAnswer, OPTERR_NONE}; }   // to a question: also "no" is no error

using OptionFunction = OptionResult (*)(const OptionCall&, void* pValue);
enum class OptionForm : BYTE { Record, Number, Flag, Text, WideText };

enum OptionGuard : BYTE { GUARD_NONE = 0, GUARD_WRITE = 1, GUARD_ADMIN = 2, GUARD_BOTH = 3 };

// Features that an administrator locks; the bits are those of the mask of option 3107.
enum LockedFeature : DWORD {
    LOCK_NONE = 0,
    LOCK_MONO = 0x02,
    LOCK_TONERLITE = 0x04,
    LOCK_DUPLEX = 0x08,
    LOCK_NUP = 0x10,
    LOCK_PROFILES = 0x20,
    LOCK_JOB_TAB = 0x40,
    LOCK_SECURITY = 0x80,
};

struct AllowedNumbers {
    double smallest = -std::numeric_limits<double>::infinity(), largest = std::numeric_limits<double>::infinity();
    OptionResult otherwise = REFUSED_SILENTLY;
};

// What is answered when the caller gives no value; nothing: the option needs none.
using MissingValueAnswer = std::optional<OptionResult>;

struct OptionRow {
    DWORD dwID;
    const char* szName;
    OptionForm eForm;
    SettingField field = {};   // unless the functions do it
    AllowedNumbers allowed = {};
    OptionFunction set = nullptr, get = nullptr;
    SIZE_T cbSet = 0, cbGet = 0;   // the value's size; 0 when it depends on what stands in it
    OptionGuard eGuard = GUARD_NONE;
    LockedFeature eLock = LOCK_NONE;
    MissingValueAnswer setWithoutValue = OPTERR_ARGUMENT, getWithoutValue = OPTERR_ARGUMENT;
    const char *szSetName = nullptr, *szGetName = nullptr;   // unless they are "Set" and "Get" with the name
    bool bUsersOwn = false;                                  // who may not change the printer has his own in its place, stored at once

    constexpr bool HasSet() const { return set || field.set; }
    constexpr bool HasGet() const { return get || field.get; }

    // ---- what a row may add ----
    constexpr OptionRow Guarded(OptionGuard eBy) const {
        OptionRow option = *this;
        option.eGuard = eBy;
        return option;
    }
    constexpr OptionRow LockedBy(LockedFeature eFeature) const {
        OptionRow option = *this;
        option.eLock = eFeature;
        return option;
    }
    constexpr OptionRow WithoutValue(OptionResult set, OptionResult get) const {
        OptionRow option = *this;
        option.setWithoutValue = set;
        option.getWithoutValue = get;
        return option;
    }
    constexpr OptionRow WithoutValue(OptionResult both) const { return WithoutValue(both, both); }
    constexpr OptionRow Named(const char* szSet, const char* szGet) const {
        OptionRow option = *this;
        option.szSetName = szSet;
        option.szGetName = szGet;
        return option;
    }
    constexpr OptionRow OrUsersOwn() const {
        OptionRow option = *this;
        option.bUsersOwn = true;
        return option;
    }
};

// ---- rows for plain fields --------------------------------------------------------------------------------------------------
constexpr OptionRow NumberOption(DWORD dwID, const char* szName, SettingField field, AllowedNumbers allowed = {}) {
    return {.dwID = dwID,
            .szName = szName,
            .eForm = OptionForm::Number,
            .field = field,
            .allowed = allowed,
            .cbSet = sizeof(DWORD),
            .cbGet = sizeof(DWORD),
            .setWithoutValue = REFUSED_SILENTLY};
}
constexpr OptionRow FlagOption(DWORD dwID, const char* szName, SettingField field) {
    return {.dwID = dwID,
            .szName = szName,
            .eForm = OptionForm::Flag,
            .field = field,
            .cbSet = sizeof(DWORD),
            .cbGet = sizeof(DWORD),
            .setWithoutValue = REFUSED_SILENTLY,
            .getWithoutValue = REFUSED_SILENTLY};
}

// ---- rows for options with functions of their own -----------------------------------------------------------------------------
// A function takes the value by the type that it has: a number or record is copied, so that a refused Get changes nothing of the
// caller's; a pointer reaches the caller's memory, for lists and texts. A function without that parameter needs no value.
namespace option_detail {

template<class Function>
struct ValueOf;
template<class Value>
struct ValueOf<OptionResult (*)(const OptionCall&, Value)> {
    using Type = Value;
};
template<>
struct ValueOf<OptionResult (*)(const OptionCall&)> {
    using Type = void;
};
template<auto FUNCTION>
using ValueType = typename ValueOf<decltype(FUNCTION)>::Type;

template<auto FUNCTION>
OptionResult Run(const OptionCall& call, void* pValue) {
    using Parameter = ValueType<FUNCTION>;
    if constexpr (std::is_void_v<Parameter>) {
        return FUNCTION(call);
    } else if constexpr (std::is_pointer_v<Parameter>) {
        return FUNCTION(call, static_cast<Parameter>(pValue));
    } else {
        using Value = std::remove_cvref_t<Parameter>;
        Value value;
        std::memcpy(&value, pValue, sizeof value);
        const OptionResult result = FUNCTION(call, value);
        constexpr bool bAnswers = std::is_lvalue_reference_v<Parameter> && !std::is_const_v<std::remove_reference_t<Parameter>>;
        if constexpr (bAnswers)
            if (result.dwAnswer) std::memcpy(pValue, &value, sizeof value);
        WipeMemory(&value, sizeof value);   // some hold passwords
        return result;
    }
}

template<auto FUNCTION>
constexpr SIZE_T GetValueSize() {
    if constexpr (!std::is_null_pointer_v<decltype(FUNCTION)>) {
        using Value = std::remove_cvref_t<ValueType<FUNCTION>>;
        if constexpr (!std::is_pointer_v<Value> && !std::is_void_v<Value>) return sizeof(Value);
    }
    return 0;
}

template<auto FUNCTION>
constexpr MissingValueAnswer WithoutValue(bool bSilent) {
    if constexpr (!std::is_null_pointer_v<decltype(FUNCTION)>)
        if constexpr (std::is_void_v<ValueType<FUNCTION>>) return std::nullopt;
    return bSilent ? REFUSED_SILENTLY : OPTERR_ARGUMENT;
}

template<auto FUNCTION>
constexpr OptionFunction MakeFunction() {
    if constexpr (std::is_null_pointer_v<decltype(FUNCTION)>)
        return nullptr;
    else
        return Run<FUNCTION>;
}

}   // namespace option_detail

template<auto SET, auto GET>
constexpr OptionRow OwnOption(DWORD dwID, const char* szName, OptionForm eForm = OptionForm::Record) {
    return {.dwID = dwID,
            .szName = szName,
            .eForm = eForm,
            .set = option_detail::MakeFunction<SET>(),
            .get = option_detail::MakeFunction<GET>(),
            .cbSet = option_detail::GetValueSize<SET>(),
            .cbGet = option_detail::GetValueSize<GET>(),
            .setWithoutValue = option_detail::WithoutValue<SET>(eForm == OptionForm::Number || eForm == OptionForm::Flag),
            .getWithoutValue = option_detail::WithoutValue<GET>(eForm == OptionForm::Flag)};
}

inline OptionResult NotOffered(const OptionCall&) { return OPTERR_UNSUPPORTED; }   // this way round, but as an option

// ---- the table, a file for each theme --------------------------------------------------------------------------------------------
std::span<const OptionRow> GetPageOptions();
std::span<const OptionRow> GetExtraSheetOptions();
std::span<const OptionRow> GetTabOptions();
std::span<const OptionRow> GetCustomPaperOptions();
std::span<const OptionRow> GetQualityOptions();
std::span<const OptionRow> GetColorOptions();
std::span<const OptionRow> GetFinishingOptions();
std::span<const OptionRow> GetJobOptions();
std::span<const OptionRow> GetModelOptions();
std::span<const OptionRow> GetPrinterLanguageOptions();
std::span<const OptionRow> GetNotificationOptions();
std::span<const OptionRow> GetLockOptions();
std::span<const OptionRow> GetLoginOptions();
std::span<const OptionRow> GetStoredListOptions();
std::span<const OptionRow> GetSnmpOptions();
std::span<const OptionRow> GetPolicyOptions();
std::span<const OptionRow> GetDeviceOptions();

const OptionRow* FindOption(DWORD dwID);         // null when there is none
std::vector<const OptionRow*> GetAllOptions();   // by their numbers
