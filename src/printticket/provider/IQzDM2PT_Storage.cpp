#include "printticket/provider/IQzDM2PT.h"

// Several can be selected: the first one is the Feature's Option, the others follow it.
HRESULT IQzDM2PT::InitJobStorageVMBList(IXMLDOMElement* pFeature, ElementPtr* pOption) {
    if (!m_Settings.pMain) return S_FALSE;
    for (DWORD dwMailBox = 0; dwMailBox < MAX_MAILBOXES; ++dwMailBox) {
        if (!(m_Settings.pMain->dwVirtualMailBoxes[dwMailBox / 32] >> dwMailBox % 32 & 1)) continue;
        ElementPtr pMailBox = m_Capabilities.FindOption(pFeature, Priv(GetListKeyword(MAILBOX_KEYWORD, dwMailBox).c_str()));
        if (!pMailBox) continue;
        if (*pOption)
            m_FurtherOptions.push_back(std::move(pMailBox));
        else
            *pOption = std::move(pMailBox);
    }
    return *pOption ? S_OK : S_FALSE;
}
