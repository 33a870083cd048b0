#include "printerdata/PrinterUpdate.h"
#include <cstring>
#include <map>
#include "api/ModelIds.h"
#include "common/FileVersion.h"
#include "tests/Folders.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class PrinterUpdate : public PrinterTest {
protected:
    using Values = std::map<std::string, host::Bytes>;
    struct Registration {
        std::string file;
        DWORD dwFlags;
        ULONGLONG ullVersion;
        bool operator==(const Registration&) const = default;
    };

    bool PrintsPostersAndWatermarks() const override { return true; }

    static HKEY OpenKey(const std::string& printerKey) {
        HKEY hKey = nullptr;
        const std::string path = "System\\CurrentControlSet\\Control\\Print\\Printers\\" + printerKey + "\\PrinterDriverData";
        EXPECT_EQ(RegOpenKeyExA(HKEY_LOCAL_MACHINE, path.c_str(), 0, KEY_ALL_ACCESS, &hKey), ERROR_SUCCESS);
        return hKey;
    }
    static Values ReadAll(const std::string& printerKey) {
        Values values;
        const HKEY hKey = OpenKey(printerKey);
        WCHAR szName[300];
        for (DWORD n = 0, cchName = std::size(szName);
             RegEnumValueW(hKey, n, szName, &cchName, nullptr, nullptr, nullptr, nullptr) == ERROR_SUCCESS;
             ++n, cchName = std::size(szName))
            values[Utf8FromUtf16(szName)] = ReadValue(Utf8FromUtf16(szName), printerKey);
        RegCloseKey(hKey);
        return values;
    }
    static void Restore(const std::string& printerKey, const Values& values) {
        const HKEY hKey = OpenKey(printerKey);
        for (const auto& [name, data] : ReadAll(printerKey))
            if (!values.contains(name)) RegDeleteValueW(hKey, Utf16FromUtf8(name).c_str());
        RegCloseKey(hKey);
        for (const auto& [name, data] : values) WriteValue(name, data, REG_BINARY, printerKey);
    }

    static std::vector<Registration> GetRegistered(const std::string& printerKey) {
        std::vector<Registration> registered;
        for (const char* szList : MODULE_LISTS)
            for (int n = 1;; ++n) {
                const host::Bytes value = ReadValue(GetModuleValueName(szList, n), printerKey);
                if (value.size() != sizeof(MODULE_REG_ENTRY)) break;
                const auto* pEntry = reinterpret_cast<const MODULE_REG_ENTRY*>(value.data());
                registered.push_back({szList + std::string(pEntry->szCoreFileName), pEntry->dwFlags, pEntry->ullFileVersion});
            }
        return registered;
    }

    void InstallPlugIn(const WCHAR* szPrinter) const {
        const host::Text path = DRIVER_FOLDER + host::Text(u"PlugIn.dll");
        if (!std::filesystem::exists(PlatformPath(path))) std::filesystem::copy_file(TEST_MODULE_FOLDER + "/PlugIn.dll", PlatformPath(path));
        const PrinterData pPrinter = Open(szPrinter);
        ASSERT_EQ(pPrinter->GetModuleMgr()->AddModule(path.c_str(), 1), MODULE_DONE);
        ASSERT_EQ(pPrinter->GetModuleMgr()->EnableModule(u"PlugIn.dll", 1, MODULE_DISABLED), MODULE_DONE);
    }
    static void ReplaceDriver(WORD wVersion) {
        for (const char16_t* szFile : {u"QVFs60_X.dll", u"QVPd60_X.dll"})
            host::SetFileVersion(DRIVER_FOLDER + host::Text(szFile), 3, wVersion, 0, 0);
    }

    // Whichever write is refused, and wherever the program ends: the next one that opens the printer completes it.
    void ExpectCompletion(const WCHAR* szPrinter, const Values& before, const std::vector<Registration>& whole, auto expectSettings) {
        const std::string key = Utf8FromUtf16(szPrinter);
        for (const int nTimes : {1, 1'000'000})
            for (int nWritten = 0, bRefused = true; bRefused; ++nWritten) {
                SCOPED_TRACE(key + (nTimes == 1 ? ", refused after " : ", killed after ") + std::to_string(nWritten));
                Restore(key, before);
                host::Fail("Change::Commit", ERROR_DISK_FULL, nWritten, nTimes);
                Open(szPrinter)->GetDevModeW();
                bRefused = !IsUpToDate(*Open(szPrinter));
                host::Fail("Change::Commit", 0, 0, 0);
                Open(szPrinter)->GetDevModeW();
                ASSERT_TRUE(IsUpToDate(*Open(szPrinter)));
                ASSERT_EQ(GetRegistered(key), whole);
                expectSettings(*Open(szPrinter)->GetPrinterSetup());
            }
    }
};

TEST_F(PrinterUpdate, AnInstallationThatBreaksOffIsCompleted) {
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        const std::string key = Utf8FromUtf16(szPrinter);
        const Values fresh = ReadAll(key);
        Open(szPrinter)->GetDevModeW();
        const auto whole = GetRegistered(key);
        const BYTE bPdlID = Open(szPrinter)->GetPrinterSetup()->bPdlID;
        ExpectCompletion(szPrinter, fresh, whole, [=](const PRINTER_SETUP& setup) { ASSERT_EQ(setup.bPdlID, bPdlID); });
    }
}

TEST_F(PrinterUpdate, AnUpgradeThatBreaksOffIsCompletedAndLosesNothing) {
    WORD wVersion = 6;
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        const std::string key = Utf8FromUtf16(szPrinter);
        Open(szPrinter)->GetDevModeW();
        InstallPlugIn(szPrinter);
        {
            const PrinterData pPrinter = Open(szPrinter);
            pPrinter->GetPrinterSetup()->dwMemorySize = 999;
            pPrinter->GetPrinterSetup()->dwVersion = PRINTER_SETUP_VERSION - 1;
            ASSERT_TRUE(pPrinter->SavePrinterSetup());
        }
        const Values before = ReadAll(key);
        ReplaceDriver(wVersion++);
        Open(szPrinter)->GetDevModeW();
        const auto whole = GetRegistered(key);
        EXPECT_EQ(whole.size(), std::count_if(before.begin(), before.end(), [](const auto& value) {
            return std::ranges::any_of(MODULE_LISTS, [&](const char* szList) {
                return value.first.starts_with(szList) && value.second.size() == sizeof(MODULE_REG_ENTRY);
            });
        }));
        ExpectCompletion(szPrinter, before, whole, [](const PRINTER_SETUP& setup) { ASSERT_EQ(setup.dwMemorySize, 999u); });
    }
}

}   // namespace
