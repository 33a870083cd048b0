// The control sets of the registered modules, loaded for one operation of the settings object. Operations nest, because modules
// call back from their hooks: the outermost one lets the control sets go.
#pragma once
#include "plugin/ModuleCall.h"
#include "printerdata/CPrinterData.h"

class CPrinterData::CControlSetUse {
public:
    explicit CControlSetUse(CPrinterData& printerData);
    ~CControlSetUse();
    CControlSetUse(const CControlSetUse&) = delete;
    CControlSetUse& operator=(const CControlSetUse&) = delete;

    bool IsLoaded() const { return m_bLoaded; }
    // There is nobody to call while the control sets themselves are being loaded or released.
    bool IsEmpty() const { return !m_bUser || m_printerData.m_ControlSets.GetCount() == 0; }

    // Calls one hook of all control sets, but of none whose same hook is running: a module that calls back would never end.
    // False when one of them failed; the others have had their turn.
    template<auto pfnHook, class... Args>
    bool Call(Args... args) {
        bool bDone = true;
        for (LONG i = 0; !IsEmpty() && i < m_printerData.m_ControlSets.GetCount(); ++i) {
            const HookCall call = {&HOOK_ID<pfnHook>, m_printerData.m_ControlSets[i]};
            if (!call.pControlSets || IsRunning(call)) continue;
            const RunningHook running(m_printerData, call);
            bDone &= CallModule([&] { (call.pControlSets->*pfnHook)(&m_printerData, args...); });
        }
        return bDone;
    }

private:
    template<auto pfnHook>
    static constexpr char HOOK_ID = 0;   // its address tells the hooks apart

    struct RunningHook {
        RunningHook(CPrinterData& printerData, const HookCall& call) : m_calls(printerData.m_RunningHooks) { m_calls.push_back(call); }
        ~RunningHook() { m_calls.pop_back(); }
        std::vector<HookCall>& m_calls;
    };
    bool IsRunning(const HookCall& call) const;

    CPrinterData& m_printerData;
    const bool m_bUser;
    const bool m_bLoaded;
};
