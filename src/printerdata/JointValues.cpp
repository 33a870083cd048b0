/*
 * Replaces several stored values so that readers see either all the former ones or all the new
 * ones, even when a writer is killed halfway. The value FormerValues is a journal: it names the
 * values concerned and says whether their copies, kept under names with a prefix, count in their
 * place. A writer settles what an earlier one left, makes the copies, lets them count, writes the
 * new values and then drops the copies. JointValuesReader follows the journal to the right one of
 * the two.
 */
#include "printerdata/JointValues.h"
#include <algorithm>
#include "common/Secrets.h"

namespace {

constexpr char FORMER_VALUES[] = "FormerValues";

// Not among the names that a profile takes along.
std::string GetFormerName(const std::string& name) { return "Former" + name; }

struct Change {
    std::string name;
    DWORD dwFormerType;
    std::optional<SecretData> former;   // nothing when there was none
    // Points into the caller's values, which must outlive the change.
    const NewValue* pNew;               // null: it goes
};

bool Set(const ValueStore& store, const std::string& name, DWORD dwType, std::span<const BYTE> data) {
    return store.Set(name.c_str(), dwType, data.data(), static_cast<DWORD>(data.size()));
}

// A value that was absent already counts as deleted, so that an interrupted clean-up can be
// repeated.
bool Delete(const ValueStore& store, const std::string& name) { return store.Delete(name.c_str()) || store.Read(name.c_str()).IsAbsent(); }

bool PutBack(const ValueStore& store, const std::string& name) {
    StoredValue former = store.Read(GetFormerName(name).c_str());
    // The copies are complete before bCount is set, so a missing copy means that there was no
    // value before, and the new one has to go.
    if (former.IsAbsent()) return Delete(store, name);
    const DWORD dwType = former.GetType();
    std::optional<StoredValue::Bytes> data = std::move(former).Take();
    return data && Set(store, name, dwType, TakeSecret(std::move(*data)));
}

// Nothing when one of them can't be read.
std::optional<std::vector<Change>> FindChanges(const ValueStore& store, std::span<const std::string> names,
                                               std::span<const NewValue> values) {
    std::vector<Change> changes;
    for (const std::string& name : names) {
        StoredValue stored = store.Read(name.c_str());
        if (stored.IsUnreadable()) return {};
        Change change{name, stored.GetType(), {}, nullptr};
        if (!stored.IsAbsent()) change.former = TakeSecret(*std::move(stored).Take());
        // A name without a new value is to be deleted. New values whose names aren't in the list
        // are ignored.
        const auto pNew = std::ranges::find(values, name, &NewValue::name);
        if (pNew != values.end()) change.pNew = &*pNew;
        // The same bytes, or absence before and after, are no change. Leaving these out may bring
        // the number down to one, which needs no journal.
        const bool bSame =
            change.former && change.pNew ? std::ranges::equal(*change.former, change.pNew->data) : !change.former && !change.pNew;
        if (!bSame) changes.push_back(std::move(change));
    }
    return changes;
}

bool KeepFormer(const ValueStore& store, std::span<const Change> changes, FormerValues& kept) {
    if (!kept.Write(store)) return false;   // first: else nobody would clear what a killed writer has copied
    for (const Change& change : changes)
        if (change.former && !Set(store, GetFormerName(change.name), change.dwFormerType, *change.former)) return false;
    // Only now that each copy is in place: set earlier, it would send readers to copies that don't
    // exist yet.
    kept.bCount = true;
    return kept.Write(store);
}

bool Write(const ValueStore& store, std::span<const Change> changes) {
    return std::ranges::all_of(changes, [&](const Change& change) {
        return change.pNew ? Set(store, change.name, change.pNew->dwType, change.pNew->data) : Delete(store, change.name);
    });
}

bool ForgetFormer(const ValueStore& store, FormerValues former) {
    // This write is the moment from which the new values count. It has to come before the copies
    // are deleted, else readers would miss them. If it fails, the copies stay and go on counting.
    if (std::exchange(former.bCount, false) && !former.Write(store)) return false;
    bool bGone = true;
    for (const std::string& name : former.names) bGone &= Delete(store, GetFormerName(name));
    if (bGone) store.Delete(FORMER_VALUES);   // else the next writer goes on
    return true;
}

}   // namespace

// One byte for bCount, then the names, each with a terminator: 1, 'A', 0, 'B', 0 means that the
// copies of A and B count. Empty data means that no replacement is under way; nothing is returned
// when the data can't be read.
std::optional<FormerValues> FormerValues::Read(const ValueStore& store) {
    std::optional<StoredValue::Bytes> data = store.Read(FORMER_VALUES).Take();
    if (!data) return {};
    FormerValues former;
    if (data->empty()) return former;
    former.bCount = data->front() != 0;
    for (auto pName = data->begin() + 1; pName != data->end();) {
        const auto pEnd = std::find(pName, data->end(), BYTE{0});
        former.names.emplace_back(pName, pEnd);
        pName = pEnd == data->end() ? pEnd : pEnd + 1;
    }
    return former;
}

bool FormerValues::Write(const ValueStore& store) const {
    std::vector<BYTE> data{bCount};
    // The + 1 takes the terminator along, which Read needs to tell the names apart.
    for (const std::string& name : names) data.insert(data.end(), name.c_str(), name.c_str() + name.size() + 1);
    return Set(store, FORMER_VALUES, REG_BINARY, data);
}

StoredValue JointValuesReader::Read(const std::string& name) const {
    // Without the journal nobody can say which of the two values counts, so neither is handed out.
    if (!m_former) return StoredValue::Unreadable();
    const bool bFormer = m_former->bCount && std::ranges::find(m_former->names, name) != m_former->names.end();
    return m_store.Read((bFormer ? GetFormerName(name) : name).c_str());
}

bool SettleJointValues(const ValueStore& store) {
    // ReplaceJointValues calls this while it holds the lock itself, so the same thread must be
    // able to take it twice.
    const PrinterLock lock = store.Lock();
    const std::optional<FormerValues> former = lock ? FormerValues::Read(store) : std::nullopt;
    if (!former) return false;
    if (former->names.empty()) return true;
    // While bCount is off, the values under their own names are whole: either nothing had been
    // overwritten yet, or all the new ones were written. Only the copies are left to clear. If
    // putting back fails, the journal stays, and readers keep to the copies.
    const bool bWhole = !former->bCount || std::ranges::all_of(former->names, [&](const auto& name) { return PutBack(store, name); });
    return bWhole && ForgetFormer(store, *former);
}

bool ReplaceJointValues(const ValueStore& store, std::span<const std::string> names, std::span<const NewValue> values) {
    const PrinterLock lock = store.Lock();
    if (!lock || !SettleJointValues(store)) return false;
    const std::optional<std::vector<Change>> changes = FindChanges(store, names, values);
    if (!changes) return false;
    if (changes->size() <= 1) return Write(store, *changes);   // that is done wholly or not at all
    FormerValues former;
    for (const Change& change : *changes) former.names.push_back(change.name);
    // The order carries the guarantee: copies first, then the new values, then the journal's end.
    // The first step that fails skips the rest.
    if (KeepFormer(store, *changes, former) && Write(store, *changes) && ForgetFormer(store, former)) return true;
    SettleJointValues(store);   // when that fails, too, the former values count as long as it takes
    return false;
}
