// The texts that are printed on the tabs of tab paper: the list that travels with a job's settings, and what the renderer gets
// of it for a sheet.
#pragma once
#include <list>
#include <optional>
#include <span>
#include <vector>
#include "api/CApiFeatureSet.h"
#include "api/CApiPrinterData.h"
#include "api/RendererBlocks.h"

inline constexpr DWORD TAB_SHEET = 0x2000;   // among the flags of a TAB_PAGE_WORD

class CTabPrint : public CApiTabPrint {
public:
    static constexpr DWORD MOST_TABS = 50;   // that a job prints

    CTabPrint() = default;
    CTabPrint(const PD_MAIN* pMain, CApiPrinterData* pPrinterData);
    virtual ~CTabPrint() = default;

    // ---- the list ------------------------------------------------------------------------------------------------------------
    BYTE AddTab(const TabRecord* pTab);
    BYTE RemoveTab(DWORD dwIndex);
    BYTE RemoveAllTabs();
    void ClearTabs() { RemoveAllTabs(); }
    BYTE CopyTabs(const CTabPrint* pOther);   // with its settings
    TabRecord* GetTab(DWORD dwIndex);         // null: there is none
    DWORD GetTabCount() const { return static_cast<DWORD>(m_tabs.size()); }
    BYTE SetTabSettings(const PD_MAIN* pMain);
    const TabSettings& GetTabSettings() const { return m_settings; }

    // ---- in the current device mode ------------------------------------------------------------------------------------------
    BYTE LoadTabs(CApiPrinterData* pPrinterData);
    BYTE SaveTabsToDevMode(CApiPrinterData* pPrinterData);   // only the enabled ones
    static std::vector<TabRecord> LoadTabsFromDevMode(CApiPrinterData& printer);

    // ---- zlib streams; nothing for what isn't one --------------------------------------------------------------------------------
    static std::optional<std::vector<BYTE>> Compress(std::span<const BYTE> data);
    static constexpr DWORD LARGEST_OUTLINES = 1 << 28;
    static std::optional<std::vector<BYTE>> Decompress(std::span<const BYTE> stream, DWORD cbMost = LARGEST_OUTLINES);   // stops there

    // ---- for the renderer: CTabPrint_Render.cpp ----------------------------------------------------------------------------------
    void* ScalarDeletingDestructor(unsigned nFlags) override;
    CApiPrinterData* SetOwner(CApiFeatureSetOwner*) override { return nullptr; }
    CApiPrinterData* RebindUtil() override { return nullptr; }
    void SetId(DWORD) override {}
    DWORD GetId() override { return 0; }
    const DWORD* GetLimitTable() override { return nullptr; }
    BOOL IsFeatureSetType(LONG) override { return FALSE; }
    DWORD RenderTabs(DWORD dwEvent, CApiRenderDevice* pPage, CApiFeatureSetOwner* pOwner, DWORD dwMode, RECT rcPage, DWORD dwUnused,
                     const TAB_PAGE_WORD* pPageWord, DWORD dwSheetIndex) override;
    void SetTabHistory(DWORD* pDrawn, DWORD* pcDrawn, DWORD* pOutlines, DWORD* pcOutlines) override;

private:
    // Which tabs this round of the job has printed. The renderer keeps it from sheet to sheet.
    struct History {
        DWORD* pTabs = nullptr;
        DWORD* pcTabs = nullptr;
    };

    const TabRecord* SelectTabForPage(DWORD dwPage, const PD_MAIN& main, const PRINTER_SETUP* pSetup);
    const TabOutlineRecord* FindTabOutlineForPage(DWORD dwPage, const PD_MAIN& main, std::span<const BYTE> outlines);
    const TabRecord* FindEnabledTab(DWORD dwPage, bool bLast) const;
    DWORD CountEnabledTabs() const;

    std::list<TabRecord> m_tabs;   // each stays where it is while others come and go
    TabSettings m_settings = {};
    TAB_PAGE_WORD m_pageWord = {};
    History m_drawn, m_outlines;
};
