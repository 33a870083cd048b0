/*
 * Asks a printer's device for its options without troubling the user, and decides when it is time
 * to ask again. RunSilentAutoConfig takes one CVSACT through Init, SilentAutoConfig and SaveData
 * and reduces what happened to an AutoConfigResult, which NoteFirstAutoConfig can keep with the
 * printer as a plain yes or no. IsSilentAutoConfigDue works from a time stamp in the user's
 * registry, and moves that stamp itself when the interval has passed.
 */
#include "entry/AutoConfiguration.h"
#include "common/PrinterKeys.h"
#include "platform/kernel.h"
#include "universal/setup/CVSACT.h"

namespace {

constexpr char CALLER[] = "IsSilentAutoConfigDue()";
constexpr char FIRST_FAILED[] = "FirstAutoConfigFailed";
constexpr ULONGLONG DEFAULT_INTERVAL = 200'000'000;   // 20 seconds

ULONGLONG GetLocalTicks() {
    FILETIME utc, local;
    GetSystemTimeAsFileTime(&utc);
    return FileTimeToLocalFileTime(&utc, &local) ? ULONGLONG{local.dwHighDateTime} << 32 | local.dwLowDateTime : 0;
}

// A value longer than four bytes fails to read and counts as missing, like an absent key.
std::optional<DWORD> ReadNumber(const RegKey& hKey, const WCHAR* szValueName) {
    DWORD dwValue = 0, cbValue = sizeof dwValue;
    if (!hKey || RegQueryValueExW(hKey.get(), szValueName, nullptr, nullptr, reinterpret_cast<BYTE*>(&dwValue), &cbValue) != ERROR_SUCCESS)
        return {};
    return dwValue;
}

void WriteNumber(const RegKey& hKey, const WCHAR* szValueName, DWORD dwValue) {
    RegSetValueExW(hKey.get(), szValueName, 0, REG_DWORD, reinterpret_cast<const BYTE*>(&dwValue), sizeof dwValue);
}

// The newer tool leaves the model's name. Until it has, every chance is taken.
bool HasReportedModel(const std::u16string& printerKey) {
    const RegKey hKey = OpenProgramOrUserKey(u"BIDI Support\\" + printerKey, KEY_READ, CALLER);
    char szModel[MAX_PATH] = {};
    DWORD cbModel = sizeof szModel;
    return hKey &&
           RegQueryValueExA(hKey.get(), "ModelName", nullptr, nullptr, reinterpret_cast<BYTE*>(szModel), &cbModel) == ERROR_SUCCESS &&
           szModel[0];
}

AutoConfigResult ToResult(CVSACT::Outcome outcome) {
    if (outcome == CVSACT::Outcome::ModelOnly) return AutoConfigResult::Done;
    if (outcome == CVSACT::Outcome::NewModel) return AutoConfigResult::NewModel;
    return outcome == CVSACT::Outcome::OtherModel ? AutoConfigResult::OtherModel : AutoConfigResult::Silent;
}

}   // namespace

AutoConfigResult RunSilentAutoConfig(CPrinterData& printerData, BOOL bForce, BOOL bLocalSystem) {
    CVSACT device(printerData);
    if (!device.Init()) return AutoConfigResult::NotThere;
    // FALSE isn't always a failure: with the outcome ModelOnly the result is still Done, though
    // nothing is saved here.
    if (!device.SilentAutoConfig(bForce, bLocalSystem)) return ToResult(device.GetOutcome());
    printerData.UpdateCustomMediaName(TRUE, static_cast<BYTE>(bLocalSystem));
    if (!device.SaveData(TRUE)) return AutoConfigResult::Silent;
    // Reached only after a successful save, so a failed one leaves the cache as it was.
    printerData.DeletePhotoPrintingWizardCache();
    return AutoConfigResult::Done;
}

void NoteFirstAutoConfig(CPrinterData& printerData, AutoConfigResult result) {
    // NotThere leaves an earlier note untouched. Done stores 0; Silent, NewModel and OtherModel
    // store 1.
    if (result != AutoConfigResult::NotThere) printerData.WritePrinterNumber(FIRST_FAILED, result != AutoConfigResult::Done);
}

bool HasFirstAutoConfigFailed(CPrinterData& printerData) {
    return printerData.ReadPrinterValue(FIRST_FAILED).Get<DWORD>().value_or(0) != 0;
}

bool IsSilentAutoConfigDue(CPrinterData& printerData) {
    const std::vector<std::u16string> names = printerData.GetUserKeyNames();
    if (names.empty()) return true;
    const MD_BASE* pModel = printerData.GetModelHeader();
    // Returns before the timer is touched, so this way of being due leaves no time stamp.
    if (pModel && pModel->Flags6.SupportVACT2 && !HasReportedModel(names[0])) return true;

    const std::u16string timerKey = u"VACTimer\\" + names[0];
    RegKey hKey = OpenUserKey(timerKey, KEY_ALL_ACCESS, CALLER);
    const ULONGLONG ullNow = GetLocalTicks();
    const ULONGLONG ullLast = ULONGLONG{ReadNumber(hKey, u"TimeH").value_or(0)} << 32 | ReadNumber(hKey, u"TimeL").value_or(0);
    // In units of 100 nanoseconds like the clock, and shared by all timer keys below. A stored
    // DWORD can hold about 429 seconds at most.
    const ULONGLONG ullInterval = ReadNumber(OpenUserKey(u"VACTimer", KEY_READ, CALLER), u"QzInterval").value_or(DEFAULT_INTERVAL);
    // With the default, a stamp 5 seconds old (50,000,000) means not due, and one 30 seconds old
    // (300,000,000) means due.
    if (ullNow >= ullLast && ullNow - ullLast <= ullInterval) return false;   // a clock that was set back doesn't count
    // If the key can't be created, the answer is still true, and so it is at the next call.
    if (!hKey) hKey = CreateUserKey(timerKey, CALLER);
    if (hKey) {
        WriteNumber(hKey, u"TimeH", static_cast<DWORD>(ullNow >> 32));
        WriteNumber(hKey, u"TimeL", static_cast<DWORD>(ullNow));
    }
    return true;
}
