// The driver's sheets as the common user interface opens them, with pages that the test says.
#pragma once
#include "platform/controls.h"
#include "tests/entry/DriverTest.h"
#include "tests/sheet/modules/SheetScript.h"

// Runs a sheet of the driver with pages from a scriptable test module and plays its user. A test
// fills the control sets and hooks of m_pScript, queues steps with Answer and then calls
// OpenPreferences, which comes back with the sheet's result. The script belongs to Pages.dll, so
// that module stays loaded until the hooks are gone.
class SheetTest : public DriverTest {
protected:
    static constexpr int OK_BUTTON = 1, CANCEL_BUTTON = 2, ABOUT_CONTROL = 30000, APPLY_BUTTON = 12321, TABS = 12320;
    static constexpr DWORD PREFERENCES = DM_IN_BUFFER | DM_OUT_BUFFER | DM_PROMPT | DM_USER_DEFAULT;

    void SetUp() override {
        DriverTest::SetUp();
        m_hPages = LoadTestModule("Pages.dll");
        m_pScript = FindExport<SheetScript* (*)()>(m_hPages, "GetSheetScript")();
        RegisterTestModule("Pages.dll", "CScriptedPages");
        WriteValue("QzTabOptions", {0, 0, 0, 0}, REG_DWORD);   // the first page comes first
    }
    void TearDown() override {
        // The hooks often hold references to a test's locals, so they are emptied here, while the
        // module that owns the script is still loaded.
        m_pScript->controlSets.clear();
        m_pScript->OnShow = nullptr;
        for (auto* pEvent :
             {&m_pScript->OnSetActive, &m_pScript->OnKillActive, &m_pScript->OnApply, &m_pScript->OnReset, &m_pScript->OnEndDialog})
            *pEvent = nullptr;
        m_pScript->TakeEvents();
        m_hPages.reset();
        DriverTest::TearDown();
    }

    // Each step runs when the sheet has nothing left to do.
    using Step = std::function<void(HWND hwndSheet)>;
    static void Answer(std::vector<Step> steps) {
        // The counter is shared, so copies of this callable go on from the same step.
        host::OnSheet([steps = std::move(steps), pnStep = std::make_shared<SIZE_T>(0)](HWND hwndSheet) {
            if (*pnStep < steps.size()) return steps[(*pnStep)++](hwndSheet);
            // Reached when the steps have run out; closing the sheet lets the test fail instead of
            // hang.
            ADD_FAILURE() << "the sheet stays open";
            host::Close(hwndSheet);
        });
    }
    static Step Press(int nButton) {
        return [=](HWND hwndSheet) { host::Click(hwndSheet, nButton); };
    }
    static Step GoTo(int nPage) {
        return [=](HWND hwndSheet) { host::Choose(GetDlgItem(hwndSheet, TABS), nPage); };
    }

    LONG OpenPreferences(Bytes* pOutput = nullptr, DWORD dwMode = PREFERENCES) {
        Bytes settings = Merge({}), output(DEVMODEW_FULL_SIZE);
        const LONG lResult = host::OpenSheet(GetDriver(), nullptr, COLOUR, DevModeOf(settings), DevModeOf(output), dwMode);
        if (pOutput) *pOutput = output;
        return lResult;
    }

    ModuleHandle m_hPages;
    SheetScript* m_pScript = nullptr;
};
