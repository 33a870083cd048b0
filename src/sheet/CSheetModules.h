// The registered modules of a printer, with the control sets that they add to one sheet. They stay loaded as long as this object.
#pragma once
#include <deque>
#include <span>
#include <vector>
#include "api/CApiUIManager.h"
#include "common/ModuleHandle.h"
#include "printerdata/CPrinterData.h"
#include "sheet/CGuardedControlSet.h"

inline constexpr DWORD DEVICE_SHEET = 1, DOCUMENT_SHEET = 2;   // what control sets are asked for

class CSheetModules {
public:
    CSheetModules(CPrinterData& printerData, CApiUIManager& manager) : m_PrinterData(printerData), m_Manager(manager) {}
    ~CSheetModules();
    CSheetModules(const CSheetModules&) = delete;
    CSheetModules& operator=(const CSheetModules&) = delete;

    bool Load(DWORD dwSheetKind);   // false when the printer's registrations can't be read

    std::span<CApiControlSet*> GetControlSets() { return m_controlSets; }
    COwnedPtrArray<CApiCtrlSetCollection>& GetCollections() { return m_collections; }
    bool AreLight() const { return m_bLight; }   // a smaller choice of control sets, by the printer's setup

private:
    void LoadFeatureSets();
    void LoadFeatureSet(const MODULE_REG_ENTRY& entry, DWORD dwNumber);
    void LoadDataModule(const char* szList, DWORD dwNumber);
    PFN_GETCLASS LoadModule(const MODULE_REG_ENTRY& entry);
    DWORD Add(ApiPtr<CApiCtrlSetCollection> pCollection, DWORD dwNumber);   // how many control sets it has
    void TakeControlSets(CApiCtrlSetCollection* pCollection, DWORD nCount);

    CPrinterData& m_PrinterData;
    CApiUIManager& m_Manager;
    DWORD m_dwSheetKind = 0;
    bool m_bLight = false;
    std::vector<ModuleHandle> m_modules;
    COwnedPtrArray<CApiCtrlSetCollection> m_collections;
    std::deque<CGuardedControlSet> m_guarded;   // the collections own what they call
    std::vector<CApiControlSet*> m_controlSets;
};
