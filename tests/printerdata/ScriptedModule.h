// The test's own module beside the printer's: its hooks do what the test says.
#pragma once
#include "common/ModuleHandle.h"
#include "tests/printerdata/PrinterTest.h"
#include "tests/printerdata/modules/Script.h"

class ScriptedModuleTest : public PrinterTest {
protected:
    static constexpr WORD BLOCK_ID = 70;

    void SetUp() override {
        PrinterTest::SetUp();
        m_hModule = LoadTestModule("Scripted.dll");
        // The script lives inside the module, so m_pScript is valid only as long as m_hModule
        // keeps the module loaded.
        m_pScript = FindExport<Script* (*)()>(m_hModule, "GetScript")();
    }
    // The hooks are emptied first, while the module that holds them is still there, and no hook of
    // this test can then run during the rest of the teardown.
    void TearDown() override {
        *m_pScript = {};
        m_hModule.reset();
        PrinterTest::TearDown();
    }

    static void RegisterModule() { RegisterTestModule("Scripted.dll", "CScriptedControlSets", BLOCK_ID); }

    ModuleHandle m_hModule;
    Script* m_pScript = nullptr;
};
