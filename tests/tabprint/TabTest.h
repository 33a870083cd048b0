// A colour printer whose jobs have texts on tabs.
#pragma once
#include <initializer_list>
#include "host/RenderedPage.h"
#include "tabprint/CTabPrint.h"
#include "tabprint/TabPlace.h"
#include "tests/printerdata/PrinterTest.h"

class TabTest : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        host::AddFont({.face = u"Sans", .file = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf"});
        m_pPrinter = Open();
        TabSettings& settings = m_pPrinter->GetMainPrivateData()->Tab;
        settings = {};
        // Five characters are the four letters and the terminating zero.
        std::copy_n("Sans", 5, settings.szFaceName);
        settings.nPointSize = 8;
        settings.wDirection = DIRECTION_ALONG_EDGE;
        settings.wAlignment = 2;
        settings.dwTabKind = 6;
        settings.bTabInsertOn = 1;
    }
    void TearDown() override {
        // The printer opened in SetUp is released before the base class cleans up.
        m_pPrinter.reset();
        PrinterTest::TearDown();
    }

    static TabRecord MakeTab(std::initializer_list<const WCHAR*> lines, WORD wPage = 1, SHORT nPosition = 1) {
        constexpr SIZE_T LINES[] = {offsetof(TabRecord, wszLine1), offsetof(TabRecord, wszLine2), offsetof(TabRecord, wszLine3)};
        TabRecord tab = {};
        tab.nTabPosition = nPosition;
        tab.wPage = wPage;
        tab.bEnabled = 1;
        const SIZE_T* pLine = LINES;
        // Each text goes to the next offset in LINES, so there may be at most three. No terminator
        // is copied; the record is zeroed beforehand, which ends a text shorter than its field.
        for (const WCHAR* const szLine : lines)
            std::memcpy(reinterpret_cast<BYTE*>(&tab) + *pLine++, szLine, wcslen(szLine) * sizeof(WCHAR));
        return tab;
    }

    // The sheet of a page, as a renderer asks for it. A page of 0 goes by the sheet's index.
    static DWORD Render(CTabPrint& tabs, RenderedPage& page, DWORD dwPage = 1, DWORD dwSheetIndex = 0) {
        // The first call hands over the page word, the second the device and the sheet index.
        // Their order matters, since the second passes no page word of its own.
        const TAB_PAGE_WORD word = {.dwPageNumber = dwPage, .dwFlags = TAB_SHEET};
        EXPECT_EQ(tabs.RenderTabs(0, nullptr, &page, 1, {}, 0, &word, 0), 1u);
        return tabs.RenderTabs(0, page.GetDevice(), &page, 2, {}, 0, nullptr, dwSheetIndex);
    }

    PrinterData m_pPrinter;
};
