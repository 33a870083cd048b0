/*
 * Reads how a job is stored and the details of that way. ReadJobStorage sets the Option first and
 * then asks the settings, not the Option, which details to read, so a ticket whose Option has no
 * name can still change them for the storage that is already set. The barcode's placement is
 * worked out last, from its position and direction.
 */
#include <cstring>
#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/JobRules.h"

namespace {

// How the printer counts the corners of the sheet, by their place and the direction of the barcode.
DWORD GetBarcodePlacement(const PD_MAIN_Barcode& barcode) {
    // nPosition, 0 to 3, picks the row and bVertical the column: position 2 gives 7, or 6 when
    // vertical.
    constexpr BYTE PLACEMENTS[][2] = {{4, 5}, {3, 2}, {7, 6}, {0, 1}};
    return PLACEMENTS[barcode.nPosition][barcode.bVertical];
}

}   // namespace

HRESULT IQzPT2DM::ReadJobStorage(IXMLDOMElement* pFeature) {
    if (!m_Settings.pMain || !m_Settings.pModel || IsJobTabLocked(m_Settings)) return S_FALSE;
    if (m_Ticket.GetNameAttribute(m_Ticket.FindFirstOption(pFeature).Get())) ReadOption(*FindFeatureRow(Priv(u"JobStorage")), pFeature);
    if (IsStoredAs(m_Settings, STORAGE_TEMPORARY) || IsStoredAs(m_Settings, STORAGE_PERMANENT)) ReadJobBarcode(pFeature);
    if (IsStoredAs(m_Settings, STORAGE_VIRTUAL_MAILBOX)) {
        ReadInnerFeatures(pFeature, {Priv(u"JobStorageVMBPrompt")});
        PD_MAIN& main = *m_Settings.pMain;
        // SelectMailBoxes only adds bits, so boxes that the ticket leaves out would stay selected.
        if (m_bHasSnapshot) std::memset(&main.dwVirtualMailBoxes, 0, sizeof main.dwVirtualMailBoxes);   // the ticket tells all of them
        SelectMailBoxes(m_Ticket.FindFeature(pFeature, Priv(u"JobStorageVMBList")).Get());
    }
    if (IsStoredAs(m_Settings, STORAGE_USER_BOX) && HasUserBoxes(m_Settings)) ReadInnerFeatures(pFeature, {Priv(u"JobUserBox")});
    return S_OK;
}

void IQzPT2DM::ReadJobBarcode(IXMLDOMElement* pStorage) {
    if (!HasBarcode(m_Settings)) return;
    ReadInnerFeatures(pStorage, {Priv(u"JobBarcode")});
    if (!m_Settings.pMain->Barcode.bOn) return;
    const ElementPtr pBarcode = m_Ticket.FindFeature(pStorage, Priv(u"JobBarcode"));   // without one they stand at the root
    ReadInnerFeatures(pBarcode.Get(), {Priv(u"PrintBarcodeID"), Priv(u"BarcodePosition"), Priv(u"BarcodeOrientation")});
    m_Settings.pMain->Barcode.nPlacement = GetBarcodePlacement(m_Settings.pMain->Barcode);
}

void IQzPT2DM::SelectMailBoxes(IXMLDOMElement* pList) {
    if (!pList) return;
    m_Ticket.FindElement(pList, [&](IXMLDOMElement* pElement) {
        const XmlNameText option = IsElement(pElement, Psf(u"Option")) ? m_Ticket.GetNameAttribute(pElement) : XmlNameText();
        if (!option) return false;
        m_Settings.pMain->bVirtualMailBoxListRead = 1;
        const std::optional<DWORD> dwMailBox = ReadListKeyword(MAILBOX_KEYWORD, option);
        // One bit for each box, 32 to a word: box 37 is bit 5 of word 1. Numbers from
        // MAX_MAILBOXES on are skipped.
        if (dwMailBox && *dwMailBox < MAX_MAILBOXES) m_Settings.pMain->dwVirtualMailBoxes[*dwMailBox / 32] |= 1u << *dwMailBox % 32;
        // False lets the search go on to the next box.
        return false;
    });
}
