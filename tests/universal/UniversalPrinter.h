// A printer of the universal driver and the devices around it, for tests of its dialogs and of what stands behind them:
//
//     class RecentPage : public UniversalPrinter {};
//     TEST_F(RecentPage, ...) {
//         host::OnDialog(IDD_..., [](HWND hwnd) { ... });
//         CUPDRecentPage page(GetPrinter(), GetModule(), ...);
//
// - GetPrinter() is "Sample Universal", which prints to 10.0.0.11; GetModule() has the dialogs, pictures and texts.
// - The devices are those of samples/SampleNetwork.h. They answer at once from QvDiscover.txt in the driver's folder; SetAnswer()
//   changes one. For a real device: const SnmpAgent agent(FindInBuild("agent/SampleColour.conf"));
//   host::AddPeer({.name = u"real", .addresses = {"10.0.0.31"}, .agent = agent.GetPlace()});
// - Speak() changes the user's language. host::Settings().dpi, changed before a dialog opens, its size.
#pragma once
#include "host/DesktopFonts.h"
#include "samples/SampleNetwork.h"
#include "tests/printerdata/PrinterTest.h"
#include "tests/universal/modules/Answering.h"

class UniversalPrinter : public PrinterTest {
protected:
    static constexpr char16_t UNIVERSAL[] = u"Sample Universal";
    static constexpr LANGID ENGLISH = 0x0409, GERMAN = 0x0407, ARABIC = 0x0401;

    void SetUp() override {
        PrinterTest::SetUp();
        AddDriver(u"Velmora Drun Universal", u"QVUPD20.MDX", {u"QVUPD10.MDX", u"SMPUNIV.DAT", u"SMPUNIV.MDU", u"SMPUNIV.BIN"});
        AddNetworkPort(SAMPLE_ADDRESS);
        host::AddQueue({.name = UNIVERSAL, .driver = u"Velmora Drun Universal", .port = SAMPLE_ADDRESS, .server = u""});
        host::SetAccess(UNIVERSAL, u"client", PRINTER_ACCESS_USE);
        BeginProgram();
    }
    virtual void BeginProgram() {   // what each process needs for itself
        AddDesktopFonts();
        AddSampleDevices();
        m_hModule.reset(LoadLibraryW(DRIVER_PATH));
        ASSERT_TRUE(m_hModule);
    }
    void TearDown() override {
        m_pPrinter.reset();
        m_hDiscovery.reset();
        m_hModule.reset();
        PrinterTest::TearDown();
    }

    CPrinterData& GetPrinter() {
        if (!m_pPrinter) m_pPrinter = OpenUniversal();
        return *m_pPrinter;
    }
    HMODULE GetModule() const { return m_hModule.get(); }

    void Speak(LANGID language) {   // the printer is opened anew
        host::Settings().userLanguage = host::Settings().userLocale = language;
        m_pPrinter.reset();
    }

    static PrinterData OpenUniversal(const WCHAR* szPrinterName = UNIVERSAL) {
        PrinterData pPrinter = Open(szPrinterName);
        pPrinter->SetUniversalDriver(TRUE);
        return pPrinter;
    }
    static void AddNetworkPort(const host::Text& address) {
        host::AddPort({.name = address, .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = address});
    }
    static void StoreSnmpSettings(CPrinterData& printer, const host::Text& settings) {
        printer.SetPrinterRegData("SNMPSetting", REG_SZ, settings.data(), static_cast<DWORD>(settings.size() * 2));
    }
    void UseAnswers(AnswerQuestion answer) {   // in place of the network's
        const std::string module = PlatformPath(host::Text(DRIVER_FOLDER) + u"qvDiscover.dll");
        std::filesystem::remove(module);
        std::filesystem::copy_file(TEST_MODULE_FOLDER + "/Answering.dll", module);
        m_hDiscovery.reset(LoadLibraryW((host::Text(DRIVER_FOLDER) + u"qvDiscover.dll").c_str()));
        FindExport<void (*)(AnswerQuestion)>(m_hDiscovery, "SetAnswer")(answer);
    }
    static void SetAnswer(const std::string& address, const std::string& objectId, const std::string& answer) {   // in place of the former
        const host::Text table = host::Text(DRIVER_FOLDER) + u"QvDiscover.txt";
        Put(table, address + " " + objectId + " " + answer + "\n" + Content(table));
    }

private:
    PrinterData m_pPrinter;
    ModuleHandle m_hModule, m_hDiscovery;
};
