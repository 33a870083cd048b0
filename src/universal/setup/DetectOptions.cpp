#include "universal/setup/DetectOptions.h"
#include <algorithm>
#include <optional>
#include "common/DebugLog.h"
#include "modeldata/ModelTests.h"

namespace {

constexpr std::string_view USUAL_TRAYS[] = {"Multi Purpose Tray", "MP Tray", "Default Cassette", "Bypass Tray", "Tray1"};

const char* GetLabel(DWORD dwType) {   // for the log
    constexpr struct {
        DWORD dwType;
        const char* szLabel;
    } LABELS[] = {
        {OPT_DUPLEX_UNIT, "   DUPLEXER\n"},
        {OPT_PUNCH_UNIT, "   PUNCH_UNIT\n"},
        {OPT_MAILBOX_AND_PUNCH, "   MAILBOX_AND_PUNCH\n"},
        {OPT_BOOKLET_STITCHER, "   BOOKLET_STITCHER\n"},
        {OPT_DOCUMENT_FINISHER, "   DOCUMENT_FINISHER\n"},
        {OPT_OFFSET_STACKER, "   OFFSET_STACKER\n"},
        {OPT_SORTER_STACKER, "   SORTER_STACKER\n"},
        {OPT_INTERNAL_FINISHER, "   QV_INTERNAL_FINISHER\n"},
        {OPT_JOB_SEPARATOR, "   QV_JOB_SEPARATOR\n"},
        {OPT_SIDE_DECK, "   QV_SIDE_DECK\n"},
        {OPT_TANDEM_UNIT, "   TANDEM_UNIT\n"},
        {OPT_INTERNAL_FINISHER_2, "   QV_INTERNAL_FINISHER_2\n"},
        {OPT_TOPMOUNT_SORTER, "   ZQ_TOPMOUNT_SORTER\n"},
        {OPT_MULTI_FINISHER, "   MULTI_FINISHER\n"},
        {OPT_SIMPLE_FINISHER, "   SIMPLE_FINISHER\n"},
        {OPT_MULTI_TRAY, "   MULTI_TRAY\n"},
        {OPT_BOOKLET_FOLDER, "   BOOKLET_FOLDER\n"},
        {OPT_MAILBOX_TOP, "   MAILBOX_TOP\n"},
    };
    const auto pLabel = std::ranges::find(LABELS, dwType, [](const auto& label) { return label.dwType; });
    return pLabel == std::end(LABELS) ? nullptr : pLabel->szLabel;
}

class Detection {
public:
    Detection(const DeviceReport& report, const OptionDeviceNames& names, const MD_BASE& model, DeviceOptions& options)
        : m_report(report), m_names(names), m_model(model), m_options(options) {}

    // Once more for options that couldn't be there before those behind them were found.
    void Run() {
        for (int nPass = 0; nPass < 2; ++nPass) {
            m_nExtraTrays = std::ranges::count_if(m_report.trays.input, [](const std::string& tray) {
                return std::ranges::find(USUAL_TRAYS, tray) == std::end(USUAL_TRAYS);
            });
            RunPass();
        }
    }

private:
    void RunPass() {
        std::optional<DWORD> inserter;
        for (DWORD n = 0; n < m_options.GetCount(); ++n) {
            const bool bInserter = m_options.GetOption(n).dwStringID == OPTNAME_INSERTER;
            if (bInserter && IsLateModel(&m_model)) {
                inserter = n;
                continue;
            }
            Update(n);
            if (bInserter && m_options.GetOption(n).dwPath == OPTPATH_INPUT) return;   // the models that have one list it last
        }
        if (inserter) Update(*inserter);
    }

    void Update(DWORD dwOption) {
        const std::optional<bool> found = IsThere(dwOption, m_options.GetOption(dwOption));
        if (!found) return;
        if (*found)
            m_options.Install(dwOption);
        else
            m_options.Remove(dwOption);
    }

    std::optional<bool> IsThere(DWORD dwOption, const DEVICE_OPTION_INFO& option) {   // nothing: the device doesn't tell
        DebugLogPrint(" Input[%d].pSetup->Path = %d\n", dwOption, option.dwPath);
        switch (option.dwPath) {
            case OPTPATH_INPUT:
                DebugLogPrint(" Input[%d].Descritiopn = %d  StringID= %d\n", dwOption, option.dwDescription, option.dwStringID);
                return IsFeederThere(option);
            case OPTPATH_OUTPUT:
                DebugLogPrint(" Output[%d].Descritiopn = %d  StringID= %d\n", dwOption, option.dwDescription, option.dwStringID);
                if (const char* const szLabel = GetLabel(option.dwDescription)) DebugLogPrint(szLabel);
                return IsFinisherThere(option);
            case OPTPATH_INTERNAL:
                return IsStorageThere(option.dwDescription);
        }
        return {};
    }

    std::optional<bool> IsFeederThere(const DEVICE_OPTION_INFO& option) {
        if (option.dwStringID == OPTNAME_EXTRA_TRAY) return m_nExtraTrays-- > 0;   // each is one of the extra trays
        const std::optional<bool> found = IsListed(option);
        if (found == false && option.dwStringID == OPTNAME_LARGE_CAPACITY_TRAY)
            return !HasInputTray("Cassette 4") && HasInputTray("Cassette 3");
        return found;
    }

    std::optional<bool> IsFinisherThere(const DEVICE_OPTION_INFO& option) const {
        const TOOL_RETURN_VAL& values = m_report.values;
        switch (option.dwDescription) {
            case OPT_DUPLEX_OUTPUT:
                return IsListed(option) == true || values.bDuplexUnit;
            case OPT_DUPLEX_UNIT:
                return values.bDuplexUnit != 0;
            case OPT_PUNCH_UNIT:
                return IsPunchUnitThere(option);
            case OPT_BOOKLET_FOLDER:
                return WhenReported(values.bBookletFolder);
            case OPT_FOLD_UNIT:
                return WhenReported(values.bFoldUnit);
        }
        return IsListed(option);
    }

    std::optional<bool> IsPunchUnitThere(const DEVICE_OPTION_INFO& option) const {
        const TOOL_RETURN_VAL& values = m_report.values;
        const DWORD dwFirst = values.dwPunchKind1, dwSecond = values.dwPunchKind2;
        const auto punches = [&](DWORD dwOne, DWORD dwOther) {
            return values.dwPunchKinds >= 2 && ((dwFirst == dwOne && dwSecond == dwOther) || (dwFirst == dwOther && dwSecond == dwOne));
        };
        switch (option.dwStringID) {
            case OPTNAME_PUNCH_TWO:
                return WhenReported(values.dwPunchKinds == 1 && dwFirst == 2);
            case OPTNAME_PUNCH_TWO_THREE:
                return WhenReported(punches(2, 3));
            case OPTNAME_PUNCH_TWO_FOUR:
                return WhenReported(punches(2, 4) || (punches(4, 0) && dwFirst == 4));
        }
        return IsListed(option);
    }

    std::optional<bool> IsStorageThere(DWORD dwType) const {
        constexpr DWORD LARGE_STORAGE = 16384;
        const TOOL_RETURN_VAL& values = m_report.values;
        const bool bSmallDisk = m_model.Flags7.SSD8GB;
        switch (dwType) {
            case OPT_HARD_DISK:
                return values.bHardDisk && (!bSmallDisk || values.dwStorageSize > LARGE_STORAGE);
            case OPT_RAM_DISK:
                return values.bRamDiskState == RAMDISK_ON && values.dwMemorySize >= m_model.MinRAMMemory;
            case OPT_SSD:
                return (bSmallDisk ? values.bHardDisk : values.bSSD) != 0;
        }
        return {};
    }

    static std::optional<bool> WhenReported(bool bReported) { return bReported ? std::optional(true) : std::nullopt; }
    std::optional<bool> IsListed(const DEVICE_OPTION_INFO& option) const {
        return m_names.IsKnown(option) ? std::optional(m_names.IsListed(option, m_report.trays)) : std::nullopt;
    }
    bool HasInputTray(std::string_view name) const {
        return std::ranges::any_of(m_report.trays.input, [=](const std::string& tray) { return IsSameDeviceName(tray, name); });
    }

    const DeviceReport& m_report;
    const OptionDeviceNames& m_names;
    const MD_BASE& m_model;
    DeviceOptions& m_options;
    LONGLONG m_nExtraTrays = 0;
};

}   // namespace

void DetectOptions(const DeviceReport& report, const OptionDeviceNames& names, const MD_BASE& model, DeviceOptions& options) {
    options.Reconsider();
    Detection(report, names, model, options).Run();
}
