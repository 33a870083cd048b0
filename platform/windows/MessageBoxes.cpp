// Messages that the driver shows: written down, and answered by what the host has in the person's place.
#include <mutex>
#include <utility>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/windows/Hooks.h"
#include "platform/windows/MessageWindow.h"
#include "platform/windows/Person.h"

namespace {

struct Messages {
    std::mutex lock;
    std::function<int(const host::Message&)> answer;
    std::vector<host::Message> records;
};

// Not destroyed at exit, so a message shown late still finds its lock and list.
Messages& AllMessages() {
    static Messages& messages = *new Messages;
    return messages;
}

void ForgetMessages() {
    const std::lock_guard guard(AllMessages().lock);
    AllMessages().answer = nullptr;
    AllMessages().records.clear();
}

const platform::RegisterPart part({"message boxes", 40, nullptr, ForgetMessages, nullptr});

int DefaultButton(UINT uType) {
    constexpr UINT BUTTONS = 0xF;
    // The low four bits name the set of buttons, the rest icons and options: MB_YESNO with
    // MB_ICONERROR is 0x14, of which 4 remains. Sets other than MB_YESNO give IDOK.
    return (uType & BUTTONS) == MB_YESNO ? IDYES : IDOK;
}

}

void host::OnMessage(std::function<int(const Message&)> answer) {
    const std::lock_guard guard(AllMessages().lock);
    AllMessages().answer = std::move(answer);
}

std::vector<host::Message> host::TakeMessages() {
    const std::lock_guard guard(AllMessages().lock);
    return std::exchange(AllMessages().records, {});
}

// An answer of 0 from the host means that it didn't decide; the default button then stands in and
// asked becomes false.
static void AskHost(host::Message& message) {
    std::unique_lock guard(AllMessages().lock);
    // A copy, so that OnMessage can replace the function while it is running.
    const auto answer = AllMessages().answer;
    guard.unlock();   // whoever answers may ask for the messages
    if (answer) message.answer = answer(message);
    message.asked = message.answer != 0;
    if (!message.asked) message.answer = DefaultButton(message.flags);
}

int MessageBoxW(HWND hwndOwner, const WCHAR* szText, const WCHAR* szCaption, UINT uType) {
    host::Message message{szText ? szText : u"", szCaption ? szCaption : u"Error", uType, hwndOwner, 0, true};
    // A hook has to see a real window, so one is made even without a screen; the host's function
    // isn't asked then.
    if (platform::HasHook() || platform::HasScreen())
        message.answer = platform::ShowMessageWindow(hwndOwner, message.text.c_str(), message.caption.c_str(), uType);
    else
        AskHost(message);
    // Written down after the answer, so a message shown while this one was open comes earlier in
    // the list.
    const std::lock_guard guard(AllMessages().lock);
    AllMessages().records.push_back(message);
    return message.answer;
}

int MessageBoxA(HWND hwndOwner, const char* szText, const char* szCaption, UINT uType) {
    const std::u16string text = platform::FromAnsi(szText ? szText : "");
    // The converted caption is a temporary that lasts until the whole return expression is done,
    // and so through the call.
    return MessageBoxW(hwndOwner, text.c_str(), szCaption ? platform::FromAnsi(szCaption).c_str() : nullptr, uType);
}
