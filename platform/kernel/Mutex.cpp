#include "platform/kernel/Mutex.h"
#include <filesystem>
#include <map>
#include <utility>
#include "platform/base/HostParts.h"
#include "platform/base/TextHash.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/ThreadState.h"

namespace platform {

bool Mutex::ShareThrough(const std::string& file) {
    m_shared.emplace(file);
    return m_shared->IsOpen();
}

DWORD Mutex::Wait(const Deadline& deadline) {
    ThreadState& thread = ThreadState::Get();
    {
        std::unique_lock lock(m_lock);
        if (m_dwOwner == thread.GetId()) {
            ++m_depth;
            return WAIT_OBJECT_0;
        }
        if (!deadline.WaitFor(m_freed, lock, [&] { return m_dwOwner == 0; })) return WAIT_TIMEOUT;
        m_dwOwner = thread.GetId();
        m_depth = 1;
    }
    // This process has it; now it must be this process's turn.
    if (m_shared && !m_shared->Acquire(deadline)) {
        Free(m_wasAbandoned);
        return deadline.IsEndless() ? WAIT_FAILED : WAIT_TIMEOUT;
    }
    thread.Own(shared_from_this());
    if (m_shared) m_wasAbandoned = m_shared->MarkHeld();
    return std::exchange(m_wasAbandoned, false) ? WAIT_ABANDONED : WAIT_OBJECT_0;
}

bool Mutex::Release() {
    ThreadState& thread = ThreadState::Get();
    {
        std::lock_guard guard(m_lock);
        if (m_dwOwner != thread.GetId()) return false;
        if (--m_depth > 0) return true;
    }
    thread.Disown(this);
    if (m_shared) m_shared->Release();
    Free(false);
    return true;
}

void Mutex::Abandon() {
    if (m_shared) m_shared->Abandon();
    Free(true);
}

void Mutex::Free(bool isAbandoned) {
    std::lock_guard guard(m_lock);
    m_wasAbandoned = isAbandoned;
    m_dwOwner = 0;
    m_depth = 0;
    m_freed.notify_one();
}

namespace {

struct NamedMutexes {
    std::mutex lock;
    std::map<std::u16string, std::weak_ptr<Mutex>> mutexes;
};

constexpr char LOCK_MARK[] = "-mutex-";

// Older versions made them everybody's, or their maker's alone: opening them gives them to those who may use the store.
void CorrectLockFiles() {
    namespace fs = std::filesystem;
    if (StoreFile().empty()) return;
    const fs::path store = StoreFile();
    std::error_code ignored;
    for (const auto& file : fs::directory_iterator(store.parent_path(), ignored))
        if (file.path().filename().string().starts_with(store.filename().string() + LOCK_MARK)) SharedLock{file.path()};
}

const RegisterPart part({"lock files", 30, CorrectLockFiles, nullptr, nullptr});

// Short and the same in every process, whatever the name holds.
std::string LockFileOf(std::u16string_view name) {
    char szHash[17];
    FormatA(szHash, sizeof(szHash), "%016I64x", HashText(name));
    return StoreFile() + LOCK_MARK + szHash;
}

std::shared_ptr<Mutex> OpenNamed(const std::u16string& name) {
    static NamedMutexes& named = *new NamedMutexes;
    std::lock_guard guard(named.lock);
    std::erase_if(named.mutexes, [](const auto& entry) { return entry.second.expired(); });
    if (const auto mutex = named.mutexes[name].lock()) return mutex;
    const auto mutex = std::make_shared<Mutex>(name);
    if (!StoreFile().empty() && !mutex->ShareThrough(LockFileOf(name))) return nullptr;
    named.mutexes[name] = mutex;
    return mutex;
}

}

}   // namespace platform

using namespace platform;

HANDLE CreateMutexW(SECURITY_ATTRIBUTES*, BOOL bInitialOwner, const WCHAR* szName) {
    if (FailsAsPlanned(__func__)) return nullptr;
    const auto mutex = szName && *szName ? OpenNamed(szName) : std::make_shared<Mutex>(u"without name");
    if (!mutex) {
        SetLastError(ErrorFromErrno(errno));
        return nullptr;
    }
    if (bInitialOwner) mutex->Wait(Deadline(0));   // stays with its owner when it exists and has one
    return AddHandle(mutex);
}

BOOL ReleaseMutex(HANDLE hMutex) {
    const auto mutex = FindObject<Mutex>(hMutex);
    if (!mutex) return FALSE;
    return mutex->Release() ? TRUE : Fail(ERROR_NOT_OWNER);
}
