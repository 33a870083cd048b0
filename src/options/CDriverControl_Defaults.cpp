// The settings as a whole: the printer's default and the one that its modules came with.
#include <cstring>
#include "common/DebugLog.h"
#include "constraint/PrinterDefault.h"
#include "options/CDriverControl.h"
#include "printerdata/SpoolerInfo.h"
#include "settings/DriverNotes.h"

namespace {

// Moves whole device modes between the live settings and two stored places, the spooler's default
// and a registry value of the printer. Loading ends in UseDevMode, which checks the bytes, makes
// them current and then corrects the settings. Saving starts in MakePrinterDefault, which works on
// a copy, so the live device mode isn't touched by what is done for locked parts. m_devModeAsRead
// is handed over as the state before a save and is replaced after one that succeeds.
// SaveSettingsAsDefault writes the setup, then the device mode, then the staged registry data, and
// stops at the first failure.
constexpr char FACTORY_DEFAULT[] = "QZP_0000_Default DevMode";

// The sizes that a stored device mode gives may be anything.
bool IsWholeDevMode(std::vector<BYTE>& stored) {
    // Comes first because the header's fields are read next; a shorter buffer would be read past
    // its end.
    if (stored.size() < sizeof(DEVMODEW)) return false;
    DEVMODEW* pDevMode = reinterpret_cast<DEVMODEW*>(stored.data());
    // The stated size has to fit the bytes at hand: one that claims 3000 bytes in a buffer of 2000
    // is turned down before FindBlock looks for a block in it.
    if (pDevMode->dmSize < sizeof(DEVMODEW) || GetDevModeSize(pDevMode) > stored.size()) return false;
    const PD_MAIN* pMain = FindBlock<PD_MAIN>(pDevMode);
    return pMain && !IsOldMain(pMain->Header) && !IsOfNewerDriver(*pDevMode);
}

}   // namespace

// Bytes that fail the check leave the current settings as they are, and both loaders record DONE
// all the same.
void CDriverControl::UseDevMode(std::vector<BYTE> stored) {
    if (!IsWholeDevMode(stored)) return;
    m_pPrinterData->SetCurrentDevMode(reinterpret_cast<DEVMODEW*>(stored.data()));
    if (!m_pOwner) m_pPrinterData->KeepAsPrinterDefault(m_pPrinterData->GetDevModeW());   // before locks put back what was there
    CorrectSettings();
}

DWORD CDriverControl::LoadPrinterDefaultsDevmode() {
    const char* const szFunction = "LoadPrinterDefaultsDevmode";
    const std::vector<BYTE> info = ReadSpoolerInfo<PRINTER_INFO_8W>(*m_pPrinterData);
    if (info.empty()) return Record(szFunction, OPTERR_READ);
    UseDevMode(CopyDevMode(reinterpret_cast<const PRINTER_INFO_8W*>(info.data())->pDevMode));
    return Record(szFunction, DONE);
}

DWORD CDriverControl::LoadFactoryDefaultDevmode() {
    const char* const szFunction = "LoadFactoryDefaultDevmode";
    std::optional<std::vector<BYTE>> stored = m_pPrinterData->ReadPrinterValue(FACTORY_DEFAULT).Take();
    if (!stored) return Record(szFunction, OPTERR_READ);
    // Makes a later SaveSettingsAsDefault go on even when the user's own settings are stored.
    m_bPrinterChanged = true;
    UseDevMode(*std::move(stored));
    return Record(szFunction, DONE);
}

DWORD CDriverControl::SaveToPrinterDefaultsDevmode() {
    return Record("SaveToPrinterDefaultsDevmode", SaveDevMode() ? OPTERR_NONE : OPTERR_WRITE);
}

std::vector<BYTE> CDriverControl::MakePrinterDefault() {
    std::vector<BYTE> devMode = CopyDevMode(m_pPrinterData->GetDevModeW());
    auto* const pDevMode = devMode.empty() ? nullptr : reinterpret_cast<DEVMODEW*>(devMode.data());
    TakeFromDefault(*m_pPrinterData, GetLockedParts(*m_pPrinterData), pDevMode);
    return devMode;
}

bool CDriverControl::SaveDevMode() {
    std::vector<BYTE> devMode = MakePrinterDefault();
    if (devMode.empty() || m_pPrinterData->HasUnreadSettings()) return false;
    auto &before = *reinterpret_cast<DEVMODEW*>(m_devModeAsRead.data()), &after = *reinterpret_cast<DEVMODEW*>(devMode.data());
    if (!ChangePrinterDefault(*m_pPrinterData, before, after, !m_pOwner)) return false;
    // A failed save returns before this, so the next attempt still starts from the old state.
    m_devModeAsRead = std::move(devMode);
    return true;
}

DWORD CDriverControl::SaveToFactoryDefaultDevmode() {
    std::vector<BYTE> devMode = MakePrinterDefault();
    ForgetDriverNotes(*m_pPrinterData, devMode.empty() ? nullptr : reinterpret_cast<DEVMODEW*>(devMode.data()));
    const bool bSaved = !devMode.empty() &&
                        m_pPrinterData->SetPrinterRegData(FACTORY_DEFAULT, REG_BINARY, devMode.data(), static_cast<DWORD>(devMode.size()));
    return Record("SaveToFactoryDefaultDevmode", bSaved ? OPTERR_NONE : OPTERR_WRITE);
}

DWORD CDriverControl::SaveSettingsAsDefault() {
    const char* const szFunction = "SaveSettingsAsDefault";
    const PRINTER_SETUP* pSetup = m_pPrinterData->ViewPrinterSetup();
    if (!pSetup) return Record(szFunction, OPTERR_NOT_READY);
    if (m_bUsersOwnStored && !m_bPrinterChanged) return Record(szFunction, DONE);   // nothing is left to save
    const PRINTER_SETUP* pSaved = m_pPrinterData->GetSavedPrinterSetup();
    // Compares raw bytes, so a difference in padding also counts as a change; the price is one
    // more write. With no saved setup there is nothing to compare and it is written.
    const bool bSetupChanged = !pSaved || std::memcmp(pSetup, pSaved, sizeof *pSetup) != 0;
    // What is behind a step that fails stays staged.
    if (bSetupChanged && !m_pPrinterData->SavePrinterSetup()) return Record(szFunction, OPTERR_WRITE);
    if (!SaveDevMode()) {
        DebugLogPrint("CDriverControl::SaveSettingsAsDefault(): Error - the printer's device mode could not be stored\n");
        return Record(szFunction, OPTERR_WRITE);
    }
    return Record(szFunction, m_pStaged->CommitRegData() ? OPTERR_NONE : OPTERR_WRITE);
}
