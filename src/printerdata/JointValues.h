// Values that belong together, as the number of a list's records and the records. Whoever reads them finds all the former ones or all
// the new ones, also while they are being written, and wherever their writer ends.
#pragma once
#include <span>
#include <string>
#include <vector>
#include "common/PrinterLock.h"
#include "printerdata/ValueStore.h"

// While values are being written, their former ones lie beside them. This value tells which, and whether they count.
struct FormerValues {
    std::vector<std::string> names;
    bool bCount = false;

    static std::optional<FormerValues> Read(const ValueStore& store);   // nothing when that can't be told
    bool Write(const ValueStore& store) const;
};

// Keeps writers waiting as long as it lives.
class JointValuesReader {
public:
    explicit JointValuesReader(const ValueStore& store)
        : m_store(store), m_lock(store.Lock()), m_former(m_lock ? FormerValues::Read(store) : std::nullopt) {}
    StoredValue Read(const std::string& name) const;

private:
    const ValueStore m_store;
    const PrinterLock m_lock;
    const std::optional<FormerValues> m_former;
};

struct NewValue {
    std::string name;
    DWORD dwType;
    std::span<const BYTE> data;   // which the caller keeps
};

// Of all the names only these values are left. False: all are as they were.
bool ReplaceJointValues(const ValueStore& store, std::span<const std::string> names, std::span<const NewValue> values);

// What a writer has left who ended before all were written: the former values are put back, and nothing of them stays beside.
bool SettleJointValues(const ValueStore& store);
