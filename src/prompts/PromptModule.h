// The maker's module with the prompts' dialogs. Without it nobody can be asked, and no job goes on that needs it.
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

// What the dialog answered. One that can't be opened is tried once more; then nobody could be asked, and the job is cancelled.
template<class Open>
DWORD AskTwice(Open open) {
    for (int nTry = 0; nTry < 2; ++nTry)
        if (const INT_PTR nAnswer = open(); nAnswer > 0) return static_cast<DWORD>(nAnswer);
    return IDCANCEL;
}
template<class Dialog, class... Arguments>
DWORD AskInDialog(CApiPrinterData& printerData, PromptOwner owner, Arguments&&... arguments) {
    return AskTwice([&]() -> INT_PTR {
        const PromptModule module(printerData);
        return module ? Dialog(printerData, arguments...).Run(FindPromptOwner(owner), module.Get()) : 0;
    });
}
