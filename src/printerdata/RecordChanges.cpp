#include "printerdata/RecordChanges.h"
#include <cstring>
#include "common/Secrets.h"

namespace {

template<class Record>
class Changes {
public:
    Changes(const Record& before, const Record& after, Record& target) : m_before(before), m_after(after), m_target(target) {}

    template<class... Member>
    void CarryWhole(Member Record::*... members) const {
        (Carry(members, false), ...);
    }
    template<class... Member>
    void CarryBits(Member Record::*... members) const {
        (Carry(members, true), ...);
    }

private:
    template<class Member>
    void Carry(Member Record::*member, bool bOnlyBits) const {
        const auto* const pBefore = reinterpret_cast<const BYTE*>(&(m_before.*member));
        const auto* const pAfter = reinterpret_cast<const BYTE*>(&(m_after.*member));
        auto* const pTarget = reinterpret_cast<BYTE*>(&(m_target.*member));
        if (!std::memcmp(pBefore, pAfter, sizeof(Member))) return;
        for (SIZE_T n = 0; n < sizeof(Member); ++n) {
            const BYTE bCarried = bOnlyBits ? pBefore[n] ^ pAfter[n] : 0xFF;
            pTarget[n] = static_cast<BYTE>((pTarget[n] & ~bCarried) | (pAfter[n] & bCarried));
        }
    }

    const Record &m_before, &m_after;
    Record& m_target;
};

}   // namespace

void CarryChanges(const PRINTER_SETUP& before, const PRINTER_SETUP& after, PRINTER_SETUP& setup) {
    PRINTER_SETUP changed = after;
    // What is worked out for the settings in use only holds in memory.
    changed.JobFlags.bDevModeLoaded = before.JobFlags.bDevModeLoaded;
    changed.JobFlags.bAppProfileActive = before.JobFlags.bAppProfileActive;
    changed.VpdlOptions.bForcedNup = before.VpdlOptions.bForcedNup;
    changed.StateFlags.bMonoPresetLogin = before.StateFlags.bMonoPresetLogin;
    changed.bPrintRestricted = before.bPrintRestricted;

    using R = PRINTER_SETUP;
    const Changes changes(before, changed, setup);
    changes.CarryBits(&R::dwDeviceFlags, &R::dwJobFlags, &R::dwInstalledOptions, &R::dwRasterFlags, &R::dwPdlFlags, &R::dwPdlOptionMask,
                      &R::wPclxlOptions, &R::dwPclxlFlags, &R::wVpdlOptions, &R::wStorageOptions, &R::wPdfFlags, &R::wPdfSaveFlags,
                      &R::wPdfTextFlags, &R::bPdfFolderFlags, &R::dwStateFlags, &R::dwLockFlags, &R::dwProfileFlags, &R::wSaveFlags,
                      &R::dwHostFlags);
    changes.CarryWhole(
        &R::dwSize, &R::dwVersion, &R::wPunchUnit, &R::abReserved14, &R::bFixedAccountCode, &R::bAccountList, &R::szAccountCode,
        &R::dwFrontPanelMessage, &R::dwMemorySize, &R::dwRamDiskSize, &R::abReserved52, &R::szOldUserName, &R::szOldDepartment,
        &R::szReserved160, &R::bPdlEntry, &R::bPdlID, &R::abReserved194, &R::dwReserved196, &R::bRenderEntry, &R::abReserved201,
        &R::abReserved210, &R::wPdlGroup2Options, &R::abReserved218, &R::dwPdlGroup2Flags, &R::wPdlGroup3Options, &R::abReserved226,
        &R::dwPdlGroup3Flags, &R::wUnits, &R::wReserved236, &R::wReserved238, &R::wReserved240, &R::bReserved242, &R::abReserved243,
        &R::bLanguageOverride, &R::abReserved253, &R::dwLanguageID, &R::wUILanguage, &R::abReserved262, &R::abReserved370,
        &R::abReserved376, &R::dwReserved408, &R::wPdfFlagBValue, &R::wPdfMode, &R::szPdfText1, &R::szPdfText2, &R::abReserved486,
        &R::dwReserved488, &R::bPdfSaveMode, &R::bPdfAppendDateTime, &R::abReserved495, &R::wszPdfFolder, &R::abReserved1018,
        &R::bUserLogin, &R::bLoginList, &R::bAskLogin, &R::szLoginID, &R::szLoginPassword, &R::szReserved1057, &R::szReserved1186,
        &R::szReserved1251, &R::abReserved1320, &R::szGuiLockPassword, &R::abReserved1356, &R::wszReserved1396, &R::abReserved1916,
        &R::szLongLoginID, &R::abReserved2053, &R::szDomainLoginID, &R::abReserved2826, &R::bPolicyManagerInstalled, &R::bPolicyManagerOn,
        &R::wszPolicyManagerUser, &R::wszPolicyManagerPassword, &R::wszPolicyManagerServer, &R::szPolicyManagerPort, &R::bPrintRestricted,
        &R::bPolicyNotify, &R::abReserved4166, &R::dwPolicyNotifyMode, &R::dwPolicyAuthMode, &R::dwSaveDate, &R::dwSaveTime,
        &R::bEmailNotify, &R::bEmailFixedAddress, &R::bEmailAskAddress, &R::bReserved4187, &R::wszEmailAddress, &R::abReserved4446,
        &R::bShowUserAccountInfo, &R::bCustomMediaNames, &R::abReserved4454, &R::abReserved4458, &R::bSaveMode, &R::bSaveAppendDateTime,
        &R::abReserved4462, &R::wszSaveFolder, &R::bAutoDetectSiteServer, &R::bSuspendMode, &R::szUserName, &R::szDepartment,
        &R::wszLongEmailAddress, &R::dwReserved6020, &R::bAskUserName, &R::wOptionNames, &R::wReassignedSources, &R::abReserved6156,
        &R::abReserved6025, &R::bReserved6670, &R::abReserved6671, &R::bPunchFourOnly, &R::abReserved6937, &R::szLongLoginPassword,
        &R::abReserved7965);
    WipeMemory(&changed, sizeof changed);
}

// Without what the driver notes there itself: it holds only where it was written (DriverNotes.h).
void CarryChanges(const PD_MAIN& before, const PD_MAIN& after, PD_MAIN& main) {
    using R = PD_MAIN;
    const Changes changes(before, after, main);
    changes.CarryBits(
        &R::dwPrintFlags, &R::wDuplexFlags, &R::wBookletFlags, &R::dwLayoutFeature1, &R::dwLayoutFeature2, &R::dwLayoutFeature3,
        &R::dwCoverFlags, &R::wCoverMediaType, &R::wCoverSource, &R::dwCoverPrintFlags, &R::dwPageInsertFlags, &R::wPageInsertMediaType,
        &R::wPageInsertSource, &R::dwInterleavingFlags, &R::wInterleavingMediaType, &R::wInterleavingSource, &R::dwJobNameFlags,
        &R::dwJobStorageMode, &R::dwCodeJobMode, &R::dwPrintSizeFlags, &R::wMailboxNumber, &R::dwColorCorrectFlags, &R::dwMonitorSimFlags,
        &R::wColorModeFlags, &R::wStaple, &R::wPunch, &R::dwBarcodeFlags, &R::dwNupFlags, &R::dwFineFlags, &R::wImageFlags,
        &R::dwScreenFlags, &R::wCIEFlags, &R::wJobNameOptions, &R::wBindingEdge, &R::wFullBleed, &R::dwFoldFlags, &R::wPrivatePrintFlags,
        &R::wNotifyFlags, &R::dwAccountFlags, &R::dwChapterInsertFlags, &R::wBackCoverMediaType, &R::wBackCoverSource, &R::dwBiFoldFlags);
    changes.CarryWhole(
        &R::Header, &R::abReserved20, &R::DestPaper, &R::SourcePaper, &R::abReserved62, &R::wDuplexMode, &R::abReserved70, &R::abReserved80,
        &R::abReserved92, &R::abReserved112, &R::abReserved132, &R::szCustomJobName, &R::szAccessCode, &R::abReserved256, &R::dwCustomWidth,
        &R::dwCustomLength, &R::wCustomPaperIndex, &R::abReserved282, &R::dwCustomUnit, &R::szCustomName, &R::dwPrintCustomWidth,
        &R::dwPrintCustomLength, &R::abReserved328, &R::dwPrintCustomUnit, &R::szPrintCustomName, &R::wPaperSourceIndex,
        &R::wMediaTypeIndex, &R::wPaperSizeIndex, &R::abReserved374, &R::wPrintSizeIndex, &R::abReserved378, &R::wFitScale,
        &R::wPrintSizeScale, &R::abReserved388, &R::wDefaultPaper, &R::wOutputBinIndex, &R::wResolutionIndex, &R::wColorMode,
        &R::bAgreedColor, &R::bReserved411, &R::wInkSimulation, &R::abReserved418, &R::wMonitorSimulation, &R::abReserved426,
        &R::abReserved434, &R::wCopies, &R::abReserved438, &R::dwVirtualMailBoxes, &R::bReserved476, &R::bVirtualMailBoxListRead,
        &R::abReserved478, &R::abReserved484, &R::sMonoBrightness, &R::sMonoContrast, &R::abReserved490, &R::wPagesPerSheet, &R::wNupWord,
        &R::wNupPageOrder, &R::abReserved510, &R::fScale, &R::fScaleOffsetX, &R::fScaleOffsetY, &R::wResolutionClass, &R::abReserved526,
        &R::dwResolution, &R::dwCustomQualityResolution, &R::nQualityMode, &R::dwQualityPDL, &R::bCustomQualityFine,
        &R::bCustomQualitySmoothing, &R::bTonerliteLevel, &R::bReserved551, &R::dwColorAdjustMethod, &R::dwColorAdjustSubKind,
        &R::nHueMaster, &R::fHueRed, &R::fHueYellow, &R::fHueGreen, &R::fHueCyan, &R::fHueBlue, &R::fHueMagenta, &R::fLightness,
        &R::fContrast, &R::fSaturation, &R::abReserved600, &R::fRedLevel, &R::fGreenLevel, &R::fBlueLevel, &R::abReserved616,
        &R::ColorAdjust1, &R::abReserved676, &R::ColorAdjust2, &R::abReserved736, &R::ColorAdjust3, &R::abReserved796, &R::dwColorAdjustID,
        &R::wColorTemperature, &R::abReserved818, &R::dwCIERedX, &R::dwCIERedY, &R::dwCIEGreenX, &R::dwCIEGreenY, &R::dwCIEBlueX,
        &R::dwCIEBlueY, &R::dwGamma, &R::abReserved850, &R::wScreenFrequency, &R::wScreenAngle, &R::abReserved860, &R::dwGutterOptions,
        &R::wPDL, &R::wColorCorrectStyle, &R::abReserved880, &R::dGutter, &R::dGutterY, &R::abReserved1040, &R::wUserBoxMode,
        &R::wUserBoxNumber, &R::szUserBoxPassword, &R::abReserved1071, &R::abReserved2092, &R::wBindingEdgeLong, &R::szProfileName,
        &R::bJobNameOverwrite, &R::bReserved2131, &R::wTrappingLevel, &R::abReserved2134, &R::dwWatermarkWidth, &R::dwWatermarkHeight,
        &R::abReserved2144, &R::wPaperCode, &R::abKept2148, &R::bImageCompression, &R::bPrintPreview, &R::wStatusMonitor,
        &R::abReserved2193, &R::wTonerliteLevel, &R::abReserved2198, &R::bLongPaper, &R::bReserved2221, &R::wStapleCount, &R::wThinLine,
        &R::abReserved3042, &R::Chosen, &R::abReserved3094, &R::abReserved3206, &R::abReserved3214, &R::Account, &R::abReserved3288,
        &R::wPageInsertPages, &R::Tab, &R::CarbonCopies, &R::wCarbonCopyWord, &R::abReserved3850, &R::wScreenMode, &R::wOverPrint,
        &R::bCarried3856, &R::abReserved3857, &R::abReserved3868, &R::dAccountUsed, &R::dAccountLimit, &R::abAccountRule,
        &R::abReserved3894, &R::wChapterPages, &R::bSecondCarbonCopy, &R::bSecondCarbonCopyFlag, &R::abReserved4102, &R::dwSecondCopyCount,
        &R::wszSecondCopyText, &R::SecondCopies, &R::szCustomJobNameLong, &R::bUsageReport1, &R::bUsageReport2, &R::abReserved5810,
        &R::nTwoColorFlags, &R::abReserved5816, &R::bCustomPaperPerUser, &R::bProfilesPerUser, &R::bUsePaperPreference, &R::bReserved5831,
        &R::wNoPoster, &R::wCarried5834, &R::abReserved5844, &R::bPrintSizeLocked, &R::nColorBalance2, &R::nColorBalance3,
        &R::nColorBalance4, &R::nColorBalance1, &R::dwColorBalanceChannel, &R::abReserved5916, &R::dwColorEntries, &R::dwColorReset5968,
        &R::dwColorReset5984, &R::dwColorReset5988, &R::wTwoColorValue1, &R::abReserved5994, &R::wTwoColorValue2, &R::abTwoColorOn,
        &R::bReserved6005, &R::wTwoColorSet, &R::abReserved6008);
}

void CarryPublicChanges(const DEVMODEW& before, const DEVMODEW& after, DEVMODEW& devMode) {
    using R = DEVMODEW;
    const Changes changes(before, after, devMode);
    changes.CarryBits(&R::dmFields);
    changes.CarryWhole(&R::dmDeviceName, &R::dmSpecVersion, &R::dmDriverVersion, &R::dmSize, &R::dmDriverExtra, &R::dmOrientation,
                       &R::dmPaperSize, &R::dmPaperLength, &R::dmPaperWidth, &R::dmScale, &R::dmCopies, &R::dmDefaultSource,
                       &R::dmPrintQuality, &R::dmColor, &R::dmDuplex, &R::dmYResolution, &R::dmTTOption, &R::dmCollate, &R::dmFormName,
                       &R::dmLogPixels, &R::dmBitsPerPel, &R::dmPelsWidth, &R::dmPelsHeight, &R::dmDisplayFlags, &R::dmDisplayFrequency,
                       &R::dmICMMethod, &R::dmICMIntent, &R::dmMediaType, &R::dmDitherType, &R::dmReserved1, &R::dmReserved2,
                       &R::dmPanningWidth, &R::dmPanningHeight);
}
