/*
 * Checks when CVSACT::Init agrees to configure a printer: a tool that fits the model must be
 * installed, and the port must lead into the network. Each case opens a printer through
 * OpenOnPort, which sets the model's two tool flags by hand, and asks Init alone, so no tool is
 * started.
 */
#include "universal/setup/CVSACT.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

// ---- which printers the tool can configure -------------------------------------------------------------------------------------

class AutoConfiguration : public PrinterTest {
protected:
    // Names for the columns of the tables; OLDER, NEWER and UNIVERSAL are all simply true and get
    // their meaning from their position.
    static constexpr bool NONE = false, OLDER = true, NEWER = true, UNIVERSAL = true;

    // The flags are set in the opened printer only, so the test must pass this very object to
    // CVSACT.
    static PrinterData OpenOnPort(const host::Port& port, bool bOlderTool, bool bNewerTool) {
        host::AddPort(port);
        host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = port.name, .server = u""});
        PrinterData pPrinterData = Open();
        pPrinterData->GetModelHeader()->Flags3.SupportVACT = bOlderTool;
        pPrinterData->GetModelHeader()->Flags6.SupportVACT2 = bNewerTool;
        return pPrinterData;
    }
    static void InstallOlderTool() {
        const RegKey hKey = CreateRegKey(HKEY_LOCAL_MACHINE, u"Software\\Wow6432Node\\Velmora Drun\\BIDI Support");
        // 8 bytes are the 7 characters of the path and the terminating zero.
        RegSetValueExA(hKey.get(), "InstallPath", 0, REG_SZ, reinterpret_cast<const BYTE*>("C:\\Tool"), 8);
    }
    static void InstallNewerTool() { Put(DRIVER_FOLDER + host::Text(u"vact2.exe"), "program"); }
};

TEST_F(AutoConfiguration, NeedsAToolThatTheModelKnows) {
    const struct {
        const char* what;
        bool bOlderTool, bNewerTool, bUniversal;
        // A model that knows both tools is refused while just the older one is there; a model that
        // knows the newer one alone is accepted only with the universal driver.
        bool bWithOlder, bWithBoth;   // answers once the older tool is there, then the newer one too
    } cases[] = {
        {"no tool", NONE, NONE, false, false, false},
        {"older tool", OLDER, NONE, false, true, true},
        {"both tools", OLDER, NEWER, false, false, true},
        {"newer tool alone", NONE, NEWER, false, false, false},
        {"newer tool alone, universal driver", NONE, NEWER, UNIVERSAL, false, true},
    };
    for (const auto& [what, bOlderTool, bNewerTool, bUniversal, bWithOlder, bWithBoth] : cases) {
        const PrinterData pPrinterData = OpenOnPort({u"WSD-1", u"WSD Port", u"WSD Port"}, bOlderTool, bNewerTool);
        pPrinterData->SetUniversalDriver(bUniversal);
        // Both tools are taken away first, because the case before has left them installed.
        std::filesystem::remove(PlatformPath(DRIVER_FOLDER + host::Text(u"vact2.exe")));
        RegDeleteKeyW(HKEY_LOCAL_MACHINE, u"Software\\Wow6432Node\\Velmora Drun\\BIDI Support");
        EXPECT_FALSE(CVSACT(*pPrinterData).Init()) << what;
        InstallOlderTool();
        EXPECT_EQ(CVSACT(*pPrinterData).Init(), bWithOlder) << what;
        InstallNewerTool();
        EXPECT_EQ(CVSACT(*pPrinterData).Init(), bWithBoth) << what;
    }
}

TEST_F(AutoConfiguration, NeedsADeviceInTheNetwork) {
    InstallOlderTool();
    // The description alone doesn't decide: COM1: is refused although it is described as TCP/IP.
    const struct {
        host::Port port;
        bool bNetwork;
    } cases[] = {
        {{u"LPT1:", u"Local Port", u"Printer Port"}, false},
        {{u"COM1:", u"Other", u"TCP/IP"}, false},
        {{u"10.0.0.1", u"Standard TCP/IP Port", u"Standard TCP/IP Port"}, true},
        {{u"WSD-1", u"WSD Port", u"WSD Port"}, true},
        {{u"USB001", u"USB Monitor", u"Virtual printer port for USB"}, false},
        {{u"C:\\Out", u"Local Port", u"Local Port"}, false},
        {{u"Silent", u"Other", u"", true}, false},
    };
    for (const auto& [port, bNetwork] : cases) {
        const PrinterData pPrinterData = OpenOnPort(port, OLDER, NONE);
        EXPECT_EQ(CVSACT(*pPrinterData).Init(), bNetwork) << Utf8FromUtf16(port.name);
    }
}

}   // namespace
