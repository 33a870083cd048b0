// The maker's module with the prompts' dialogs. Without it nobody is asked, and jobs go on.
#pragma once
#include "api/CApiPrinterData.h"
#include "common/ModuleHandle.h"
#include "dialogs/BaseDlg.h"

class PromptModule {
public:
    explicit PromptModule(CApiPrinterData& printerData);
    explicit operator bool() const { return m_hModule != nullptr; }
    HMODULE Get() const { return m_hModule; }

private:
    ModuleHandle m_hLoaded;   // empty when somebody else has it loaded
    HMODULE m_hModule = nullptr;
};

enum class PromptOwner { Desktop, Foreground, Browser };   // Browser: its window, when the job is a browser's
HWND FindPromptOwner(PromptOwner owner);

// Makes the dialog and shows it. 0: nobody could be asked.
template<class Dialog, class... Arguments>
DWORD AskInDialog(CApiPrinterData& printerData, PromptOwner owner, Arguments&&... arguments) {
    const PromptModule module(printerData);
    if (!module) return 0;
    const INT_PTR nResult = Dialog(printerData, arguments...).Run(FindPromptOwner(owner), module.Get());
    return nResult == -1 ? 0 : static_cast<DWORD>(nResult);
}
