#include "api/CApiPrinterData.h"
#include "api/CCursorList.h"
#include "common/HostInfo.h"
#include "common/TextConvert.h"
#include "printticket/provider/TicketRows.h"
#include "settings/JobFields.h"
#include "settings/JobRules.h"

namespace {

using namespace setting;

template<JobStorageMode... MODES>
bool IsStoredAsAny(const Settings& settings) {
    return (IsStoredAs(settings, MODES) || ...);
}

constexpr TicketKeyword STORAGE_MODES[] = {
    {NOT_STORED, Psk(u"None")},
    {STORAGE_QUICK_COPY, Priv(u"QuickCopy")},
    {STORAGE_PROOF_HOLD, Priv(u"ProofHold")},
    {STORAGE_JOB_STORAGE, Priv(u"JobStorage")},
    {STORAGE_PRIVATE_PRINT, Priv(u"PrivatePrint")},
    {STORAGE_TEMPORARY, Priv(u"Temporary")},
    {STORAGE_PERMANENT, Priv(u"Permanent")},
    {STORAGE_VIRTUAL_MAILBOX, Priv(u"VirtualMailBox")},
    {STORAGE_PRINT_BOX, Priv(u"QuillonPrintBox")},
    {STORAGE_PRINT_BOX, Priv(u"MarvoyPrintBox")},
    {STORAGE_VIDE_ZEDIZOZ, Priv(u"VideZedizoz")},
    {STORAGE_PROOF_HOLD, Priv(u"SharedDataBox")},
    {STORAGE_USER_BOX, Priv(u"UserBox")},
};

constexpr TicketText PRINT_BOX = {
    [](const Settings& settings) { return WidenName(FieldText(settings.pMain->szAccessCode)); },
    [](const Settings& settings, const std::u16string& text) {
        constexpr SIZE_T DIGITS = 3;
        if (text.size() != DIGITS || text.find_first_not_of(u"0123456789") != text.npos) return false;
        return ConvertText(settings.pMain->szAccessCode, sizeof settings.pMain->szAccessCode, text.c_str(), 0) != FALSE;
    },
};

// Codes that guard a job stay in the settings: tickets tell only that there may be one.
constexpr TicketText ACCESS_CODE = {[](const Settings&) { return std::u16string(); }, PRINT_BOX.set, true};

constexpr TicketKeyword BARCODES[] = {
    {BARCODE_OFF, Psk(u"None")}, {BARCODE_ON_FIRST_PAGE, Priv(u"FirstPageOnly")}, {BARCODE_ON_ALL_PAGES, Priv(u"AllPages")}};
constexpr TicketKeyword BARCODE_POSITIONS[] = {
    {0, Priv(u"UpperLeft")}, {1, Priv(u"UpperRight")}, {2, Priv(u"LowerLeft")}, {3, Priv(u"LowerRight")}};
constexpr TicketKeyword BARCODE_DIRECTIONS[] = {{0, Priv(u"Horizontal")}, {1, Priv(u"Vertical")}};

// ---- user boxes: the one that a prompt asked for last, unless the document tells one; then the document's, then the user's ----------
constexpr TicketKeyword USER_BOX_MODES[] = {{BOX_PROMPT, Priv(u"PromptOnly")},
                                            {BOX_SPECIFIC, Priv(u"UseSpecificBox")},
                                            {BOX_LIST, Priv(u"DisplayList")},
                                            {BOX_OF_USER, Priv(u"VerifyUsername")}};
constexpr char BOX_NUMBER[] = "CustomBoxNumber", BOX_PASSWORD[] = "CustomBoxPassword";
constexpr SIZE_T PASSWORD_SIZE = sizeof(PD_MAIN::szUserBoxPassword);
using BoxPassword = SecretText<char, PASSWORD_SIZE + 1>;

bool HasBoxOfDocument(const Settings& settings) { return settings.pMain->wUserBoxNumber && !IsHostExplorer(); }

bool GetBoxOfPrompt(const Settings& settings, WORD* pwNumber, BoxPassword& password) {
    CCursorList<UserBoxNode> list;
    BYTE bMarker = 0;
    return !UsesSpecificBox(settings) && settings.pPrinterData->LoadUserBoxListFromReg(&list) &&
           list.GetHead(pwNumber, std::span<char>(password), &bMarker);
}

constexpr SettingField USER_BOX_NUMBER = {
    HasMainAndModel,
    [](const Settings& settings) -> double {
        WORD wNumber = 0;
        BoxPassword password;
        if (GetBoxOfPrompt(settings, &wNumber, password)) return wNumber;
        if (HasBoxOfDocument(settings)) return settings.pMain->wUserBoxNumber;
        DWORD dwNumber = 0;
        return settings.pPrinterData->GetCustomBoxInfo(BOX_NUMBER, &dwNumber, nullptr, TRUE) ? dwNumber : 0;
    },
    [](const Settings& settings, double value) {
        if (IsHostExplorer())
            settings.pPrinterData->SetCustomBoxInfo(BOX_NUMBER, ToMember<DWORD>(value), "");
        else
            settings.pMain->wUserBoxNumber = ToMember<WORD>(value);
    },
};
constexpr TicketText USER_BOX_PASSWORD = {
    [](const Settings& settings) {
        WORD wNumber = 0;
        BoxPassword password;
        std::string_view text;
        if (GetBoxOfPrompt(settings, &wNumber, password) ||
            (!HasBoxOfDocument(settings) && settings.pPrinterData->GetCustomBoxInfo(BOX_PASSWORD, nullptr, password, TRUE)))
            text = static_cast<const char*>(password);
        else if (HasBoxOfDocument(settings))
            text = FieldText(settings.pMain->szUserBoxPassword);
        return CPTPCSupport::WidenUserText(text);
    },
    [](const Settings& settings, const std::u16string& text) {
        BoxPassword password;
        const UINT uCodePage = GetLanguageCodePage(CPTPCSupport::GetUILanguage());
        if (text.size() >= PASSWORD_SIZE) return false;   // cut it would open no box
        if (!text.empty() && !ConvertText(password, PASSWORD_SIZE, text.c_str(), uCodePage)) return false;
        if (!CPTPCSupport::IsPJLSafeText(static_cast<const char*>(password))) return false;
        if (IsHostExplorer()) return settings.pPrinterData->SetCustomBoxInfo(BOX_PASSWORD, 0, password) != FALSE;
        std::memcpy(settings.pMain->szUserBoxPassword, password, PASSWORD_SIZE);
        return true;
    },
    true,
};

// ---- job name: short ones and long ones have a field each -------------------------------------------------------------------------------
constexpr TicketKeyword JOB_NAMES[] = {{0, Priv(u"ApplicationDefined")}, {1, Priv(u"CustomJobName")}};
bool HasCustomName(const Settings& settings) { return settings.pMain->JobName.bCustomJobName; }
bool HasNameOfApplication(const Settings& settings) { return !HasCustomName(settings); }

constexpr TicketText CUSTOM_NAME = {
    [](const Settings& settings) {
        const std::string_view name = FieldText(settings.pMain->szCustomJobName);
        return CPTPCSupport::Widen(name.empty() ? FieldText(settings.pMain->szCustomJobNameLong) : name, CP_UTF8);
    },
    [](const Settings& settings, const std::u16string& text) {
        char szName[sizeof settings.pMain->szCustomJobNameLong] = {};
        std::u16string name = text.substr(0, sizeof szName - 1);
        while (!name.empty() && (IsFirstHalf(name.back()) || !ConvertText(szName, sizeof szName, name.c_str(), CP_UTF8))) name.pop_back();
        if (!CPTPCSupport::IsPJLSafeText(szName)) return false;
        const SIZE_T cbName = strlen(szName) + 1;
        const bool bShort = cbName <= sizeof settings.pMain->szCustomJobName;
        std::memset(settings.pMain->szCustomJobName, 0, sizeof settings.pMain->szCustomJobName);
        std::memcpy(bShort ? settings.pMain->szCustomJobName : settings.pMain->szCustomJobNameLong, szName, cbName);
        return true;
    },
    true,
};

constexpr TicketKeyword ON_UNLESS_OFF[] = {{1, Psk(u"On")}, {0, Psk(u"Off")}};
constexpr TicketKeyword OVERWRITE_MODES[] = {{0, Priv(u"AppendDateTime")}, {1, Priv(u"AllowOverwrite")}};

// ---- rows -------------------------------------------------------------------------------------------------------------------
// What stands inside of another Feature is read with that one, and locked with it.
constexpr TicketRow FEATURES[] = {
    {.name = Priv(u"JobStorage"), .words = STORAGE_MODES, .field = STORAGE, .bResets = true, .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobStorageVMBPrompt"),
     .words = ON_OFF_WORDS,
     .field = MAIN_FIELD(PrintFlags.bAskVirtualMailBox),
     .bResets = true,
     .bReadByItsFeature = true},
    {.name = Priv(u"JobBarcode"), .words = BARCODES, .field = BARCODE, .bResets = true, .bReadByItsFeature = true},
    {.name = Priv(u"PrintBarcodeID"),
     .words = ON_OFF_WORDS,
     .field = MAIN_FIELD(Barcode.bPrintId),
     .bResets = true,
     .bReadByItsFeature = true},
    {.name = Priv(u"BarcodePosition"),
     .words = BARCODE_POSITIONS,
     .field = MAIN_FIELD(Barcode.nPosition),
     .bResets = true,
     .bReadByItsFeature = true},
    {.name = Priv(u"BarcodeOrientation"),
     .words = BARCODE_DIRECTIONS,
     .field = MAIN_FIELD(Barcode.bVertical),
     .bResets = true,
     .bReadByItsFeature = true},
    {.name = Priv(u"JobUserBox"),
     .words = USER_BOX_MODES,
     .field = MAIN_FIELD(wUserBoxMode),
     .isWritten = UsesUserBox,
     .bResets = true,
     .bReadByItsFeature = true},
    {.name = Priv(u"JobJobName"), .words = JOB_NAMES, .field = MAIN_FIELD(JobName.bCustomJobName), .isLocked = IsJobTabLocked},
};

constexpr TicketRow PARAMETERS[] = {
    {.name = Priv(u"JobStorageAccessCode"),
     .type = XSD_STRING,
     .field = {HasMain},
     .text = ACCESS_CODE,
     .isWritten = IsStoredAsAny<STORAGE_JOB_STORAGE, STORAGE_PRIVATE_PRINT>,
     .isRead = IsStoredAsAny<STORAGE_PRINT_BOX>,
     .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobStorageUseAccessCode"),
     .type = XSD_STRING,
     .words = ON_OFF_WORDS,
     .field = MAIN_FIELD(JobStorage.bUseAccessCode),
     .isWritten = IsStoredAsAny<STORAGE_JOB_STORAGE>,
     .isRead = IsStoredAsAny<STORAGE_JOB_STORAGE>,
     .bResets = true,
     .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobStorageQPBSelection"),
     .type = XSD_STRING,
     .field = {HasMain},
     .text = PRINT_BOX,
     .isWritten = IsStoredAsAny<STORAGE_PRINT_BOX>,
     .isRead = IsStoredAsAny<STORAGE_PRINT_BOX>,
     .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobUserBoxNumber"),
     .type = XSD_INTEGER,
     .field = USER_BOX_NUMBER,
     .isWritten = UsesUserBox,
     .isRead = UsesSpecificBox,
     .isLocked = IsJobTabLocked,
     .lMin = 0,
     .lMax = 9999},
    {.name = Priv(u"JobUserBoxPassword"),
     .type = XSD_STRING,
     .field = {HasMainAndModel},
     .text = USER_BOX_PASSWORD,
     .isWritten = UsesUserBox,
     .isRead = UsesSpecificBox,
     .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobNameNoApplicationName"),
     .type = XSD_STRING,
     .words = ON_UNLESS_OFF,
     .field = MAIN_FIELD(JobNameOptions.bNoApplicationName),
     .isWritten = HasNameOfApplication,
     .isRead = HasNameOfApplication,
     .bResets = true,
     .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobNameCustomName"),
     .type = XSD_STRING,
     .field = {HasMain},
     .text = CUSTOM_NAME,
     .isWritten = HasCustomName,
     .isRead = HasCustomName,
     .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobNameOverwriteMode"),
     .type = XSD_STRING,
     .words = OVERWRITE_MODES,
     .field = FLAG_OF(HasMain, pMain, bJobNameOverwrite),
     .bResets = true,
     .isLocked = IsJobTabLocked},
};

}   // namespace

constinit const TicketRowSet STORAGE_ROWS = {FEATURES, PARAMETERS};
