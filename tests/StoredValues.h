// All that registry and spooler hold: what a step has changed, what it has damaged, and back again. RefuseEachRead and
// EndAfterEachWrite try a whole road.
#pragma once
#include <gtest/gtest.h>
#include <algorithm>
#include <map>
#include <ranges>
#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>
#include "common/Handles.h"
#include "common/TextConvert.h"
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/registry.h"

// Takes a picture of the values and keys below two registry roots, compares such pictures and
// brings the registry back to one. ReadAll walks the tree through ReadKey; GetDifferences and
// GetDamage then work on the values in memory, and Restore reads afresh to find what it must undo.
// The two templates below build on this: they run a road once undisturbed to learn its whole
// change, then again and again with a failure one step later each time, restoring in between.
class StoredValues {
public:
    static StoredValues ReadAll() {
        StoredValues stored;
        // The setting is raised for the walk and put back afterwards, so the code under test runs
        // with the one it had.
        const bool bAdministrator = std::exchange(host::Settings().administrator, true);
        for (const HKEY hRoot : {HKEY_LOCAL_MACHINE, HKEY_USERS}) stored.ReadKey(hRoot, u"");
        host::Settings().administrator = bAdministrator;
        return stored;
    }

    void Restore() const {
        const StoredValues now = ReadAll();
        const bool bAdministrator = std::exchange(host::Settings().administrator, true);
        for (const auto& [place, value] : now.m_values)
            if (!m_values.contains(place))
                RegDeleteValueW(OpenRegKey(place.hRoot, place.key.c_str(), KEY_ALL_ACCESS).get(), place.name.c_str());
        // The set is sorted, so "A" comes before "A\B"; backwards, the inner key goes first.
        // RegDeleteKeyW refuses a key that still has keys below it.
        for (const auto& [hRoot, key] : std::views::reverse(now.m_keys))   // the inner ones first
            if (!m_keys.contains({hRoot, key})) RegDeleteKeyW(hRoot, key.c_str());
        for (const auto& [place, value] : m_values) {
            const auto found = now.m_values.find(place);
            // Values that are as they were aren't written again. For the others the key is created
            // first, as the step may have deleted it.
            if (found != now.m_values.end() && found->second == value) continue;
            const RegKey hKey = CreateRegKey(place.hRoot, place.key.c_str());
            RegSetValueExW(hKey.get(), place.name.c_str(), 0, value.dwType, value.data.data(), static_cast<DWORD>(value.data.size()));
        }
        host::Settings().administrator = bAdministrator;
    }

    // What everybody else sees of it.
    StoredValues Without(const std::u16string& user) const {
        StoredValues others = *this;
        // The backslash on both sides makes whole names match: user "U1" takes out "U1" and
        // "U1\Software" but not "U12". m_keys stays complete, which does no harm to comparisons,
        // as they look at values alone.
        std::erase_if(others.m_values, [&](const auto& value) {
            return value.first.hRoot == HKEY_USERS && (value.first.key + u"\\").starts_with(user + u"\\");
        });
        return others;
    }
    std::vector<std::string> GetDifferences(const StoredValues& other) const {
        std::vector<std::string> different;
        for (const StoredValues* pValues : {this, &other})
            for (const auto& [place, value] : pValues->m_values) {
                const Value *pOne = Find(place), *pOther = other.Find(place);
                // A value in both pictures is dealt with in the first pass; the second adds those
                // that the other picture alone has.
                const bool bListed = pValues == &other && pOne;
                if (bListed || (pOne && pOther && *pOne == *pOther)) continue;
                std::string name = Utf8FromUtf16(place.key + u"\\" + place.name);
                // Appends the places of the differing bytes: 01 02 03 against 01 05 03 gives the
                // name and " 1". A difference in type or length alone leaves the bare name.
                for (SIZE_T n = 0; pOne && pOther && n < std::min(pOne->data.size(), pOther->data.size()); ++n)
                    if (pOne->data[n] != pOther->data[n]) name += " " + std::to_string(n);
                different.push_back(name);
            }
        return different;
    }

    // What the whole change doesn't touch is as it was; the rest may be changed in part, bit by bit, but never anything else. What a
    // change that broke off leaves beside it does no harm.
    std::vector<std::string> GetDamage(const StoredValues& before, const StoredValues& after) const {
        std::vector<std::string> damaged;
        for (const StoredValues* pOthers : {&before, &after})
            for (const auto& [place, value] : pOthers->m_values) {
                const std::string name = Utf8FromUtf16(place.key + u"\\" + place.name);
                // A value that stands in both pictures is met twice, but its name is listed once.
                if (!IsBetween(Find(place), before.Find(place), after.Find(place)) && std::ranges::find(damaged, name) == damaged.end())
                    damaged.push_back(name);
            }
        return damaged;
    }

private:
    struct Place {
        HKEY hRoot;
        std::u16string key, name;
        auto operator<=>(const Place&) const = default;
    };
    struct Value {
        DWORD dwType;
        host::Bytes data;
        bool operator==(const Value&) const = default;
    };

    const Value* Find(const Place& place) const {
        const auto found = m_values.find(place);
        return found == m_values.end() ? nullptr : &found->second;
    }
    static bool IsBetween(const Value* pNow, const Value* pBefore, const Value* pAfter) {
        // A missing value is in order if it was missing before or is missing after the whole
        // change.
        if (!pNow) return !pBefore || !pAfter;
        if ((pBefore && *pNow == *pBefore) || (pAfter && *pNow == *pAfter)) return true;
        if (!pBefore || !pAfter || pNow->data.size() != pBefore->data.size() || pNow->data.size() != pAfter->data.size()) return false;
        // The right side masks out the bits that the whole change flips. From 00 to 03 these are
        // the lowest two: 01 is a change in part and passes, while 04 has a foreign bit and is
        // damage.
        for (SIZE_T n = 0; n < pNow->data.size(); ++n)
            if ((pNow->data[n] ^ pBefore->data[n]) & ~(pBefore->data[n] ^ pAfter->data[n])) return false;
        return true;
    }

    void ReadKey(HKEY hRoot, const std::u16string& path) {
        // Noted even if it holds no values, so that Restore can remove empty keys that a step has
        // left.
        m_keys.insert({hRoot, path});
        const RegKey hKey = OpenRegKey(hRoot, path.c_str(), KEY_READ);
        WCHAR szName[300];
        // The call overwrites cchName with the length of the name found, so it must be set to the
        // full room again before each step. Any error ends the loop, the end of the list among
        // them.
        for (DWORD n = 0, cchName = std::size(szName), dwType = 0, cbData = 0;
             !RegEnumValueW(hKey.get(), n, szName, &cchName, nullptr, &dwType, nullptr, &cbData); ++n, cchName = std::size(szName)) {
            host::Bytes data(cbData);
            RegQueryValueExW(hKey.get(), szName, nullptr, nullptr, data.data(), &cbData);
            m_values[{hRoot, path, szName}] = {dwType, data};
        }
        for (DWORD n = 0, cchName = std::size(szName); !RegEnumKeyExW(hKey.get(), n, szName, &cchName, nullptr, nullptr, nullptr, nullptr);
             ++n, cchName = std::size(szName))
            ReadKey(hRoot, path.empty() ? szName : path + u"\\" + szName);
    }

    std::map<Place, Value> m_values;
    std::set<std::pair<HKEY, std::u16string>> m_keys;
};

inline constexpr const char* PRINTER_READS[] = {"GetPrinterDataW", "EnumPrinterDataW", "GetPrinterW"};
inline constexpr const char* REGISTRY_READS[] = {"RegQueryValueExW", "RegQueryValueExA", "RegEnumValueW", "RegOpenKeyExW"};

// A road reads and changes what is stored. Whichever of its reads fails, once, nothing is lost or damaged. Everything is as before then.
template<class Road>
void RefuseEachRead(const std::string& name, Road road, std::span<const char* const> reads) {
    constexpr DWORD SERVER_GONE = 1722;
    constexpr int MOST_READS = 2000;
    const StoredValues before = StoredValues::ReadAll();
    road();
    const StoredValues after = StoredValues::ReadAll();
    // The first run was there to learn the whole change; each trial has to start from the same
    // state.
    before.Restore();
    for (const char* szRead : reads) {
        bool bRefused = true;
        for (int nRead = 0; bRefused && nRead < MOST_READS; ++nRead) {
            // Lets nRead calls through and refuses the next. With a road of three reads, rounds 0
            // to 2 each refuse one; in round 3 the fault is left over, TakeFault still finds it,
            // and the loop ends.
            host::Fail(szRead, SERVER_GONE, nRead);
            road();
            DWORD dwError = 0;
            bRefused = !platform::TakeFault(szRead, &dwError);
            // Must come before ReadAll, which uses some of the same functions and would run into a
            // fault that is left over.
            host::Fail(szRead, 0, 0, 0);
            const StoredValues now = StoredValues::ReadAll();
            EXPECT_EQ(now.GetDamage(before, after), std::vector<std::string>()) << name << ", " << szRead << " " << nRead;
            before.Restore();
        }
        EXPECT_FALSE(bRefused) << name << " reads without end";
    }
}
template<class Road>
void RefuseEachRead(const std::string& name, Road road) {
    RefuseEachRead(name, road, PRINTER_READS);
    RefuseEachRead(name, road, REGISTRY_READS);
}

// The program ends behind each of the road's writes. Nothing is lost or damaged then, and who goes the road again completes it.
template<class Road>
void EndAfterEachWrite(const std::string& name, Road road) {
    constexpr int ALL_OTHERS = 1'000'000, MOST_WRITES = 500;
    const StoredValues before = StoredValues::ReadAll();
    road();
    const StoredValues after = StoredValues::ReadAll();
    // A road without effect would end the loop in its first round and prove nothing.
    EXPECT_NE(after.GetDifferences(before), std::vector<std::string>()) << name << " changes nothing";
    before.Restore();
    bool bEnded = true;
    for (int nWritten = 0; bEnded && nWritten < MOST_WRITES; ++nWritten) {
        const std::string moment = name + ", ended after write " + std::to_string(nWritten);
        // Lets nWritten commits through and fails the next million, so nothing more is stored, as
        // if the program had ended there.
        host::Fail("Change::Commit", ERROR_DISK_FULL, nWritten, ALL_OTHERS);
        road();
        host::Fail("Change::Commit", 0, 0, 0);
        const StoredValues now = StoredValues::ReadAll();
        // The first round whose result equals the whole change is the last one.
        bEnded = !now.GetDifferences(after).empty();
        EXPECT_EQ(now.GetDamage(before, after), std::vector<std::string>()) << moment;
        road();
        // With the same picture as before and after, no bit may differ: each value must now be as
        // the whole change leaves it. Additional values elsewhere aren't counted.
        EXPECT_EQ(StoredValues::ReadAll().GetDamage(after, after), std::vector<std::string>()) << moment << ", and completed";
        before.Restore();
    }
    EXPECT_FALSE(bEnded) << name << " writes without end";
}
