// The common property sheet UI: asks a driver's module for its pages, shows them and hands the outcome back.
#include <mutex>
#include "platform/base/HostParts.h"
#include "platform/driver.h"
#include "platform/host.h"
#include "platform/windows/SystemTexts.h"
#include "platform/windows/sheet/SheetScript.h"
#include "platform/windows/sheet/SheetWindow.h"

namespace {

// The lock guards the script, which is set and read through OnSheet and FindSheetScript.
struct SheetPerson {
    std::mutex lock;
    platform::Script script;
};

SheetPerson& ThePerson() {
    // Made at the first call and never destroyed, so it can be used while other static objects are
    // still being built or already torn down.
    static SheetPerson& person = *new SheetPerson;
    return person;
}

const platform::RegisterPart g_part({"property sheets", 40, nullptr, [] { host::OnSheet(nullptr); }, nullptr});

// One sheet, from the module's first call to its last.
class SheetSession {
public:
    SheetSession(PFN_DRVDOCUMENTPROPERTYSHEETS askModule, void* header)
        : m_askModule(askModule), m_header(reinterpret_cast<LPARAM>(header)) {
        m_info.cbSize = sizeof m_info;
        m_info.Version = 0x0100;
        m_info.hComPropSheet = this;
        m_info.pfnComPropSheet = Serve;
        m_info.lParamInit = m_header;
    }
    SheetSession(const SheetSession&) = delete;

    // The module is asked in a fixed order: INIT, where it adds its pages through Serve, then the
    // calls that Show makes, and DESTROY last, even if INIT failed. The answer is what then stands
    // in m_info.Result.
    LONG Run(const host::Text& caption) {
        const bool isReady = Ask(PROPSHEETUI_REASON_INIT, m_header) > 0;
        // Done whether or not INIT succeeded: a quit message left in the queue would end the next
        // message loop of this thread.
        const bool wasToldToQuit = TakeQuit();
        if (isReady && (!m_pages || wasToldToQuit || !Show(caption))) m_info.Result = CPSUI_CANCEL;
        Ask(PROPSHEETUI_REASON_DESTROY, TRUE);
        return static_cast<LONG>(m_info.Result);
    }

private:
    LONG Ask(int reason, LPARAM lParam) {
        m_info.Reason = static_cast<WORD>(reason);
        return m_askModule(&m_info, lParam);
    }

    // The module calls this back with the handle from m_info. Functions other than the two handled
    // here get 0, which means failure.
    static LONG_PTR Serve(HANDLE hComPropSheet, UINT uFunction, LPARAM lParam1, LPARAM lParam2) {
        SheetSession& session = *static_cast<SheetSession*>(hComPropSheet);
        if (uFunction == CPSFUNC_ADD_PCOMPROPSHEETUIW)
            return session.AddPages(reinterpret_cast<COMPROPSHEETUI*>(lParam1), reinterpret_cast<DWORD*>(lParam2));
        // Without the test of m_pages, a null group would match before pages were added, as
        // GetGroup is 0 then.
        if (uFunction != CPSFUNC_SET_HSTARTPAGE || !session.m_pages || lParam1 != session.GetGroup()) return 0;
        session.m_startPage = static_cast<int>(lParam2);
        return 1;
    }
    LONG_PTR AddPages(COMPROPSHEETUI* pPages, DWORD* pdwCount) {
        // One set of pages per session: a second one is refused, as is an empty or too short one.
        if (m_pages || !pPages || pPages->cbSize < sizeof *pPages || !pPages->pDlgPage || pPages->cDlgPage == 0) return 0;
        m_pages = pPages;
        if (pdwCount) *pdwCount = pPages->cDlgPage;
        return GetGroup();
    }
    // The address of the pages doubles as their handle, and is 0 until they are added.
    LONG_PTR GetGroup() const { return reinterpret_cast<LONG_PTR>(m_pages); }

    // A driver that wants no sheet may end the loop of the program that asked for it. That program is this one, and goes on.
    static bool TakeQuit() {
        MSG message;
        if (!PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE)) return false;
        OutputDebugStringA("property sheet: the module asked to quit");
        return true;
    }

    // False means only that the window couldn't be made. A cancelled sheet still counts as shown,
    // because its result has already gone to the module through SetResult.
    bool Show(const host::Text& caption) {
        PROPSHEETUI_INFO_HEADER header = {};
        header.cbSize = sizeof header;
        Ask(PROPSHEETUI_REASON_GET_INFO_HEADER, reinterpret_cast<LPARAM>(&header));
        if (!header.IconID) Ask(PROPSHEETUI_REASON_GET_ICON, 0);
        platform::SheetWindow window(*m_pages, caption, header.hWndParent, [this](HWND page) { OnApplied(page); });
        if (!window.IsMade()) return false;
        if (window.Run(m_startPage) == platform::SheetWindow::Outcome::Cancelled) SetResult(CPSUI_CANCEL);
        return true;
    }
    void OnApplied(HWND page) {
        CPSUICBPARAM param = {};
        param.cbSize = sizeof param;
        param.Reason = CPSUICB_REASON_APPLYNOW;
        param.hDlg = page;
        param.pOptItem = param.pCurItem = m_pages->pOptItem;
        param.cOptItem = m_pages->cOptItem;
        param.Flags = m_pages->Flags;
        param.UserData = m_pages->UserData;
        // A module with a callback must change this itself to confirm; if it leaves the field
        // alone, the outcome is a cancel. Without a callback, applying is enough for an OK.
        param.Result = m_pages->pfnCallBack ? CPSUI_CANCEL : CPSUI_OK;
        if (m_pages->pfnCallBack) m_pages->pfnCallBack(&param);
        SetResult(static_cast<LRESULT>(param.Result));
    }
    // Passes the result to the module instead of storing it: Run returns whatever the module then
    // leaves in m_info.Result.
    void SetResult(LRESULT result) {
        SETRESULT_INFO info = {sizeof info, 0, m_pages, result};
        Ask(PROPSHEETUI_REASON_SET_RESULT, reinterpret_cast<LPARAM>(&info));
    }

    const PFN_DRVDOCUMENTPROPERTYSHEETS m_askModule;
    const LPARAM m_header;
    PROPSHEETUI_INFO m_info = {};
    COMPROPSHEETUI* m_pages = nullptr;   // the module's own, until the last call
    int m_startPage = 0;
};

LONG Open(HMODULE driver, const char* szExport, void* header, const host::Text& caption) {
    const auto askModule = reinterpret_cast<PFN_DRVDOCUMENTPROPERTYSHEETS>(reinterpret_cast<void*>(GetProcAddress(driver, szExport)));
    // Gives -1 if the driver doesn't export the function. Otherwise the session lives until Run
    // has returned, and so do the header and names that the callers keep on their stack.
    return askModule ? SheetSession(askModule, header).Run(caption) : -1;
}

}   // namespace

platform::Script platform::FindSheetScript() {
    const std::lock_guard guard(ThePerson().lock);
    // Returned by value, so the caller can run the script without holding the lock.
    return ThePerson().script;
}

// An empty function removes the script.
void host::OnSheet(std::function<void(HWND)> script) {
    const std::lock_guard guard(ThePerson().lock);
    ThePerson().script = std::move(script);
}

LONG host::OpenSheet(HMODULE driver, HANDLE printer, const Text& name, const DEVMODEW* in, DEVMODEW* out, DWORD mode, DWORD outSize) {
    // A copy, because the header wants a pointer through which the name could be written.
    Text printerName = name;
    Bytes given;   // the module may write into it
    // The private driver data lies right behind the public part, so both sizes count: 220 and 1000
    // make 1220 bytes.
    if (in) given.assign(reinterpret_cast<const BYTE*>(in), reinterpret_cast<const BYTE*>(in) + in->dmSize + in->dmDriverExtra);
    DOCUMENTPROPERTYHEADER header = {};
    header.cbSize = sizeof header;
    header.hPrinter = printer;
    header.pszPrinterName = printerName.data();
    header.pdmIn = in ? reinterpret_cast<DEVMODEW*>(given.data()) : nullptr;
    header.pdmOut = out;
    // If the caller names no size, the output is taken to be as large as the input, or 0 if there
    // is none.
    header.cbOut = outSize ? outSize : static_cast<DWORD>(given.size());
    header.fMode = mode;
    return Open(driver, "DrvDocumentPropertySheets", &header, name + platform::InUserLanguage(u" Printing Preferences"));
}

LONG host::OpenDeviceSheet(HMODULE driver, HANDLE printer, const Text& name, WORD flags) {
    Text printerName = name;
    DEVICEPROPERTYHEADER header = {sizeof header, flags, printer, printerName.data()};
    return Open(driver, "DrvDevicePropertySheets", &header, name + platform::InUserLanguage(u" Properties"));
}
