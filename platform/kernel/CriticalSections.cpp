#include <mutex>
#include <utility>
#include "platform/kernel.h"

namespace {

std::recursive_mutex* LockOf(CRITICAL_SECTION* pSection) { return static_cast<std::recursive_mutex*>(pSection->pLock); }

}

void InitializeCriticalSection(CRITICAL_SECTION* pSection) { pSection->pLock = new std::recursive_mutex; }

BOOL InitializeCriticalSectionAndSpinCount(CRITICAL_SECTION* pSection, DWORD) {
    InitializeCriticalSection(pSection);
    return TRUE;
}

void EnterCriticalSection(CRITICAL_SECTION* pSection) { LockOf(pSection)->lock(); }
void LeaveCriticalSection(CRITICAL_SECTION* pSection) { LockOf(pSection)->unlock(); }

void DeleteCriticalSection(CRITICAL_SECTION* pSection) {
    delete LockOf(pSection);
    pSection->pLock = nullptr;
}
