// Choosing the name of a file to be written, answered by the host in the person's place.
#include <filesystem>
#include <mutex>
#include <utility>
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Paths.h"
#include "platform/shell.h"
#include "platform/windows/Person.h"

namespace {

using Answer = std::function<host::Text(const host::Text& proposed)>;

constexpr DWORD FNERR_BUFFERTOOSMALL = 0x3003;
constexpr host::Text::size_type NOTHING = host::Text::npos;

// Guards g_answer, which one thread may replace while another is asking.
std::mutex g_lock;
Answer g_answer;
// One for each thread, so that a dialog elsewhere can't change what CommDlgExtendedError tells
// this caller.
thread_local DWORD t_extendedError = 0;

void SetAnswer(Answer answer) {
    const std::lock_guard guard(g_lock);
    g_answer = std::move(answer);
}

const platform::RegisterPart g_part({"save as", 40, nullptr, [] { SetAnswer(nullptr); }, nullptr});

// Calls a copy of the answer after releasing the lock, so the answer may take its time or call
// OnSaveAs itself without a deadlock. Without an answer the request is noted and the empty text
// counts as Cancel.
host::Text Ask(const OPENFILENAMEW& file) {
    std::unique_lock guard(g_lock);
    const Answer answer = g_answer;
    guard.unlock();
    if (!answer) platform::NoteUnanswered(file.lpstrTitle ? file.lpstrTitle : u"Save As");
    return answer ? answer(file.lpstrFile) : host::Text();
}

// Index of the name within the path: "C:\Out\a.pdf" has 12 characters, the name 5, so it starts at
// 7.
host::Text::size_type NameStart(const host::Text& path) { return path.size() - platform::FileNameOf(path).size(); }

// A dot in a folder's name doesn't count: "C:\v1.2\plot" has none, as its dot at 5 lies before the
// name at 8. "plot." does have an extension, an empty one, so no default is added to it.
host::Text::size_type ExtensionStart(const host::Text& path) {
    const auto dot = path.rfind(u'.');
    return dot == NOTHING || dot < NameStart(path) ? NOTHING : dot + 1;
}

// A bare name passes, having no folder to check. The error code keeps is_directory from throwing;
// a folder that can't be examined counts as missing.
bool FolderExists(const host::Text& path) {
    std::error_code error;
    return !platform::HasFolder(path) || std::filesystem::is_directory(PlatformPath(path.substr(0, NameStart(path))), error);
}

BOOL Give(OPENFILENAMEW& file, const host::Text& path) {
    // Equal is too long already, as the final zero needs a place: 260 characters hold a path of
    // 259.
    if (path.size() >= file.nMaxFile) return t_extendedError = FNERR_BUFFERTOOSMALL, FALSE;
    StringCchCopyW(file.lpstrFile, file.nMaxFile, path.c_str());
    if (file.lpstrFileTitle) StringCchCopyW(file.lpstrFileTitle, file.nMaxFileTitle, path.c_str() + NameStart(path));
    file.nFileOffset = static_cast<WORD>(NameStart(path));
    file.nFileExtension = static_cast<WORD>(ExtensionStart(path) == NOTHING ? 0 : ExtensionStart(path));
    return TRUE;
}

}   // namespace

void host::OnSaveAs(std::function<Text(const Text& proposed)> answer) { SetAnswer(std::move(answer)); }

BOOL GetSaveFileNameW(OPENFILENAMEW* pFile) {
    // Cleared first, so that after Cancel or a missing folder the caller finds 0 and not the code
    // of an earlier call.
    t_extendedError = 0;
    host::Text path = Ask(*pFile);
    if (path.empty()) return FALSE;
    // Added before the folder and size checks, so that Give measures the whole path.
    if (ExtensionStart(path) == NOTHING && pFile->lpstrDefExt) path += host::Text(u".") + pFile->lpstrDefExt;
    if (pFile->Flags & OFN_PATHMUSTEXIST && !FolderExists(path)) return FALSE;   // nobody gets past such a name but by Cancel
    return Give(*pFile, path);
}

DWORD CommDlgExtendedError() { return t_extendedError; }
