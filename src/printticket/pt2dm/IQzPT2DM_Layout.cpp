/*
 * Carries the layout wishes of a print ticket into the public device mode and the driver's private
 * settings: sides, resolution, scale, font handling, output bin, pages per sheet and posters. A
 * reader takes the first option of its feature, turns its name or number into a value and writes
 * that through m_Settings. S_FALSE mostly means that nothing usable was told or that the settings
 * to write to are missing. Where m_bHasSnapshot is set, a value that only repeats what is already
 * there is mostly no new choice; without it, some settings made outside the ticket outweigh it.
 * Poster layout depends on the orientation, so that must have been read before.
 */
#include <algorithm>
#include <cmath>
#include "constraint/SettingsGate.h"
#include "modeldata/ModelLookup.h"
#include "printticket/provider/TicketPaper.h"
#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/Finishing.h"
#include "settings/LayoutFields.h"
#include "settings/PagesPerSheet.h"
#include "settings/PrintSize.h"

namespace {

// The largest value that a signed SHORT holds, since dmPrintQuality and dmYResolution are of that
// type.
constexpr DWORD MOST_DPI = 0x7FFF;

// As tickets tell a kind of bin. No model has a stacker.
constexpr struct {
    const WCHAR* szName;
    BinClass eClass;
} BIN_TYPES[] = {
    {u"None", BinClass::None}, {u"Finisher", BinClass::Finisher}, {u"MailBox", BinClass::MailBox}, {u"Sorter", BinClass::Sorter}};

// The order decides where a bin has several flags: one marked as both mailbox and finisher counts
// as a mailbox. None is left for bins without any of the three.
BinClass GetBinClass(const MD_OUTPUTBIN& bin) {
    if (bin.Mailbox) return BinClass::MailBox;
    if (bin.Sorter) return BinClass::Sorter;
    return bin.Finisher ? BinClass::Finisher : BinClass::None;
}

// The most that a page is spread over in one direction.
constexpr DWORD MOST_POSTER_SHEETS = 5;

// Packs two counts into one value, one in the high word and one in the low. Two and eight sheets
// aren't square, so the orientation swaps their counts: eight give 0x40002 upright and 0x20004
// across. The squares 4, 9, 16 and 25 give the same count twice, so 9 becomes 0x30003. Whatever
// else comes, 0 and 1 included, turns the poster off.
DWORD GetPosterLayout(DWORD dwSheets, bool bPortrait) {
    if (dwSheets == 2) return bPortrait ? 0x20001 : 0x10002;
    if (dwSheets == 8) return bPortrait ? 0x40002 : 0x20004;
    for (DWORD n = 2; n <= MOST_POSTER_SHEETS; ++n)
        if (dwSheets == n * n) return n << 16 | n;
    return POSTER_OFF;
}

}   // namespace

// ---- both sides ------------------------------------------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadDuplex(IXMLDOMElement* pFeature) {
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    if (!pOption) return S_FALSE;
    const XmlNameText option = m_Ticket.GetNameAttribute(pOption.Get());
    PD_MAIN* const pMain = m_Settings.pMain;
    // So tickets tell a booklet, whatever sides the user has chosen beside it.
    if (m_bHasSnapshot && IsBookletMade(*m_Former.pMain) && option == Psk(u"TwoSidedShortEdge")) return S_OK;
    // Without a unit both sides can only be printed by hand, so the choice goes to bManualDuplex
    // below and bDuplex is left alone.
    const bool bOnlyByHand = m_Settings.pModel && m_Settings.pModel->Flags3.DuplexUnitEmpty;
    if (option.uri == PSK_URI) {
        // A public name that the table doesn't have counts as one-sided. Options from other
        // namespaces skip this block and leave the sides as they are, but their inner properties
        // are still read below.
        const TicketKeyword* const pWord = FindByName(FindFeatureRow(Psk(u"JobDuplexAllDocumentsContiguously"))->words, option);
        const SHORT nSides = static_cast<SHORT>(pWord ? pWord->lValue : LONG{DMDUP_SIMPLEX});
        const bool bTwoSided = nSides != DMDUP_SIMPLEX;
        const bool bLocked = m_Settings.pSetup && m_Settings.pSetup->JobFlags.bLockDuplex;
        // The lock holds the choice between one side and two, not the edge: while two sides are
        // locked on, a ticket may still go from the long edge to the short one. If it asks for the
        // other choice, nothing more of the feature is read.
        if (bLocked && bTwoSided != (pMain && pMain->DuplexFlags.bDuplex)) return S_OK;
        m_Settings.pDevMode->dmDuplex = nSides;
        if (pMain && bOnlyByHand)
            pMain->DuplexFlags.bManualDuplex = bTwoSided;
        else if (pMain)
            pMain->DuplexFlags.bDuplex = bTwoSided;
        if (pMain && bTwoSided) pMain->DuplexFlags.bDuplexAllowed = 1;
    }
    if (!pMain) return S_OK;
    // Needs dmDuplex and the flags from above, so it can't move up. With one-sided printing the
    // last edge stays in wDuplex.
    if (pMain->DuplexFlags.bDuplex || pMain->DuplexFlags.bManualDuplex) pMain->Duplex.wDuplex = m_Settings.pDevMode->dmDuplex;
    if (const ElementPtr pMode = m_Ticket.FindScoredProperty(pOption.Get(), Psk(u"DuplexMode"))) {
        // Many programs write "Automatic" without asking: where there is no unit it must not undo the choice of two sides.
        const bool bManual = m_Ticket.GetValueName(pMode.Get()).local == u"Manual";
        if (bManual || !bOnlyByHand) pMain->DuplexFlags.bManualDuplex = bManual;
    }
    if (const ElementPtr pInstruction = m_Ticket.FindScoredProperty(pOption.Get(), Priv(u"ManualDuplexInstruction")))
        pMain->DuplexFlags.bDuplexInstruction = m_Ticket.GetValueText(pInstruction.Get()) == u"Print";
    return S_OK;
}

// ---- resolution and scale -------------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadPageResolution(IXMLDOMElement* pFeature) {
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    // With the security lock on, the ticket's resolution is ignored altogether, even the public
    // fields.
    if (!pOption || (m_Settings.pSetup && m_Settings.pSetup->JobFlags.bLockSecurity)) return S_FALSE;
    const DWORD dwDpi = GetAmount(m_Ticket.FindScoredProperty(pOption.Get(), Psk(u"ResolutionX")).Get());
    // Without private settings there is no fineness to choose, so a number that fits goes into
    // both public fields as it is. 0 or more than 32767 falls through to the gate.
    if (!m_Settings.pMain && dwDpi > 0 && dwDpi <= MOST_DPI) {
        m_Settings.pDevMode->dmPrintQuality = m_Settings.pDevMode->dmYResolution = static_cast<SHORT>(dwDpi);
        return S_OK;
    }
    const XmlNameText option = m_Ticket.GetNameAttribute(pOption.Get());
    const auto select = [&](DWORD dwDots, bool bFine) { return m_Constraint.SelectResolution(m_Settings, dwDots, bFine); };
    // Fast 1200 dpi are 600, finely made. Some models tell them as 1200, and those that have both, by this name.
    constexpr WORD GROUP_WITH_BOTH = 4;
    // In this group the name Resolution1200 stands for fine 600 dpi, and is tried as such before
    // real 1200 dpi.
    const bool bFastByName =
        m_Settings.pModel && m_Settings.pModel->NewResolutionGroupID == GROUP_WITH_BOTH && option == Priv(u"Resolution1200");
    if (dwDpi == 1200 && bFastByName && select(600, true)) return S_OK;
    // The resolution as told comes first; fineness is only asked for at 600. If the gate refuses
    // 1200, fine 600 is the last try, so a ticket for 1200 still gets its nearest equal on models
    // that don't have it.
    if (select(dwDpi, dwDpi == 600 && IsFineResolution(option))) return S_OK;
    return dwDpi == 1200 && select(600, true) ? S_OK : S_FALSE;
}

// The same name means another rendering on some models. What doesn't tell leaves it as it was.
bool IQzPT2DM::IsFineResolution(const XmlNameText& option) {
    // What is set now is the answer wherever the name doesn't decide.
    const bool bFine = m_Settings.pMain && m_Settings.pMain->Fine.bFineMode;
    const WORD wGroup = m_Settings.pModel ? m_Settings.pModel->NewResolutionGroupID : 0;
    // Tells fine on all groups but 2 and 5; there the name doesn't settle it and the present mode
    // stays. The next name is the other way round: it tells fine on group 3 alone.
    if (option == Priv(u"Resolution1200Fast")) return bFine || (wGroup != 2 && wGroup != 5);
    if (option == Priv(u"Resolution1200")) return bFine || wGroup == 3;
    // These names switch the fine mode off, even where it was on. A name that isn't listed here
    // keeps it.
    constexpr XmlName PLAIN[] = {Priv(u"Resolution1200Fine"), Priv(u"Resolution600_4db"), Priv(u"Resolution600"), Priv(u"Resolution300")};
    return bFine && std::ranges::none_of(PLAIN, [&](const XmlName& plain) { return option == plain; });
}

// The scale lives in two places, the public dmScale and the private wPrintSizeScale. An accepted
// option writes both through SetScale, so that no remainder of an earlier choice is left in one of
// them.
HRESULT IQzPT2DM::ReadPageScaling(IXMLDOMElement* pFeature) {
    if (!m_Settings.pMain) return S_FALSE;
    PD_MAIN& main = *m_Settings.pMain;
    // Runs before the option is known: even a ticket with an unknown option leaves DM_SCALE set,
    // with 100 in the public field and the private zoom untouched.
    if (!(m_Settings.pDevMode->dmFields & DM_SCALE)) SetScale(100, main.wPrintSizeScale);   // whoever asks for one is answered
    const XmlNameText option = m_Ticket.GetNameAttribute(m_Ticket.FindFirstOption(pFeature).Get());
    if (option == Psk(u"None")) {
        // Without a snapshot a zoom chosen in the driver outlives "None". With one, "None" is
        // taken as the user's wish: both go back to 100 and the paper of the document is used.
        SetScale(100, m_bHasSnapshot ? WORD{100} : main.wPrintSizeScale);
        if (m_bHasSnapshot) UseDocumentPaper(main);
    } else if (option == Psk(u"FitApplicationMediaSizeToPageMediaSize")) {
        SetScale(100, 100);
    } else if (option == Psk(u"CustomSquare")) {
        // The parameter has to be read first, as its value is then taken from dmScale. The private
        // zoom goes to 100, so that the public field alone carries the scale.
        if (ReadParameterOfFeature(Psk(u"PageScalingScale")) != S_OK) return S_FALSE;
        SetScale(m_Settings.pDevMode->dmScale, 100);
    } else if (option == Psk(u"Custom")) {
        const std::optional<WORD> wZoom = GetCustomZoom();
        if (!wZoom) return S_FALSE;
        // The zoom belongs in the private field. If it is the one already there, dmScale may stay;
        // a new zoom sets it back to 100, or the old public scale would remain beside it.
        SetScale(*wZoom == main.wPrintSizeScale ? m_Settings.pDevMode->dmScale : SHORT{100}, *wZoom);
    } else {
        return S_FALSE;
    }
    PassOver({Psk(u"PageScalingScale"), Priv(u"PageScalingValue")});
    return S_OK;
}

// Needs pMain, which the caller has checked. DM_SCALE must be set along with the value, as it
// marks dmScale as valid.
void IQzPT2DM::SetScale(SHORT nScale, WORD wZoom) {
    m_Settings.pDevMode->dmScale = nScale;
    m_Settings.pDevMode->dmFields |= DM_SCALE;
    m_Settings.pMain->wPrintSizeScale = wZoom;
}

// The public parameters count the fit to the paper in. The private one is exact, but only counts while they still say the same.
std::optional<WORD> IQzPT2DM::GetCustomZoom() {
    // Both limits are allowed. Outside them there is no zoom, and the caller returns S_FALSE
    // without storing anything from the option.
    constexpr double LEAST = 20, MOST = 500;
    // The fit may have changed since the snapshot, for instance with another paper, so the private
    // value is tested against the noted fit as well as the present one.
    const DWORD dwFit = AskValid(m_Settings, GetFit), dwFormerFit = m_bHasSnapshot ? DWORD{m_Settings.pMain->wFitScale} : dwFit;
    const auto read = [&](XmlName name) { return GetAmount(Find(ElementKind::ParameterInit, name)); };
    const DWORD dwWidth = read(Psk(u"PageScalingScaleWidth")), dwHeight = read(Psk(u"PageScalingScaleHeight"));
    // With both directions told, the smaller one counts, so that neither grows beyond its wish: 80
    // and 90 give 80. If one is missing it is 0, and the other is taken: 0 and 90 give 90.
    const DWORD dwScale = dwWidth && dwHeight ? std::min(dwWidth, dwHeight) : std::max(dwWidth, dwHeight);
    const DWORD dwOwnZoom = read(Priv(u"PageScalingValue"));
    // An own zoom of 150 at a fit of 70 makes 105, so it counts if the public parameters say 105.
    // The division cuts off, as in 133 at 70, which is 93. The wide type keeps a huge number in
    // the ticket from overflowing.
    const auto isSame = [=](DWORD dwToldFit) { return ULONGLONG{dwOwnZoom} * dwToldFit / 100 == dwScale; };
    const bool bOwnCounts = dwOwnZoom && (!dwScale || isSame(dwFormerFit) || isSame(dwFit));
    // If the private value doesn't count, the fit is taken out of the public one: 105 at a fit of
    // 70 gives 150. A fit of 0 can't be divided by and gives 0, which the limits below turn away.
    const double zoom = bOwnCounts ? dwOwnZoom : dwFit ? std::round(dwScale * 100.0 / dwFit) : 0;
    if (zoom < LEAST || zoom > MOST) return {};
    return static_cast<WORD>(zoom);
}

// ---- fonts ----------------------------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadPageTrueTypeFontMode(IXMLDOMElement* pFeature) {
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    const XmlNameText option = m_Ticket.GetNameAttribute(pOption.Get());
    // Names from other namespaces change nothing, whereas a public name that isn't known ends in
    // the last branch, which picks by the language of the user interface.
    if (option.uri != PSK_URI) return S_FALSE;
    DEVMODEW& devMode = *m_Settings.pDevMode;
    if (option.local == u"DownloadAsOutlineFont") {
        devMode.dmTTOption = DMTT_DOWNLOAD;
    } else if (option.local == u"DownloadAsNativeTrueTypeFont") {
        devMode.dmTTOption = DMTT_NATIVE;
    } else if (option.local == u"DownloadAsRasterFont") {
        // Raster fonts leave open whether the printer's own fonts may stand in for them. Another
        // feature of the ticket tells that, so it is looked up here; without it, or without "On",
        // they are sent as bitmaps.
        IXMLDOMElement* const pSubstitution = Find(ElementKind::Feature, Psk(u"PageDeviceFontSubstitution"));
        const ElementPtr pOn = pSubstitution ? m_Ticket.FindFirstOption(pSubstitution) : ElementPtr();
        devMode.dmTTOption = m_Ticket.GetNameAttribute(pOn.Get()) == Psk(u"On") ? DMTT_SUBDEV : DMTT_BITMAP;
    } else {
        devMode.dmTTOption = IsBitmapFontLanguage(CPTPCSupport::GetUILanguage()) ? DMTT_BITMAP : DMTT_DOWNLOAD;
    }
    return S_OK;
}

// ---- output bin -----------------------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadOutputBin(IXMLDOMElement* pFeature) {
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    if (!m_Settings.pMain) return S_FALSE;
    const auto selectByID = [&](LONG lBinID) { return SelectOutputBin([=](const MD_OUTPUTBIN& bin) { return bin.ValueID == lBinID; }); };
    // A feature without an option asks for the printer's default bin rather than for no change.
    if (!pOption) return selectByID(BIN_PRINTER_DEFAULT);
    // A number is the most exact wish, so it goes before the name and the type.
    if (const ElementPtr pValue = m_Ticket.FindScoredProperty(pOption.Get(), Psk(u"BinValue")))
        return selectByID(static_cast<LONG>(GetAmount(pValue.Get())));

    const XmlNameText option = m_Ticket.GetNameAttribute(pOption.Get());
    if (option.uri == PRIVATE_URI) {
        const auto pKeyword = std::ranges::find(OUTPUT_BIN_KEYWORDS, option.local, &OutputBinKeyword::szName);
        if (pKeyword == OUTPUT_BIN_KEYWORDS.end()) return selectByID(BIN_PRINTER_DEFAULT);
        // These bins need the number of the mailbox besides their ID. It is stored before the bin
        // is looked for, and stays even if that bin isn't installed.
        if (IsOneOf(pKeyword->lBinID, BIN_MAILBOX2_FU, BIN_MAILBOX2_FD)) m_Settings.pMain->Mailbox.wNumber = pKeyword->wMailbox;
        return selectByID(pKeyword->lBinID);
    }
    const ElementPtr pType = m_Ticket.FindScoredProperty(pOption.Get(), Psk(u"BinType"));
    if (!pType) return selectByID(BIN_PRINTER_DEFAULT);
    const std::u16string type = m_Ticket.GetValueText(pType.Get());
    const auto* pKnown = std::ranges::find_if(BIN_TYPES, [&](const auto& known) { return type == known.szName; });
    // An unknown type changes nothing, unlike an unknown private name, which gets the default bin.
    // "None" is a known type and finds a bin with none of the three flags.
    if (pKnown == std::end(BIN_TYPES)) return S_FALSE;
    return SelectOutputBin([=](const MD_OUTPUTBIN& bin) { return GetBinClass(bin) == pKnown->eClass; });
}

// Takes the first installed bin that passes the test. The index counts through the whole list,
// bins that aren't installed included: if the first two are missing and the third fits, it is 2.
// If none fits, the former bin stays and S_FALSE is returned. The caller must have checked pMain.
template<class Test>
HRESULT IQzPT2DM::SelectOutputBin(Test test) {
    if (!m_Settings.pSetup) return S_FALSE;
    const std::span<const MODEL_FLAG_ENTRY> bins = m_CommonData.MarkInstalledBins(m_Settings.pSetup->dwInstalledOptions);
    const auto bin =
        std::ranges::find_if(bins, [&](const MODEL_FLAG_ENTRY& each) { return each.bFlag && test(*AsRecord<MD_OUTPUTBIN>(each.pRecord)); });
    if (bin == bins.end()) return S_FALSE;
    m_Settings.pMain->wOutputBinIndex = static_cast<WORD>(bin - bins.begin());
    return S_OK;
}

// ---- several pages on a sheet ---------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadNUp(IXMLDOMElement* pFeature) {
    if (!m_Settings.pMain) return S_FALSE;
    PD_MAIN& main = *m_Settings.pMain;
    // So with 4 set in the driver and no snapshot, a ticket that says 1 leaves the 4, and its
    // direction and border aren't read either.
    if (main.wPagesPerSheet >= 2 && !m_bHasSnapshot) return S_OK;   // most applications write 1 into every ticket
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    const DWORD dwPages = pOption ? GetAmount(m_Ticket.FindScoredProperty(pOption.Get(), Psk(u"PagesPerSheet")).Get()) : 0;
    // A count that can't be laid out on one sheet becomes 1.
    const WORD wPages = IsPagesPerSheet(dwPages) ? static_cast<WORD>(dwPages) : WORD{1};
    const bool bChosen = m_bHasSnapshot && dwPages != main.wPagesPerSheet;
    if (bChosen && dwPages == 1 && !main.Booklet.bBookletAllowed) main.Booklet.bBooklet = 0;   // only its pages were shown
    // With a snapshot that has the same count already, nothing is chosen anew, so the details that
    // came with it aren't overwritten.
    if (bChosen || !m_bHasSnapshot) ChoosePagesPerSheet(main, wPages, {}, NUP_WORD_OF_TICKETS);
    if (!pOption) return S_FALSE;
    // Direction and border refine the choice just made, so they are read after it, and only where
    // several pages share a sheet.
    if (wPages > 1) ReadInnerFeatures(pFeature, {Psk(u"PresentationDirection"), Priv(u"BorderStyle")});
    return S_OK;
}

// ---- one page on several sheets -------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadPagePoster(IXMLDOMElement* pFeature) {
    if (!m_Settings.pMain || !m_Settings.pFormat) return S_FALSE;
    PD_PRINTFORMAT& format = *m_Settings.pFormat;
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    const DWORD dwSheets = GetAmount(pOption ? m_Ticket.FindScoredProperty(pOption.Get(), Psk(u"SheetsPerPage")).Get() : nullptr);
    // dmOrientation must be settled by now: for two or eight sheets it decides which way the
    // sheets are laid.
    format.dwPosterLayout = GetPosterLayout(dwSheets, m_Settings.pDevMode->dmOrientation == DMORIENT_PORTRAIT);
    // The flag and the layout must agree, so the one is derived from the other.
    m_Settings.pMain->PrintFlags.bPoster = format.dwPosterLayout != POSTER_OFF;
    if (m_Settings.pMain->PrintFlags.bPoster) {
        format.dwSheetsPerPage = dwSheets;
        ReadInnerFeatures(pFeature, {Priv(u"PrintFormat"), Priv(u"OverlapEdges"), Priv(u"CropMarks"), Priv(u"AssemblyMarks")});
    } else {
        EndPoster(m_Settings);
        // Marks and overlaps of an earlier poster would otherwise stay behind in the settings.
        format.dwOverlapEdges = format.dwCropMarks = format.dwAssemblyMarks = format.wPrintFormat = format.dwOverlapSize = 0;
    }
    return S_OK;
}
