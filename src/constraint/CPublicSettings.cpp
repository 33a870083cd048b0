/*
 * Makes the public device mode and the driver's main block agree, writing each result to both.
 * BringInStep fixes the order, for later steps read what earlier ones wrote: an unlocked print
 * size copies the paper, and the source step may put a media type into dmMediaType. Choose settles
 * named papers, sources and media types by id, former index or default; resolution, colour, duplex
 * and copies have rules of their own. Stored papers are looked up anew in the printer data, since
 * their numbers may have moved. All of it works in place on the blocks that Settings points to,
 * which must outlive the object.
 */
#include "constraint/CPublicSettings.h"
#include <algorithm>
#include <climits>
#include <cstring>
#include "api/ModelIds.h"
#include "api/StoredRecords.h"
#include "constraint/CDMConstraint.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTables.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"
#include "settings/ColorRules.h"
#include "settings/Copies.h"
#include "settings/ListPositions.h"
#include "settings/PaperSourceField.h"
#include "settings/PrintSize.h"
#include "settings/Resolution.h"
#include "settings/SettingFields.h"
#include "settings/SettingPapers.h"

// Printer data, model, device mode and main block are dereferenced unchecked; the setup alone may
// be null. m_bNumbersOfPrinter is fixed here because TakeStoredPaper overwrites
// bCustomPaperPerUser, and TakeStoredPrintSize still needs the former answer.
CPublicSettings::CPublicSettings(const Settings& settings)
    : m_Printer(*settings.pPrinterData),
      m_Model(*settings.pModel),
      m_pSetup(settings.pSetup),
      m_DevMode(*settings.pDevMode),
      m_Main(*settings.pMain),
      m_Settings(settings),
      m_bNumbersOfPrinter(!settings.pMain->bCustomPaperPerUser),
      m_CommonData(settings.pPrinterData) {}

void CPublicSettings::BringInStep() {
    // Read before the next steps can change the main block: TakeStoredPrintSize needs it to tell
    // whether the remembered name and size belong to the present choice.
    const WORD wFormerPrintSize = GetChosenPrintSize(m_Main);
    RestorePrintSize(m_Printer, m_Main);
    AlignPaper();
    AlignPrintSize(wFormerPrintSize);
    AlignSource();
    AlignMediaType();
    AlignResolution();
    AlignColor();
    AlignDuplex();
    AlignCopies();
}

// If not even the default index has a record, the asked id comes back unchanged with that index.
// Example: id 300 is unknown and the former index 4 holds id 9, so the result is {4, 9}.
template<class Record>
CPublicSettings::Choice CPublicSettings::Choose(DWORD dwValueID, WORD wIndex, WORD wDefaultIndex) const {
    if (const auto wFound = FindRecordById<Record>(m_Printer, dwValueID)) return {*wFound, dwValueID};
    if (!GetRecord<Record>(m_Printer, wIndex)) wIndex = wDefaultIndex;
    const Record* pRecord = GetRecord<Record>(m_Printer, wIndex);
    return {wIndex, pRecord ? pRecord->ValueID : dwValueID};
}

// ---- paper -----------------------------------------------------------------------------------------------------------
void CPublicSettings::AlignPaper() {
    if (m_DevMode.dmPaperSize >= PAPER_STORED_CUSTOM && TakeStoredPaper()) return;
    // Read after TakeStoredPaper, which may have turned a vanished stored paper into PAPER_CUSTOM;
    // the free size branch then takes over.
    const SHORT nPaper = m_DevMode.dmPaperSize;
    if (nPaper == PAPER_CUSTOM) {
        m_Main.wPaperSizeIndex = static_cast<WORD>(m_Model.DefMediaSize);   // whatever the former paper was
        CompleteFreeSize(m_Printer, m_DevMode, m_Main);
        // Limits come before the copy below, so that both blocks get the same measures. Those of
        // the device mode are in tenths of a millimetre, hence the unit.
        KeepWithinLimits();
        m_Main.dwCustomWidth = m_DevMode.dmPaperWidth;
        m_Main.dwCustomLength = m_DevMode.dmPaperLength;
        m_Main.CustomUnit.nUnit = PAPERUNIT_TENTH_MM;
    } else {
        const Choice choice = Choose<MD_PAPERSIZE>(nPaper, m_Main.wPaperSizeIndex, m_Model.DefMediaSize);
        m_Main.wPaperSizeIndex = choice.wIndex;
        m_DevMode.dmPaperSize = static_cast<SHORT>(choice.dwValueID);
        if (const auto* pPaper = GetRecord<MD_PAPERSIZE>(m_Printer, choice.wIndex))
            KeepMeasuresOf({pPaper->PageSizeWidth, pPaper->PageSizeLength});
    }
}

// Others belong to the paper before, or to a program that takes them for its page.
void CPublicSettings::KeepMeasuresOf(SIZE paper) {
    const SHORT nWidth = m_DevMode.dmPaperWidth, nLength = m_DevMode.dmPaperLength;
    // A zero stands for "not given" and matches if the paper's measure fits a SHORT; this also
    // keeps the casts below from cutting anything off. For a paper of 2100 x 2970, 2100 x 0
    // becomes 2100 x 2970, while 2159 x 2970 becomes 0 x 0, as one wrong measure discards both.
    const auto isOwn = [](SHORT nGiven, LONG lOwn) { return nGiven == lOwn || (nGiven == 0 && lOwn <= SHRT_MAX); };
    const bool bOwn = (nWidth || nLength) && isOwn(nWidth, paper.cx) && isOwn(nLength, paper.cy);
    m_DevMode.dmPaperWidth = bOwn ? static_cast<SHORT>(paper.cx) : SHORT{0};
    m_DevMode.dmPaperLength = bOwn ? static_cast<SHORT>(paper.cy) : SHORT{0};
}

// As DC_MINEXTENT and DC_MAXEXTENT tell them.
void CPublicSettings::KeepWithinLimits() {
    const MEDIASOURCE_TABLE_ENTRY source = DecodePaperSource(m_Printer.GetModelRecord(MD_KIND_PAPERSOURCE, 0), 0);
    // A maximum of 0 means no limit, and then the minimum isn't applied either. With 100 to 3000,
    // 5000 becomes 3000 and 50 becomes 100.
    const auto bring = [](SHORT nSize, WORD wMin, WORD wMax) {
        return wMax ? static_cast<SHORT>(std::max<int>(wMin, std::min<int>(nSize, wMax))) : nSize;
    };
    m_DevMode.dmPaperWidth = bring(m_DevMode.dmPaperWidth, source.wMinWidth, source.wMaxWidth);
    m_DevMode.dmPaperLength = bring(m_DevMode.dmPaperLength, source.wMinLength, source.wMaxLength);
}

// True ends AlignPaper, with the paper taken or the list unreadable. False lets it go on with
// whatever dmPaperSize says by then.
bool CPublicSettings::TakeStoredPaper() {
    const auto stored = ToPrinterData(&m_Printer)->ReadStoredPapers();
    if (!stored) return true;   // it may be there: the choice stays
    const WORD wAsked = static_cast<WORD>(m_DevMode.dmPaperSize - PAPER_STORED_CUSTOM);
    // The remembered details count if the same id was chosen last time and has a name. Otherwise
    // the id is a new request, and its number is all there is to go by.
    const bool bChosenBefore = m_Main.Chosen.wPaperSize == m_DevMode.dmPaperSize && m_Main.szCustomName[0];
    const SIZE_T nNumber = bChosenBefore ? FindStoredPaper(*stored, wAsked, GetStoredPaper(m_Main), m_bNumbersOfPrinter) : wAsked;
    if (nNumber >= stored->papers.size()) {
        if (bChosenBefore) m_DevMode.dmPaperWidth = m_DevMode.dmPaperLength = 0;   // the main block knows its size
        // A vanished paper lives on as a free size if its measures are known, from the main block
        // or from the caller. Without them the id stays, and AlignPaper falls back through Choose.
        if (bChosenBefore || (m_DevMode.dmPaperWidth > 0 && m_DevMode.dmPaperLength > 0)) m_DevMode.dmPaperSize = PAPER_CUSTOM;
        return false;
    }
    const CUSTOM_PAPER_ENTRY& paper = stored->papers[nNumber];
    m_Main.bCustomPaperPerUser = stored->bOfUser;
    // The number may differ from the one asked for, so id and indexes are written anew. Stored
    // papers count on after the model's own: with 40 of those, a paper that moved from number 2 to
    // 1 gets PAPER_STORED_CUSTOM + 1 and index 41.
    m_DevMode.dmPaperSize = static_cast<SHORT>(PAPER_STORED_CUSTOM + nNumber);
    m_Main.wPaperSizeIndex = static_cast<WORD>(m_Printer.GetModelRecordCount(MD_KIND_PAPERSIZE) + nNumber);
    m_Main.wCustomPaperIndex = static_cast<WORD>(nNumber);
    m_Main.dwCustomWidth = paper.dwWidth;
    m_Main.dwCustomLength = paper.dwLength;
    m_Main.CustomUnit.nUnit = paper.dwUnit;
    StringCchCopyA(m_Main.szCustomName, sizeof(m_Main.szCustomName), paper.szName);
    KeepMeasuresOf(GetStoredSize(paper));
    return true;
}

// A locked print size among the model's papers stays untouched. The lock is tested again after
// TakeStoredPrintSize, as UseDocumentPaper may have changed the main block.
void CPublicSettings::AlignPrintSize(WORD wFormer) {
    if (m_Main.bPrintSizeLocked && m_Main.wPrintSizeIndex >= m_Printer.GetModelRecordCount(MD_KIND_PAPERSIZE)) TakeStoredPrintSize(wFormer);
    if (m_Main.bPrintSizeLocked) return;
    m_Main.wPrintSizeIndex = m_Main.wPaperSizeIndex;
    m_Main.dwPrintCustomWidth = m_Main.dwCustomWidth;
    m_Main.dwPrintCustomLength = m_Main.dwCustomLength;
    m_Main.dwPrintCustomUnit = m_Main.dwCustomUnit;
    // The length is that of the target, so szCustomName must be at least as long.
    memcpy(m_Main.szPrintCustomName, m_Main.szCustomName, sizeof(m_Main.szPrintCustomName));
}

// An unreadable list changes nothing. A missing paper gives way to the document's if it was chosen
// before; otherwise the main block stays as it is.
void CPublicSettings::TakeStoredPrintSize(WORD wFormer) {
    const auto stored = ToPrinterData(&m_Printer)->ReadStoredPapers();
    if (!stored) return;
    // Can't wrap below zero: AlignPrintSize calls this for indexes from the paper count upwards.
    const DWORD dwPapers = m_Printer.GetModelRecordCount(MD_KIND_PAPERSIZE), dwAsked = m_Main.wPrintSizeIndex - dwPapers;
    const bool bChosenBefore = wFormer == GetPaperId(m_Printer, m_Main.wPrintSizeIndex) && m_Main.szPrintCustomName[0];
    const SIZE_T nNumber = bChosenBefore ? FindStoredPaper(*stored, dwAsked, GetStoredPrintSize(m_Main), m_bNumbersOfPrinter) : dwAsked;
    if (nNumber >= stored->papers.size()) {
        if (bChosenBefore) UseDocumentPaper(m_Main);
        return;
    }
    const CUSTOM_PAPER_ENTRY& paper = stored->papers[nNumber];
    m_Main.bCustomPaperPerUser = stored->bOfUser;
    m_Main.wPrintSizeIndex = static_cast<WORD>(dwPapers + nNumber);
    m_Main.dwPrintCustomWidth = paper.dwWidth;
    m_Main.dwPrintCustomLength = paper.dwLength;
    m_Main.PrintCustomUnit.nUnit = paper.dwUnit;
    StringCchCopyA(m_Main.szPrintCustomName, sizeof(m_Main.szPrintCustomName), paper.szName);
}

// ---- where it comes from ---------------------------------------------------------------------------------------------
void CPublicSettings::AlignSource() {
    // Such a source carries a media type: MEDIA_AS_BIN + 3 becomes media type 3 from the automatic
    // source. The type must be taken out before the source is overwritten, and before
    // AlignMediaType runs.
    if (m_DevMode.dmDefaultSource >= MEDIA_AS_BIN) {
        m_DevMode.dmMediaType = m_DevMode.dmDefaultSource - MEDIA_AS_BIN;
        m_DevMode.dmDefaultSource = SOURCE_AUTO;
    }
    const WORD wSource = ToMember<WORD>(setting::PAPER_SOURCE.get(m_Settings));
    Choice choice = Choose<MD_PAPERSOURCE>(wSource, m_Main.wPaperSourceIndex, m_Model.DefMediaSource);
    const auto* pDefault = GetRecord<MD_PAPERSOURCE>(m_Printer, m_Model.DefMediaSource);
    if (!IsSourceInstalled(choice.wIndex) && pDefault) choice = {static_cast<WORD>(m_Model.DefMediaSource), pDefault->ValueID};
    setting::PAPER_SOURCE.set(m_Settings, choice.dwValueID);   // a reassigned one by its new id, whichever it was chosen by
    m_Main.wPaperSourceIndex = choice.wIndex;
}

// One bit for each source index: a code of 5 means that 0 and 2 are there and 1 isn't. Without a
// record all count as installed; indexes from 32 don't, which also bounds the shift.
bool CPublicSettings::IsSourceInstalled(WORD wIndex) {
    const MD_ENTRYCODE* pInstalled = m_CommonData.GetEntryCodeRecord();
    return !pInstalled || (wIndex < 32 && pInstalled->InputEntryCode >> wIndex & 1);
}

void CPublicSettings::AlignMediaType() {
    if (!m_Model.Flags1.MediaTypesPresent) return;
    const Choice choice = Choose<MD_MEDIATYPE>(m_DevMode.dmMediaType, m_Main.wMediaTypeIndex, m_Model.DefMediaType);
    m_Main.wMediaTypeIndex = choice.wIndex;
    m_DevMode.dmMediaType = choice.dwValueID;
}

// ---- how it is printed ------------------------------------------------------------------------------------------------
void CPublicSettings::AlignResolution() {
    const SHORT nQuality = m_DevMode.dmPrintQuality;
    // The current index stays if its record already has the asked dpi, so that a search can't move
    // it to another record with the same dpi.
    const auto* pCurrent = GetRecord<MD_RESOLUTION>(m_Printer, m_Main.wResolutionIndex);
    if (nQuality < 0)   // one of the names
        m_Main.wResolutionIndex = GetQualityResolution(m_Model, nQuality, m_Main.wResolutionIndex);
    else if (!pCurrent || pCurrent->ResolutionX != nQuality)
        m_Main.wResolutionIndex = FindResolution(nQuality).value_or(m_Model.ResIndexDefault);
    LimitResolutionToLanguage();
    const auto* pResolution = GetRecord<MD_RESOLUTION>(m_Printer, m_Main.wResolutionIndex);
    if (!pResolution) return;
    const WORD wDpi = pResolution->ResolutionX;
    // Fine mode belongs to the dpi it was chosen for. The test must precede the next assignment,
    // and the class below depends on its outcome: 600 dpi gives RES_600_FINE with fine mode,
    // RES_600 without.
    if (m_Main.dwResolution != wDpi) m_Main.Fine.bFineMode = 0;
    m_Main.dwResolution = wDpi;
    m_Main.wResolutionClass = wDpi >= 1200 ? RES_1200 : wDpi < 600 ? RES_300 : m_Main.Fine.bFineMode ? RES_600_FINE : RES_600;
}

std::optional<WORD> CPublicSettings::FindResolution(LONG lDpi) const {
    return FindRecord<MD_RESOLUTION>(m_Printer, [lDpi](const MD_RESOLUTION& resolution) { return resolution.ResolutionX == lDpi; });
}

// Runs once the index is settled and may replace it, so AlignResolution fetches the record again
// afterwards. If no record has the printed dpi, the index stays.
void CPublicSettings::LimitResolutionToLanguage() {
    const auto* pResolution = GetRecord<MD_RESOLUTION>(m_Printer, m_Main.wResolutionIndex);
    if (!pResolution || !m_pSetup) return;
    if (m_pSetup->bPdlID == PDL_PDF) m_Main.Fine.bFineMode = 0;
    const LONG lPrinted = GetPrintedDpi(m_pSetup->bPdlID, pResolution->ResolutionX);
    const std::optional<WORD> wPrinted = FindResolution(lPrinted);
    if (lPrinted == pResolution->ResolutionX || !wPrinted) return;
    m_Main.wResolutionIndex = *wPrinted;
    // A number follows the printed dpi, while a negative quality name stays: if 1200 is printed as
    // 600, the fields say 600, but DMRES_HIGH remains.
    if (m_DevMode.dmPrintQuality > 0) m_DevMode.dmPrintQuality = m_DevMode.dmYResolution = static_cast<SHORT>(lPrinted);
}

// Programs change dmColor, plug-ins only the colour mode. Whichever no longer says what both said last is the new choice.
void CPublicSettings::AlignColor() {
    if (!MayPrintColor(m_Settings)) {
        m_Main.Color.nColorMode = COLORMODE_MONOCHROME;
        m_DevMode.dmColor = DMCOLOR_MONOCHROME;
    }
    const SHORT nPublic = m_DevMode.dmColor;
    const SHORT nPrivate = m_Main.Color.nColorMode == COLORMODE_MONOCHROME ? DMCOLOR_MONOCHROME : DMCOLOR_COLOR;
    if (nPublic != nPrivate) {
        const bool bKnown = nPublic == DMCOLOR_MONOCHROME || nPublic == DMCOLOR_COLOR;
        // If the agreed value still equals the private one, the public field has moved. Agreed and
        // private colour with public monochrome makes the mode monochrome; agreed and public
        // colour with a monochrome mode changes dmColor instead.
        if (bKnown && m_Main.bAgreedColor == nPrivate) {
            const ColorMode nInColor = m_Main.PrintFlags.bGraysWithBlackToner ? COLORMODE_FULL_BLACK_GRAYS : COLORMODE_FULL;
            m_Main.Color.nColorMode = nPublic == DMCOLOR_MONOCHROME ? COLORMODE_MONOCHROME : nInColor;
        } else {
            ToPrinterData(&m_Printer)->SetDevModeColor(&m_DevMode, m_Main.Color.nColorMode);
            // bAgreedColor keeps its old value here, so the difference is judged again next time.
            if (m_DevMode.dmColor != nPrivate) return;   // it is left to the program
        }
    }
    m_Main.bAgreedColor = static_cast<BYTE>(m_DevMode.dmColor);
}

// The public field is the user's wish; which sheets can be turned is left to the rules.
void CPublicSettings::AlignDuplex() {
    const SHORT nDuplex = m_DevMode.dmDuplex;
    const bool bTwoSided = nDuplex == DMDUP_VERTICAL || nDuplex == DMDUP_HORIZONTAL;
    if (!bTwoSided) m_DevMode.dmDuplex = DMDUP_SIMPLEX;                                                // whatever a program left there
    if (m_Main.Booklet.bBooklet && CDMConstraint(&m_Printer).IsBookletAvailable(m_Settings)) return;   // two-sided in its own way
    const bool bByUser = m_Model.Flags3.DuplexUnitEmpty;
    // At most one of the two flags is set. wDuplex keeps its last binding edge while printing is
    // one-sided.
    m_Main.DuplexFlags.bDuplex = bTwoSided && !bByUser;
    m_Main.DuplexFlags.bManualDuplex = bTwoSided && bByUser;
    if (bTwoSided) m_Main.Duplex.wDuplex = nDuplex;
}

void CPublicSettings::AlignCopies() {
    // Zero and negative counts become 1. std::clamp needs an upper bound of at least 1, so
    // GetMostCopies must not return less.
    m_DevMode.dmCopies = std::clamp<SHORT>(m_DevMode.dmCopies, 1, static_cast<SHORT>(GetMostCopies(m_Model)));
    m_Main.wCopies = m_DevMode.dmCopies;
    // Programs set dmCollate as they please; the setup may say that only the driver's own setting counts.
    if (!m_pSetup || !m_pSetup->DeviceFlags.bIgnoreAppCollate) m_Main.PrintFlags.bCollate = m_DevMode.dmCollate != 0;
}
