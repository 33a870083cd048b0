#include "host/DevicePerson.h"
#include <iostream>
#include <utility>
#include "host/PlatformText.h"
#include "platform/controls.h"
#include "platform/host.h"

namespace {

constexpr WORD CHOICES[] = {829, 835, 1144}, REPORTS[] = {825, 826, 828};   // one dialog each, by language and system
constexpr int ROWS = 1083, SEARCH_ROW = 1, ENTER_ADDRESS = 1010, ADDRESS = 1013;

HWND FindShownPage(HWND dialog) {
    for (const host::Child& child : host::Children(dialog))
        if (child.windowClass == u"#32770" && IsWindowVisible(child.window)) return child.window;
    return nullptr;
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

// Called again as long as the dialog is open: then it didn't take the answer.
void DevicePerson::Answer(HWND dialog) {
    if (std::exchange(m_answered, true)) {
        const auto messages = host::TakeMessages();
        return Cancel(dialog, messages.empty() ? "The device can't be chosen." : ToUtf8(messages.back().text));
    }
    if (!m_wishes.address.empty()) TypeAddress(dialog);
    if (!m_wishes.pictureFile.empty()) {
        if (!host::Picture(dialog, m_wishes.pictureFile)) return Cancel(dialog, m_wishes.pictureFile + " can't be written.");
        std::cout << m_wishes.pictureFile << "\n";
    }
    if (m_wishes.cancels) return Cancel(dialog, "");
    if (!IsWindowEnabled(GetDlgItem(dialog, IDOK))) return Cancel(dialog, "The printer asks for its device: --device ADDRESS chooses it.");
    host::Click(dialog, IDOK);
}

void DevicePerson::TypeAddress(HWND dialog) const {
    host::Choose(GetDlgItem(dialog, ROWS), SEARCH_ROW);
    const HWND page = FindShownPage(dialog);
    host::Click(page, ENTER_ADDRESS);
    SendDlgItemMessageW(page, ADDRESS, EM_SETSEL, 0, -1);
    host::Type(GetDlgItem(page, ADDRESS), ToPlatform(m_wishes.address));
}

void DevicePerson::Cancel(HWND dialog, const std::string& failure) {
    m_cancelled = true;
    m_failure = failure;
    host::Click(dialog, IDCANCEL);
}
