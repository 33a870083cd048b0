// Optional devices of the printer, its memory and its RAM disk. What check boxes do to each other is settled in src/settings/.
#include <algorithm>
#include "api/ModelIds.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/PunchUnits.h"
#include "options/CDriverControl.h"
#include "options/OptionLists.h"
#include "settings/DeviceOptions.h"

namespace {

// ---- memory, and what the RAM disk may take of it ----
constexpr WORD SIZES_BY_LIST = 999, USUAL_DEDUCTION = 9;   // RAMDiskSizeDeducted: 0 stands for the usual one

std::vector<WORD> GetValues(std::span<const MD_WORD> list) {
    std::vector<WORD> values(list.size());
    std::ranges::transform(list, values.begin(), [](const MD_WORD& each) { return each.Value; });
    return values;
}
// The lists are copied as plain numbers, in the model's order. FindLargestRamDisk pairs the two
// lists by position, so neither may be sorted or filtered here.
std::vector<WORD> GetMemorySizes(const OptionCall& call) { return GetValues(call.control.GetModel().GetMemorySizes()); }
std::vector<WORD> GetRamDiskSizes(const OptionCall& call) { return GetValues(call.control.GetModel().GetRAMDiskSizes()); }

// Both tests come before the subtraction because the values are unsigned: 8 less the usual 9 would
// wrap round to a huge size. With no deduction of its own in the model and a minimum of 32, a
// memory of 64 leaves 55 and a memory of 16 leaves 0. The callers must deal with SIZES_BY_LIST
// first, or 999 would be deducted as if it were a size.
DWORD DeductMemory(const MD_BASE& model, DWORD dwMemory) {   // 0: nothing is left for a RAM disk
    const DWORD dwDeduction = model.RAMDiskSizeDeducted ? model.RAMDiskSizeDeducted : USUAL_DEDUCTION;
    return dwMemory < model.MinRAMMemory || dwMemory < dwDeduction ? 0 : dwMemory - dwDeduction;
}

// Gives the upper limit that SetRAM clamps to. On OPTERR_NONE the limit is at least 1, since a
// result of 0 is turned into an error at the end.
OptionError FindLargestRamDisk(const OptionCall& call, DWORD& dwLargest) {
    const DWORD dwMemory = call.setup.dwMemorySize;
    if (dwMemory < call.model.MinRAMMemory) return OPTERR_MEMORY_SIZE;
    if (call.model.RAMDiskSizeDeducted == SIZES_BY_LIST) {
        const std::vector<WORD> memory = GetMemorySizes(call), disks = GetRamDiskSizes(call);
        if (memory.size() < 2) return OPTERR_NO_HEADER;
        // The nth memory size belongs to the nth disk size. If the third memory size is set, the
        // third disk size is the limit; a place behind the end of the disk list counts as 0 and so
        // ends in OPTERR_MEMORY_SIZE.
        const SIZE_T nPlace = static_cast<SIZE_T>(std::ranges::find(memory, dwMemory) - memory.begin());
        dwLargest = nPlace < disks.size() ? disks[nPlace] : 0;
    } else {
        dwLargest = DeductMemory(call.model, dwMemory);
    }
    return dwLargest ? OPTERR_NONE : OPTERR_MEMORY_SIZE;
}

// A size out of range is adjusted, not refused. If the largest disk is 55, a request for 100
// stores 55, and 0 or a negative number stores 1. The test for values below 1 has to come before
// the cast, which would make a negative number very large.
OptionResult SetRAM(const OptionCall& call, LONG lSize) {
    DWORD dwLargest = 0;
    if (!call.setup.DeviceFlags.bRamDisk) return OPTERR_NO_RAM_DISK;
    if (const OptionError eError = FindLargestRamDisk(call, dwLargest)) return eError;
    call.setup.dwRamDiskSize = lSize < 1 ? 1 : std::min(static_cast<DWORD>(lSize), dwLargest);
    return DONE;
}

// Rounds to a size the model lists. With 64, 128 and 256 in the list, 200 becomes 128, and 10
// becomes 64 because the first entry is the starting value. The last entry that fits wins, so the
// list has to ascend for this to be the largest one.
OptionResult SetMemory(const OptionCall& call, LONG lSize) {
    const std::vector<WORD> sizes = GetMemorySizes(call);
    if (sizes.size() < 2) return OPTERR_MEMORY_SIZE;
    DWORD dwListed = sizes.front();
    for (const WORD wSize : sizes)
        if (wSize <= lSize) dwListed = wSize;
    call.setup.dwMemorySize = dwListed;
    // Must follow the new memory size, from which SetRAM works out its limit. The cap keeps the
    // cast from turning a large stored value negative, which SetRAM would store as 1. Its answer
    // isn't passed on: a printer without a RAM disk can still have its memory set.
    SetRAM(call, static_cast<LONG>(std::min<DWORD>(call.setup.dwRamDiskSize, 0x7FFFFFFF)));   // may be too large now
    return DONE;
}

// Makes getters with the signature that OwnOption takes in the table below, each copying one field
// of the setup.
#define SETUP_GETTER(name, member)                              \
    OptionResult name(const OptionCall& call, DWORD& dwValue) { \
        dwValue = call.setup.member;                            \
        return DONE;                                            \
    }
SETUP_GETTER(GetMemory, dwMemorySize)
SETUP_GETTER(GetRam, dwRamDiskSize)
SETUP_GETTER(GetDeviceEnableList, dwInstalledOptions)

OptionResult GetMemoryList(const OptionCall& call, COUNTED_LIST* pList) { return AnswerList(*pList, GetMemorySizes(call)); }

// The answer has one entry for each memory size, in the same order, with 0 where no RAM disk is
// possible. Only models with SIZES_BY_LIST give their own disk list instead. A model without a RAM
// disk answers with an empty list, not with an error.
OptionResult GetRamList(const OptionCall& call, COUNTED_LIST* pList) {
    std::vector<WORD> sizes = GetMemorySizes(call);
    if (!call.model.Flags1.RAM_Disk) sizes.clear();
    if (!sizes.empty() && call.model.RAMDiskSizeDeducted == SIZES_BY_LIST) {
        sizes = GetRamDiskSizes(call);
        if (sizes.empty()) return OPTERR_NO_HEADER;
    } else {
        for (WORD& wSize : sizes) wSize = static_cast<WORD>(DeductMemory(call.model, wSize));
    }
    return AnswerList(*pList, sizes);
}

OptionResult GetMinMemoryForEnablingRam(const OptionCall& call, DWORD& dwSize) {
    dwSize = call.model.MinRAMMemory;
    return DONE;
}

// ---- the model's devices ----
OptionResult GetDeviceCount(const OptionCall& call, DWORD& dwCount) {
    dwCount = static_cast<DWORD>(call.control.GetModel().GetRecords(MD_KIND_DEVICEOPTION).size());
    return DONE;
}
OptionResult GetDeviceInfo(const OptionCall& call, DEVICE_INFO_OPTION& value) {
    return call.control.GetModel().GetDeviceOptionAt(static_cast<WORD>(value.dwIndex), &value.Info) ? OPTERR_NONE : OPTERR_NO_OPTION;
}
// The caller states in dwCount how many entries it has room for, and the entries start right
// behind the header. Too little room is refused before anything is written.
OptionResult GetDeviceInfoTable(const OptionCall& call, DEVICE_TABLE_OPTION* pTable) {
    const CMDXData& model = call.control.GetModel();
    if (pTable->dwCount < model.GetRecords(MD_KIND_DEVICEOPTION).size()) return OPTERR_ARGUMENT;
    pTable->dwInstalledOptions = call.setup.dwInstalledOptions;
    model.GetDeviceOptionTable(reinterpret_cast<DEVICE_OPTION_INFO*>(pTable + 1));
    return DONE;
}

// ---- which of them are installed: taken as given, but for conflicts in the model's own list ----
OptionResult SetDeviceEnableList(const OptionCall& call, DWORD dwMask) {
    const std::vector<DEVICE_OPTION_INFO> options = ReadDeviceOptions(call.printer);
    // Only devices that were off until now are reported to NotePunchUnit. If 0x3 is installed and
    // the mask is 0x6, the new part is 0x4, so just option 2 is noted. This has to be worked out
    // before the old mask is overwritten.
    const DWORD dwNew = dwMask & ~call.setup.dwInstalledOptions;
    for (SIZE_T n = 0; n < options.size(); ++n)
        if (dwNew >> n & 1) NotePunchUnit(call.setup, options[n].dwStringID);
    call.setup.dwInstalledOptions = dwMask;
    MarkInstalledOptions(options, call.setup);
    return DONE;
}

// IN_CONFLICT occurs only by itself, so comparing the whole status with it is enough. A status of
// 0 means that a required device is missing or that the model doesn't have this one.
constexpr DWORD CAN_BE_INSTALLED = 0x1, INSTALLED = 0x10, IN_CONFLICT = 0x100;

// Looks up one device by its description and string ID together and works out its state from the
// installed mask. Its place in the option list is its bit number, so the third entry has bit 0x4.
struct Device {
    explicit Device(const OptionCall& call, const DEVICE_STATE_OPTION& value) : options(ReadDeviceOptions(call.printer)) {
        const auto pOption = std::ranges::find_if(options, [&](const DEVICE_OPTION_INFO& option) {
            return option.dwDescription == value.dwDescription && option.dwStringID == value.dwStringID;
        });
        if (pOption == options.end()) return;
        const DWORD dwInstalled = call.setup.dwInstalledOptions;
        dwBit = DWORD{1} << (pOption - options.begin());
        // One installed device is enough for a conflict, but a requirement needs all of its bits.
        // With 0x2 installed, a confliction of 0x6 applies, while a requirement of 0x6 isn't met.
        const bool bConflicts = dwInstalled & pOption->dwConfliction,
                   bUsable = (dwInstalled & pOption->dwRequirement) == pOption->dwRequirement;
        dwStatus = bUsable && !bConflicts ? CAN_BE_INSTALLED : 0;
        // Being installed comes before being in conflict. That way a device that is already on
        // despite a conflict can still be switched off through SetDeviceCheckboxID.
        dwStatus |= dwInstalled & dwBit ? INSTALLED : bConflicts ? IN_CONFLICT : 0;
    }
    std::vector<DEVICE_OPTION_INFO> options;
    DWORD dwBit = 0, dwStatus = 0;   // no bit: the model hasn't got it
};

// A conflict is reported ahead of a missing right to write, and an unknown device last, as its
// status of 0 passes the first test. A missing requirement alone doesn't refuse the change.
OptionResult SetDeviceCheckboxID(const OptionCall& call, const DEVICE_STATE_OPTION& value) {
    const Device device(call, value);
    if (device.dwStatus == IN_CONFLICT) return OPTERR_CONFLICT;
    if (call.control.IsPrinterDataWriteDenied()) return OPTERR_NO_RIGHT;
    if (!device.dwBit) return OPTERR_ARGUMENT;
    const DWORD dwInstalled = call.setup.dwInstalledOptions;
    return SetDeviceEnableList(call, value.dwState ? dwInstalled | device.dwBit : dwInstalled & ~device.dwBit);
}
// Serves two options. For an installed device with bit 0x4 and no obstacles, STATUS gives 0x11 and
// the plain form gives 1. If the model has no options at all, the answer is DONE and the caller's
// state stays as it was.
template<bool STATUS>
OptionResult GetDeviceState(const OptionCall& call, DEVICE_STATE_OPTION& value) {
    const Device device(call, value);
    if (device.options.empty()) return DONE;
    if (!device.dwBit) return OPTERR_ARGUMENT;
    value.dwState = STATUS ? device.dwStatus : (call.setup.dwInstalledOptions & device.dwBit) != 0;
    return DONE;
}

// ---- check boxes: each device excludes others and needs others ----
DeviceOptions MakeCheckBoxes(const OptionCall& call) {
    return {ReadDeviceOptions(call.printer), call.model, call.setup, DeviceOptionRules::ByNumber};
}

OptionResult SetDeviceCheckboxToggleByIndex(const OptionCall& call, DWORD dwIndex) {
    DeviceOptions boxes = MakeCheckBoxes(call);
    if (!boxes.GetCount()) return OPTERR_NO_HEADER;
    if (dwIndex >= boxes.GetCount()) return OPTERR_ARGUMENT;
    boxes.Toggle(dwIndex);
    // The whole mask is taken back, not just the toggled bit, because one toggle may switch other
    // boxes too.
    call.setup.dwInstalledOptions = boxes.GetInstalledMask();
    return DONE;
}
OptionResult SetDeviceCheckboxToggle(const OptionCall& call,
                                     const DEVICE_STATE_OPTION* pValue) {   // the caller's record may end before the state
    const std::vector<DEVICE_OPTION_INFO> options = ReadDeviceOptions(call.printer);
    const auto pOption = std::ranges::find_if(options, [&](const DEVICE_OPTION_INFO& option) {
        return option.dwDescription == pValue->dwDescription && option.dwStringID == pValue->dwStringID;
    });
    // A device that isn't found gives the position behind the last option, which the call by index
    // then refuses as out of range.
    return SetDeviceCheckboxToggleByIndex(call, static_cast<DWORD>(pOption - options.begin()));
}

OptionResult GetDeviceListUIState(const OptionCall& call, DEVICE_TABLE_OPTION* pTable) {
    const DeviceOptions boxes = MakeCheckBoxes(call);
    // The field is room on the way in and count on the way out, so it has to be read before it is
    // overwritten. A caller with room for 4 of 6 devices gets OPTERR_ARGUMENT and a 6 to try again
    // with.
    const DWORD dwRoom = pTable->dwCount;
    if (!boxes.GetCount()) return OPTERR_NO_HEADER;
    pTable->dwCount = boxes.GetCount();
    if (dwRoom < boxes.GetCount()) return OPTERR_ARGUMENT;
    pTable->dwInstalledOptions = call.setup.dwInstalledOptions;
    auto* pState = reinterpret_cast<DEVICE_STATE_OPTION*>(pTable + 1);
    for (DWORD n = 0; n < boxes.GetCount(); ++n)
        *pState++ = {boxes.GetOption(n).dwDescription, boxes.GetOption(n).dwStringID, static_cast<DWORD>(boxes.GetState(n))};
    return DONE;
}

OptionResult SetDeviceHolePunch(const OptionCall& call, DWORD dwUnit) {
    if (dwUnit > PUNCHUNIT_FOUR) return OPTERR_ARGUMENT;
    if (!GetRecord<MD_OUTPUTBIN>(call.printer, call.main.wOutputBinIndex)) return REFUSED_SILENTLY;
    const DeviceOptions boxes = MakeCheckBoxes(call);
    if (!boxes.GetCount()) return OPTERR_NOT_READY;
    // The unit is stored only if one of these two finishers is installed. Without one the answer
    // is still DONE, and the setup keeps its former unit.
    for (DWORD n = 0; n < boxes.GetCount(); ++n)
        if (boxes.IsInstalled(n) && IsOneOf(boxes.GetOption(n).dwDescription, OPT_INTERNAL_FINISHER, OPT_SIMPLE_FINISHER_42)) {
            call.setup.wPunchUnit = static_cast<WORD>(dwUnit);
            call.setup.bPunchUnitTold = 1;
        }
    return DONE;
}

// NotOffered and nullptr both stand where an option lacks a direction. DeviceEnableList has its
// write guard in the row, while DeviceCheckboxID tests the right itself, after looking for
// conflicts.
constexpr OptionRow OPTIONS[] = {
    OwnOption<SetMemory, GetMemory>(3000, "Memory", OptionForm::Number),
    OwnOption<SetRAM, GetRam>(3001, "RAM", OptionForm::Number).Named("SetRAM", "GetRam"),
    OwnOption<NotOffered, GetDeviceCount>(3002, "DeviceCount", OptionForm::Number),
    OwnOption<NotOffered, GetDeviceInfo>(3003, "DeviceInfo"),
    OwnOption<NotOffered, GetDeviceInfoTable>(3004, "DeviceInfoTable"),
    OwnOption<SetDeviceEnableList, GetDeviceEnableList>(3005, "DeviceEnableList", OptionForm::Number).Guarded(GUARD_WRITE),
    OwnOption<SetDeviceCheckboxID, GetDeviceState<false>>(3009, "DeviceCheckboxID").WithoutValue(REFUSED_SILENTLY),
    OwnOption<nullptr, GetDeviceState<true>>(3010, "DeviceIDUIStatus").WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetDeviceCheckboxToggle, nullptr>(3011, "DeviceCheckboxToggle").WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetDeviceCheckboxToggleByIndex, nullptr>(3012, "DeviceCheckboxToggleByIndex", OptionForm::Number),
    OwnOption<nullptr, GetDeviceListUIState>(3013, "DeviceListUIState"),
    OwnOption<nullptr, GetMemoryList>(3014, "MemoryList"),
    OwnOption<nullptr, GetRamList>(3015, "RamList"),
    OwnOption<nullptr, GetMinMemoryForEnablingRam>(3016, "MinMemoryForEnablingRam", OptionForm::Number),
    OwnOption<SetDeviceHolePunch, nullptr>(10031, "DeviceHolePunch", OptionForm::Number),
};

}   // namespace

std::span<const OptionRow> GetDeviceOptions() { return OPTIONS; }
