/*
 * Answers which user and computer a program sees, from the host's settings and the calling
 * thread's state. SetThreadToken puts a token's user into that state, RevertToSelf takes it out,
 * and ThreadUser prefers it to the host's user. The name functions share GiveName and differ in
 * the length they tell and the error they set.
 */
#include "platform/kernel/Users.h"
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/TextResults.h"
#include "platform/kernel/ThreadState.h"
#include "platform/kernel/Token.h"

namespace platform {
namespace {

// Success tells the length with or without the terminator, as each function has it; failure the room needed.
template<class Text, class Unit>
BOOL GiveName(const Text& name, Unit* szName, DWORD* pcchName, DWORD cchTerminator, DWORD dwTooSmall) {
    const DWORD cchRoom = *pcchName;
    *pcchName = GiveText(name, szName, cchRoom);
    // A count above the name's length means that the room was too small; it stays in place for the
    // caller's next try.
    if (*pcchName > name.size()) return Fail(dwTooSmall);
    *pcchName += cchTerminator;
    // Added after the check only: for a name of 4 characters GetUserNameW tells 5,
    // GetComputerNameW 4.
    return TRUE;
}

}

std::u16string ThreadUser() { return ThreadState::Get().GetUser().value_or(host::Settings().user); }

}   // namespace platform

using namespace platform;

HANDLE host::UserToken(const Text& user) { return AddHandle(std::make_shared<Token>(user)); }

BOOL SetThreadToken(HANDLE* phThread, HANDLE hToken) {
    if (FailsAsPlanned(__func__)) return FALSE;
    // Only the calling thread's user can be set, so any thread pointer is refused.
    if (phThread) return Fail(ERROR_INVALID_PARAMETER);
    if (!hToken) return RevertToSelf();
    const auto token = FindObject<Token>(hToken);
    // An unknown handle leaves the thread's user as it was.
    if (token) ThreadState::Get().SetUser(token->GetUser());
    return token != nullptr;
}

BOOL RevertToSelf() {
    ThreadState::Get().SetUser({});
    return TRUE;
}

BOOL GetUserNameW(WCHAR* szName, DWORD* pcchName) {
    return !FailsAsPlanned(__func__) && GiveName(ThreadUser(), szName, pcchName, 1, ERROR_INSUFFICIENT_BUFFER);
}
BOOL GetUserNameA(char* szName, DWORD* pcchName) {
    // Converted before it is measured, so room and length count ANSI bytes.
    return !FailsAsPlanned(__func__) && GiveName(ToAnsi(ThreadUser()), szName, pcchName, 1, ERROR_INSUFFICIENT_BUFFER);
}
BOOL GetComputerNameW(WCHAR* szName, DWORD* pcchName) {
    return !FailsAsPlanned(__func__) && GiveName(host::Settings().computer, szName, pcchName, 0, ERROR_BUFFER_OVERFLOW);
}
BOOL GetComputerNameA(char* szName, DWORD* pcchName) {
    return !FailsAsPlanned(__func__) && GiveName(ToAnsi(host::Settings().computer), szName, pcchName, 0, ERROR_BUFFER_OVERFLOW);
}
