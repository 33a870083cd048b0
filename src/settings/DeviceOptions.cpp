/*
 * Works out which options of a printer are installed and which the others rule out. The states
 * start from the setup's mask of installed options. Later changes go through SetState, which keeps
 * the marks in dwDeviceFlags in step, and end in Reconsider, which repeats its checks until the
 * states settle. Whether an option is usable is looked up in NEED_RULES first, and in the model's
 * own requirement mask where no rule decides. In the masks of installed, conflicting and required
 * options, bit n stands for option n.
 */
#include "settings/DeviceOptions.h"
#include <algorithm>
#include <array>
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTests.h"
#include "modeldata/PunchUnits.h"

namespace {

constexpr DWORD NONE = 0;                // no other option is needed
constexpr DWORD AS_LISTED = ~DWORD{0};   // the requirement in the model's own list decides
// The same position twice asks for one option: Bits(3, 3) is 8, while Bits(1, 2) is 6.
constexpr DWORD Bits(DWORD dwFirst, DWORD dwSecond) { return 1u << dwFirst | 1u << dwSecond; }

// On some models an option needs others than the model lists. The first row for an option decides, also by its models.
struct NeedRule {
    // Unused places are zero, which Concerns never takes for a match.
    std::array<DWORD, 3> types;        // no type: all
    std::array<DWORD, 2> names;        // no name: all
    bool (*isModel)(const MD_BASE*);   // none: all
    // A mask of which one installed option is enough, or NONE or AS_LISTED.
    DWORD dwOneOf;
    // Such a row is skipped for automatic configuration.
    bool bByNumberOnly = true;
};
// The order matters: the row for both feeder types without a name has to follow those with names,
// or it would decide for them, too.
constexpr NeedRule NEED_RULES[] = {
    {{OPT_MULTI_FINISHER, OPT_SIMPLE_FINISHER}, {}, IsPairedFeederModel, Bits(3, 4), false},
    {{OPT_MULTI_TRAY}, {}, IsPairedFeederModel, Bits(6, 7), false},
    {{OPT_INTERNAL_FINISHER, OPT_SIMPLE_FINISHER_31, OPT_SIMPLE_FINISHER_35}, {}, NeedsOption3ForFinisher, Bits(3, 3), false},
    {{OPT_FEEDER_33, OPT_FEEDER_34}, {OPTNAME_FEEDER_CASSETTE3, OPTNAME_FEEDER_CASSETTE3_6803}, IsStackedFeederModel, Bits(1, 2)},
    {{OPT_FEEDER_33, OPT_FEEDER_34}, {OPTNAME_FEEDER_CASSETTE4, OPTNAME_FEEDER_CASSETTE4_6804}, IsStackedFeederModel, Bits(3, 4)},
    {{OPT_FEEDER_33, OPT_FEEDER_34}, {OPTNAME_FEEDER_CASSETTE5, OPTNAME_FEEDER_CASSETTE5_6805}, IsStackedFeederModel, Bits(5, 6)},
    {{OPT_FEEDER_33, OPT_FEEDER_34}, {}, nullptr, AS_LISTED},
    {{}, {OPTNAME_FEEDER_CASSETTES34}, IsSideFeederModel, NONE},
    {{}, {OPTNAME_SIDE_FEEDER_6812}, IsSideFeederModel, Bits(1, 2)},
    {{OPT_SIDE_DECK, OPT_CASSETTE5_39, OPT_CASSETTE5_40}, {}, IsSideDeckOptionModel, Bits(1, 2)},
    {{OPT_FEEDER_38}, {OPTNAME_FEEDER_CASSETTE3_6807}, nullptr, NONE},
};

template<std::size_t n>
bool Concerns(const std::array<DWORD, n>& ids, DWORD dwID) {
    // An ID of zero is refused when the list has entries, because it would be found among the
    // unused places.
    return !ids[0] || (dwID && std::ranges::find(ids, dwID) != ids.end());
}

DWORD GetNeededOptions(const DEVICE_OPTION_INFO& option, const MD_BASE* pModel, DeviceOptionRules rules) {
    for (const NeedRule& rule : NEED_RULES) {
        if (rule.bByNumberOnly && rules != DeviceOptionRules::ByNumber) continue;
        if (!Concerns(rule.types, option.dwDescription) || !Concerns(rule.names, option.dwStringID)) continue;
        // The search ends here even if the model doesn't fit. The model's own list decides then,
        // not a later row.
        return !rule.isModel || rule.isModel(pModel) ? rule.dwOneOf : AS_LISTED;
    }
    return AS_LISTED;
}

// These are bits of dwDeviceFlags and have nothing to do with the positions of options.
constexpr DWORD DUPLEX_UNIT = 1 << 0, HARD_DISK = 1 << 1, RAM_DISK = 1 << 2, TANDEM_UNIT = 1 << 7, SSD = 1 << 21;

DWORD GetSetupMark(DWORD dwType) {   // in dwDeviceFlags
    switch (dwType) {
        // Both types share one mark, so it may only go when neither is installed.
        case OPT_HARD_DISK:
        case OPT_STORAGE:
            return HARD_DISK;
        case OPT_RAM_DISK:
            return RAM_DISK;
        case OPT_DUPLEX_UNIT:
            return DUPLEX_UNIT;
        case OPT_TANDEM_UNIT:
            return TANDEM_UNIT;
        case OPT_SSD:
            return SSD;
    }
    // With no mark, callers clear and set nothing.
    return 0;
}

}   // namespace

std::vector<DEVICE_OPTION_INFO> ReadDeviceOptions(CApiPrinterData& printer) {
    std::vector<DEVICE_OPTION_INFO> options;
    while (options.size() < MOST_DEVICE_OPTIONS) {
        // The number of options read so far is the next position, so an index in the result is the
        // option's position in the model.
        const auto* pOption = GetRecord<MD_DEVICEOPTION>(printer, static_cast<DWORD>(options.size()));
        if (!pOption) break;
        options.push_back({pOption->Description, pOption->StringID, pOption->Path, pOption->Confliction, pOption->Requirement});
    }
    return options;
}

// Conflicts and needs are not checked here. The list may hold at most MOST_DEVICE_OPTIONS entries,
// as ReadDeviceOptions delivers, because the position is used as a shift count.
void MarkInstalledOptions(const std::vector<DEVICE_OPTION_INFO>& options, PRINTER_SETUP& setup) {
    DWORD dwKnown = 0, dwInstalled = 0;
    for (SIZE_T n = 0; n < options.size(); ++n) {
        const DWORD dwMark = GetSetupMark(options[n].dwDescription);
        dwKnown |= dwMark;
        if (setup.dwInstalledOptions >> n & 1) dwInstalled |= dwMark;
    }
    // Marks of devices that the model doesn't list as options stay. With flags 3, a listed hard
    // disk that isn't installed and no listed duplex unit, dwKnown is 2 and the result 1.
    setup.dwDeviceFlags = (setup.dwDeviceFlags & ~dwKnown) | dwInstalled;
}

DeviceOptions::DeviceOptions(std::vector<DEVICE_OPTION_INFO> options, const MD_BASE& model, PRINTER_SETUP& setup, DeviceOptionRules rules)
    : m_options(std::move(options)), m_model(model), m_setup(setup), m_rules(rules) {
    // From here on positions serve as shift counts on a DWORD, so none may reach 32.
    if (m_options.size() > MOST_DEVICE_OPTIONS) m_options.resize(MOST_DEVICE_OPTIONS);
    StartFromSetup();
}

void DeviceOptions::StartFromSetup() {
    m_states.assign(m_options.size(), DeviceOptionState::NotInstalled);
    for (DWORD n = 0; n < GetCount(); ++n) {
        const bool bListed = m_setup.dwInstalledOptions >> n & 1;
        // Automatic configuration takes such an option as standard even if the setup doesn't list
        // it. By number it has to be listed.
        if (IsAlwaysThere(n) && (bListed || m_rules == DeviceOptionRules::AutoConfiguration))
            m_states[n] = DeviceOptionState::Standard;
        else if (bListed)
            m_states[n] = DeviceOptionState::Installed;
    }
    // This needs a loop of its own, since MarkInSetup looks at the states of all options.
    for (DWORD n = 0; n < GetCount(); ++n) {
        const DWORD dwType = m_options[n].dwDescription;
        // Duplex units and disks may also be built in, without being an installed option.
        if (IsInstalled(n) || dwType == OPT_RAM_DISK || dwType == OPT_SSD) MarkInSetup(dwType);
    }
    Reconsider();
}

// ---- changes ---------------------------------------------------------------------------------------------------------------
void DeviceOptions::Toggle(DWORD dwOption) {
    if (dwOption >= GetCount()) return;
    if (m_states[dwOption] == DeviceOptionState::NotInstalled)
        Install(dwOption);
    else if (m_states[dwOption] == DeviceOptionState::Installed)
        Remove(dwOption);
}

// An excluded option may be installed, as it is still usable; those that exclude it give way.
void DeviceOptions::Install(DWORD dwOption) {
    if (dwOption >= GetCount() || IsInstalled(dwOption) || !IsUsable(dwOption)) return;
    // Standard options don't give way. They are asked before anything changes, so a refusal leaves
    // the states as they were.
    for (DWORD n = 0; n < GetCount(); ++n)
        if (m_states[n] == DeviceOptionState::Standard && (m_options[n].dwConfliction >> dwOption & 1)) return;
    SetState(dwOption, DeviceOptionState::Installed);
    // Conflicts may be listed on one side only. Those that name the new option must go before
    // Reconsider, where they would exclude it again; ExcludeOthers deals with the ones that it
    // names itself.
    for (DWORD n = 0; n < GetCount(); ++n)
        if (n != dwOption && IsInstalled(n) && (m_options[n].dwConfliction >> dwOption & 1)) SetState(n, DeviceOptionState::NotInstalled);
    NotePunchUnit(m_setup, m_options[dwOption].dwStringID);
    ExcludeOthers(dwOption);
    Reconsider();
}

void DeviceOptions::Remove(DWORD dwOption) {
    if (dwOption >= GetCount() || m_states[dwOption] != DeviceOptionState::Installed) return;
    SetState(dwOption, DeviceOptionState::NotInstalled);
    Reconsider();
}

// One option that goes may take others along, and those again others: until nothing changes any more.
void DeviceOptions::Reconsider() {
    // Being empty, this differs from the states in the first round unless there are no options.
    std::vector<DeviceOptionState> before;
    // If option 1 needs 4, and 4 needs 5, which was just removed, the first round drops 4, the
    // second drops 1 and the third finds nothing to do. The limit ends the loop even if states
    // should keep alternating.
    for (DWORD dwRound = 0; dwRound <= MOST_DEVICE_OPTIONS && before != m_states; ++dwRound) {
        before = m_states;
        for (DWORD n = 0; n < GetCount(); ++n) {
            LockStandardOption(n);
            if (!IsInstalled(n)) continue;
            if (IsUsable(n))
                ExcludeOthers(n);
            else
                SetState(n, DeviceOptionState::Unusable);
        }
    }
    // What isn't installed gets its label only now, because that depends on the final set of
    // installed options. An option that nothing excludes any more becomes available again here.
    for (DWORD n = 0; n < GetCount(); ++n) {
        if (IsInstalled(n)) continue;
        const auto possible = IsExcluded(n) ? DeviceOptionState::Excluded : DeviceOptionState::NotInstalled;
        // A missing need outweighs an exclusion.
        SetState(n, IsUsable(n) ? possible : DeviceOptionState::Unusable);
    }
}

// This hits installed options, too. If two of them exclude each other, the one at the lower
// position has its turn first in Reconsider and pushes the other out.
void DeviceOptions::ExcludeOthers(DWORD dwOption) {
    for (DWORD n = 0; n < GetCount(); ++n)
        if (n != dwOption && (m_options[dwOption].dwConfliction >> n & 1)) SetState(n, DeviceOptionState::Excluded);
}

void DeviceOptions::SetState(DWORD dwOption, DeviceOptionState state) {
    const bool bWasInstalled = IsInstalled(dwOption);
    m_states[dwOption] = state;
    // Marks are left alone when an option merely goes from one absent state to another. Otherwise
    // the mark of a built-in duplex unit would be lost as soon as its option became excluded.
    if (IsInstalled(dwOption) != bWasInstalled) MarkInSetup(m_options[dwOption].dwDescription);
}

// The mark is built anew from all options that share it: if a hard disk goes while OPT_STORAGE is
// installed, HARD_DISK stays set.
void DeviceOptions::MarkInSetup(DWORD dwType) {
    const DWORD dwMark = GetSetupMark(dwType);
    m_setup.dwDeviceFlags &= ~dwMark;
    for (DWORD n = 0; n < GetCount(); ++n)
        if (IsInstalled(n) && GetSetupMark(m_options[n].dwDescription) == dwMark) m_setup.dwDeviceFlags |= dwMark;
}

// ---- what is there ---------------------------------------------------------------------------------------------------------
bool DeviceOptions::IsInstalled(DWORD dwOption) const {
    return m_states[dwOption] == DeviceOptionState::Installed || m_states[dwOption] == DeviceOptionState::Standard;
}

DWORD DeviceOptions::GetInstalledMask() const {
    DWORD dwMask = 0;
    // Options 0 and 2 give 5.
    for (DWORD n = 0; n < GetCount(); ++n) dwMask |= DWORD{IsInstalled(n)} << n;
    return dwMask;
}

bool DeviceOptions::IsAlwaysThere(DWORD dwOption) const {
    const bool bListed = m_setup.dwInstalledOptions >> dwOption & 1;
    // On these models whatever the setup lists can't be removed.
    if (m_model.Flags4.ModelSetADefaults) return bListed;
    // On the others only the first option can be standard by this rule.
    if (dwOption) return false;
    return m_model.Flags2.StandardFeederCassette || (m_model.Flags4.ModelSetBDefaults && bListed);
}

// Reconsider calls this in each round, since whether the option is usable may depend on others
// that have changed meanwhile.
void DeviceOptions::LockStandardOption(DWORD dwOption) {
    const DEVICE_OPTION_INFO& option = m_options[dwOption];
    const bool bFeeder = dwOption == 0 && IsPairedFeederModel(&m_model) && !m_setup.DeviceFlags.bDuplexUnit;
    const bool bRightTray = m_rules == DeviceOptionRules::ByNumber && option.dwStringID != OPTNAME_FEEDER_CASSETTE3_6807 &&
                            IsRightTrayModel(&m_model) && (option.dwDescription == OPT_RIGHT_TRAY || option.dwDescription == OPT_FEEDER_38);
    if ((bFeeder || bRightTray) && IsUsable(dwOption)) SetState(dwOption, DeviceOptionState::Standard);
}

// ---- what can be there -----------------------------------------------------------------------------------------------------
bool DeviceOptions::IsExcluded(DWORD dwOption) const {
    // Only the lists of installed options count. An option whose own list names an installed one
    // stays available, and pushes that one out when it is installed.
    for (DWORD n = 0; n < GetCount(); ++n)
        if (n != dwOption && IsInstalled(n) && (m_options[n].dwConfliction >> dwOption & 1)) return true;
    return false;
}

bool DeviceOptions::IsUsable(DWORD dwOption) const {
    const DEVICE_OPTION_INFO& option = m_options[dwOption];
    // For a RAM disk memory alone decides; rules and requirements aren't looked at.
    if (option.dwDescription == OPT_RAM_DISK) return m_setup.dwMemorySize >= m_model.MinRAMMemory;
    const DWORD dwNeeded = GetNeededOptions(option, &m_model, m_rules);
    // AS_LISTED has all bits set, so it must be told apart before the value is used as a mask.
    return dwNeeded == AS_LISTED ? HasRequiredOptions(option) : dwNeeded == NONE || IsAnyInstalled(dwNeeded);
}

bool DeviceOptions::HasRequiredOptions(const DEVICE_OPTION_INFO& option) const {
    // By number, a suitable finisher makes up for requirements that aren't met.
    if (m_rules == DeviceOptionRules::ByNumber) return HasFinisherFor(option) || HasEveryRequiredOption(option.dwRequirement);
    return option.dwPath == OPTPATH_INPUT ? HasRequiredFeeder(option.dwRequirement) : HasOneRequiredOption(option);
}

// On models with paired options, either of two neighbours is enough where the requirement ends with both.
bool DeviceOptions::HasEveryRequiredOption(DWORD dwRequirement) const {
    bool bMet = true;
    for (DWORD n = 0; dwRequirement >> n; ++n) {
        // Requirement 0x18 names options 3 and 4. At n = 3 the rest is 3, so on these models one
        // of them will do; on others both must be there.
        if (dwRequirement >> n == 3 && m_model.Flags3.ModelSetBDeviceConstraint) return IsAnyInstalled(Bits(n, n + 1));
        if (dwRequirement >> n & 1) bMet &= IsAnyInstalled(1u << n);
        // Shifting a DWORD by 32 is undefined, so the loop must end before n gets there.
        if (n + 1 == MOST_DEVICE_OPTIONS) break;
    }
    return bMet;
}

bool DeviceOptions::HasOneRequiredOption(const DEVICE_OPTION_INFO& option) const {
    // An empty requirement is met.
    bool bMet = true;
    for (DWORD n = 0; n < GetCount(); ++n) {
        if (!(option.dwRequirement >> n & 1)) continue;
        // An add-on is content with a required internal finisher that the model merely lists,
        // installed or not.
        bMet = IsInstalled(n) || (option.dwDescription == OPT_FINISHER_ADDON && m_options[n].dwDescription == OPT_INTERNAL_FINISHER);
        if (bMet) break;
    }
    return bMet;
}

// Feeders stand on each other: the one right below counts.
bool DeviceOptions::HasRequiredFeeder(DWORD dwRequirement) const {
    // Counting down finds the highest required position first, and the loop returns there without
    // looking at lower ones.
    for (DWORD n = GetCount(); n-- > 0;) {
        if (!(dwRequirement >> n & 1)) continue;
        // Requirement 6 names options 1 and 2. At n = 2, 6 >> 1 is 3, so on models with paired
        // options either will do; on others only option 2 counts.
        const bool bPaired = n && dwRequirement >> (n - 1) == 3 && m_model.Flags3.ModelSetBDeviceConstraint;
        return IsAnyInstalled(bPaired ? Bits(n - 1, n) : 1u << n);
    }
    return true;
}

// Later models list what goes with only one of their finishers; any of them will do.
bool DeviceOptions::HasFinisherFor(const DEVICE_OPTION_INFO& option) const {
    const bool bFoldUnit = option.dwDescription == OPT_FOLD_UNIT && option.dwStringID == OPTNAME_FOLD_UNIT;
    for (DWORD n = 0; n < GetCount(); ++n) {
        const DWORD dwType = m_options[n].dwDescription;
        if (dwType != OPT_INTERNAL_FINISHER && dwType != OPT_INTERNAL_FINISHER_2) continue;
        // On these models it is enough that such a finisher is listed; below it has to be
        // installed.
        if (option.dwDescription == OPT_FINISHER_ADDON && IsFinisherAddOnFreeModel(&m_model)) return true;
        if (IsInstalled(n) && (option.dwDescription == OPT_BOOKLET_FOLDER || bFoldUnit || IsLateModel(&m_model))) return true;
    }
    return false;
}
