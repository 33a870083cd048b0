// Jobs: where they stay on the printer, who pays for them, who is told about them.
#pragma once
#include "api/ModelIds.h"
#include "settings/JobRules.h"
#include "settings/SettingFields.h"

namespace setting {

// ---- storage -----------------------------------------------------------------------------------------------------------------
inline constexpr LONG NOT_STORED = -1;
inline constexpr SettingField STORAGE = {
    HasMainAndModel,
    [](const Settings& settings) -> double {
        return IsJobStored(settings) ? static_cast<LONG>(settings.pMain->JobStorage.wJobRetentionMode) : NOT_STORED;
    },
    [](const Settings& settings, double value) {
        PD_MAIN& main = *settings.pMain;
        const LONG lMode = ToMember<LONG>(value);
        const bool bStored = lMode != NOT_STORED, bRetention = settings.pModel->Flags1.JobRetention;
        if (bStored) main.JobStorage.wJobRetentionMode = lMode;
        if (IsOneOf(lMode, STORAGE_TEMPORARY, STORAGE_PERMANENT, STORAGE_VIRTUAL_MAILBOX)) main.CodeJob.dwCodeMode = lMode;
        if (lMode == STORAGE_JOB_STORAGE) main.JobStorage.bUseAccessCode = 0;   // a parameter tells
        main.JobStorage.bJobRetention = bStored && bRetention;
        main.CodeJob.bCodeJob = bStored && !bRetention;
    },
};

// ---- barcode --------------------------------------------------------------------------------------------------------------------
inline constexpr LONG BARCODE_OFF = 0, BARCODE_ON_FIRST_PAGE = 1, BARCODE_ON_ALL_PAGES = 2;
inline constexpr SettingField BARCODE = {
    HasMain,
    [](const Settings& settings) -> double {
        const PD_MAIN_Barcode barcode = settings.pMain->Barcode;
        return !barcode.bOn ? BARCODE_OFF : barcode.bAllPages ? BARCODE_ON_ALL_PAGES : BARCODE_ON_FIRST_PAGE;
    },
    [](const Settings& settings, double value) {
        settings.pMain->Barcode.bOn = value != BARCODE_OFF;
        settings.pMain->Barcode.bAllPages = value == BARCODE_ON_ALL_PAGES;
    },
};

// ---- user boxes ----------------------------------------------------------------------------------------------------------------
inline bool UsesUserBox(const Settings& settings) { return HasUserBoxes(settings) && IsStoredAs(settings, STORAGE_USER_BOX); }
inline bool UsesSpecificBox(const Settings& settings) { return UsesUserBox(settings) && settings.pMain->wUserBoxMode == BOX_SPECIFIC; }

inline bool HasSetupAndModel(const Settings& settings) { return settings.pSetup && settings.pModel; }

// ---- accounts and logins: a ticket tells them to the printer, but chooses none ----------------------------------------------------
enum AccountMode : LONG { ACCOUNT_OFF, ACCOUNT_FIXED, ACCOUNT_PROMPT, ACCOUNT_CHECKED, ACCOUNT_LIST };
inline constexpr SettingField ACCOUNTING = {HasSetupAndModel, [](const Settings& settings) -> double {
                                                const PRINTER_SETUP& setup = *settings.pSetup;
                                                const bool bAsks = setup.JobFlags.bAskAccountCode, bByUser = setup.JobFlags.bCodeByUserName;
                                                if (!settings.pModel->Flags1.JobAccountCodeMax || !setup.JobFlags.bJobAccounting)
                                                    return ACCOUNT_OFF;
                                                if (setup.bFixedAccountCode || (bByUser && bAsks)) return ACCOUNT_FIXED;
                                                if (setup.bAccountList) return bAsks ? ACCOUNT_CHECKED : ACCOUNT_LIST;
                                                return bAsks ? ACCOUNT_PROMPT : ACCOUNT_OFF;
                                            }};

enum LoginMode : LONG { LOGIN_OFF, LOGIN_FIXED, LOGIN_PROMPT, LOGIN_CHECKED, LOGIN_OF_USER };
inline constexpr SettingField LOGIN = {HasSetupAndModel, [](const Settings& settings) -> double {
                                           const PRINTER_SETUP& setup = *settings.pSetup;
                                           if (!HasUserLogin(settings) || !setup.bUserLogin) return LOGIN_OFF;
                                           if (setup.bLoginList) return setup.bAskLogin ? LOGIN_CHECKED : LOGIN_OF_USER;
                                           return setup.bAskLogin ? LOGIN_PROMPT : LOGIN_FIXED;
                                       }};

inline bool UsesAccount(const Settings& settings) {
    return settings.pModel->Flags1.JobAccountCodeMax && settings.pSetup->JobFlags.bJobAccounting;
}
inline bool UsesLogin(const Settings& settings) { return HasUserLogin(settings) && settings.pSetup->bUserLogin; }

// ---- messages about the job ----------------------------------------------------------------------------------------------------------
enum EmailMode : LONG { EMAIL_OFF, EMAIL_FIXED, EMAIL_PROMPT };
inline constexpr SettingField EMAIL = {
    HasSetupAndModel, [](const Settings& settings) -> double {
        const PRINTER_SETUP& setup = *settings.pSetup;
        if (!setup.bEmailNotify) return EMAIL_OFF;
        return setup.bEmailFixedAddress ? EMAIL_FIXED : setup.bEmailAskAddress ? EMAIL_PROMPT : EMAIL_OFF;
    }};

inline constexpr SettingField SUSPEND = {
    HasSetupAndModel, [](const Settings& settings) -> double { return settings.pSetup->bEmailNotify && settings.pSetup->bSuspendMode; }};
inline constexpr SettingField COLOR_PAGE_COUNT = {
    HasSetup, [](const Settings& settings) -> double { return settings.pSetup->JobFlags.bColorPageCountOn; }};

inline bool UsesEmail(const Settings& settings) { return HasEmailNotification(settings) && settings.pSetup->bEmailNotify; }

// ---- jobs saved to files: a part of the printer's setup that each document may have for itself -----------------------------------
inline constexpr LONG PRINT_ONLY = -1, SAVE_ONLY = 0, SAVE_AND_PRINT = 1;
inline constexpr SettingField SAVE = {HasSetup,
                                      [](const Settings& settings) -> double {
                                          const LONG lMode = settings.pSetup->bSaveMode;
                                          return settings.pSetup->SaveFlags.bSaveToFile && lMode <= SAVE_AND_PRINT ? lMode : PRINT_ONLY;
                                      },
                                      [](const Settings& settings, double value) {
                                          settings.pSetupToChange->SaveFlags.bSaveToFile = value != PRINT_ONLY;
                                          if (value != PRINT_ONLY) settings.pSetupToChange->bSaveMode = ToMember<BYTE>(value);
                                      }};

inline bool IsSaved(const Settings& settings) { return settings.pSetup->SaveFlags.bSaveToFile; }
inline bool IsSavedToFolder(const Settings& settings) { return settings.pSetup->SaveFlags.bSaveToFolder; }

}   // namespace setting
