// A printer whose options are set and asked for by their numbers.
#pragma once
#include <optional>
#include "options/CDriverControl.h"
#include "tests/printerdata/PrinterTest.h"

class OptionTest : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        Reopen();
    }
    void TearDown() override {
        m_pControl.reset();
        PrinterTest::TearDown();
    }
    bool PrintsPostersAndWatermarks() const override { return true; }

    // The old control goes before the next one opens, so no two exist side by side. The ASSERT
    // leaves only this function: a caller goes on with a null pointer.
    void Reopen(const WCHAR* szPrinterName = COLOUR) {
        m_pControl.reset();
        m_pControl = CDriverControl::Open(szPrinterName);
        ASSERT_TRUE(m_pControl);
    }
    void SaveAndReopen() {
        EXPECT_EQ(m_pControl->SaveSettingsAsDefault(), TRUE);
        Reopen();
    }

    // ---- the code that is recorded; SILENT when there is none ----
    static constexpr DWORD SILENT = 1000;
    template<class Value>
    DWORD Set(DWORD dwID, Value value) {
        return Run([&] { return m_pControl->SetOption(dwID, &value); });
    }
    DWORD SetText(DWORD dwID, const char* szText) {
        return Run([&] { return m_pControl->SetOption(dwID, const_cast<char*>(szText)); });
    }
    // Into memory of exactly its size; nothing when the option refuses.
    template<class Value = DWORD>
    std::optional<Value> Get(DWORD dwID, Value value = {}) {
        // The caller's value goes in as well, since some options are asked with a count in it.
        const auto pValue = std::make_unique<Value>(value);
        if (!m_pControl->GetOption(dwID, pValue.get())) return {};
        return *pValue;
    }
    DWORD GetError(DWORD dwID) {
        DWORD dwValue = 0;
        return Run([&] { return m_pControl->GetOption(dwID, &dwValue); });
    }

    // A changed text means that the operation recorded something, and its code is the answer.
    // Otherwise it is 1000 plus the returned value: 1000 is a silent FALSE, 1001 a silent TRUE.
    template<class Operation>
    DWORD Run(Operation operation) {
        DWORD dwLocks = 0;
        m_pControl->GetOption(3107, &dwLocks);   // records another name
        char szBefore[256], szAfter[256];
        m_pControl->GetLastError(szBefore);
        // The declarators run from left to right, so the error is read only after the operation.
        const DWORD dwAnswer = operation(), dwError = m_pControl->GetLastError(szAfter);
        const bool bRecorded = strcmp(szBefore, szAfter) != 0;
        // A recorded error other than 0 must come with FALSE.
        EXPECT_TRUE(!bRecorded || dwError == 0 || dwAnswer == 0) << szAfter;
        return bRecorded ? dwError : SILENT + dwAnswer;
    }

    std::unique_ptr<CDriverControl> m_pControl;
};
