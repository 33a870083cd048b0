// A running platform with the driver of this build and the sample printers, as an installer leaves them. The test starts as
// an administrator; BecomeClient() makes it a user who may only print. All runs with the debug log on: passwords and codes in
// tests contain "s3cret", which must never stand there.
#pragma once
#include <algorithm>
#include <cstring>
#include <memory>
#include <string>
#include <utility>
#include <vector>
#include "common/InstallationSecrets.h"
#include "common/ModuleHandle.h"
#include "platform/registry.h"
#include "platform/spooler.h"
#include "plugin/CDllLoadMgr.h"
#include "printerdata/CPrinterData.h"
#include "tests/Folders.h"
#include "tests/HostTest.h"

class PrinterTest : public HostTest {
protected:
    static constexpr char16_t COLOUR[] = u"Sample Colour";
    static constexpr char16_t MONO[] = u"Sample Mono";
    static constexpr char16_t CONNECTION[] = u"\\\\server\\Sample Remote";   // to a colour printer; its key is ",,server,Sample Remote"
    static constexpr char16_t PORT[] = u"LPT1:";
    static constexpr char16_t DRIVER_FOLDER[] = u"C:\\Windows\\System32\\spool\\drivers\\ARM64\\3\\";

    using PrinterData = std::unique_ptr<CPrinterData>;

    void SetUp() override {
        HostTest::SetUp();
        SetRegistryNumber(HKEY_LOCAL_MACHINE, DRIVER_KEY, "Debug", 1);
        DLM_Init();
        CreateInstallationSecrets();
        host::AddPort({.name = PORT, .monitor = u"Local Port", .description = u"Printer Port"});
        m_modules = CopyDriverFiles(PrintsPostersAndWatermarks());
        AddDriver(COLOUR, u"SMPC1412.XML", {u"SMPC1412.DAT"});
        AddDriver(MONO, u"SMPM1120.XML", {u"SMPM1120.DAT"});
        host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = PORT, .server = u""});
        host::AddQueue({.name = MONO, .driver = MONO, .port = PORT, .server = u""});
        host::AddQueue({.name = u"Sample Remote", .driver = COLOUR, .port = PORT, .server = u"server"});
        for (const WCHAR* szQueue : {COLOUR, MONO, CONNECTION}) host::SetAccess(szQueue, u"client", PRINTER_ACCESS_USE);
        LoadDriver();
    }

    void TearDown() override {
        FreeLibrary(m_hDriver);
        DLM_Dispose();
        host::Text passphrase = u"s3cret";
        SecretBytes stored;
        if (ReadInstallationSecret(JOB_PASSWORD_PASSPHRASE, stored) == ERROR_SUCCESS) {
            const BYTE* const pStored = stored;
            passphrase.assign(pStored, pStored + JOB_PASSWORD_PASSPHRASE.cbSecret);
        }
        for (const host::Text& line : host::TakeLog())
            EXPECT_TRUE(line.find(u"s3cret") == line.npos && line.find(passphrase) == line.npos) << Utf8FromUtf16(line);
        HostTest::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }

    // Whether the driver has the modules for them; most tests know exactly which private settings there are.
    virtual bool PrintsPostersAndWatermarks() const { return false; }

    static void BecomeClient() {
        host::Settings().user = u"client";
        host::Settings().administrator = false;
    }

    void LoadDriver() {   // whose modules call it back
        m_hDriver = LoadLibraryW(DRIVER_PATH);
        ASSERT_TRUE(m_hDriver);
    }

    // A settings object bound to a printer, as the entry points bind theirs.
    static PrinterData Open(const WCHAR* szPrinterName = COLOUR, BYTE bAllAccess = TRUE, BYTE bAllowSave = TRUE) {
        auto pPrinterData = std::make_unique<CPrinterData>();
        EXPECT_TRUE(pPrinterData->Setup(nullptr, szPrinterName, 2, bAllAccess, bAllowSave, nullptr));
        return pPrinterData;
    }

    static void SetPrintManagement(PRINTER_SETUP& setup, BYTE bOn, const host::Text& server = u"") {
        setup.bPolicyManagerInstalled = TRUE;
        setup.bPolicyManagerOn = bOn;
        std::memcpy(&setup.wszPolicyManagerServer, server.c_str(), (server.size() + 1) * sizeof(WCHAR));
    }

    // ---- printer data past the settings object; the key is the printer's name, for a connection with "," for "\" ----
    static host::Bytes ReadValue(const std::string& name, const std::string& printerKey = "Sample Colour") {
        const HKEY hKey = OpenValues(printerKey);
        DWORD cbData = 0;
        RegQueryValueExA(hKey, name.c_str(), nullptr, nullptr, nullptr, &cbData);
        host::Bytes data(cbData);
        if (cbData) RegQueryValueExA(hKey, name.c_str(), nullptr, nullptr, data.data(), &cbData);
        RegCloseKey(hKey);
        return data;   // empty when there is no such value
    }
    static void WriteValue(const std::string& name, const host::Bytes& data, DWORD dwType = REG_BINARY,
                           const std::string& printerKey = "Sample Colour") {
        const HKEY hKey = OpenValues(printerKey);
        EXPECT_EQ(RegSetValueExA(hKey, name.c_str(), 0, dwType, data.data(), static_cast<DWORD>(data.size())), ERROR_SUCCESS);
        RegCloseKey(hKey);
    }

    void AddDriver(const host::Text& name, const host::Text& dataFile, std::vector<host::Text> otherFiles) const {
        otherFiles.insert(otherFiles.end(), m_modules.begin(), m_modules.end());
        host::AddDriver({name, DRIVER_MODULE, dataFile, DRIVER_MODULE, otherFiles});
    }

    // ---- the test's own modules beside the printer's ----
    static ModuleHandle LoadTestModule(const std::string& fileName) {
        const host::Text path = host::Text(DRIVER_FOLDER) + Utf16FromUtf8(fileName);
        std::filesystem::copy_file(TEST_MODULE_FOLDER + "/" + fileName, PlatformPath(path));
        return ModuleHandle(LoadLibraryW(path.c_str()));
    }
    // The printer's own modules are registered by the first need of them; this one comes behind.
    static void RegisterTestModule(const char* szFileName, const char* szClassName, WORD wMainID = 0) {
        Open()->GetDevModeW();
        SIZE_T nNumber = 1;
        while (!ReadValue(GetModuleValueName(FEATURE_SET_LIST, nNumber)).empty()) ++nNumber;
        MODULE_REG_ENTRY entry = {};
        entry.dwSize = sizeof entry;
        entry.dwFlags = MODULE_FLAG_ENABLED;
        entry.wMainID = wMainID;
        StringCchCopyA(entry.szCoreFileName, sizeof entry.szCoreFileName, szFileName);
        StringCchCopyA(entry.szModuleFileName, sizeof entry.szModuleFileName, szFileName);
        StringCchCopyA(entry.szControlSetClassName, sizeof entry.szControlSetClassName, szClassName);
        const BYTE* pBytes = reinterpret_cast<const BYTE*>(&entry);
        WriteValue(GetModuleValueName(FEATURE_SET_LIST, nNumber), {pBytes, pBytes + sizeof entry});
    }

    static constexpr char16_t DRIVER_MODULE[] = u"QVUU60_X.dll";
    static constexpr char16_t DRIVER_PATH[] = u"C:\\Windows\\System32\\spool\\drivers\\ARM64\\3\\QVUU60_X.dll";
    HMODULE m_hDriver = nullptr;

private:
    // Answers the modules that the driver's own one needs beside it.
    static std::vector<host::Text> CopyDriverFiles(bool layoutModules) {
        namespace fs = std::filesystem;
        static constexpr const char* LAYOUT_MODULES[] = {"QVPO", "QVWM", "QVPE", "QVSP"};
        const fs::path folder = PlatformPath(DRIVER_FOLDER);
        std::vector<host::Text> otherModules;
        for (const auto& file : fs::directory_iterator(MODULE_FOLDER)) {
            const fs::path name = file.path().filename();
            const bool isLayoutModule =
                std::ranges::any_of(LAYOUT_MODULES, [&](const char* kind) { return name.string().starts_with(kind); });
            if (isLayoutModule && !layoutModules) continue;
            if (name.extension() == ".dll") {
                fs::create_symlink(file.path(), folder / name);   // large, and never written
                if (name != DRIVER_MODULE) otherModules.push_back(name.u16string());
            } else {
                fs::copy(file.path(), folder / name);
            }
        }
        std::ranges::sort(otherModules);
        return otherModules;
    }

    static HKEY OpenValues(const std::string& printerKey) {
        const std::string path = "System\\CurrentControlSet\\Control\\Print\\Printers\\" + printerKey + "\\PrinterDriverData";
        const bool administrator = std::exchange(host::Settings().administrator, true);
        HKEY hKey = nullptr;
        EXPECT_EQ(RegOpenKeyExA(HKEY_LOCAL_MACHINE, path.c_str(), 0, KEY_ALL_ACCESS, &hKey), ERROR_SUCCESS) << path;
        host::Settings().administrator = administrator;
        return hKey;
    }

    std::vector<host::Text> m_modules;   // that the driver's own one needs beside it
};
