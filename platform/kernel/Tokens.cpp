// What tokens of this program say of the programs that it starts with them.
#include <cstring>
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/Token.h"

using namespace platform;

namespace {

struct PACKED SidHead {
    BYTE nRevision, cSubAuthorities;
    BYTE authority[6];   // highest byte first
};
// Heads are copied byte for byte to and from SIDs, and the sub-authorities start right behind, so
// padding would shift them.
static_assert(sizeof(SidHead) == 8);

constexpr BYTE LABEL_AUTHORITY = 16;
constexpr DWORD LOW_LEVEL = 4096;
constexpr std::size_t MOST_PARTS = 15;

// Copies the head out, so pSid needs no particular alignment.
SidHead HeadOf(const void* pSid) {
    SidHead head;
    std::memcpy(&head, pSid, sizeof head);
    return head;
}

bool IsLowLabel(const void* pSid) {
    const SidHead head = HeadOf(pSid);
    DWORD dwLevel = 0;
    // The count must be checked before the level is read, as only then does a sub-authority follow
    // the head.
    if (head.authority[5] != LABEL_AUTHORITY || head.cSubAuthorities != 1) return false;
    std::memcpy(&dwLevel, static_cast<const BYTE*>(pSid) + sizeof head, sizeof dwLevel);
    return dwLevel <= LOW_LEVEL;
}

// "S-1-16-4096": the numbers behind "S-1". Empty: it is none of these.
std::vector<DWORD> ReadParts(const WCHAR* szSid) {
    std::vector<DWORD> parts;
    if (!szSid || _wcsnicmp(szSid, u"S-1-", 4) != 0) return parts;
    // Points at the dash behind "S-1". Each round needs a dash and a digit, and wcstoul moves
    // szRest behind the number: "S-1-16-4096" gives 16 and 4096.
    WCHAR* szRest = const_cast<WCHAR*>(szSid) + 3;
    while (*szRest == u'-' && szRest[1] >= u'0' && szRest[1] <= u'9') parts.push_back(wcstoul(szRest + 1, &szRest, 10));
    // Anything left over, such as the last dash of "S-1-16-", spoils the whole text. One part more
    // is allowed because the authority comes first.
    return *szRest || parts.size() > MOST_PARTS + 1 ? std::vector<DWORD>() : parts;
}

}   // namespace

HANDLE GetCurrentProcess() { return INVALID_HANDLE_VALUE; }

BOOL OpenProcessToken(HANDLE hProcess, DWORD, HANDLE* phToken) {
    *phToken = nullptr;
    if (FailsAsPlanned(__func__)) return FALSE;
    // Only the pseudo handle of this process is accepted.
    if (hProcess != GetCurrentProcess()) return Fail(ERROR_INVALID_HANDLE);
    *phToken = host::UserToken(host::Settings().user);
    return TRUE;
}

BOOL DuplicateTokenEx(HANDLE hToken, DWORD, SECURITY_ATTRIBUTES*, int, int, HANDLE* phNew) {
    *phNew = nullptr;
    if (FailsAsPlanned(__func__)) return FALSE;
    const auto token = FindObject<Token>(hToken);
    // The copy is an object of its own: changing its integrity later leaves the original as it
    // was.
    if (token) *phNew = AddHandle(std::make_shared<Token>(token->GetUser(), token->IsLow()));
    return token != nullptr;
}

BOOL SetTokenInformation(HANDLE hToken, int nInformation, void* pInformation, DWORD cbInformation) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const auto token = FindObject<Token>(hToken);
    if (!token) return FALSE;
    // The size must be checked before the information is read as a label.
    if (nInformation != TokenIntegrityLevel || cbInformation < sizeof(TOKEN_MANDATORY_LABEL)) return Fail(ERROR_INVALID_PARAMETER);
    token->SetLow(IsLowLabel(static_cast<const TOKEN_MANDATORY_LABEL*>(pInformation)->Label.Sid));
    return TRUE;
}

BOOL ConvertStringSidToSidW(const WCHAR* szSid, void** ppSid) {
    *ppSid = nullptr;
    if (FailsAsPlanned(__func__)) return FALSE;
    const std::vector<DWORD> parts = ReadParts(szSid);
    if (parts.empty()) return Fail(ERROR_INVALID_SID);
    // The authority comes from one 32-bit part, so its two highest bytes are 0. "S-1-16-4096"
    // gives one sub-authority and 16 in the last byte.
    const SidHead head{1,
                       static_cast<BYTE>(parts.size() - 1),
                       {0, 0, static_cast<BYTE>(parts[0] >> 24), static_cast<BYTE>(parts[0] >> 16), static_cast<BYTE>(parts[0] >> 8),
                        static_cast<BYTE>(parts[0])}};
    const std::size_t cbParts = head.cSubAuthorities * sizeof(DWORD);
    // The caller owns this block and gives it back with LocalFree, which passes it to GlobalFree,
    // the counterpart of this allocation.
    auto* const pSid = static_cast<BYTE*>(GlobalAlloc(GMEM_FIXED, sizeof head + cbParts));
    if (!pSid) return FALSE;
    std::memcpy(pSid, &head, sizeof head);
    if (cbParts) std::memcpy(pSid + sizeof head, parts.data() + 1, cbParts);
    *ppSid = pSid;
    return TRUE;
}

// One sub-authority makes 8 + 1 * 4 = 12 bytes.
DWORD GetLengthSid(void* pSid) { return static_cast<DWORD>(sizeof(SidHead) + HeadOf(pSid).cSubAuthorities * sizeof(DWORD)); }

HANDLE LocalFree(HANDLE hMemory) { return GlobalFree(hMemory); }
