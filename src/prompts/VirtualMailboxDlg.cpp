#include "prompts/VirtualMailboxDlg.h"
#include <algorithm>
#include "common/Files.h"
#include "common/TextConvert.h"
#include "dialogs/CommonTexts.h"
#include "lists/VirtualMailBoxes.h"
#include "platform/shell.h"

namespace {

enum Control { LIST = 1008, LABEL = 1009 };
enum Text : WORD { TEXT_MAILBOXES = 193, TEXT_CAPTION = 194 };

constexpr SIZE_T BITS = 32, MOST_MAILBOXES = std::extent_v<decltype(PD_MAIN::dwVirtualMailBoxes)> * BITS;

std::vector<VMB_ENTRY> LoadMailboxList(CPrinterData& printerData) {
    std::vector<VMB_ENTRY> mailboxes = lists::LoadVirtualMailBoxes(printerData);
    mailboxes.resize(std::min(mailboxes.size(), MOST_MAILBOXES));
    return mailboxes;
}

}   // namespace

VirtualMailboxDlg::VirtualMailboxDlg(CApiPrinterData& printerData)
    : BaseDlg(printerData), m_mailboxes(LoadMailboxList(*ToPrinterData(&printerData))) {}

WORD VirtualMailboxDlg::GetTemplateID() const {
    static constexpr Templates TEMPLATES{128, 130, 129, 127, 126, 132, 125};
    return ChooseByLanguage(TEMPLATES);
}

void VirtualMailboxDlg::OnInitDialog() {
    SetDialogTexts({{IDOK, TEXT_OK}, {IDCANCEL, TEXT_CANCEL}, {LABEL, TEXT_MAILBOXES}});
    SetCaption(TEXT_CAPTION);
    for (SIZE_T i = 0; i < m_mailboxes.size(); ++i) {   // sorted rows, each with the number of its mailbox
        const auto nRow =
            SendDlgItemMessageW(GetWindow(), LIST, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(STORED_TEXT(m_mailboxes[i].wszName).c_str()));
        SendDlgItemMessageW(GetWindow(), LIST, LB_SETITEMDATA, nRow, i);
    }
    SendDlgItemMessageW(GetWindow(), LIST, LB_SETSEL, TRUE, 0);
    AdjustLayout();
    ShowDialog(LIST);
}

void VirtualMailboxDlg::AdjustLayout() {
    struct Change {
        std::initializer_list<Language> languages;
        int nWider, nButtonRight;
    };
    static const Change CHANGES[] = {{{LANG_GERMAN, LANG_HEBREW, LANG_ROMANIAN}, 35, 18},
                                     {{LANG_FRENCH}, 90, 45},
                                     {{LANG_HUNGARIAN, LANG_PORTUGUESE, LANG_RUSSIAN}, 65, 30},
                                     {{LANG_POLISH}, 60, 30}};
    constexpr int LABEL_WIDER = 40;
    for (const auto& [languages, nWider, nButtonRight] : CHANGES) {
        if (!IsLanguageAmong(languages)) continue;
        ResizeWindow(nWider, 0);
        if (!IsLanguageAmong(ARABIC_HEBREW_FARSI)) ResizeControl(LABEL, LABEL_WIDER);
        ResizeControl(LIST, nWider);
        Move({IDOK}, nButtonRight, 0);
        if (GetPrimaryLanguage() == LANG_HEBREW) Move({LABEL}, nWider, 0);
    }
}

void VirtualMailboxDlg::OnCommand(int nControl, UINT uNotification) {
    if (nControl == IDOK || nControl == IDCANCEL) {
        m_bEnded = true;
        return End(nControl);
    }
    const auto send = [this](UINT uMessage, WPARAM wParam = 0, LPARAM lParam = 0) {
        return SendDlgItemMessageW(GetWindow(), LIST, uMessage, wParam, lParam);
    };
    if (nControl != LIST || uNotification != LBN_SELCHANGE || send(LB_GETSELCOUNT) > 0) return;
    send(LB_SETSEL, TRUE, std::max<LRESULT>(send(LB_GETCARETINDEX), 0));   // one stays selected
}

void VirtualMailboxDlg::OnDestroy() {
    PD_MAIN* const pMain = m_printerData.GetMainPrivateData();
    if (!m_bEnded || !pMain) return;
    DWORD dwSelected[MOST_MAILBOXES / BITS] = {};
    pMain->bVirtualMailBoxListRead = 0;
    const auto cRows = SendDlgItemMessageW(GetWindow(), LIST, LB_GETCOUNT, 0, 0);
    for (LRESULT nRow = 0; nRow < cRows; ++nRow) {
        if (SendDlgItemMessageW(GetWindow(), LIST, LB_GETSEL, nRow, 0) <= 0) continue;
        const SIZE_T nMailbox = SendDlgItemMessageW(GetWindow(), LIST, LB_GETITEMDATA, nRow, 0);
        if (nMailbox >= m_mailboxes.size()) continue;
        dwSelected[nMailbox / BITS] |= 1u << nMailbox % BITS;
        pMain->bVirtualMailBoxListRead = 1;
    }
    std::memcpy(&pMain->dwVirtualMailBoxes, dwSelected, sizeof dwSelected);
}

void VirtualMailboxDlg::ShowContextHelp(HWND hwndControl) {
    constexpr struct {
        Language language;
        const WCHAR* szLetters;
    } FILES[] = {{LANG_CZECH, u"CZ"},
                 {LANG_GERMAN, u"DE"},
                 {LANG_ENGLISH, u"EN"},
                 {LANG_SPANISH, u"SP"},
                 {LANG_FRENCH, u"FR"},
                 {LANG_ITALIAN, u"IT"},
                 {LANG_JAPANESE, u"JP"},
                 {LANG_POLISH, u"PL"},
                 {LANG_PORTUGUESE, u"PT"},
                 {LANG_RUSSIAN, u"RU"},
                 {LANG_CHINESE_SIMPLIFIED, u"CS"},
                 {LANG_CHINESE_TRADITIONAL, u"CT"}};
    enum Topic : DWORD { CHOOSING_MAILBOXES = 628, OK_BUTTON = 124, CANCEL_BUTTON = 125 };
    constexpr DWORD TOPICS[] = {LABEL, CHOOSING_MAILBOXES, LIST, CHOOSING_MAILBOXES, IDOK, OK_BUTTON, IDCANCEL, CANCEL_BUTTON, 0, 0};
    const auto pFile = std::ranges::find(FILES, GetPrimaryLanguage(), [](const auto& file) { return file.language; });
    const std::u16string folder = m_printerData.GetDriverDirectory();
    for (const WCHAR* szLetters : {pFile == std::end(FILES) ? u"EN" : pFile->szLetters, u"EN"}) {
        const std::u16string path = folder + u"QVWT" + szLetters + u"86.HLP";
        if (!hwndControl || !OpenForReading(path.c_str())) continue;
        WinHelpA(hwndControl, NarrowName(path.c_str()).c_str(), HELP_CONTEXTMENU, reinterpret_cast<ULONG_PTR>(TOPICS));
        return;
    }
}
