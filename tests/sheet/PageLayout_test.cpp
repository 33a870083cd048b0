/*
 * Checks how control sets are sorted and laid out on pages, and how a dialog template grows to
 * hold one. The layout tests collect fake control sets, pass them through SortControlSets and
 * LayoutPages, and read back the place that each fake was given. The template tests build a
 * template word by word, let EnlargeDialogTemplate change it in place and read single words back,
 * so their offsets must match the builder.
 */
#include "sheet/PageLayout.h"
#include <memory>
#include "sheet/CControlSetDialog.h"
#include "tests/HostTest.h"

namespace {

// Keeps the place it is given and answers everything else with constants, so a test can ask
// afterwards where it was put.
class CPlacedControlSet final : public CApiControlSet {
public:
    CPlacedControlSet(DWORD dwPageID, DWORD dwGroupID, LONG nOrder, SIZE size)
        : m_dwPageID(dwPageID), m_dwGroupID(dwGroupID), m_nOrder(nOrder), m_size(size) {}

    LONG GetOrder() override { return m_nOrder; }
    DWORD GetPageID() override { return m_dwPageID; }
    DWORD GetGroupID() override { return m_dwGroupID; }
    const WCHAR* GetPageTitle() override { return u""; }
    SIZE* GetLayoutSize(SIZE* pSize) override { return *pSize = m_size, pSize; }
    SIZE* GetDialogSize(SIZE* pSize) override { return *pSize = m_size, pSize; }
    void SetPosition(LONG x, LONG y) override { m_place = {x, y}; }
    void SetPage(DWORD dwPageIndex, DWORD dwSubPage) override { m_dwPageIndex = dwPageIndex, m_dwSubPage = dwSubPage; }
    DWORD GetPageIndex() override { return m_dwPageIndex; }
    DWORD GetSubPage() override { return m_dwSubPage; }
    ULONG_PTR GetTabIcon(BYTE*) override { return 0; }
    void EndDialog(BYTE) override {}
    void Show(HWND) override {}
    void OnSetActive(DWORD) override {}
    BYTE OnKillActive(DWORD) override { return TRUE; }
    void OnReset() override {}
    BYTE OnApply() override { return TRUE; }
    BYTE HasPageFlag() override { return FALSE; }
    void SetPageMode(BYTE) override {}
    DWORD Query(ULONG_PTR, ULONG_PTR, ULONG_PTR) override { return 0; }
    DWORD Query2(ULONG_PTR, ULONG_PTR, ULONG_PTR) override { return 0; }
    void Enable() override {}
    void Disable() override {}

    POINT m_place{};

private:
    const DWORD m_dwPageID, m_dwGroupID;
    const LONG m_nOrder;
    const SIZE m_size;
    // No test here expects 99, so a control set that the layout passed over can't look as if it
    // were on page 0.
    DWORD m_dwPageIndex = 99, m_dwSubPage = 99;
};

class PageLayout : public HostTest {
protected:
    // Each object has its own allocation in m_owned, so the plain pointers stay valid while both
    // vectors grow.
    CPlacedControlSet* Add(DWORD dwPageID, DWORD dwGroupID = 0, LONG nOrder = 0, SIZE size = {100, 50}) {
        m_owned.push_back(std::make_unique<CPlacedControlSet>(dwPageID, dwGroupID, nOrder, size));
        m_controlSets.push_back(m_owned.back().get());
        return m_owned.back().get();
    }

    std::vector<std::unique_ptr<CPlacedControlSet>> m_owned;
    std::vector<CApiControlSet*> m_controlSets;
};

// Page IDs 6000, 3 and 1 must come back as 1, 3, 6000, while the sets with DIALOG_PAGE_ID stay off
// the pages and are ordered by group. The page index counts places, so ID 6000 gets index 2.
TEST_F(PageLayout, SortsPagesByIdAndDialogsByGroup) {
    auto* const pStandard = Add(6000);
    auto* const pThird = Add(3, 31);
    auto* const pSeven = Add(DIALOG_PAGE_ID, 7);
    auto* const pFirst = Add(1);
    auto* const pFive = Add(DIALOG_PAGE_ID, 5);
    const auto [onPages, inDialogs] = SortControlSets(m_controlSets);
    EXPECT_EQ(std::vector(onPages.begin(), onPages.end()), (std::vector<CApiControlSet*>{pFirst, pThird, pStandard}));
    EXPECT_EQ(std::vector(inDialogs.begin(), inDialogs.end()), (std::vector<CApiControlSet*>{pFive, pSeven}));
    const std::vector<SheetPage> pages = LayoutPages(onPages);
    ASSERT_EQ(pages.size(), 3u);
    EXPECT_EQ(pages[1].dwPageID, 3u);
    EXPECT_EQ(pages[1].dwImageGroup, 31u);
    EXPECT_EQ(pStandard->GetPageIndex(), 2u);
    EXPECT_TRUE(LayoutPages({}).empty());
}

TEST_F(PageLayout, FillsRowsThenSubPages) {
    // The second small one starts at 300 + 8 = 308. A wide one beside it would end at 616 + 400 =
    // 1016, past 672, so it starts a row at 100 + 6 = 106. The next wide one fits neither beside
    // that (408 + 400) nor below it (262 + 150 = 412, past 394), so it opens sub-page 1.
    constexpr SIZE SMALL = {300, 100}, WIDE = {400, 150};   // of 672 x 394 pixels
    auto* const pSecond = Add(1, 0, 5, SMALL);
    auto* const pFirst = Add(1, 0, 2, SMALL);
    auto* const pNewRow = Add(1, 0, 6, WIDE);
    auto* const pNewSubPage = Add(1, 0, 7, WIDE);
    auto* const pTooLarge = Add(1, 0, 8, {900, 500});
    const std::vector<SheetPage> pages = LayoutPages(SortControlSets(m_controlSets).onPages);
    ASSERT_EQ(pages.size(), 1u);
    EXPECT_EQ(pages[0].nSubPages, 3u);
    const auto isAt = [](CPlacedControlSet* p, DWORD dwSubPage, LONG x, LONG y) {
        return p->GetSubPage() == dwSubPage && p->m_place.x == x && p->m_place.y == y;
    };
    EXPECT_TRUE(isAt(pFirst, 0, 0, 0));
    EXPECT_TRUE(isAt(pSecond, 0, 308, 0));
    EXPECT_TRUE(isAt(pNewRow, 0, 0, 106));
    EXPECT_TRUE(isAt(pNewSubPage, 1, 0, 0));
    EXPECT_TRUE(isAt(pTooLarge, 2, 0, 0));
}

// As the resource compiler writes it: an 8-point face, then two buttons.
std::vector<BYTE> MakeTemplate(WORD nItems) {
    std::vector<WORD> words = {0x40, 0, 0, 0, nItems, 0, 0, 186, 95, 0, 0, u'A', 0, 8, u'M', u'S', 0};
    for (const WORD x : {84, 134}) {
        // Items start on DWORD boundaries, that is at even words. The header has 17 words, so the
        // first item starts at 18 and its x, behind two DWORDs of style, is word 22. Its 15 words
        // end before 33, so the next starts at 34 and has its x at 38.
        if (words.size() % 2) words.push_back(0);
        words.insert(words.end(), {0, 0, 0, 0, x, 74, 45, 14, 1, 0xFFFF, 0x80, u'O', u'K', 0, 0});
    }
    const auto* pBytes = reinterpret_cast<const BYTE*>(words.data());
    return {pBytes, pBytes + words.size() * sizeof(WORD)};
}
SHORT ReadShort(const std::vector<BYTE>& bytes, SIZE_T nWord) { return static_cast<SHORT>(bytes[2 * nWord] | bytes[2 * nWord + 1] << 8); }

TEST(ControlSetDialog, GrowsWithWhatItHoldsAndKeepsItsButtonsInTheCorner) {
    constexpr SIZE_T WIDTH = 7, HEIGHT = 8, OK_LEFT = 22, CANCEL_LEFT = 38;
    std::vector<BYTE> dialog = MakeTemplate(2);
    ASSERT_TRUE(EnlargeDialogTemplate(dialog, {100, 50}));
    EXPECT_EQ(dialog, MakeTemplate(2)) << "never smaller";
    ASSERT_TRUE(EnlargeDialogTemplate(dialog, {300, 170}));
    EXPECT_EQ(ReadShort(dialog, WIDTH), 300);
    EXPECT_EQ(ReadShort(dialog, HEIGHT), 170);
    // The template grows by 300 - 186 = 114 and 170 - 95 = 75 units. Both buttons move by just
    // that, which keeps their distance from the lower right corner.
    for (const auto& [nWord, x] : {std::pair{OK_LEFT, 84}, {CANCEL_LEFT, 134}}) {
        EXPECT_EQ(ReadShort(dialog, nWord), x + 114);
        EXPECT_EQ(ReadShort(dialog, nWord + 1), 74 + 75);
    }
    // MakeTemplate writes two buttons whatever count it is given, so this count promises an item
    // that isn't there.
    std::vector<BYTE> threeItems = MakeTemplate(3);
    EXPECT_FALSE(EnlargeDialogTemplate(threeItems, {300, 170}));
}

TEST(ControlSetDialog, ReadsNoDamagedTemplate) {
    const std::vector<BYTE> whole = MakeTemplate(2);
    // One byte more each time, so the end also falls inside words, strings and items.
    for (SIZE_T cb = 0; cb < whole.size(); ++cb) {
        std::vector<BYTE> cut(whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(cb));   // exactly as large
        EXPECT_FALSE(EnlargeDialogTemplate(cut, {300, 170})) << cb;
    }
}

}   // namespace
