// The test's own module beside the printer's: its hooks do what the test says.
#pragma once
#include "common/ModuleHandle.h"
#include "tests/Folders.h"
#include "tests/printerdata/PrinterTest.h"
#include "tests/printerdata/modules/Script.h"

class ScriptedModuleTest : public PrinterTest {
protected:
    static constexpr WORD BLOCK_ID = 70;

    void SetUp() override {
        PrinterTest::SetUp();
        const host::Text path = host::Text(DRIVER_FOLDER) + u"Scripted.dll";
        std::filesystem::copy_file(TEST_MODULE_FOLDER + "/Scripted.dll", PlatformPath(path));
        m_hModule.reset(LoadLibraryW(path.c_str()));
        m_pScript = FindExport<Script* (*)()>(m_hModule, "GetScript")();
    }
    void TearDown() override {
        *m_pScript = {};
        m_hModule.reset();
        PrinterTest::TearDown();
    }

    // The printer's own modules are registered by the first need of them; this one comes behind.
    static void RegisterModule() {
        Open()->GetDevModeW();
        SIZE_T nNumber = 1;
        while (!ReadValue(GetModuleValueName(FEATURE_SET_LIST, nNumber)).empty()) ++nNumber;
        MODULE_REG_ENTRY entry = {};
        entry.dwSize = sizeof entry;
        entry.dwFlags = MODULE_FLAG_ENABLED;
        entry.wMainID = BLOCK_ID;
        StringCchCopyA(entry.szCoreFileName, sizeof entry.szCoreFileName, "Scripted.dll");
        StringCchCopyA(entry.szModuleFileName, sizeof entry.szModuleFileName, "Scripted.dll");
        StringCchCopyA(entry.szControlSetClassName, sizeof entry.szControlSetClassName, "CScriptedControlSets");
        const BYTE* pBytes = reinterpret_cast<const BYTE*>(&entry);
        WriteValue(GetModuleValueName(FEATURE_SET_LIST, nNumber), {pBytes, pBytes + sizeof entry});
    }

    ModuleHandle m_hModule;
    Script* m_pScript = nullptr;
};
