// A print-management client that breaks down at one of its calls, and forbids nothing.
#include <utility>
#include "api/QvpmClient.h"

namespace {

struct Breakdown {};   // goes with the module
int g_nCalls = 0, g_nBreaking = -1;

void Count() {
    if (g_nCalls++ == g_nBreaking) throw Breakdown();
}

class Client final : public QvpmClient {
public:
    void Delete(DWORD) override { Count(); }
    BYTE GetValue(DWORD, void*, DWORD*) override { return Count(), FALSE; }
    void SetValue(DWORD, const void*) override { Count(); }
    BYTE Login(HWND, const WCHAR*, const WCHAR*, const WCHAR*, const WCHAR*, const WCHAR*, BYTE, const char*, DWORD) override {
        return Count(), TRUE;
    }
    BYTE LoginWithoutCredentials(HWND, const WCHAR*, const WCHAR*, const WCHAR*, BYTE, const char*, DWORD) override {
        return Count(), TRUE;
    }
    void GetPolicy(DWORD, void*, DWORD) override { Count(); }
    void Close() override { Count(); }
};
Client g_client;

}   // namespace

EXPORTED QvpmClient* GetClass(const WCHAR*) { return &g_client; }

EXPORTED int BreakAtCall(int nCall) {   // answers how many there were since it was told before
    g_nBreaking = nCall;
    return std::exchange(g_nCalls, 0);
}
