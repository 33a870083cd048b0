// What one road offers the others take, with whichever devices the printer has.
#include <array>
#include <set>
#include "api/ModelIds.h"
#include "constraint/SettingsGate.h"
#include "modeldata/ModelLookup.h"
#include "options/CDriverControl.h"
#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/FinishingFields.h"
#include "settings/PaperSourceField.h"
#include "tests/printticket/caps/CapabilitiesTest.h"

namespace {

struct Choice {
    const char* szName;
    SettingField field;
    LONG lValue;
    XmlName feature, option;
    DWORD dwOption;
    std::array<DWORD, 4> value;   // as the option by number takes it
};

constexpr Choice CHOICES[] = {
    {"both sides", DEVMODE_FIELD(dmDuplex), DMDUP_VERTICAL, Psk(u"JobDuplexAllDocumentsContiguously"), Psk(u"TwoSidedLongEdge"), 22, {2}},
    {"staple", setting::STAPLES, STAPLE_TOP_LEFT, Psk(u"JobStapleAllDocuments"), Psk(u"StapleTopLeft"), 64, {1, STAPLE_TOP_LEFT}},
    {"holes", setting::PUNCH, setting::PUNCH_LEFT, Psk(u"JobHolePunch"), Psk(u"LeftEdge"), 65, {1, PUNCH_TWO}},
    {"two folds", setting::FOLD, setting::FOLD_BI, Priv(u"JobFold"), Priv(u"BiFold"), 67, {1, 1}},
    {"three folds", setting::FOLD, setting::FOLD_TRI, Priv(u"JobFold"), Priv(u"TriFold"), 68, {1, 1}},
    {"rotated copies", setting::SEPARATION, setting::SEPARATION_ROTATE, Priv(u"JobSeparation"), Priv(u"Rotate"), 66, {2}},
    {"offset copies", setting::SEPARATION, setting::SEPARATION_OFFSET, Priv(u"JobSeparation"), Priv(u"Offset"), 66, {1}},
    {"feeder's cassette", setting::PAPER_SOURCE, SOURCE_CASSETTE3, Psk(u"PageInputBin"), Priv(u"Cassette3"), 6, {SOURCE_CASSETTE3}},
    {"finisher's tray", MAIN_FIELD(wOutputBinIndex), 2, Psk(u"PageOutputBin"), Priv(u"DestMainMultiFinisherFD"), 61, {29}},
};

class Offers : public CapabilitiesTest {
protected:
    // Every set of devices that fit together.
    std::vector<DWORD> GetInstallations() const {
        std::vector<const MD_DEVICEOPTION*> options;
        while (const auto* pOption = GetRecord<MD_DEVICEOPTION>(*m_pPrinterData, static_cast<DWORD>(options.size())))
            options.push_back(pOption);
        std::vector<DWORD> installations;
        for (DWORD dwInstalled = 0; dwInstalled < 1u << options.size(); ++dwInstalled) {
            const auto fits = [&](const MD_DEVICEOPTION* pOption) {
                const bool bInstalled = dwInstalled >> (std::ranges::find(options, pOption) - options.begin()) & 1;
                return !bInstalled ||
                       ((dwInstalled & pOption->Requirement) == pOption->Requirement && !(dwInstalled & pOption->Confliction));
            };
            if (std::ranges::all_of(options, fits)) installations.push_back(dwInstalled);
        }
        return installations;
    }
    void Install(DWORD dwInstalled) {
        PRINTER_SETUP& setup = *m_pPrinterData->GetPrinterSetup();
        setup.dwInstalledOptions = dwInstalled;
        setup.DeviceFlags.bHardDisk = setup.DeviceFlags.bRamDisk = setup.DeviceFlags.bDuplexUnit = 0;
        for (DWORD n = 0; const auto* pOption = GetRecord<MD_DEVICEOPTION>(*m_pPrinterData, n); ++n) {
            if (!(dwInstalled >> n & 1)) continue;
            if (pOption->Description == OPT_HARD_DISK) setup.DeviceFlags.bHardDisk = 1;
            if (pOption->Description == OPT_RAM_DISK) setup.DeviceFlags.bRamDisk = 1;
            if (pOption->Description == OPT_DUPLEX_UNIT) setup.DeviceFlags.bDuplexUnit = 1;
        }
        m_pPrinterData->SavePrinterSetup();
    }

    bool Has(const Choice& choice, DEVMODEW* pDevMode) const {
        return choice.field.get(Settings(m_pPrinterData.get(), pDevMode)) == choice.lValue;
    }
    bool IsTakenByMerge(const Choice& choice) {
        std::vector<BYTE> bytes = CopyDevMode(m_pPrinterData->GetDevModeW());
        auto* pDevMode = reinterpret_cast<DEVMODEW*>(bytes.data());
        choice.field.set(Settings(m_pPrinterData.get(), pDevMode), choice.lValue);
        return MakeValid(*m_pPrinterData, *pDevMode) && Has(choice, pDevMode);
    }
    bool IsTakenByTicket(const Choice& choice) {
        const auto getName = [](const XmlName& name) {
            return (std::u16string_view(name.szUri) == PSK_URI ? u"psk:" : u"ns0000:") + std::u16string(name.szLocal);
        };
        std::vector<BYTE> bytes = CopyDevMode(m_pPrinterData->GetDevModeW());
        ULONG cbOut = 0;
        DEVMODEW* pOut = nullptr;
        const DocumentPtr pTicket = ParseSchema(Feature(getName(choice.feature), getName(choice.option)));
        IQzPT2DM(m_pPrinterData.get())
            .ConvertPrintTicketToDevMode(pTicket.Get(), static_cast<ULONG>(bytes.size()), reinterpret_cast<DEVMODEW*>(bytes.data()), &cbOut,
                                         &pOut);
        const bool bTaken = pOut && Has(choice, pOut);
        GlobalFree(pOut);
        return bTaken;
    }
    bool IsTakenByOption(const Choice& choice, const WCHAR* szPrinter) {
        const auto pControl = CDriverControl::Open(szPrinter);
        std::array<DWORD, 4> value = choice.value, read{};
        return pControl->SetOption(choice.dwOption, value.data()) && pControl->GetOption(choice.dwOption, read.data()) &&
               read[0] == value[0];
    }
};

TEST_F(Offers, AllRoadsAgreeWhateverIsInstalled) {
    std::set<std::string> offered;
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        Use(szPrinter);
        for (const DWORD dwInstalled : GetInstallations()) {
            Install(dwInstalled);
            Build();
            for (const Choice& choice : CHOICES) {
                SCOPED_TRACE(Utf8FromUtf16(szPrinter) + ", " + choice.szName + ", installed: " + std::to_string(dwInstalled));
                const bool bOffered = GetMark(choice.feature, choice.option) == "None";
                if (bOffered) offered.insert(choice.szName);
                EXPECT_EQ(IsTakenByMerge(choice), bOffered) << "merged";
                EXPECT_EQ(IsTakenByTicket(choice), bOffered) << "by ticket";
                EXPECT_EQ(IsTakenByOption(choice, szPrinter), bOffered) << "by option";
            }
        }
    }
    EXPECT_EQ(offered.size(), std::size(CHOICES));
}

}   // namespace
