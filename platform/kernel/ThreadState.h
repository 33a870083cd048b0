// What this layer keeps for each thread, and what it does when the thread ends.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>
#include "platform/base.h"

namespace platform {

class Mutex;

class ThreadState {
public:
    static ThreadState& Get();   // of the calling thread

    static DWORD NewId();
    DWORD GetId();
    void SetId(DWORD dwId) { m_dwId = dwId; }

    void* GetValue(DWORD dwSlot, DWORD dwGeneration) const;   // null when it was set for an earlier user of the slot
    void SetValue(DWORD dwSlot, DWORD dwGeneration, void* pValue);

    void Own(const std::shared_ptr<Mutex>& mutex);
    void Disown(const Mutex* mutex);

    const std::optional<std::u16string>& GetUser() const { return m_user; }   // none: the program's own
    void SetUser(std::optional<std::u16string> user) { m_user = std::move(user); }

    void Begin();   // tells the modules that the thread is there
    void End();     // tells them that it goes, and gives up what it still owns
    ~ThreadState() { End(); }

private:
    struct Value {
        void* pValue = nullptr;
        DWORD dwGeneration = 0;
    };

    DWORD m_dwId = 0;
    bool m_isKnownToModules = false, m_hasEnded = false;
    std::optional<std::u16string> m_user;
    std::vector<Value> m_values;
    std::vector<std::weak_ptr<Mutex>> m_owned;
};

}   // namespace platform
