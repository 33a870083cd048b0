#include "universal/setup/DeviceModel.h"
#include "common/DebugLog.h"
#include "common/TextConvert.h"
#include "printerdata/SpoolerInfo.h"
#include "universal/search/DeviceQueries.h"

const DeviceModel::Answers& DeviceModel::Ask() {
    if (m_answers) return *m_answers;
    const auto* const pPrinter = GetSpoolerInfo<PRINTER_INFO_5W>(m_printer);
    const std::u16string address = pPrinter && pPrinter->pPortName ? pPrinter->pPortName : u"";
    const DeviceQueries device(m_printer);
    m_answers = {device.IsAnswering(address), false, {}};
    if (m_answers->bAnswered) {   // a silent one would only take its time again
        m_answers->name = device.AskModelName(address);
        m_answers->bColour = device.QueryColorCapability(address);
    }
    DebugLogPrint(m_answers->name.empty() ? "*** LOG Non-Velmora Model\n" : "*** LOG ModelName: %s\n", m_answers->name.c_str());
    DebugLogPrint(m_answers->bColour ? "*** LOG COLOR Model\n" : "*** LOG MONO Model\n");
    return *m_answers;
}

bool DeviceModel::QueryDeviceModel() {
    char szChosen[MAX_PATH] = {};
    return !GetName().empty() || m_printer.IsModelInModelList(WidenName(m_printer.GetUniversalModelName(szChosen)).c_str());
}
