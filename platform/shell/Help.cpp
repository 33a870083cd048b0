// Help that the driver opens: written down, because nobody reads it here.
#include <filesystem>
#include <mutex>
#include <utility>
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/shell.h"

namespace {

struct OpenedHelp {
    std::mutex lock;
    std::vector<host::Help> records;
};

// Made at first use, so it is there whenever another static object needs it, and never destroyed,
// so it can still be used while the program ends.
OpenedHelp& AllHelp() {
    static OpenedHelp& help = *new OpenedHelp;
    return help;
}

const platform::RegisterPart part({"help", 40, nullptr, [] { host::TakeHelp(); }, nullptr});

host::Text Widen(const char* szText) {
    host::Text text(MAX_PATH, 0);
    // With -1 the count includes the final zero, which the next line cuts off. A count of 0 leaves
    // an empty text.
    text.resize(static_cast<std::size_t>(MultiByteToWideChar(CP_ACP, 0, szText, -1, text.data(), MAX_PATH)));
    return text.substr(0, text.find(u'\0'));
}

void Record(host::Help help) {
    const std::lock_guard guard(AllHelp().lock);
    AllHelp().records.push_back(std::move(help));
}

}

std::vector<host::Help> host::TakeHelp() {
    const std::lock_guard guard(AllHelp().lock);
    // Leaves an empty list behind, so each record is handed out once.
    return std::exchange(AllHelp().records, {});
}

// The topic is a page inside the file: "help.chm::/page.htm", or the data's text.
HWND HtmlHelpA(HWND, const char* szFile, UINT uCommand, ULONG_PTR nData) {
    // "help.chm::/page.htm" becomes the file "help.chm" and the topic "/page.htm". A topic in the
    // name wins, and nData is read as a text only for HH_DISPLAY_TOPIC; for other commands it is a
    // plain number.
    host::Text file = Widen(szFile), topic;
    if (const std::size_t end = file.find(u"::"); end != file.npos) {
        topic = file.substr(end + 2);
        file.resize(end);
    } else if (uCommand == HH_DISPLAY_TOPIC && nData) {
        topic = Widen(reinterpret_cast<const char*>(nData));
    }
    // For a topic nData is a pointer into the caller's memory, so 0 is kept in its place. The
    // request is recorded even if the file doesn't exist.
    Record({file, std::move(topic), uCommand, uCommand == HH_DISPLAY_TOPIC ? 0 : nData});
    return std::filesystem::exists(PlatformPath(file)) ? GetDesktopWindow() : nullptr;
}

BOOL WinHelpA(HWND, const char* szFile, UINT uCommand, ULONG_PTR nData) {
    Record({Widen(szFile), {}, uCommand, nData});
    return TRUE;
}
