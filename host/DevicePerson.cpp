#include "host/DevicePerson.h"
#include <iostream>
#include <utility>
#include "host/PlatformText.h"
#include "host/SelectionPages.h"
#include "platform/controls.h"
#include "platform/host.h"

namespace {

// One dialog each, by language and system.
constexpr WORD CHOICES[] = {IDD_SELECTION, IDD_SELECTION_OLDER, IDD_SELECTION_RIGHT_TO_LEFT};
constexpr WORD REPORTS[] = {IDD_ASKING, IDD_ASKING_OLDER, IDD_ASKING_RIGHT_TO_LEFT};

bool IsSearching(HWND dialog) {
    const HWND progress = GetDlgItem(FindPage(dialog), IDC_PROGRESS);   // only the search has one
    return progress && GetWindowLongPtrW(progress, GWL_STYLE) & PBS_MARQUEE;
}

}   // namespace

DevicePerson::DevicePerson(Wishes wishes) : m_wishes(std::move(wishes)) {
    for (const WORD dialog : CHOICES) host::OnDialog(dialog, [this](HWND hwnd) { Answer(hwnd); });
    for (const WORD dialog : REPORTS) host::OnDialog(dialog, [](HWND) {});   // only to be read
}
DevicePerson::~DevicePerson() {
    for (const WORD dialog : CHOICES) host::OnDialog(dialog, nullptr);
    for (const WORD dialog : REPORTS) host::OnDialog(dialog, nullptr);
}

// Called again as long as the dialog is open: after an answer, then it didn't take that.
void DevicePerson::Answer(HWND dialog) {
    if (!m_wishes.address.empty() && !std::exchange(m_hasTyped, true)) TypeAddress(dialog);
    if (!m_wishes.pictureFile.empty() && IsSearching(dialog)) return;   // in its middle, each picture would be another one
    if (std::exchange(m_answered, true)) {
        const auto messages = host::TakeMessages();
        return Cancel(dialog, messages.empty() ? "The device can't be chosen." : ToUtf8(messages.back().text));
    }
    if (!m_wishes.pictureFile.empty()) {
        if (!host::Picture(dialog, m_wishes.pictureFile)) return Cancel(dialog, m_wishes.pictureFile + " can't be written.");
        std::cout << m_wishes.pictureFile << "\n";
    }
    if (m_wishes.cancels) return Cancel(dialog, "");
    if (!IsWindowEnabled(GetDlgItem(dialog, IDOK))) return Cancel(dialog, "The printer asks for its device: --device ADDRESS chooses it.");
    host::Click(dialog, IDOK);
}

void DevicePerson::TypeAddress(HWND dialog) const {
    const HWND page = OpenPage(dialog, SelectionRow::Search);
    host::Click(page, IDC_BY_ADDRESS);
    SendDlgItemMessageW(page, IDC_ADDRESS, EM_SETSEL, 0, -1);
    host::Type(GetDlgItem(page, IDC_ADDRESS), ToPlatform(m_wishes.address));
}

void DevicePerson::Cancel(HWND dialog, const std::string& failure) {
    m_cancelled = true;
    m_failure = failure;
    host::Click(dialog, IDCANCEL);
}
