// What becomes of a job: storage on the printer, its name, watermarks.
#include "api/ModelIds.h"
#include "common/CPasswordScrambler.h"
#include "constraint/CDMConstraint.h"
#include "constraint/SettingsGate.h"
#include "options/CDriverControl.h"
#include "options/OptionTexts.h"
#include "printerdata/ValueStore.h"
#include "settings/JobFields.h"
#include "settings/WatermarkFields.h"
#include "tabprint/settings/CWMSettings.h"

namespace {

// ---- jobs that stay on the printer ---------------------------------------------------------------------------------------------------
constexpr const char* JOB_ID_VALUES[] = {"JobId", "JobJSId"};   // both say the same: each prompt reads its own
constexpr SIZE_T JOB_ID_SIZE = 33;                              // in UTF-8, with its end

bool HasJobID(DWORD dwMode) { return IsOneOf(dwMode, STORAGE_JOB_STORAGE, STORAGE_PRIVATE_PRINT); }

// Two values that belong together: when the second can't be set, the first becomes what it was.
template<class Step>
bool SetBothOrNone(const ValueStore& store, const char* szFirst, Step setFirst, Step setSecond) {
    // The former value is read before the first step, as it is gone afterwards. If it can't be
    // read, nothing is written, because there would be no way back.
    StoredValue former = store.Read(szFirst);
    // Read now because Take() below moves the contents out of former. The value goes back with the
    // type it had.
    const DWORD dwType = former.GetType();
    if (former.IsUnreadable() || !setFirst()) return false;
    if (setSecond()) return true;
    // A value that didn't exist is deleted again, not left behind empty. The comma lets the
    // deletion run and still returns false.
    if (former.IsAbsent()) return store.Delete(szFirst), false;
    const SecretData data = TakeSecret(*std::move(former).Take());
    store.Set(szFirst, dwType, data.data(), static_cast<DWORD>(data.size()));
    return false;
}

// jobID must be shorter than JOB_ID_SIZE, as SetJobStorage has checked, or first() would reach
// beyond the image. One scrambled image goes into both values, so the prompts can't disagree.
bool SaveJobId(const OptionCall& call, const std::string& jobID) {
    BYTE image[JOB_ID_SIZE] = {};
    const LONG cbImage = CPasswordScrambler().ScramblePassword(std::span(image).first(jobID.size() + 1), jobID.c_str());
    if (cbImage < 0) return false;
    const ValueStore store = ValueStore::ForWriting(call.printer);
    const auto setValue = [&](const char* szName) {
        // szName and cbImage are captured by copy because szName is gone once the outer lambda
        // returns; store and image outlive both steps. Making the two steps with the same lambda
        // also gives them the same type, which SetBothOrNone demands.
        return [=, &store, &image] { return store.Set(szName, REG_SZ, image, static_cast<DWORD>(cbImage)) != FALSE; };
    };
    const auto& [szFirst, szSecond] = JOB_ID_VALUES;
    return SetBothOrNone(store, szFirst, setValue(szFirst), setValue(szSecond));
}

// Keeps the mode and both flags in step. GetJobStorage reads one flag or the other depending on
// the model, so setting just one would make the job look unstored on some printers.
void SwitchStorage(PD_MAIN& main, DWORD dwMode) {
    main.JobStorage.wJobRetentionMode = dwMode;
    main.JobStorage.bJobRetention = main.CodeJob.bCodeJob = dwMode != STORAGE_NONE;
}

// Else the job would be printed at once, and lie in the tray for everybody.
template<class Change>
bool IsStorageKept(const OptionCall& call, Change change, DWORD dwMode) {
    // The mode number alone isn't enough: the constraints could leave it in place and still switch
    // the storing off. For STORAGE_NONE the test is reversed, and the job must not count as
    // stored.
    return IsPossible(call.settings, change, [=](const Settings& settings) {
        return settings.pMain->JobStorage.wJobRetentionMode == dwMode && IsJobStored(settings) == (dwMode != STORAGE_NONE);
    });
}

// Works in the order check, registry, settings. A refused value or a conflict changes nothing, and
// a failed write of the ID leaves the job's settings as they were.
OptionResult SetJobStorage(const OptionCall& call, const JOB_STORAGE_OPTION* pValue) {   // other modes need no more than their number
    const DWORD dwMode = pValue->dwMode;
    if (dwMode > STORAGE_USER_BOX) return OPTERR_VALUE;
    // bAskCode is looked at only for modes with a job ID, since a shorter record for another mode
    // may end before it.
    const bool bHasID = HasJobID(dwMode), bAsk = bHasID && pValue->bAskCode;
    const std::string jobID = bHasID && !bAsk ? NarrowText(STORED_TEXT(pValue->wszJobID), CP_UTF8) : std::string();
    // The limit counts UTF-8 bytes, not letters: 32 plain letters fit, but 17 letters of two bytes
    // each make 34 and are refused.
    if (jobID.size() >= JOB_ID_SIZE) return OPTERR_ARGUMENT;
    // Used twice, first for the trial in IsStorageKept and then for the real settings, so both see
    // the same change. When the ID comes with the call, the prompt for it is switched off as well.
    const auto store = [=](const Settings& settings) {
        if (bHasID) settings.pMain->PrivatePrint.bAskCode = bAsk;
        if (bHasID && !bAsk) settings.pMain->Notify.bAskJobStorageId = 0;
        SwitchStorage(*settings.pMain, dwMode);
    };
    if (!IsStorageKept(call, store, dwMode)) return OPTERR_CONFLICT;
    // If the user is to be asked, an ID saved earlier is removed from both values so that it
    // doesn't turn up in the prompt's place.
    if (bAsk)
        for (const char* szValueName : JOB_ID_VALUES) ValueStore::ForWriting(call.printer).Delete(szValueName);
    if (bHasID && !bAsk && !SaveJobId(call, jobID)) return OPTERR_WRITE;
    store(call.settings);
    return DONE;
}

OptionResult GetJobStorage(const OptionCall& call, JOB_STORAGE_OPTION* pValue) {
    const PD_MAIN& main = call.main;
    // SwitchStorage sets both flags alike, but settings from elsewhere may differ, so the one that
    // suits the model decides.
    const bool bOn = call.model.Flags1.JobRetention ? main.JobStorage.bJobRetention : main.CodeJob.bCodeJob;
    const DWORD dwMode = main.JobStorage.wJobRetentionMode;
    // A mode that is switched off or beyond the known range is reported as STORAGE_NONE, whatever
    // number is still stored.
    pValue->dwMode = bOn && dwMode <= STORAGE_USER_BOX ? dwMode : DWORD{STORAGE_NONE};
    if (!HasJobID(pValue->dwMode)) return DONE;
    pValue->bAskCode = main.PrivatePrint.bAskCode;
    SecretText<char, JOB_ID_SIZE + 1> jobID;
    // Reading the first value is enough, as SaveJobId writes the same to both. If there is none,
    // the caller's text field stays untouched.
    if (call.printer.GetScrambledRegData(JOB_ID_VALUES[0], jobID))
        StoreText(TEXT_FIELD(pValue->wszJobID), WidenText(static_cast<const char*>(jobID), CP_UTF8));
    return DONE;
}

OptionResult SetUserBox(const OptionCall& call, const CUSTOM_BOX_OPTION* pValue) {
    const bool bSpecific = pValue->wMode == BOX_SPECIFIC;
    // Box 0 is not a box. A password that fills its whole field has no end and is refused, because
    // StringCchCopyA and the registry call below need a terminated string. In other modes number
    // and password are neither checked nor stored.
    if (bSpecific && (!pValue->wBoxNumber || pValue->wBoxNumber > LARGEST_BOX_NUMBER ||
                      strnlen(pValue->szPassword, sizeof pValue->szPassword) == sizeof pValue->szPassword))
        return OPTERR_ARGUMENT;
    const auto store = [=](const Settings& settings) {
        PD_MAIN& main = *settings.pMain;
        main.wUserBoxMode = pValue->wMode;
        if (bSpecific) main.wUserBoxNumber = pValue->wBoxNumber;
        if (bSpecific) StringCchCopyA(main.szUserBoxPassword, sizeof main.szUserBoxPassword, pValue->szPassword);
        SwitchStorage(main, STORAGE_USER_BOX);
    };
    if (!IsStorageKept(call, store, STORAGE_USER_BOX)) return OPTERR_CONFLICT;
    if (bSpecific) {
        constexpr const char *NUMBER = "CustomBoxNumber", *PASSWORD = "CustomBoxPassword";
        const auto setValue = [&](const char* szName) {
            return [=, &call] { return call.printer.SetCustomBoxInfo(szName, pValue->wBoxNumber, pValue->szPassword) != FALSE; };
        };
        // The number is written first, and comes back in its former state if the password can't be
        // written. The settings follow only when both are in place, so printer data and settings
        // name the same box.
        if (!SetBothOrNone(ValueStore::ForWriting(call.printer), NUMBER, setValue(NUMBER), setValue(PASSWORD))) return OPTERR_WRITE;
    }
    store(call.settings);
    return DONE;
}

// ---- the job's name: the application's, or one of the user's ----
constexpr SettingField JOB_NAME_KIND = {
    HasMain, [](const Settings& settings) -> double { return settings.pMain->JobName.bCustomJobName ? 2 : 1; },
    [](const Settings& settings, double value) { settings.pMain->JobName.bCustomJobName = value == 2; }};
// The option and the stored flag are opposites: a stored 0 reads as 1, and setting 1 stores 0.
constexpr SettingField JOB_OVERWRITE = {HasMain, [](const Settings& settings) -> double { return settings.pMain->bJobNameOverwrite == 0; },
                                        [](const Settings& settings, double value) { settings.pMain->bJobNameOverwrite = value == 0; }};

// Applies only while the job has no custom name. A non-zero value sets bNoApplicationName, and the
// getter reports it the same way round.
OptionResult SetApplicationName(const OptionCall& call, DWORD dwOn) {
    if (call.main.JobName.bCustomJobName) return OPTERR_CONFLICT;
    call.main.JobNameOptions.bNoApplicationName = dwOn != 0;
    return DONE;
}
OptionResult GetApplicationName(const OptionCall& call, DWORD& dwOn) {
    // With a custom name the flag has no effect, so 0 is reported instead of what may still be
    // stored.
    dwOn = !call.main.JobName.bCustomJobName && call.main.JobNameOptions.bNoApplicationName;
    return DONE;
}

// The custom name must have been switched on first, by setting JobnameSetting to 2; otherwise this
// is a conflict.
OptionResult SetJobName(const OptionCall& call, const char* szName) {
    // A reference to the array, not a pointer, so that sizeof name below is the size of the field.
    auto& name = call.main.szCustomJobName;
    if (!call.main.JobName.bCustomJobName) return OPTERR_CONFLICT;
    if (!*szName) {
        std::memset(&call.main.szCustomJobNameLong, 0, sizeof call.main.szCustomJobNameLong);
        return DONE;
    }
    if (strnlen(szName, sizeof name) == sizeof name) return OPTERR_ARGUMENT;
    const std::string utf8 = NarrowText(FromAnsi(szName), CP_UTF8);
    // The text can grow in UTF-8, so a name that passed the first length test may still be too
    // long here. An empty result means that the conversion failed, since an empty name was dealt
    // with above.
    if (utf8.empty() || utf8.size() >= sizeof name) return OPTERR_ARGUMENT;
    StoreText(TEXT_FIELD(name), utf8);
    return DONE;
}
OptionResult GetJobName(const OptionCall& call, char* szName) {
    constexpr SIZE_T NAME_SIZE = 80;
    if (!call.main.JobName.bCustomJobName) return OPTERR_CONFLICT;
    // The caller's buffer must hold 80 characters, as a bare pointer doesn't tell its size. Longer
    // names are cut off.
    StringCchCopyA(szName, NAME_SIZE, ToAnsi(WidenText(STORED_TEXT(call.main.szCustomJobName), CP_UTF8)).c_str());
    return DONE;
}

// ---- watermarks: each kind has a block of its own ----
struct Watermark {
    // The common form between the caller's WATERMARK_OPTION and the blocks, whose members have
    // different names. SetWatermark and GetWatermark handle only this form; the overloads below
    // translate it for each kind of block.
    DWORD bOn, dwNumber, bSecondFlag;
    std::u16string name;
    std::string text;
};
constexpr DWORD WATERMARK_ON = 1, WATERMARK_SECOND = 2;

// For a PD_WATERMARK the compiler prefers these plain functions to the templates below, which
// expect members called bOn and szText.
void SwitchWatermark(PD_WATERMARK& block, bool bOn) { block.bWatermarkOn = bOn; }
// Here the number goes into the page selection, the text into the page range and the second flag
// into bPrintOnCover. The on switch isn't touched; SwitchWatermark sets it.
void StoreWatermark(PD_WATERMARK& block, const Watermark& watermark) {
    block.dwPageSelection = watermark.dwNumber;
    block.bPrintOnCover = watermark.bSecondFlag;
    StoreText(TEXT_FIELD(block.wszName), watermark.name);
    StoreText(TEXT_FIELD(block.szPageRange), watermark.text);
}
Watermark LoadWatermark(const PD_WATERMARK& block) {
    return {block.bWatermarkOn, block.dwPageSelection, block.bPrintOnCover, STORED_TEXT(block.wszName), STORED_TEXT(block.szPageRange)};
}
// One set of templates is enough for PD_SECUREWATERMARK and PD_SECURITYPACKAGE, because both use
// the same member names.
template<class Secure>
void SwitchWatermark(Secure& block, bool bOn) {
    block.bOn = bOn;
}
template<class Secure>
void StoreWatermark(Secure& block, const Watermark& watermark) {
    block.dwNumber = watermark.dwNumber;
    block.bSecondFlag = watermark.bSecondFlag;
    StoreText(TEXT_FIELD(block.wszName), watermark.name);
    StoreText(TEXT_FIELD(block.szText), watermark.text);
}
template<class Secure>
Watermark LoadWatermark(const Secure& block) {
    return {block.bOn, block.dwNumber, block.bSecondFlag, STORED_TEXT(block.wszName), STORED_TEXT(block.szText)};
}

template<class Block>
OptionResult SetWatermark(Block& block, const WATERMARK_OPTION& value) {
    // Both sizes include the end, so 39 characters of name and 43 of text are the most that fit.
    constexpr SIZE_T NAME_SIZE = 40, TEXT_SIZE = 44;
    const std::string name = STORED_TEXT(value.szName);
    const bool bTurnsOn = value.dwFlags & WATERMARK_ON;
    const Watermark watermark = {bTurnsOn, value.dwNumber, (value.dwFlags & WATERMARK_SECOND) != 0, FromAnsi(name),
                                 STORED_TEXT(value.szText)};
    // The last comparison finds a failed conversion: the caller gave a name, but nothing came out
    // of it.
    const bool bFits = watermark.name.size() < NAME_SIZE && watermark.text.size() < TEXT_SIZE && watermark.name.empty() == name.empty();
    // Switching off needs no valid name or text. They are ignored then, and the block keeps its
    // former ones for later.
    if (bTurnsOn && !bFits) return REFUSED_SILENTLY;
    if (bTurnsOn) StoreWatermark(block, watermark);
    SwitchWatermark(block, bTurnsOn);
    return DONE;
}
template<class Block>
OptionResult GetWatermark(const Block& block, WATERMARK_OPTION& value) {
    value = {};
    const Watermark watermark = LoadWatermark(block);
    value.dwFlags = (watermark.bOn ? WATERMARK_ON : 0) | (watermark.bSecondFlag ? WATERMARK_SECOND : 0);
    // When the watermark is off, the caller gets the second flag but no number, name or text;
    // those stay zero from the clearing above.
    if (!watermark.bOn) return DONE;
    value.dwNumber = watermark.dwNumber;
    StringCchCopyA(value.szName, sizeof value.szName, ToAnsi(watermark.name).c_str());
    StoreText(TEXT_FIELD(value.szText), watermark.text);
    return DONE;
}

// What editors would show by that name.
void UseRecord(const Settings& settings, const WMARK_RECORD& record) {
    PD_WATERMARK& block = *settings.pWatermark;
    StoreText(TEXT_FIELD(block.wszText), STORED_TEXT(record.wszText));
    // The font goes through its own setter, which works on Settings. That is why this function
    // takes Settings and not just the block.
    setting::FONT_NAME.set(settings, FromAnsi(STORED_TEXT(record.szFaceName)));
    block.crTextColor = record.crColor;
    block.nFontSize = static_cast<SHORT>(record.dwFontSize);
    block.nFontStyle = static_cast<LONG>(record.dwMode292);
    block.nOriginX = block.nOriginY = 0;   // in the middle
    block.nAngle = static_cast<SHORT>(record.lAngle);
    block.bBitmapWatermark = record.bBitmap != 0;
    // A text watermark ends here and leaves the bitmap members as they were.
    if (!record.bBitmap) return;
    StoreText(TEXT_FIELD(block.wszBitmapPath), STORED_TEXT(record.wszBitmapPath));
    block.bBitmapColor = record.dwBitmapColor;
    block.dwBitmapScale = record.dwBitmapScale;
    block.bBitmapAutoFit = record.bBitmapAutoFit;
    block.dwDensity = record.dwBitmapDensity;
}

OptionResult SetPlainWatermark(const OptionCall& call, const WATERMARK_OPTION& value) {
    if (!call.settings.pWatermark) return REFUSED_SILENTLY;
    // All changes are made to a copy. An unknown name can then be refused without leaving a
    // half-changed watermark in the job.
    PD_WATERMARK changed = *call.settings.pWatermark;
    const OptionResult result = SetWatermark(changed, value);
    if (!result.dwAnswer) return result;
    if (changed.bWatermarkOn) {
        CWMSettings watermarks(call.printer, true);
        watermarks.LoadWatermarks();
        const std::u16string name = STORED_TEXT(changed.wszName);
        const WMARK_RECORD* pRecord = watermarks.GetWatermark(name.c_str());
        // If the name isn't found as given, it is tried as an English name. On success the block
        // gets the record's own name, by which the first search will find it next time.
        if (!pRecord && (pRecord = watermarks.FindByEnglishName(name.c_str())))
            StoreText(TEXT_FIELD(changed.wszName), STORED_TEXT(pRecord->wszName));
        if (!pRecord) return OPTERR_NO_ITEM;
        // A second Settings whose watermark pointer leads to the copy, so that UseRecord and the
        // font setter write there and not into the job.
        Settings settings = call.settings;
        settings.pWatermark = &changed;
        UseRecord(settings, *pRecord);
    }
    *call.settings.pWatermark = changed;
    return result;
}
OptionResult GetPlainWatermark(const OptionCall& call, WATERMARK_OPTION& value) {
    const PD_WATERMARK* pBlock = call.settings.pWatermark;
    return pBlock ? GetWatermark(*pBlock, value) : REFUSED_SILENTLY;
}

// The block of its own comes first, the security package is used only if there is none. The two
// pointer types differ, so the operation has to be a generic lambda.
template<class Operation>
OptionResult WithSecureWatermark(const OptionCall& call, Operation operation) {
    if (auto* pBlock = FindBlock<PD_SECUREWATERMARK>(&call.devMode)) return operation(pBlock);
    if (auto* pBlock = FindBlock<PD_SECURITYPACKAGE>(&call.devMode)) return operation(pBlock);
    return REFUSED_SILENTLY;
}
OptionResult SetSecureWatermark(const OptionCall& call, const WATERMARK_OPTION& value) {
    return WithSecureWatermark(call, [&](auto* pBlock) {
        const OptionResult result = SetWatermark(*pBlock, value);
        // Looks at the block after the change, so switching the watermark off leaves the other
        // settings alone.
        if (pBlock->bOn) CDMConstraint(&call.printer).ResetToBasicSettings(call.settings);   // it needs them
        return result;
    });
}
OptionResult GetSecureWatermark(const OptionCall& call, WATERMARK_OPTION& value) {
    return WithSecureWatermark(call, [&](auto* pBlock) { return GetWatermark(*pBlock, value); });
}

// ---- files before and behind a job, the status monitor ----
OptionResult SetFilesAround(const OptionCall& call, DWORD dwOn) {
    auto* pBlock = FindBlock<PD_PROEPI>(&call.devMode);
    if (!pBlock) return OPTERR_NOT_READY;
    pBlock->dwEnable = dwOn != 0;
    return DONE;
}
OptionResult GetFilesAround(const OptionCall& call, DWORD& dwOn) {
    const auto* pBlock = FindBlock<PD_PROEPI>(&call.devMode);
    if (!pBlock) return OPTERR_NOT_READY;
    dwOn = pBlock->dwEnable != 0;
    return DONE;
}
// Only mode 1 reads as on; other modes read as 0. The setter is the plain one of the member.
constexpr SettingField STATUS_MONITOR = {HasMain,
                                         [](const Settings& settings) -> double { return settings.pMain->StatusMonitor.nMode == 1; },
                                         MAIN_FIELD(StatusMonitor.nMode).set};

// The options on job storage and names share one lock, the rest have none. JobnameSetting comes
// before its two dependants in use as well: JobnameCustomString needs it at 2, and
// JobnameAppnameCheck needs it at 1. Its range here must match the values that JOB_NAME_KIND
// translates.
constexpr OptionRow OPTIONS[] = {
    OwnOption<SetJobStorage, GetJobStorage>(80, "JobStorage").LockedBy(LOCK_JOB_TAB),
    NumberOption(81, "JobnameSetting", JOB_NAME_KIND, {1, 2, OPTERR_VALUE}).LockedBy(LOCK_JOB_TAB),
    OwnOption<SetApplicationName, GetApplicationName>(82, "JobnameAppnameCheck", OptionForm::Flag).LockedBy(LOCK_JOB_TAB),
    OwnOption<SetJobName, GetJobName>(83, "JobnameCustomString", OptionForm::Text).LockedBy(LOCK_JOB_TAB),
    NumberOption(84, "JobnameOverwrite", JOB_OVERWRITE, {0, 1, OPTERR_VALUE}).LockedBy(LOCK_JOB_TAB),
    OwnOption<SetUserBox, nullptr>(85, "CustomBoxSettings").LockedBy(LOCK_JOB_TAB),
    OwnOption<SetFilesAround, GetFilesAround>(100, "ProEpiEnable", OptionForm::Flag).WithoutValue(REFUSED_SILENTLY, OPTERR_ARGUMENT),
    OwnOption<SetPlainWatermark, GetPlainWatermark>(110, "WMarkSelection"),
    OwnOption<SetSecureWatermark, GetSecureWatermark>(120, "SWMarkSelection"),
    FlagOption(130, "EMFSpooling", MAIN_FIELD(PrintFlags.bEmfSpooling)),
    FlagOption(131, "StatusMonitor", STATUS_MONITOR),
};

}   // namespace

std::span<const OptionRow> GetJobOptions() { return OPTIONS; }
