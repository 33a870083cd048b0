// The settings as a whole: the printer's default and the one that its modules came with.
#include <cstring>
#include "common/DebugLog.h"
#include "options/CDriverControl.h"

namespace {

constexpr char FACTORY_DEFAULT[] = "QZP_0000_Default DevMode";
constexpr DWORD PRINTER_LEVEL = 2, DEFAULT_LEVEL = 8;

std::vector<BYTE> ReadPrinterInfo(CPrinterData& printer, DWORD dwLevel) {
    DWORD cbInfo = 0;
    printer.GetPrinterInfo(dwLevel, nullptr, 0, &cbInfo);
    std::vector<BYTE> info(cbInfo);
    if (info.empty() || !printer.GetPrinterInfo(dwLevel, info.data(), cbInfo, &cbInfo)) return {};
    return info;
}

// The sizes that a stored device mode gives may be anything.
bool IsWholeDevMode(std::vector<BYTE>& stored) {
    if (stored.size() < sizeof(DEVMODEW)) return false;
    DEVMODEW* pDevMode = reinterpret_cast<DEVMODEW*>(stored.data());
    if (pDevMode->dmSize < sizeof(DEVMODEW) || GetDevModeSize(pDevMode) > stored.size()) return false;
    const PD_MAIN* pMain = FindBlock<PD_MAIN>(pDevMode);
    return pMain && !IsOldMain(pMain->Header);
}

}   // namespace

void CDriverControl::UseDevMode(std::vector<BYTE> stored) {
    if (!IsWholeDevMode(stored)) return;
    m_pPrinterData->SetCurrentDevMode(reinterpret_cast<DEVMODEW*>(stored.data()));
    CorrectSettings();
}

DWORD CDriverControl::LoadPrinterDefaultsDevmode() {
    std::vector<BYTE> info = ReadPrinterInfo(*m_pPrinterData, DEFAULT_LEVEL);
    if (!info.empty()) UseDevMode(CopyDevMode(reinterpret_cast<const PRINTER_INFO_8W*>(info.data())->pDevMode));
    return Record("LoadPrinterDefaultsDevmode", DONE);
}

DWORD CDriverControl::LoadFactoryDefaultDevmode() {
    UseDevMode(m_pPrinterData->ReadPrinterRegData(FACTORY_DEFAULT));
    return Record("LoadFactoryDefaultDevmode", DONE);
}

DWORD CDriverControl::SaveToPrinterDefaultsDevmode() {
    PRINTER_INFO_8W info = {m_pPrinterData->GetDevModeW()};
    const bool bSaved = info.pDevMode && m_pPrinterData->SetPrinterInfo(DEFAULT_LEVEL, &info, 0);
    return Record("SaveToPrinterDefaultsDevmode", bSaved ? OPTERR_NONE : OPTERR_WRITE);
}

DWORD CDriverControl::SaveToFactoryDefaultDevmode() {
    const DEVMODEW* pDevMode = m_pPrinterData->GetDevModeW();
    const bool bSaved = pDevMode && m_pPrinterData->SetPrinterRegData(FACTORY_DEFAULT, REG_BINARY, pDevMode, GetDevModeSize(pDevMode));
    return Record("SaveToFactoryDefaultDevmode", bSaved ? OPTERR_NONE : OPTERR_WRITE);
}

DWORD CDriverControl::SaveSettingsAsDefault() {
    const char* const szFunction = "SaveSettingsAsDefault";
    const PRINTER_SETUP* pSetup = m_pPrinterData->GetPrinterSetup();
    if (!pSetup) return Record(szFunction, OPTERR_NOT_READY);
    const PRINTER_SETUP* pSaved = m_pSavedSetup ? m_pSavedSetup.get() : m_pPrinterData->GetSavedPrinterSetup();
    const bool bSetupChanged = !pSaved || std::memcmp(pSetup, pSaved, sizeof *pSetup) != 0;
    if (bSetupChanged && !m_pPrinterData->SavePrinterSetup()) return Record(szFunction, OPTERR_WRITE);   // the rest stays staged
    if (bSetupChanged) m_pSavedSetup = std::make_unique<PRINTER_SETUP>(*pSetup);

    std::vector<BYTE> info = ReadPrinterInfo(*m_pPrinterData, PRINTER_LEVEL);
    bool bSaved = !info.empty();
    if (bSaved) {
        auto* const pPrinter = reinterpret_cast<PRINTER_INFO_2W*>(info.data());
        pPrinter->pDevMode = m_pPrinterData->GetDevModeW();   // as it is: the stored one may be shorter
        pPrinter->pSecurityDescriptor = nullptr;
        bSaved = m_pPrinterData->SetPrinterInfo(PRINTER_LEVEL, pPrinter, 0);
    }
    if (!bSaved) DebugLogPrint("CDriverControl::SaveSettingsAsDefault(): Error - the printer's device mode could not be stored\n");
    bSaved &= m_pStaged->CommitRegData();
    return Record(szFunction, bSaved ? OPTERR_NONE : OPTERR_WRITE);
}
