// Decides which model a universal printer is. Its device comes first, then the configuration tool, then what is stored, and last the
// printer's own name. The printer keeps all that it has stored until a run has succeeded.
#pragma once
#include <optional>
#include "printerdata/CPrinterData.h"
#include "universal/setup/DeviceModel.h"

class ToolResults;

// Of one model, or the file for many models where it has none. Nothing is stored.
std::u16string FindModelFile(CPrinterData& universal, const std::string& model, bool bColour);

class UniversalModel {
public:
    UniversalModel(CPrinterData& printer, DeviceContact* pContact);   // asks the device, and loads its model
    ~UniversalModel();                                                // the printer's former one is back, unless this one was stored
    UniversalModel(const UniversalModel&) = delete;
    UniversalModel& operator=(const UniversalModel&) = delete;

    // The model that the tool has found. False: that name doesn't tell which model it is, and the device itself was silent.
    bool Hear(const ToolResults& results, const std::string& reported);

    bool IsCertain() const { return m_told || m_bKept; }   // the device has told it, or the printer is made for one device
    bool IsOther() const;                                  // the printer is made for one device, and another has answered
    bool IsForMany() const { return m_bForMany; }          // the driver has no description of this model alone

    bool Store();                                     // false: the printer is as it was
    bool StoreWithoutOptions();                       // when the device hasn't told any: only a model that is news
    bool IsReplaced() const { return m_bReplaced; }   // by another one that was stored

private:
    void Decide();
    void Load();
    void TakeUsualDevices();

    CPrinterData& m_printer;
    const DWORD m_dwFormerOptions;
    std::optional<DeviceModel> m_told;
    std::string m_name, m_reported;
    bool m_bKept = false, m_bNews = false, m_bForMany = false, m_bLoaded = false, m_bReplaced = false;
};
