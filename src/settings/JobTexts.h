// What jobs are told in texts, and the user boxes that go with one: names, codes, addresses, places.
#pragma once
#include "settings/SettingFields.h"

namespace setting {

// What a prompt asked for last counts more than what is stored, unless the setup never asks.
std::u16string GetAccountID(const Settings& settings);
std::u16string GetLoginID(const Settings& settings);
std::u16string GetLoginPassword(const Settings& settings);
std::u16string GetEmailAddress(const Settings& settings);
inline constexpr SettingText ACCOUNT_ID = {GetAccountID}, LOGIN_ID = {GetLoginID}, LOGIN_PASSWORD = {GetLoginPassword},
                             EMAIL_ADDRESS = {GetEmailAddress};

std::u16string GetPrintBox(const Settings& settings);
bool SetPrintBox(const Settings& settings, const std::u16string& text);
inline constexpr SettingText PRINT_BOX = {GetPrintBox, SetPrintBox};   // three digits

// The one that a prompt asked for last, unless the document tells one; then the document's, then the user's.
double GetUserBoxNumber(const Settings& settings);
void SetUserBoxNumber(const Settings& settings, double value);
std::u16string GetUserBoxPassword(const Settings& settings);
bool SetUserBoxPassword(const Settings& settings, const std::u16string& text);
inline constexpr SettingField USER_BOX_NUMBER = {HasMainAndModel, GetUserBoxNumber, SetUserBoxNumber};
inline constexpr SettingText USER_BOX_PASSWORD = {GetUserBoxPassword, SetUserBoxPassword};

std::u16string GetCustomJobName(const Settings& settings);   // short ones and long ones have a field each
bool SetCustomJobName(const Settings& settings, const std::u16string& text);
inline constexpr SettingText CUSTOM_NAME = {GetCustomJobName, SetCustomJobName};

std::u16string GetSavePath(const Settings& settings);   // the folder, or the file that the user chose last
bool SetSavePath(const Settings& settings, const std::u16string& text);
inline constexpr SettingText SAVE_PATH = {GetSavePath, SetSavePath};

}   // namespace setting
