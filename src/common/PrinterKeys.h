// The registry keys in which the values of a printer lie: the spooler's own, and one of each user.
#pragma once
#include <string>
#include <vector>
#include "common/Handles.h"
#include "common/StoredValue.h"

// Key names have "," where a connection's name has "\". Each user's key of a printer has the same name.
std::u16string GetPrinterKeyName(const WCHAR* szPrinterName);
std::u16string GetPrinterKeyPath(const std::u16string& keyName);    // under either root: users may have a copy
std::u16string GetPrinterDataPath(const std::u16string& keyName);   // the key below it, with the printer data

// Below a user's key: what the client of the print-management server keeps there.
inline constexpr WCHAR POLICY_MANAGER_KEY[] = u"\\PolicyManager";

// Keys of the user for whom the thread works (UserRoot.h). The path starts with the key's name.
RegKey OpenUserKey(const std::u16string& path, REGSAM samDesired, const char* szCaller);
RegKey CreateUserKey(const std::u16string& path, const char* szCaller);
StoredValue ReadUserKeyValue(const std::u16string& path, const WCHAR* szValueName, const char* szCaller);

// Of the program itself: where programs and modules leave their answers that are told to use HKEY_CURRENT_USER.
RegKey OpenProgramOrUserKey(const std::u16string& path, REGSAM samDesired, const char* szCaller);
StoredValue ReadProgramKeyValue(const std::u16string& path, const WCHAR* szValueName, const char* szCaller);

// To write a value for which readers look in one key after the other: the first that is there, else the last, made anew.
RegKey OpenUserKeyToWrite(const std::vector<std::u16string>& paths, const WCHAR* szValueName, const char* szCaller);
