/*
 * Keeps every living PlugInCall in one list under a mutex, so that IsRunning can find out whether
 * the calling thread has one.
 */
#include "plugin/PlugInCall.h"
#include <mutex>

namespace {

std::mutex g_csCalls;
PlugInCall* g_pFirst = nullptr;   // of all threads

}   // namespace

PlugInCall::PlugInCall() {
    const std::lock_guard lock(g_csCalls);
    m_pNext = g_pFirst;
    g_pFirst = this;
}

PlugInCall::~PlugInCall() {
    const std::lock_guard lock(g_csCalls);
    // Following the links themselves, not the nodes, takes out the first call like a later one;
    // threads may finish in any order.
    PlugInCall** ppCall = &g_pFirst;
    while (*ppCall != this) ppCall = &(*ppCall)->m_pNext;
    *ppCall = m_pNext;
}

bool PlugInCall::IsRunning() {
    const std::lock_guard lock(g_csCalls);
    const DWORD dwThread = GetCurrentThreadId();
    const PlugInCall* pCall = g_pFirst;
    while (pCall && pCall->m_dwThread != dwThread) pCall = pCall->m_pNext;
    return pCall;
}
