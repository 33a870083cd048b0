/*
 * Finds the Options of a capabilities Feature that stand for the current settings: paper, bins,
 * media type, resolution, scaling, pages per sheet and poster. Each method turns values of
 * m_Settings into a keyword, or into a scored property to search for, and hands the Option back
 * through pOption. Several methods try a second way when the first finds nothing; they tell this
 * by *pOption, so it has to be empty on entry. S_OK with an empty *pOption is possible, too, where
 * there is nothing to tell.
 */
#include <algorithm>
#include "constraint/CDMConstraint.h"
#include "modeldata/ModelLookup.h"
#include "printticket/provider/IQzDM2PT.h"
#include "printticket/provider/TicketPaper.h"
#include "settings/PagesPerSheet.h"
#include "settings/PaperSourceField.h"

// ---- paper, source, media type and bin -------------------------------------------------------------------------------------
HRESULT IQzDM2PT::InitPageMediaSize(IXMLDOMElement* pFeature, ElementPtr* pOption) {
    if (!m_Settings.pMain) return S_FALSE;
    UseLocalePaper(m_Settings);
    const LANGID wLanguage = CPTPCSupport::GetUILanguage();
    const PD_MAIN& main = *m_Settings.pMain;
    // An index below dwPapers counts the model's papers, a higher one the custom papers behind
    // them. Without printer data dwPapers is 0, so each index then counts as a custom one.
    const DWORD dwIndex = main.PrintSize.bPrintSizeIsPaperSize ? main.wPrintSizeIndex : main.wPaperSizeIndex;
    const DWORD dwPapers = m_pPrinterData ? m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE) : 0;
    const LONG lPaperID = m_Settings.pDevMode->dmPaperSize;
    const bool bPublicField = m_Settings.pDevMode->dmFields & DM_PAPERSIZE;

    // The public paper field decides when its flag is set, the driver's own index otherwise.
    if (bPublicField ? lPaperID >= PAPER_STORED_CUSTOM : dwIndex >= dwPapers) {
        // The index goes first here even if the public field led to this branch. With 40 model
        // papers, index 42 gives custom paper 2; with index 5 and a public ID of
        // PAPER_STORED_CUSTOM + 3 it is custom paper 3. The test above rules out a difference
        // below zero.
        const DWORD dwCustom = dwIndex >= dwPapers ? dwIndex - dwPapers : lPaperID - PAPER_STORED_CUSTOM;
        ChooseOption(pFeature, Priv(GetListKeyword(CUSTOM_PAPER_KEYWORD, dwCustom).c_str()), pOption);
    } else if (bPublicField) {
        ChooseOption(pFeature, GetMediaSizeKeyword(lPaperID, wLanguage), pOption);
    } else {
        const MD_PAPERSIZE* pPaper = GetModelPaper(m_pPrinterData, dwIndex);
        if (!pPaper) return S_FALSE;
        // The reduction counts only while the print size is the paper size; the ticket then names
        // A4 instead of the model's paper.
        const bool bReduced = main.PrintSize.bPrintSizeIsPaperSize && IsReducedToA4(m_Settings);
        ChooseOption(pFeature, GetMediaSizeKeyword(bReduced ? LONG{PAPER_A4} : LONG{pPaper->ValueID}, wLanguage), pOption);
    }
    constexpr LONG NO_PAPER = -1;
    // The results of the calls above aren't looked at: whether an Option was found decides. If
    // none was, the keyword for no paper gets a last try.
    return *pOption ? S_OK : ChooseOption(pFeature, GetMediaSizeKeyword(NO_PAPER, wLanguage), pOption);
}

HRESULT IQzDM2PT::InitJobInputBin(IXMLDOMElement* pFeature, ElementPtr* pOption) {
    return ChooseOption(pFeature, GetInputBinKeyword(static_cast<SHORT>(setting::PAPER_SOURCE.get(m_Settings)), m_Settings.pModel),
                        pOption);
}

HRESULT IQzDM2PT::InitPageMediaType(IXMLDOMElement* pFeature, ElementPtr* pOption) {
    const LONG lMediaType = static_cast<LONG>(m_Settings.pDevMode->dmMediaType);
    return ChooseOption(pFeature, GetMediaTypeKeyword(lMediaType, m_Settings.pModel, m_Settings.pSetup), pOption);
}

HRESULT IQzDM2PT::InitJobOutputBin(IXMLDOMElement* pFeature, ElementPtr* pOption) {
    if (!m_Settings.pMain || !m_pPrinterData) return S_FALSE;
    const MD_RECORD* pRecord = m_pPrinterData->GetModelRecord(MD_KIND_OUTPUTBIN, m_Settings.pMain->wOutputBinIndex);
    // An index without a model record leaves the Feature without an Option, but isn't an error.
    if (!pRecord) return S_OK;
    const WORD wBinID = AsRecord<MD_OUTPUTBIN>(pRecord)->ValueID;
    *pOption = m_Capabilities.FindOptionByScoredPropertyValue(pFeature, Priv(u"BinValue"), wBinID);
    // The bin's number goes before its keyword; the keyword, which depends on the mailbox number
    // as well, is only tried when no Option has that BinValue.
    if (*pOption) return S_OK;
    return ChooseOption(pFeature, Priv(GetOutputBinKeyword(wBinID, m_Settings.pMain->Mailbox.wNumber).szName), pOption);
}

// ---- resolution ----------------------------------------------------------------------------------------------------------------
namespace {

// What 600 dpi are called on the models of a resolution group, plain and with fine rendering, and whether they are made of
// another resolution.
struct RESOLUTION_NAMES {
    WORD wGroup;
    const WCHAR* szFine;
    const WCHAR* szConversion;
    const WCHAR* szFineConversion;
};
constexpr RESOLUTION_NAMES RESOLUTIONS_600[] = {
    {2, u"Resolution1200", u"On", u"Off"},  {3, u"Resolution1200", u"Off", u"On"},      {4, u"Resolution1200", u"Off", u"On"},
    {5, u"Resolution1200", u"Off", u"Off"}, {6, u"Resolution1200Fast", u"Off", u"Off"},
};
constexpr RESOLUTION_NAMES OTHER_RESOLUTIONS_600 = {0, u"Resolution1200Fast", u"On", u"On"};

const RESOLUTION_NAMES& GetResolutionNames(WORD wGroup) {
    // A group that isn't in the table, 0 included, gets the names in OTHER_RESOLUTIONS_600.
    const auto pNames = std::ranges::find(RESOLUTIONS_600, wGroup, &RESOLUTION_NAMES::wGroup);
    return pNames != std::end(RESOLUTIONS_600) ? *pNames : OTHER_RESOLUTIONS_600;
}

}   // namespace

HRESULT IQzDM2PT::InitPageResolution(IXMLDOMElement* pFeature, ElementPtr* pOption) {
    if (!m_Settings.pMain) return S_FALSE;
    DWORD dwResolution = m_Settings.pMain->dwResolution;
    // The 600 set here doesn't lead into the branch below, which belongs to this same if. Long
    // paper therefore gets its Option by ResolutionX alone, whatever the fine mode says.
    if (dwResolution == 1200 && m_pPrinterData && CDMConstraint(m_pPrinterData).CheckLongPaper()) {
        dwResolution = 600;   // all that long paper can have
    } else if (dwResolution == 600) {
        const WORD wGroup = m_Settings.pModel ? m_Settings.pModel->NewResolutionGroupID : 0;
        const RESOLUTION_NAMES& names = GetResolutionNames(wGroup);
        const bool bFine = m_Settings.pMain->Fine.bFineMode;
        const WCHAR* szName = bFine ? names.szFine : u"Resolution600";
        // The conversion text tells Options of the same name apart. Group 2 looks for
        // Resolution600 with "On" when plain and for Resolution1200 with "Off" when fine. Group 0,
        // which also stands for a missing model, goes by the name alone.
        if (wGroup)
            *pOption = m_Capabilities.FindOptionByScoredPropertyText(pFeature, Priv(u"ResolutionConversion"),
                                                                     bFine ? names.szFineConversion : names.szConversion, szName);
        else
            ChooseOption(pFeature, Priv(szName), pOption);
    }
    // Reached with an empty *pOption by long paper, by resolutions other than 600, and by 600 when
    // its names weren't found.
    if (!*pOption)
        *pOption = m_Capabilities.FindOptionByScoredPropertyValue(pFeature, Psk(u"ResolutionX"), static_cast<WORD>(dwResolution));
    return *pOption ? S_OK : S_FALSE;
}

// ---- layout ----------------------------------------------------------------------------------------------------------------------
HRESULT IQzDM2PT::InitPageScaling(IXMLDOMElement* pFeature, ElementPtr* pOption) {
    const auto choose = [&](const WCHAR* szName) { return ChooseOption(pFeature, Psk(szName), pOption); };
    constexpr WCHAR FIT_TO_PAPER[] = u"FitApplicationMediaSizeToPageMediaSize";
    // Without the flag the device mode says nothing about scaling, so no Option is chosen.
    if (!(m_Settings.pDevMode->dmFields & DM_SCALE)) return S_OK;
    if (!m_Settings.pMain) return choose(u"None");
    // The order ranks the two scales: 90 here gives Custom even if dmScale is 80, while 100 here
    // with a dmScale of 80 gives CustomSquare. Only when both are 100 does the print size decide
    // below.
    if (m_Settings.pMain->wPrintSizeScale != 100) return choose(u"Custom");
    if (m_Settings.pDevMode->dmScale != 100) return choose(u"CustomSquare");
    // At 100 percent, a locked print size or one that differs from the paper still means fitting,
    // and so does a reduction to A4.
    const bool bOwnPrintSize = m_Settings.pMain->bPrintSizeLocked || !m_Settings.pMain->PrintSize.bPrintSizeIsPaperSize;
    return choose(bOwnPrintSize || IsReducedToA4(m_Settings) ? FIT_TO_PAPER : u"None");
}

HRESULT IQzDM2PT::InitJobNUpAllDocumentsContiguously(IXMLDOMElement* pFeature, ElementPtr* pOption) {
    if (!m_Settings.pMain) return S_FALSE;
    *pOption = m_Capabilities.FindOptionByScoredPropertyValue(pFeature, Psk(u"PagesPerSheet"), m_Settings.pMain->wPagesPerSheet);
    return *pOption ? S_OK : S_FALSE;
}

HRESULT IQzDM2PT::InitPagePoster(IXMLDOMElement* pFeature, ElementPtr* pOption) {
    if (!m_Settings.pMain) return S_FALSE;
    const PD_PRINTFORMAT* const pFormat = m_Settings.pFormat;
    // Flag and layout both have to be on. In all other cases one sheet per page is looked for, so
    // that the Feature gets the Option for no poster. pFormat is only read below when bPoster is
    // true, which includes that it isn't null.
    const bool bPoster = pFormat && m_Settings.pMain->PrintFlags.bPoster && pFormat->dwPosterLayout != POSTER_OFF;
    *pOption = m_Capabilities.FindOptionByScoredPropertyValue(pFeature, Psk(u"SheetsPerPage"),
                                                              bPoster ? static_cast<WORD>(pFormat->dwSheetsPerPage) : WORD{1});
    return *pOption ? S_OK : S_FALSE;
}
