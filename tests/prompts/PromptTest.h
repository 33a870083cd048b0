// A colour printer's job whose user answers what he is asked. Nothing may stay unanswered.
#pragma once
#include "platform/controls.h"
#include "tests/docevent/JobTest.h"

class PromptTest : public JobTest {
protected:
    explicit PromptTest(const WCHAR* szUser) : m_szUser(szUser) {}

    void SetUp() override {
        JobTest::SetUp();
        host::Settings().user = m_szUser;
        OpenJob();
    }
    void TearDown() override {
        EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
        m_job.reset();
        JobTest::TearDown();
    }

    void OpenJob(const WCHAR* szPrinter = COLOUR) {   // in place of the former
        m_job.reset();
        m_job = std::make_unique<TestJob>(szPrinter);
        JobSetup().JobFlags.bAskAccountCode = JobSetup().bFixedAccountCode = 0;
        JobSetup().bPolicyNotify = 0;
    }
    CPrinterData& Printer() { return m_job->GetPrinter(); }
    PRINTER_SETUP& JobSetup() { return *Printer().GetPrinterSetup(); }
    static void Fill(HWND hwnd, std::initializer_list<std::pair<int, host::Text>> fields) {   // and choose OK
        for (const auto& [nControl, text] : fields) host::Type(GetDlgItem(hwnd, nControl), text);
        host::Click(hwnd, IDOK);
    }

    const WCHAR* const m_szUser;
    std::unique_ptr<TestJob> m_job;
};
