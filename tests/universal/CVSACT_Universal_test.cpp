/*
 * Puts the universal printer on the ports of simulated devices, runs CVSACT on it and checks which
 * model, options and memory the printer then has. Connect chooses the device, Configure runs the
 * steps of CVSACT, and GetState opens the printer anew, so that a test compares what was stored
 * and not what an open object still holds. The queue keeps its name throughout a test, so what one
 * device left behind is the starting point for the next. Later tests replace the tool by a handler
 * of their own, and FallingSilent replaces the devices by g_device, which can stop answering at a
 * chosen moment.
 */
#include <atomic>
#include <cstring>
#include <map>
#include <mutex>
#include <set>
#include <sstream>
#include "common/Bytes.h"
#include "common/Handles.h"
#include "common/TextConvert.h"
#include "entry/AutoConfiguration.h"
#include "host/ConfigurationTool.h"
#include "samples/agent/SnmpAgent.h"
#include "tests/SmallDevice.h"
#include "tests/universal/UniversalPrinter.h"
#include "universal/setup/CVSACT.h"
#include "universal/setup/InstalledOptions.h"
#include "universal/setup/NewPrinter.h"

namespace {

// The tests count on what these devices are: the first configures as "DX 2540c" with colour and
// the second as "DX 4030" without.
constexpr WCHAR COLOUR_DEVICE[] = u"10.0.0.21", MONO_DEVICE[] = u"10.0.0.22", FOREIGN_DEVICE[] = u"10.0.0.24",
                SILENT_DEVICE[] = u"10.0.0.13";
// Both begin with a dot, and so do the keys in SmallDevice::answers; AnswerAsDevice adds the dot
// to ids that come without it.
constexpr char MODEL[] = ".1.3.6.1.4.1.52147.43.5.1.1.1.1", DESCRIPTION[] = ".1.3.6.1.2.1.25.3.2.1.3.1";

class UniversalConfiguration : public UniversalPrinter {
protected:
    void SetUp() override {
        UniversalPrinter::SetUp();
        // The tool counts as installed while this file exists; tests remove it to see what happens
        // without a tool.
        Put(DRIVER_FOLDER + host::Text(u"vact2.exe"), "program");
        // Must be called again after a test has set its own handler with OnStart, or that handler
        // would go on playing the tool.
        PlayConfigurationTool();
        host::Settings().timeScale = 0.01;
    }

    // Called again with another address, it moves the same queue to another port. The printer's
    // stored settings outlive this, and the tests that compare a state before and after a move
    // depend on it.
    static void Connect(const host::Text& address) {
        AddNetworkPort(address);
        host::AddQueue({.name = UNIVERSAL, .driver = u"Velmora Drun Universal", .port = address, .server = u""});
    }
    // For one device, as the user has it set up; its model stays once it was configured.
    static void Bind(const char* szModel, bool bConfigured) {
        const PrinterData pPrinter = OpenUniversal();
        // The model is set by hand here, so it may differ from what the device at the port says;
        // several tests need just that conflict.
        pPrinter->UpdateUniversalModelDataFile(szModel);
        pPrinter->SetPrinterRegData("UniversalDriverOFF", REG_DWORD, &TURNED_ON, sizeof TURNED_ON);
        pPrinter->SetUniversalDeviceConfigOnce(bConfigured);
    }
    // The steps stop at the first failure, so SaveData runs only after a successful
    // SilentAutoConfig. False still doesn't mean that nothing was stored: with an unknown model
    // SilentAutoConfig fails and the printer gets the file for all models nevertheless.
    static bool Configure(CPrinterData& printer) {
        CVSACT device(printer);
        return device.Init() && device.SilentAutoConfig(TRUE, FALSE) && device.SaveData(TRUE);
    }
    // The printer opened here lives to the end of the statement, thus through all three steps, and
    // is given up before the caller reads the state.
    static bool Configure() { return Configure(*OpenUniversal()); }

    // A snapshot that owns its texts, so it stays valid after the printer it came from is closed
    // and can be compared with a later one.
    struct State {
        std::string model, known;   // the latter: the last known printer
        bool bColour, bForAllModels;
        DWORD dwInstalledOptions, dwMemory;

        bool operator==(const State&) const = default;
    };
    // Opens a printer of its own, so changes that were made in another open printer and not saved
    // don't show up.
    static State GetState(const WCHAR* szPrinter = UNIVERSAL) {
        const PrinterData pPrinter = OpenUniversal(szPrinter);
        const PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
        char szModel[MAX_PATH] = {}, szKnown[MAX_PATH] = {};
        // The values follow the order of the members of State. The texts are copied into strings
        // here, before the buffers go.
        return {pPrinter->GetUniversalModelName(szModel),
                pPrinter->GetUniversalLastKnownPrinterName(szKnown),
                pPrinter->GetModelHeader()->Flags1.ColorDevice != 0,
                pPrinter->IsUniversalMDXFile() != 0,
                setup.dwInstalledOptions,
                setup.dwMemorySize};
    }
    // As a friend defined in the enclosing class it is found through its State argument, so a
    // failed EXPECT_EQ prints the values in words.
    friend std::ostream& operator<<(std::ostream& out, const State& state) {
        return out << state.model << ", known as " << state.known << ", colour " << state.bColour << ", for all " << state.bForAllModels
                   << ", options " << state.dwInstalledOptions << ", memory " << state.dwMemory;
    }

    // A named object, since SetPrinterRegData is given the address and the size of the value.
    static constexpr DWORD TURNED_ON = TRUE;
};

TEST_F(UniversalConfiguration, APrinterBecomesWhatItsDeviceIs) {
    const struct {
        const WCHAR* szAddress;
        const char* szModel;
        bool bColour;
        DWORD dwMemory;
    } devices[] = {
        {SAMPLE_ADDRESS, "Sample Colour", true, 4096}, {MONO_DEVICE, "DX 4030", false, 512}, {COLOUR_DEVICE, "DX 2540c", true, 2048}};
    // All three run on one queue, so from the second on a device also has to replace the model and
    // memory of the one before it.
    for (const auto& [szAddress, szModel, bColour, dwMemory] : devices) {
        Connect(szAddress);
        EXPECT_TRUE(Configure()) << szModel;
        const State state = GetState();
        EXPECT_EQ(state.model, szModel);
        EXPECT_EQ(state.bColour, bColour) << szModel;
        EXPECT_FALSE(state.bForAllModels) << szModel;
        char szKnown[MAX_PATH] = {};
        EXPECT_STREQ(OpenUniversal()->GetUniversalLastKnownPrinterName(szKnown), szModel);
        EXPECT_STREQ(OpenUniversal()->GetUniversalLastKnownPrinterPort(szKnown), Utf8FromUtf16(szAddress).c_str());
        EXPECT_EQ(OpenUniversal()->GetPrinterSetup()->dwMemorySize, dwMemory) << szModel;
    }
    // Back on the first device the options must exceed FIRST_OPTION_ONLY, the value that a printer
    // gets when its model is unknown; so they were really found out.
    Connect(SAMPLE_ADDRESS);
    EXPECT_TRUE(Configure());
    EXPECT_GT(GetState().dwInstalledOptions, FIRST_OPTION_ONLY);
}

// What a device doesn't tell stays as it was, but never as it was with another model.
TEST_F(UniversalConfiguration, OptionsOfFormerDevicesAreForgotten) {
    Connect(SAMPLE_ADDRESS);
    ASSERT_TRUE(Configure());
    const DWORD dwInstalledOptions = GetState().dwInstalledOptions;
    Connect(MONO_DEVICE);
    ASSERT_TRUE(Configure());
    // Options left over from the sample device would show here as a value other than 0.
    EXPECT_EQ(GetState().dwInstalledOptions, 0u);
    Connect(SAMPLE_ADDRESS);
    ASSERT_TRUE(Configure());
    // The former value comes back because the device is asked again, not because it was kept: it
    // was 0 in between.
    EXPECT_EQ(GetState().dwInstalledOptions, dwInstalledOptions);
}

// The same bits are other devices' with another model.
TEST_F(UniversalConfiguration, OptionsOfANewModelAreItsOwn) {
    // These answers give the monochrome device options of its own, where the test before this one
    // found 0. Only the first entry needs to name std::pair; the bare braces after it take its
    // type.
    for (const auto& [szId, szAnswer] : {std::pair{".1.3.6.1.2.1.43.8.2.1.13.1.1", "Cassette 1"},
                                         {".1.3.6.1.2.1.43.8.2.1.13.1.2", "Cassette 2"},
                                         {".1.3.6.1.2.1.43.13.4.1.9.1.2", "#3"},
                                         {".1.3.6.1.2.1.43.13.4.1.9.1.3", "#4"}})
        SetAnswer("10.0.0.22", szId, szAnswer);
    ASSERT_TRUE(Configure());
    const State colour = GetState();
    Connect(MONO_DEVICE);
    ASSERT_TRUE(Configure());
    const State mono = GetState();
    EXPECT_NE(mono.dwInstalledOptions, 0u);
    // The second round starts from a printer that has been both models already, so anything that
    // piles up from one change to the next would show.
    for (int nRound = 0; nRound < 2; ++nRound) {
        Connect(SAMPLE_ADDRESS);
        // The second pass configures a printer that already fits its device, which must not change
        // anything.
        for (int n = 0; n < 2; ++n) {
            EXPECT_TRUE(Configure());
            EXPECT_EQ(GetState(), colour) << n;
        }
        Connect(MONO_DEVICE);
        EXPECT_TRUE(Configure());
        EXPECT_EQ(GetState(), mono);
    }
}

TEST_F(UniversalConfiguration, DevicesAreAskedInTheirVersion) {
    const struct {
        // The agent admits just what its line allows, so each case works only if the printer asks
        // in the matching way. With priv it demands encryption, with auth a signature is enough,
        // which is why the last case can have Enc off.
        const char *what, *szAccess;   // of the agent
        host::Text settings;
    } cases[] = {
        {"the usual community", "rocommunity public", u""},
        {"a community of its own", "rocommunity inside", u"<SNMPVersion>v1v2c</SNMPVersion><ReadCommunity>inside</ReadCommunity>"},
        {"a user", "createUser anna SHA \"first s3cret\" AES \"first s3cret\"\nrouser anna priv",
         u"<SNMPVersion>v3</SNMPVersion><UserName>anna</UserName><Pass>first s3cret</Pass><Auth>On</Auth><AuthMode>SHA</AuthMode>"
         u"<Enc>On</Enc><EncMode>AES</EncMode>"},
        {"a user with a longer sum", "createUser anna SHA-256 \"first s3cret\" AES \"first s3cret\"\nrouser anna priv",
         u"<SNMPVersion>v3</SNMPVersion><UserName>anna</UserName><Pass>first s3cret</Pass><Auth>On</Auth><AuthMode>SHA-256</AuthMode>"
         u"<Enc>On</Enc><EncMode>AES</EncMode>"},
        {"a user whose sum has its older name", "createUser anna SHA \"first s3cret\" AES \"first s3cret\"\nrouser anna auth",
         u"<SNMPVersion>v3</SNMPVersion><UserName>anna</UserName><Pass>first s3cret</Pass><Auth>On</Auth><AuthMode>SHA1</AuthMode>"
         u"<Enc>Off</Enc>"},
    };
    int nDevice = 30;
    for (const auto& [what, szAccess, settings] : cases) {
        const std::string address = "10.0.0." + std::to_string(++nDevice);
        // Has to stay alive until Configure is through; it ends with the round.
        const SnmpAgent agent(FindInBuild("agent/SampleColour.conf"), szAccess);
        host::AddPeer({.name = u"real", .addresses = {address}, .agent = agent.GetPlace()});
        Connect(WidenName(address.c_str()));
        // Comes after Connect because the settings belong to the printer, which has to be on its
        // new port by then, and before Configure, which asks with them.
        StoreSnmpSettings(*OpenUniversal(), settings);
        EXPECT_TRUE(Configure()) << what;
    }
}

TEST_F(UniversalConfiguration, ASmallDeviceIsntAskedMoreThanItCanTake) {
    ASSERT_TRUE(Configure());
    // The yardstick: what the sample device yields when nothing limits it.
    const State whole = GetState();
    const SnmpAgent agent(FindInBuild("agent/SampleColour.conf"));
    // Not the class SmallDevice declared further down, which isn't known yet at this point, but
    // one that is given the agent's place and has a place of its own. Declared after the agent, it
    // is also gone before the agent is.
    const SmallDevice device(agent.GetPlace());
    host::AddPeer({.name = u"small", .addresses = {"10.0.0.31"}, .agent = device.GetPlace()});
    Connect(u"10.0.0.31");
    host::Settings().timeScale = 0.1;   // the tool needs some seconds
    EXPECT_TRUE(Configure());
    EXPECT_EQ(GetState(), whole);
}

TEST_F(UniversalConfiguration, TheDeviceIsAskedWhereverThePortLeads) {
    // Ties the name WSD-4030 to 10.0.0.22. The WSD port in the table has no address of its own, so
    // "DX 4030" can be reached only through this entry.
    host::AddDiscoveredDevice({{{7, 7, 7, {7}}, 2, {u"WSD-4030"}},
                               {{0x656A3BB3, 0xECC0, 0x43FD, {0x84, 0x77, 0x4A, 0xE0, 0x40, 0x4A, 0x96, 0xCD}}, 12297, {u"10.0.0.22"}}});
    const struct {
        host::Port port;
        const char* szModel;
    } cases[] = {
        {{.name = u"Reception", .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = COLOUR_DEVICE},
         "DX 2540c"},
        {{.name = u"10.0.0.21_1", .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = MONO_DEVICE},
         "DX 4030"},
        {{.name = u"10.0.0.22_1", .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = SAMPLE_ADDRESS},
         "Sample Colour"},
        {{.name = u"WSD-4030", .monitor = u"WSD Port", .description = u"WSD Port"}, "DX 4030"},
        {{.name = u"\u041E\u0444\u0438\u0441 \u2013 1",
          .monitor = u"Standard TCP/IP Port",
          .description = u"Standard TCP/IP Port",
          .address = COLOUR_DEVICE},
         "DX 2540c"},
    };
    for (const auto& [port, szModel] : cases) {
        host::AddPort(port);
        host::AddQueue({.name = UNIVERSAL, .driver = u"Velmora Drun Universal", .port = port.name, .server = u""});
        EXPECT_TRUE(Configure()) << Utf8FromUtf16(port.name);
        EXPECT_EQ(GetState().model, szModel) << Utf8FromUtf16(port.name);
        // What is remembered is the port's name, such as "Reception", not the address behind it.
        // The comparison is in UTF-16, so the last case also shows that letters beyond ASCII
        // survive.
        EXPECT_EQ(OpenUniversal()->ReadPrinterValue("UniversalLastKnownPrinterPort").GetText(), port.name);
    }
}

TEST_F(UniversalConfiguration, UnknownModelsGetAFileForAllModelsAndTheFirstOption) {
    const struct {
        const char* what;
        const WCHAR* szAddress;
        const char* szModel;   // as the device tells it
        bool bColour;
    } cases[] = {
        {"a new colour model", COLOUR_DEVICE, "DX 9999c", true},
        {"a new monochrome model", MONO_DEVICE, "DX 9999", false},
        {"another maker's", FOREIGN_DEVICE, "", false},
    };
    for (const auto& [what, szAddress, szModel, bColour] : cases) {
        // Every case starts from a known model with options of its own, so the file for all models
        // and the single option can't be left over from the case before.
        Connect(SAMPLE_ADDRESS);
        ASSERT_TRUE(Configure());
        SetAnswer(Utf8FromUtf16(szAddress), MODEL, szModel);
        // With an empty model the description is left alone, so the other maker's device goes on
        // describing itself in its own words.
        if (*szModel) SetAnswer(Utf8FromUtf16(szAddress), DESCRIPTION, szModel);
        Connect(szAddress);
        // False although the state changes: the printer prints with the file for all models, but
        // it isn't configured for its device.
        EXPECT_FALSE(Configure()) << what;
        const State state = GetState();
        EXPECT_TRUE(state.bForAllModels) << what;
        EXPECT_EQ(state.bColour, bColour) << what;
        EXPECT_EQ(state.dwInstalledOptions, FIRST_OPTION_ONLY) << what;
    }
}

TEST_F(UniversalConfiguration, AnUnknownModelThatCantBeStoredIsNoSuccess) {
    ASSERT_TRUE(Configure());
    const State before = GetState();
    Connect(FOREIGN_DEVICE);
    // Plays a tool that finds a model while the printer's data can't be read. The status is
    // written last, because it tells the driver that the rest is there.
    host::OnStart(DRIVER_FOLDER + host::Text(u"vact2.exe"), [](const host::Started&, auto&) {
        const RegKey hKey = CreateRegKey(HKEY_CURRENT_USER, u"Software\\Velmora Drun\\BIDI Support\\Sample Universal");
        // 14 bytes are the 13 characters of the name and the terminating zero.
        RegSetValueExA(hKey.get(), "ModelName", 0, REG_SZ, AsBytes("Other Maker 7").data(), 14);
        host::Fail("GetPrinterDataW", ERROR_ACCESS_DENIED, 0, 1000);   // before the driver hears that it can store what was found out
        // The one byte taken from the empty text is its terminating zero, which is the status of a
        // tool that has finished.
        RegSetValueExA(hKey.get(), "Status", 0, REG_BINARY, AsBytes("").data(), 1);
        return 0u;
    });
    EXPECT_EQ(RunSilentAutoConfig(*OpenUniversal(), TRUE, FALSE), AutoConfigResult::Silent);
    // Error 0 lifts the failure, so that GetState reads the printer undisturbed.
    host::Fail("GetPrinterDataW", 0, 0, 0);
    EXPECT_EQ(GetState(), before);
}

TEST_F(UniversalConfiguration, ASilentDeviceChangesNothing) {
    ASSERT_TRUE(Configure());
    const State before = GetState();
    Connect(SILENT_DEVICE);
    // Silence isn't the same as an unknown model: here the former model and its options stay, and
    // the printer must not fall back to the file for all models.
    EXPECT_FALSE(Configure());
    const State state = GetState();
    EXPECT_EQ(state.model, before.model);
    EXPECT_FALSE(state.bForAllModels);
    EXPECT_EQ(state.dwInstalledOptions, before.dwInstalledOptions);
}

TEST_F(UniversalConfiguration, AConfiguredPrinterOfOneDeviceKeepsItsModel) {
    Connect(MONO_DEVICE);
    // Set up for "Sample Colour" and marked as configured, while "DX 4030" is at the port. The
    // printer's own model wins, including its colour.
    Bind("Sample Colour", true);
    EXPECT_FALSE(Configure());
    EXPECT_EQ(GetState().model, "Sample Colour");
    EXPECT_TRUE(GetState().bColour);
}

TEST_F(UniversalConfiguration, WithoutTheToolTheDeviceStillTellsItsModel) {
    Connect(MONO_DEVICE);
    Bind("DX 4030", false);
    std::filesystem::remove(PlatformPath(DRIVER_FOLDER + host::Text(u"vact2.exe")));
    const PrinterData pPrinter = OpenUniversal();
    // A mark in the open printer only. If SaveData wrote this setup as it is, the 3 would turn up
    // in the printer opened at the end.
    pPrinter->GetPrinterSetup()->dwMemorySize = 3;
    CVSACT device(*pPrinter);
    // The steps are called singly because Configure would stop at this false and never reach
    // SaveData.
    EXPECT_FALSE(device.SilentAutoConfig(TRUE, FALSE));
    EXPECT_TRUE(device.SaveData(TRUE));
    EXPECT_TRUE(host::TakeStarted().empty());
    EXPECT_EQ(GetState().model, "DX 4030");
    EXPECT_FALSE(GetState().bForAllModels);
    EXPECT_NE(OpenUniversal()->GetPrinterSetup()->dwMemorySize, 3u) << "nothing was found out that could be saved";
}

TEST_F(UniversalConfiguration, TheDevicesWordComesFirstWhenTheToolTellsNoModel) {
    const auto configureWithoutModel = [](const char* szModel) {   // null: without the tool
        const host::Text tool = DRIVER_FOLDER + host::Text(u"vact2.exe");
        if (!szModel) std::filesystem::remove(PlatformPath(tool));
        // With null the handler must not run at all, since strlen can't take null; so that round
        // also relies on a removed tool not being started.
        host::OnStart(tool, [=](const host::Started&, auto&) {
            const RegKey hKey = CreateRegKey(HKEY_CURRENT_USER, u"Software\\Velmora Drun\\BIDI Support\\Sample Universal");
            // The size includes the terminating zero: 1 byte for the empty name, 3 for the two
            // blanks.
            RegSetValueExA(hKey.get(), "ModelName", 0, REG_SZ, reinterpret_cast<const BYTE*>(szModel),
                           static_cast<DWORD>(std::strlen(szModel) + 1));
            RegSetValueExA(hKey.get(), "Status", 0, REG_BINARY, AsBytes("").data(), 1);
            return 0u;
        });
        // Neither Init nor SaveData is called, so a new model seen afterwards was stored by
        // SilentAutoConfig itself.
        EXPECT_FALSE(CVSACT(*OpenUniversal()).SilentAutoConfig(TRUE, FALSE));
    };
    ASSERT_TRUE(Configure());
    const State before = GetState();
    // The cast gives all three entries one type; a plain nullptr would keep the list's type from
    // being deduced.
    for (const char* szModel : {"", "  ", static_cast<const char*>(nullptr)}) {
        const testing::ScopedTrace trace(__FILE__, __LINE__, szModel ? "\"" + std::string(szModel) + "\"" : "no tool");
        // First with the device unchanged, where nothing may change, then on another port, where
        // the device's own word has to replace the model.
        configureWithoutModel(szModel);
        EXPECT_EQ(GetState(), before);
        Connect(COLOUR_DEVICE);
        configureWithoutModel(szModel);
        EXPECT_EQ(GetState().model, "DX 2540c");
        EXPECT_FALSE(GetState().bForAllModels);
        Connect(SAMPLE_ADDRESS);
        // The round has replaced the tool's handler and, with null, removed its file; both are put
        // back so that the next round starts from a fully configured sample printer.
        Put(DRIVER_FOLDER + host::Text(u"vact2.exe"), "program");
        PlayConfigurationTool();
        ASSERT_TRUE(Configure());
    }
    // Now neither the tool nor the device names a model, so the last known state has to stay.
    Connect(SILENT_DEVICE);
    configureWithoutModel("");
    EXPECT_EQ(GetState(), before);
}

// It can't be started, or ends before it has begun: then it is as if there were none.
TEST_F(UniversalConfiguration, AToolThatDoesntBeginLeavesTheModelToTheDevice) {
    const host::Text tool = DRIVER_FOLDER + host::Text(u"vact2.exe");
    const auto end = [](bool bBegins) {
        // Copies bBegins, because this handler runs long after the call of end has returned.
        return [=](const host::Started&, auto&) {
            constexpr BYTE WORKING = 0xFF;
            const RegKey hKey = CreateRegKey(HKEY_CURRENT_USER, u"Software\\Velmora Drun\\BIDI Support\\Sample Universal");
            if (bBegins) RegSetValueExA(hKey.get(), "Status", 0, REG_BINARY, &WORKING, 1);
            return 1u;
        };
    };
    // The status makes the difference. A tool that exits without having written it counts as
    // absent, and the device's "DX 4030" is taken; one that wrote 0xFF and then died leaves the
    // former "Sample Colour" and the result Silent.
    const struct {
        const char* what;
        std::function<void()> prepare;
        const char* szModel;
        AutoConfigResult result;
    } cases[] = {{"can't be started", [&] { host::RefuseStart(tool, ERROR_ACCESS_DENIED); }, "DX 4030", AutoConfigResult::NewModel},
                 {"ends at once", [&] { host::OnStart(tool, end(false)); }, "DX 4030", AutoConfigResult::NewModel},
                 {"ends at work", [&] { host::OnStart(tool, end(true)); }, "Sample Colour", AutoConfigResult::Silent}};
    for (const auto& [what, prepare, szModel, result] : cases) {
        // Undoes the refusal or the handler of the case before, or the configuration of the sample
        // device that follows would fail.
        PlayConfigurationTool();
        Connect(SAMPLE_ADDRESS);
        ASSERT_TRUE(Configure());
        Connect(MONO_DEVICE);
        prepare();
        const PrinterData pPrinter = OpenUniversal();
        // Set so that the last check can see it cleared: a new model takes the mark away, while a
        // silent outcome leaves it.
        pPrinter->SetUniversalDeviceConfigOnce(TRUE);
        EXPECT_EQ(RunSilentAutoConfig(*pPrinter, TRUE, FALSE), result) << what;
        EXPECT_EQ(GetState().model, szModel) << what;
        EXPECT_EQ(pPrinter->GetUniversalDeviceConfigOnce(), result == AutoConfigResult::Silent) << what << ": a new model's are asked for";
    }
}

TEST_F(UniversalConfiguration, ThePrintersNameServesWhileNoModelIsKnown) {
    constexpr char16_t NAMED[] = u"Our DX 4030";
    AddNetworkPort(SILENT_DEVICE);
    // Neither tool nor device helps here, so only the name is left: "Our DX 4030" contains a
    // model, while the other name leads to the file for all models.
    for (const WCHAR* szName : {UNIVERSAL, NAMED}) {
        host::AddQueue({.name = szName, .driver = u"Velmora Drun Universal", .port = SILENT_DEVICE, .server = u""});
        std::filesystem::remove(PlatformPath(DRIVER_FOLDER + host::Text(u"vact2.exe")));
        EXPECT_FALSE(CVSACT(*OpenUniversal(szName)).SilentAutoConfig(TRUE, FALSE));
        const State state = GetState(szName);
        // Compares pointers, not texts; this works because the loop hands on UNIVERSAL itself.
        EXPECT_EQ(state.bForAllModels, szName == UNIVERSAL);
        if (szName == UNIVERSAL)
            EXPECT_EQ(state.dwMemory, 4u);
        else
            EXPECT_EQ(state.model, "DX 4030");
    }
}

// Without the tool nobody tells its options, but a silent device may still tell its model.
TEST_F(UniversalConfiguration, OnlyADeviceThatHasToldItsModelIsDoneWith) {
    std::filesystem::remove(PlatformPath(DRIVER_FOLDER + host::Text(u"vact2.exe")));
    for (const auto& [szAddress, outcome] :
         {std::pair{SILENT_DEVICE, CVSACT::Outcome::Silent}, {MONO_DEVICE, CVSACT::Outcome::ModelOnly}}) {
        Connect(szAddress);
        const PrinterData pPrinter = OpenUniversal();
        CVSACT device(*pPrinter);
        // False for both devices, so callers that must tell silence from a model without options
        // have to ask GetOutcome.
        EXPECT_FALSE(device.SilentAutoConfig(TRUE, FALSE));
        EXPECT_EQ(device.GetOutcome(), outcome);
    }
}

TEST_F(UniversalConfiguration, APrinterMadeForOneDeviceKeepsItsModelBeforeItsFirstSheet) {
    Connect(MONO_DEVICE);
    // Not yet marked as configured, unlike in AConfiguredPrinterOfOneDeviceKeepsItsModel; the bond
    // to one device alone must be enough to refuse "DX 4030".
    Bind("Sample Colour", false);
    const State before = GetState();
    const PrinterData pPrinter = OpenUniversal();
    CVSACT device(*pPrinter);
    EXPECT_FALSE(device.SilentAutoConfig(TRUE, FALSE));
    EXPECT_EQ(device.GetOutcome(), CVSACT::Outcome::OtherModel);
    EXPECT_EQ(GetState(), before);
    // Once the matching device is at the port the same printer can be configured, so the refusal
    // before has left nothing behind that blocks it.
    Connect(SAMPLE_ADDRESS);
    EXPECT_TRUE(Configure());
    EXPECT_EQ(GetState().model, "Sample Colour");
}

TEST_F(UniversalConfiguration, APrinterMadeForAnotherMakersDeviceKeepsItsName) {
    AddNetworkPort(FOREIGN_DEVICE);
    ASSERT_EQ(AddPrinterForDevice(*OpenUniversal(), {u"Other", FOREIGN_DEVICE, u"Other Maker 7"}), u"Other");
    // The second round differs by the mark set at the end of the first: the name must hold before
    // and after the printer counts as configured.
    for (const char* what : {"its first sheet", "later"}) {
        const PrinterData pPrinter = OpenUniversal(u"Other");
        CVSACT device(*pPrinter);
        EXPECT_FALSE(device.SilentAutoConfig(TRUE, FALSE)) << what;
        EXPECT_EQ(device.GetOutcome(), CVSACT::Outcome::ModelOnly) << what;
        EXPECT_EQ(GetState(u"Other").model, "Other Maker 7") << what;
        pPrinter->SetUniversalDeviceConfigOnce(TRUE);
    }
}

TEST_F(UniversalConfiguration, TheToolsModelCountsWhenTheDeviceIsSilentOtherwise) {
    ASSERT_TRUE(Configure());
    Connect(SILENT_DEVICE);
    // Unlike the tools above that tell just a model, this one also leaves a report and both lists
    // of trays, so Configure can succeed although the device itself says nothing.
    host::OnStart(DRIVER_FOLDER + host::Text(u"vact2.exe"), [](const host::Started&, auto&) {
        const RegKey hKey = CreateRegKey(HKEY_CURRENT_USER, u"Software\\Velmora Drun\\BIDI Support\\Sample Universal");
        const host::Bytes device(sizeof(TOOL_RETURN_VAL));
        RegSetValueExA(hKey.get(), "ModelName", 0, REG_SZ, AsBytes("DX 4030").data(), 8);
        RegSetValueExA(hKey.get(), "ReturnVal", 0, REG_BINARY, device.data(), static_cast<DWORD>(device.size()));
        // The values exist but hold no bytes, which stands for a device without trays to tell.
        for (const char* szValue : {"IntrayVal", "OuttrayVal"}) RegSetValueExA(hKey.get(), szValue, 0, REG_BINARY, AsBytes("").data(), 0);
        RegSetValueExA(hKey.get(), "Status", 0, REG_BINARY, AsBytes("").data(), 1);
        return 0u;
    });
    EXPECT_TRUE(Configure());
    EXPECT_EQ(GetState().model, "DX 4030");
}

// ---- a device that falls silent --------------------------------------------------------------------------------------------------------

// A small printer: it answers one question at a time, has room for some more, and loses the others.
class SmallDevice {
public:
    std::map<std::string, std::string> answers;   // by object id
    bool bToldWhenSilent = false;                 // by its discovery module
    int nLeft = 0;                                // answers until it is silent altogether
    std::string lostId;                           // what it doesn't answer ...
    int nLost = 0;                                // ... so many times

    // Called from several threads at once. The counter goes up before the lock is taken, so
    // nWaiting includes this question, the one being answered and those in the queue. Up to 8 are
    // served in turn, 100 milliseconds each, as the lock is held while sleeping; a ninth gets
    // silence.
    std::optional<std::string> Answer(const std::string& id) {
        constexpr int ROOM = 8;
        constexpr DWORD TIME = 100;   // milliseconds
        // No value means that silence is reported as such; an empty text is also what an unknown
        // object gets, so the driver can't tell the two apart.
        const std::optional<std::string> silence = bToldWhenSilent ? std::nullopt : std::optional<std::string>("");
        const int nWaiting = ++m_nWaiting;
        const std::lock_guard guard(m_atWork);
        m_nMost = std::max(m_nMost, nWaiting);
        if (nWaiting <= ROOM) Sleep(TIME);
        --m_nWaiting;
        // Noted even if the question is then lost, so the tests learn everything that was asked.
        m_asked.insert(id);
        // nLost goes down only when lostId is asked: with 1 the first question is lost and its
        // repetition answered.
        if (nWaiting > ROOM || (id == lostId && nLost-- > 0)) return silence;
        const auto answer = answers.find(id);
        // nLeft is tested before it goes down: with 2 left, two questions are answered and the
        // third meets silence, as do those after it.
        const bool bKnown = answer != answers.end();
        // Who doesn't tell silence has the same for it and for what the device hasn't got.
        if ((bKnown || bToldWhenSilent) && nLeft-- <= 0) return silence;
        if (!bKnown) return "";
        // "#3" becomes the single character with code 3; other answers are passed on as they
        // stand.
        return answer->second.starts_with('#') ? std::string(1, static_cast<char>(std::stoi(answer->second.substr(1)))) : answer->second;
    }
    // Hands over what has gathered since the last call and starts afresh. Like TakeMost it takes
    // no lock, so call it between configurations, not during one.
    std::set<std::string> TakeAsked() { return std::exchange(m_asked, {}); }   // object ids
    int TakeMost() { return std::exchange(m_nMost, 0); }                       // questions at a time

private:
    std::mutex m_atWork;   // for all others
    std::atomic<int> m_nWaiting = 0;
    std::set<std::string> m_asked;
    int m_nMost = 0;
};
// Global because AnswerAsDevice is a plain function that carries no state. The mutex and the
// atomic counter forbid copying and moving, so SetUp builds each test's device in place.
std::optional<SmallDevice> g_device;

// Ignores the address: whatever is asked, g_device answers. The tests therefore exchange the
// device by loading other answers while the port stays the same.
std::optional<std::string> AnswerAsDevice(const std::string&, const std::string& objectId, const std::string&) {
    return g_device->Answer(objectId.starts_with('.') ? objectId : '.' + objectId);
}

class FallingSilent : public UniversalConfiguration {
protected:
    // More answers than a configuration asks for, so the count doesn't run out; as FOR_GOOD it
    // makes a question stay lost through all repetitions.
    static constexpr int AWAKE = 1'000'000, FOR_GOOD = AWAKE;

    void SetUp() override {
        UniversalConfiguration::SetUp();
        UseAnswers(AnswerAsDevice);
        // Has to come before TakeAnswersOf, which writes into the device.
        g_device.emplace().nLeft = AWAKE;
        TakeAnswersOf("10.0.0.11");
    }

    // Replaces all answers by those of one address in the table. A line holds address, object id
    // and answer, and the answer runs to the end of the line, blanks included. Lines with fewer
    // fields are skipped; of two with the same id the later counts.
    static void TakeAnswersOf(const std::string& address) {
        g_device->answers.clear();
        std::istringstream table(Content(host::Text(DRIVER_FOLDER) + u"QvDiscover.txt"));
        for (std::string line; std::getline(table, line);) {
            std::istringstream fields(line);
            std::string host, id, answer;
            if (fields >> host >> id && host == address && std::getline(fields >> std::ws, answer)) g_device->answers[id] = answer;
        }
    }
};

TEST_F(FallingSilent, LeavesThePrinterAsItWas) {
    const struct {
        const char *what, *szBound;   // the model that the printer is made for; null: it goes with its device
        const char* szDevice;         // that is at its address now
        bool bTold;                   // by its discovery module
    } cases[] = {{"the same device", nullptr, "10.0.0.11", false},
                 {"a new device", nullptr, "10.0.0.22", false},
                 {"a new device whose silence is told", nullptr, "10.0.0.22", true},
                 {"just set up", "Sample Colour", "10.0.0.11", false}};
    for (const auto& [what, szBound, szDevice, bTold] : cases) {
        g_device->nLeft = AWAKE;
        g_device->bToldWhenSilent = bTold;
        Connect(SAMPLE_ADDRESS);
        TakeAnswersOf("10.0.0.11");
        ASSERT_TRUE(Configure()) << what;
        if (szBound) Bind(szBound, false);
        // Taken after Bind, so that the bond itself isn't mistaken for a change.
        const State before = GetState();
        TakeAnswersOf(szDevice);
        int nAnswers = 0;
        // Lets the device fall silent after 0, 1, 2 answers and so on until a configuration gets
        // through. Each attempt that fails must leave the stored state and the open printer
        // untouched, wherever it broke off.
        for (;; ++nAnswers) {
            g_device->nLeft = nAnswers;
            const PrinterData pPrinter = OpenUniversal();
            if (Configure(*pPrinter)) break;
            ASSERT_EQ(GetState(), before) << what << " after " << nAnswers << " answers";
            ASSERT_EQ(pPrinter->ViewPrinterSetup()->dwInstalledOptions, before.dwInstalledOptions) << what << ", in its sheet";
        }
        // With fewer failed attempts the loop would hardly have tested a break in the middle.
        EXPECT_GT(nAnswers, 4) << what;
        g_device->nLeft = AWAKE;
        EXPECT_TRUE(Configure()) << what;
        EXPECT_EQ(GetState().model, g_device->answers[MODEL]) << what;
        if (g_device->answers[MODEL] == before.model) { EXPECT_EQ(GetState(), before) << what; }
    }
}

// Where the device itself doesn't tell its model, the tool may: then the printer is what the device is, else what it was.
TEST_F(FallingSilent, ForOneQuestionIsntAnAnswerToIt) {
    g_device->bToldWhenSilent = true;
    Connect(SAMPLE_ADDRESS);
    // Brings the printer to a known state with a device that loses nothing; lostId may stay set,
    // since nLost is 0.
    const auto configureFor = [](const char* szDevice) {
        g_device->nLost = 0;
        TakeAnswersOf(szDevice);
        EXPECT_TRUE(Configure());
        return GetState();
    };
    for (const char* szDevice : {"10.0.0.22", "10.0.0.11"}) {
        // Drops what was asked earlier, so that the next TakeAsked returns just the questions of
        // the one complete run.
        g_device->TakeAsked();
        const State whole = configureFor(szDevice);
        const std::set<std::string> questions = g_device->TakeAsked();
        const State before = configureFor("10.0.0.11");
        int nSilent = 0;
        for (const std::string& id : questions) {
            TakeAnswersOf(szDevice);
            g_device->lostId = id;
            g_device->nLost = FOR_GOOD;
            const bool bDone = Configure();
            // Nothing in between is allowed: a run that succeeds without this answer must reach
            // the full result, and one that fails must leave the sample printer.
            EXPECT_EQ(GetState(), bDone ? whole : before) << szDevice << " " << id;
            nSilent += !bDone;
            // Only a success has changed the printer, so only then does it need to be brought back
            // for the next question.
            if (bDone) configureFor("10.0.0.11");
        }
        EXPECT_GE(nSilent, 9) << szDevice;
    }
    const State before = configureFor("10.0.0.11");
    for (const std::string& id : g_device->TakeAsked()) {
        g_device->lostId = id;
        // Lost once, the question must be asked again, and the result must be the same as without
        // the loss.
        g_device->nLost = 1;
        EXPECT_TRUE(Configure()) << id << " was asked only once";
        EXPECT_EQ(GetState(), before) << id;
    }
    // Covers the whole test, as the highest count is taken here for the first time. The device has
    // room for 8, so the driver stays well below what would make it lose questions.
    EXPECT_LE(g_device->TakeMost(), 3) << "more than a small device can take";
}

}   // namespace
