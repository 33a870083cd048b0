#include "common/Files.h"
#include "common/Handles.h"
#include "common/TextConvert.h"
#include "host/ConfigurationTool.h"
#include "samples/agent/SnmpAgent.h"
#include "tests/universal/UniversalPrinter.h"
#include "universal/setup/CVSACT.h"
#include "universal/setup/InstalledOptions.h"

namespace {

constexpr WCHAR COLOUR_DEVICE[] = u"10.0.0.21", MONO_DEVICE[] = u"10.0.0.22", FOREIGN_DEVICE[] = u"10.0.0.24",
                SILENT_DEVICE[] = u"10.0.0.13";
constexpr char MODEL[] = ".1.3.6.1.4.1.52147.43.5.1.1.1.1", DESCRIPTION[] = ".1.3.6.1.2.1.25.3.2.1.3.1";

class UniversalConfiguration : public UniversalPrinter {
protected:
    void SetUp() override {
        UniversalPrinter::SetUp();
        Put(DRIVER_FOLDER + host::Text(u"vact2.exe"), "program");
        PlayConfigurationTool();
        host::Settings().timeScale = 0.01;
    }

    static void Connect(const host::Text& address) {
        AddNetworkPort(address);
        host::AddQueue({.name = UNIVERSAL, .driver = u"Velmora Drun Universal", .port = address, .server = u""});
    }
    // For one device, as the user has it set up; its model stays once it was configured.
    static void Bind(const char* szModel, bool bConfigured) {
        const PrinterData pPrinter = OpenUniversal();
        pPrinter->UpdateUniversalModelDataFile(szModel);
        pPrinter->SetPrinterRegData("UniversalDriverOFF", REG_DWORD, &TURNED_ON, sizeof TURNED_ON);
        pPrinter->SetUniversalDeviceConfigOnce(bConfigured);
    }
    static bool Configure(CPrinterData& printer) {
        CVSACT device(printer);
        return device.Init() && device.SilentAutoConfig(TRUE, FALSE) && device.SaveData(TRUE);
    }
    static bool Configure() { return Configure(*OpenUniversal()); }

    struct State {
        std::string model;
        bool bColour, bForAllModels;
        DWORD dwInstalledOptions;
    };
    static State GetState() {
        const PrinterData pPrinter = OpenUniversal();
        char szModel[MAX_PATH] = {};
        return {pPrinter->GetUniversalModelName(szModel), pPrinter->GetModelHeader()->Flags1.ColorDevice != 0,
                pPrinter->IsUniversalMDXFile() != 0, pPrinter->GetPrinterSetup()->dwInstalledOptions};
    }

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
    EXPECT_EQ(GetState().dwInstalledOptions, 0u);
    Connect(SAMPLE_ADDRESS);
    ASSERT_TRUE(Configure());
    EXPECT_EQ(GetState().dwInstalledOptions, dwInstalledOptions);
}

TEST_F(UniversalConfiguration, DevicesAreAskedInTheirVersion) {
    const struct {
        const char *what, *szAccess;   // of the agent
        host::Text settings;
    } cases[] = {
        {"the usual community", "rocommunity public", u""},
        {"a community of its own", "rocommunity inside", u"<SNMPVersion>v1v2c</SNMPVersion><ReadCommunity>inside</ReadCommunity>"},
        {"a user", "createUser anna SHA \"first s3cret\" AES \"first s3cret\"\nrouser anna priv",
         u"<SNMPVersion>v3</SNMPVersion><UserName>anna</UserName><Pass>first s3cret</Pass><Auth>On</Auth><AuthMode>SHA</AuthMode>"
         u"<Enc>On</Enc><EncMode>AES</EncMode>"},
    };
    int nDevice = 30;
    for (const auto& [what, szAccess, settings] : cases) {
        const std::string address = "10.0.0." + std::to_string(++nDevice);
        const SnmpAgent agent(FindInBuild("agent/SampleColour.conf"), szAccess);
        host::AddPeer({.name = u"real", .addresses = {address}, .agent = agent.GetPlace()});
        Connect(WidenName(address.c_str()));
        StoreSnmpSettings(*OpenUniversal(), settings);
        EXPECT_TRUE(Configure()) << what;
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
        Connect(SAMPLE_ADDRESS);
        ASSERT_TRUE(Configure());
        SetAnswer(Utf8FromUtf16(szAddress), MODEL, szModel);
        if (*szModel) SetAnswer(Utf8FromUtf16(szAddress), DESCRIPTION, szModel);
        Connect(szAddress);
        EXPECT_FALSE(Configure()) << what;
        const State state = GetState();
        EXPECT_TRUE(state.bForAllModels) << what;
        EXPECT_EQ(state.bColour, bColour) << what;
        EXPECT_EQ(state.dwInstalledOptions, FIRST_OPTION_ONLY) << what;
    }
}

TEST_F(UniversalConfiguration, ASilentDeviceChangesNothing) {
    ASSERT_TRUE(Configure());
    const State before = GetState();
    Connect(SILENT_DEVICE);
    EXPECT_FALSE(Configure());
    const State state = GetState();
    EXPECT_EQ(state.model, before.model);
    EXPECT_FALSE(state.bForAllModels);
    EXPECT_EQ(state.dwInstalledOptions, before.dwInstalledOptions);
}

TEST_F(UniversalConfiguration, AConfiguredPrinterOfOneDeviceKeepsItsModel) {
    Connect(MONO_DEVICE);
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
    pPrinter->GetPrinterSetup()->dwMemorySize = 3;
    CVSACT device(*pPrinter);
    EXPECT_FALSE(device.SilentAutoConfig(TRUE, FALSE));
    EXPECT_TRUE(device.SaveData(TRUE));
    EXPECT_TRUE(host::TakeStarted().empty());
    EXPECT_EQ(GetState().model, "DX 4030");
    EXPECT_FALSE(GetState().bForAllModels);
    EXPECT_NE(OpenUniversal()->GetPrinterSetup()->dwMemorySize, 3u) << "nothing was found out that could be saved";
}

TEST_F(UniversalConfiguration, ThePrintersNameServesWhenTheToolTellsNoModel) {
    host::OnStart(DRIVER_FOLDER + host::Text(u"vact2.exe"), [](const host::Started&, auto&) {
        const RegKey hKey = CreateRegKey(HKEY_CURRENT_USER, u"Software\\Velmora Drun\\BIDI Support\\Sample Universal");
        RegSetValueExA(hKey.get(), "ModelName", 0, REG_SZ, AsBytes("").data(), 1);
        RegSetValueExA(hKey.get(), "Status", 0, REG_BINARY, AsBytes("").data(), 1);
        return 0u;
    });
    Connect(SILENT_DEVICE);
    EXPECT_FALSE(Configure());
    EXPECT_TRUE(GetState().bForAllModels);
    EXPECT_EQ(OpenUniversal()->GetPrinterSetup()->dwMemorySize, 4u);

    Bind("DX 4030", false);
    EXPECT_FALSE(Configure());
    EXPECT_EQ(GetState().model, "DX 4030") << "a printer for one device may have any name";
    EXPECT_FALSE(GetState().bForAllModels);
}

}   // namespace
