#include "printerdata/CControlSetUse.h"
#include <algorithm>

CPrinterData::CControlSetUse::CControlSetUse(CPrinterData& printerData)
    : m_printerData(printerData),
      m_bUser(!printerData.m_bLoadingControlSets),
      m_bLoaded(!m_bUser || printerData.m_dwFlags & FLAG_CONTROL_SETS_LOADED || printerData.LoadControlSets()) {
    if (m_bUser) ++printerData.m_nControlSetUsers;
}

CPrinterData::CControlSetUse::~CControlSetUse() {
    if (!m_bUser || --m_printerData.m_nControlSetUsers > 0) return;
    // Without a device mode nobody could tell whether a server is to bring it up to date first.
    if (m_printerData.m_bKeepsControlSets && m_printerData.m_pDevmode) return;
    m_printerData.m_bLoadingControlSets = true;   // a module may still call back while it goes
    m_printerData.m_ControlSets.RemoveAll();
    m_printerData.m_dwFlags &= ~FLAG_CONTROL_SETS_LOADED;
    m_printerData.m_bLoadingControlSets = false;
}

bool CPrinterData::CControlSetUse::IsRunning(const HookCall& call) const {
    return std::ranges::find(m_printerData.m_RunningHooks, call) != m_printerData.m_RunningHooks.end();
}
