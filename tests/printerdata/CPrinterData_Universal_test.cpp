/*
 * Tests the universal driver, which serves many device models by extracting the file of a chosen
 * model from a shared database into a work folder. The fixture writes the model list, the database
 * and six generic model files, then adds a printer that depends on them. Tests bind the printer to
 * a model by name and open it again, because the binding has to outlive the object. Colour tells
 * the extracted model from the generic ones, whose print speeds differ. Further tests cover state
 * in the registry, port kinds, device queries and the choice of the work folder.
 */
#include <chrono>
#include <fstream>
#include <map>
#include "modeldata/ModelCache.h"
#include "samples/writers/ModelWriters.h"
#include "tests/printerdata/ModelTest.h"

namespace {

// The universal driver with a database of two models, and generic models that only tell their own name apart.
class UniversalDriver : public ModelTest {
protected:
    static constexpr char16_t OWN_DRIVER[] = u"Velmora Drun Universal";

    void SetUp() override {
        ModelTest::SetUp();
        WriteDatabase({{"COLOUR", u"SMPC1412.XML"}, {"MONO", u"SMPM1120.XML"}});
        // Each line has a model, its maker code and pairs of database entry and file to make. C
        // 100 has two pairs, and the tests expect the first. P 100 points to an entry that the
        // database lacks.
        WriteDriverFile(u"UNI.DAT",
                        "S,C 100,1,QV,COLOUR.MDL,C100.MDX,MONO.MDL,C100J.MDX\r\n"
                        "S,M 100,1,V,MONO.MDL,M100.MDX\r\n"
                        "S,P 100,1,OEM,ABSENT.MDL,P100.MDX\r\n");
        // Print speed n goes into QVUPDn0.MDX, so a loaded speed of 3 proves that QVUPD30.MDX was
        // read.
        for (WORD n = 1; n <= 6; ++n) {
            ModelRecordArray records;
            records.Add<MD_BASE>(MD_KIND_BASE, 0)->PrintSpeed = n;
            WriteModel(u"QVUPD" + host::Text(1, u'0' + n) + u"0.MDX", Join(records));
        }
        AddUniversalPrinter();
    }

    static void WriteDatabase(const std::map<const char*, host::Text>& descriptions) {
        UdmWriter database;
        for (const auto& [name, description] : descriptions) {
            std::vector<BYTE> model = LoadModelDescription("Test", (DRIVER_FOLDER + description).c_str());
            database.AddModel(name, ModelBlock(model));
        }
        WriteDriverFile(u"UNI.MDU", database.GetRecordFile());
        WriteDriverFile(u"UNI.BIN", database.GetModelIndex());
    }

    static void AddUniversalPrinter(const host::Text& dataFile = u"QVUPD10.MDX", const host::Text& driver = OWN_DRIVER) {
        AddPrinter(dataFile, driver, {u"UNI.MDU", u"UNI.BIN", u"UNI.DAT"});
    }

    // Zero stands for no model at all, which is why the generic models count from 1.
    static WORD GetPrintSpeed(CPrinterData& printerData) {
        const MD_BASE* pBase = printerData.GetModelHeader();
        return pBase ? pBase->PrintSpeed : 0;
    }
    static bool IsColour(CPrinterData& printerData) {
        const MD_BASE* pBase = printerData.GetModelHeader();
        return pBase && pBase->Flags1.ColorDevice;
    }
    static host::Text GetWorkFolder() {
        WCHAR szFolder[MAX_PATH] = {};
        EXPECT_TRUE(Open(PRINTER)->GetWorkFolder(szFolder, MAX_PATH));
        return szFolder;
    }
};

TEST_F(UniversalDriver, MakesTheFileOfTheModelThatItIsBoundTo) {
    const std::filesystem::path file = PlatformPath((GetWorkFolder() + u"C100.MDX").c_str());
    {
        const PrinterData pPrinterData = Open(PRINTER);
        EXPECT_FALSE(IsColour(*pPrinterData));
        EXPECT_TRUE(pPrinterData->UpdateUniversalModelDataFile("C 100"));
        EXPECT_TRUE(IsColour(*pPrinterData));
        EXPECT_FALSE(pPrinterData->IsUniversalMDXFile());
        EXPECT_EQ(pPrinterData->GetCurrentUniversalModelName(), host::Text(u"C 100"));
    }
    EXPECT_TRUE(IsColour(*Open(PRINTER)));
    EXPECT_TRUE(std::filesystem::remove(file));   // as users clear their temporary files
    EXPECT_TRUE(IsColour(*Open(PRINTER)));
    EXPECT_TRUE(std::filesystem::exists(file));

    // A file cut to 0, 10 or 1000 bytes must be noticed and made anew, which the size above 1000
    // shows.
    for (const std::size_t cbLeft : {0, 10, 1000}) {   // as a full disk leaves it
        std::filesystem::resize_file(file, cbLeft);
        EXPECT_TRUE(IsColour(*Open(PRINTER))) << cbLeft;
        EXPECT_GT(std::filesystem::file_size(file), 1000u);
    }
    const std::filesystem::path database = PlatformPath((DRIVER_FOLDER + host::Text(u"UNI.MDU")).c_str()), aside = database.string() + "1";
    std::filesystem::rename(database, aside);
    // With neither a whole file nor a database some model must still load. This fallback must not
    // replace the binding: once the database is back, the colour model returns.
    std::filesystem::resize_file(file, 10);
    EXPECT_TRUE(Open(PRINTER)->GetModelHeader()) << "the driver's own model serves instead";
    std::filesystem::rename(aside, database);
    EXPECT_TRUE(IsColour(*Open(PRINTER)));

    // The one that is there stays in use when the databases are gone.
    std::filesystem::remove(PlatformPath((DRIVER_FOLDER + host::Text(u"UNI.MDU")).c_str()));
    const PrinterData pPrinterData = Open(PRINTER);
    EXPECT_TRUE(pPrinterData->UpdateUniversalModelDataFile("C 100"));
    EXPECT_TRUE(IsColour(*pPrinterData));
}

// Each TEMP folder stands for one user and gets its own copy of C100.MDX. The copies must follow
// an upgrade, and must not turn colour again when the model, the list or the database is gone.
TEST_F(UniversalDriver, EveryUsersModelFollowsTheDriversDatabase) {
    static constexpr const char16_t* USERS[] = {u"C:\\Temp\\First", u"C:\\Temp\\Second"};
    const auto makeOlder = [](const host::Text& path) {
        const std::filesystem::path file = PlatformPath(path);
        std::filesystem::last_write_time(file, std::filesystem::last_write_time(file) - std::chrono::hours(1));
    };
    const auto expectColour = [&](bool isColour, const char* szWhen) {
        for (const host::Text user : USERS) {
            host::Settings().environment[u"TEMP"] = user;
            EXPECT_EQ(IsColour(*Open(PRINTER)), isColour) << szWhen;
            // Throws when the user's copy doesn't exist, so this also requires that opening the
            // printer has made one.
            makeOlder(user + u"\\C100.MDX");
        }
    };
    for (const host::Text user : USERS) std::filesystem::create_directories(PlatformPath(user));
    Open(PRINTER)->UpdateUniversalModelDataFile("C 100");
    expectColour(true, "at first");

    WriteDatabase({{"COLOUR", u"SMPM1120.XML"}});
    // Twice one hour puts the new database two hours back, while the copies made from the old one
    // went back one hour. The database is thus older than the copies, and a check for a newer date
    // would miss the upgrade.
    for (const char16_t* szFile : {u"UNI.MDU", u"UNI.BIN"})   // installers leave files the dates that they were made on
        for (int n = 0; n < 2; ++n) makeOlder(host::Text(DRIVER_FOLDER) + szFile);
    expectColour(false, "after an upgrade");

    // The colour description is in the database again, but under another name; a colour result
    // would mean that the wrong entry was taken.
    WriteDatabase({{"OTHER", u"SMPC1412.XML"}});
    expectColour(false, "without the model");
    WriteDriverFile(u"UNI.DAT", "");
    expectColour(false, "unlisted");
    WriteDriverFile(u"UNI.MDU", "damaged");
    expectColour(false, "with a damaged database");
}

// P 100 is listed without an entry in the database, the other name isn't listed at all. Both end
// at the generic QVUPD10.MDX with speed 1, and the call still counts as a success.
TEST_F(UniversalDriver, UsesAModelForAllWhenThereIsNoFileOfItsOwn) {
    for (const char* szModel : {"P 100", "Unlisted"}) {
        const PrinterData pPrinterData = Open(PRINTER);
        EXPECT_TRUE(pPrinterData->UpdateUniversalModelDataFile(szModel));
        EXPECT_EQ(GetPrintSpeed(*pPrinterData), 1) << szModel;
        EXPECT_TRUE(pPrinterData->IsUniversalMDXFile());
        EXPECT_EQ(GetPrintSpeed(*Open(PRINTER)), 1);
    }
}

TEST_F(UniversalDriver, FallsBackOnTheDriversOwnModel) {
    // With QVUPD10.MDX gone, speed 3 shows that the printer's own data file took its place. With
    // both gone there is nothing to load and the call fails.
    AddUniversalPrinter(u"QVUPD30.MDX");
    std::filesystem::remove(PlatformPath((DRIVER_FOLDER + host::Text(u"QVUPD10.MDX")).c_str()));
    const PrinterData pPrinterData = Open(PRINTER);
    EXPECT_TRUE(pPrinterData->UpdateUniversalModelDataFile("Unlisted"));
    EXPECT_EQ(GetPrintSpeed(*pPrinterData), 3);
    std::filesystem::remove(PlatformPath((DRIVER_FOLDER + host::Text(u"QVUPD30.MDX")).c_str()));
    EXPECT_FALSE(pPrinterData->UpdateUniversalModelDataFile("Unlisted"));
}

TEST_F(UniversalDriver, LeavesTheModelAloneOnceSwitchedOff) {
    // Stored before the printer is opened. The update then reports success but changes no model.
    WriteValue("UniversalDriverOFF", {1, 0, 0, 0}, REG_DWORD, "Test Printer");
    const PrinterData pPrinterData = Open(PRINTER);
    pPrinterData->SetUniversalDeviceConfigOnce(TRUE);
    EXPECT_TRUE(pPrinterData->UpdateUniversalModelDataFile("C 100"));
    EXPECT_FALSE(IsColour(*pPrinterData));
    EXPECT_FALSE(pPrinterData->GetUniversalDriverInstalled());
}

TEST_F(UniversalDriver, KnowsItsModelForAllByDriverNameBrandAndColour) {
    // The driver's own name is matched without regard to case and gives brand 0, with speed 1 or 2
    // by colour mode. For the partner's name the data file decides the brand: 30 and 40 mean 2, 50
    // and 60 mean 1. The colour mode then picks within the pair, so QVUPD60.MDX without colour
    // loads 5. The last row matches nothing and gets no model.
    const struct {
        host::Text driver, dataFile;
        BOOL isColour;
        DWORD brand;
        WORD loaded;
    } cases[] = {
        {u"VELMORA Drun Universal", u"QVUPD10.MDX", FALSE, 0, 1},
        {OWN_DRIVER, u"QVUPD10.MDX", TRUE, 0, 2},
        {u"Partner Universal", u"qvupd30.mdx", FALSE, 2, 3},
        {u"Partner Universal", u"QVUPD40.MDX", TRUE, 2, 4},
        {u"Partner Universal", u"QVUPD60.MDX", FALSE, 1, 5},
        {u"Partner Universal", u"QVUPD50.MDX", TRUE, 1, 6},
        {u"Another", u"SMPC1412.XML", FALSE, 9999, 0},
    };
    for (const auto& [driver, dataFile, isColour, brand, loaded] : cases) {
        AddUniversalPrinter(dataFile, driver);
        const PrinterData pPrinterData = Open(PRINTER);
        // 9999 is a mark that a recognized driver has to replace with its brand; it survives just
        // in the last row.
        pPrinterData->SetUniversalOEMID(9999);
        pPrinterData->SetUniversalDriverColorMode(isColour);
        EXPECT_EQ(pPrinterData->GetUniversalOEMID(), brand) << PlatformPath(driver);
        EXPECT_EQ(pPrinterData->SetDefaultUniversalMDXFile(), loaded != 0);
        EXPECT_TRUE(pPrinterData->SetUniversalDriverInstalled(TRUE));
        if (loaded) { EXPECT_EQ(GetPrintSpeed(*pPrinterData), loaded) << PlatformPath(driver); }
    }
}

TEST_F(UniversalDriver, TellsModelsAndMakersByItsList) {
    const PrinterData pPrinterData = Open(PRINTER);
    EXPECT_STREQ(pPrinterData->GetModelMakerPrefix("C 100"), "Velmora Drun ");
    EXPECT_STREQ(pPrinterData->GetModelMakerPrefix("M 100"), "Velmora ");
    EXPECT_STREQ(pPrinterData->GetModelMakerPrefix("P 100"), "OEM ");
    // C 1000 begins with a listed name but isn't one, so names have to match in full.
    EXPECT_STREQ(pPrinterData->GetModelMakerPrefix("C 1000"), "");
    EXPECT_STREQ(pPrinterData->GetModelMakerPrefix(nullptr), "");
    EXPECT_STREQ(pPrinterData->GetModelNameWithoutMaker("Velmora Drun C 100"), "C 100");
    EXPECT_STREQ(pPrinterData->GetModelNameWithoutMaker("M 100"), "M 100");
    EXPECT_STREQ(pPrinterData->GetModelNameWithoutMaker("Other"), "Velmora Drun Universal");

    EXPECT_FALSE(pPrinterData->GetUniversalSupportedDevice());
    pPrinterData->UpdateUniversalModelDataFile("M 100");
    EXPECT_TRUE(pPrinterData->GetUniversalSupportedDevice());
    // The lookup also stores its outcome: a name that isn't listed clears the flag that the update
    // before has set.
    EXPECT_FALSE(pPrinterData->IsModelInModelList(u"Other"));
    EXPECT_FALSE(pPrinterData->GetUniversalSupportedDevice());
}

TEST_F(UniversalDriver, KeepsItsStateWithThePrinter) {
    using Getter = BOOL (CPrinterData::*)();
    // The macro builds registry value, getter and setter from one word, so that a row can't mix up
    // two states.
    const struct {
        std::string value;
        Getter get;
        std::function<void(CPrinterData&, BOOL)> set;
    } cases[] = {
#define STATE(name)                                                                                                            \
    {                                                                                                                          \
        "Universal" #name, &CPrinterData::GetUniversal##name, [](auto& printer, BOOL bOn) { printer.SetUniversal##name(bOn); } \
    }
        STATE(DriverInstalled), STATE(CalledOnceByApp),  STATE(CalledOnceByPrintProp), STATE(DeviceConfigOnce), STATE(DriverColorMode),
        STATE(VelmoraDevice),   STATE(DuplexerDetected), STATE(HardDiskDetected),      STATE(RAMDiskDetected),  STATE(SupportedDevice),
#undef STATE
    };
    for (const auto& [value, get, set] : cases) {
        EXPECT_FALSE((*Open(PRINTER).*get)()) << value;
        const PrinterData pPrinterData = Open(PRINTER);
        // On comes first, because the getters can't tell off from a value that was never written.
        // The state is checked on the same object, then on a new one, then in the registry as a
        // four-byte number.
        for (const BYTE bOn : {1, 0}) {
            set(*pPrinterData, bOn);
            EXPECT_EQ(((*pPrinterData).*get)(), bOn) << value;
            EXPECT_EQ(((*Open(PRINTER)).*get)(), bOn) << value;
            EXPECT_EQ(ReadValue(value, "Test Printer"), (host::Bytes{bOn, 0, 0, 0})) << value;
        }
    }
    const PrinterData pPrinterData = Open(PRINTER);
    EXPECT_TRUE(pPrinterData->IsUpdOptionsPromptEnabled());
    WriteValue("QzUpdOptionsPrompt", {1, 0, 0, 0}, REG_DWORD, "Test Printer");
    EXPECT_FALSE(pPrinterData->IsUpdOptionsPromptEnabled());

    // Filled without a terminator, so the getter has to write one. It isn't told the size, and the
    // 2000 stored bytes further down must still leave a string shorter than 260.
    std::vector<char> text(260, 'x');
    EXPECT_STREQ(pPrinterData->GetUniversalLastKnownPrinterPort(text.data()), "");
    pPrinterData->SetUniversalLastKnownPrinterPort("IP_10.0.0.11");
    pPrinterData->SetUniversalLastKnownPrinterName("C 100");
    EXPECT_STREQ(pPrinterData->GetUniversalLastKnownPrinterPort(text.data()), "IP_10.0.0.11");
    EXPECT_STREQ(pPrinterData->GetUniversalLastKnownPrinterName(text.data()), "C 100");
    WriteValue("UniversalLastKnownPrinterName", host::Bytes(2000, 'A'), REG_SZ, "Test Printer");
    EXPECT_LT(strlen(pPrinterData->GetUniversalLastKnownPrinterName(text.data())), 260u);
}

TEST_F(UniversalDriver, KnowsLocalPortsByNameAndDescription) {
    // COM4: is known by its name alone, the other local ports by their description. Merely
    // containing the known words isn't enough, as A Local Port shows, and a port without a
    // description counts as one on the network.
    const struct {
        host::Text name, description;
        bool isLocal;
    } cases[] = {
        {u"COM4:", u"", true},
        {u"lpt1:", u"", false},
        {u"USB001", u"Virtual printer port for USB", true},
        {u"C:\\out.prn", u"Local Port", true},
        {u"X", u"A Local Port", false},
        {u"10.0.0.11", u"Standard TCP/IP Port", false},
        {u"Unknown", u"", false},
    };
    for (const auto& [name, description, isLocal] : cases) {
        if (!description.empty()) host::AddPort({.name = name, .monitor = u"Monitor", .description = description});
        host::AddQueue({.name = PRINTER, .driver = OWN_DRIVER, .port = name, .server = u""});
        const PrinterData pPrinterData = Open(PRINTER);
        EXPECT_EQ(pPrinterData->IsPrinterLocal(), isLocal) << PlatformPath(name);
        EXPECT_EQ(pPrinterData->IsPrinterOnNetwork(), !isLocal);
        EXPECT_FALSE(pPrinterData->IsPrinterConnection());
    }
    EXPECT_TRUE(Open(CONNECTION)->IsPrinterConnection());
}

TEST_F(UniversalDriver, AsksTheDeviceForItsOptions) {
    // A duplexer needs paths 3 and 4 in this order, with or without the # sign. In these rows the
    // second storage number tells a hard disk (4) from a RAM disk (3), and the third can rule it
    // out: 7, 4, 1 gives a hard disk, 7, 4, 2 gives none.
    const struct {
        std::string paths[2], storage[3];
        bool hasDuplexer, hasHardDisk, hasRAMDisk;
    } cases[] = {
        {{"#3", "#4"}, {"#7", "#4", "#1"}, true, true, false},
        {{"3", "4"}, {"5", "4", "0"}, true, true, false},
        {{"#3", "#5"}, {"#7", "#3", "0"}, false, false, true},
        {{"#4", "#3"}, {"#7", "#4", "#2"}, false, false, false},
    };
    const PrinterData pPrinterData = Open(PRINTER);
    for (const auto& [paths, storage, hasDuplexer, hasHardDisk, hasRAMDisk] : cases) {
        std::ofstream table(PlatformPath((DRIVER_FOLDER + host::Text(u"QvDiscover.txt")).c_str()));
        for (int n = 0; n < 2; ++n) table << "10.0.0.5 .1.3.6.1.2.1.43.13.4.1.9.1." << n + 2 << ' ' << paths[n] << '\n';
        for (int n = 0; n < 3; ++n) table << "10.0.0.5 .1.3.6.1.4.1.52147.43.20.1.1." << n + 2 << ".1.2 " << storage[n] << '\n';
        // The stream is buffered, so it has to be closed before the queries read the file.
        table.close();
        char szAddress[] = "10.0.0.5";
        EXPECT_TRUE(pPrinterData->DetectDuplexer(szAddress));
        EXPECT_TRUE(pPrinterData->DetectHardDisk(szAddress));
        EXPECT_TRUE(pPrinterData->DetectRAMDisk(szAddress));
        EXPECT_EQ(pPrinterData->GetUniversalDuplexerDetected(), hasDuplexer);
        EXPECT_EQ(pPrinterData->GetUniversalHardDiskDetected(), hasHardDisk);
        EXPECT_EQ(pPrinterData->GetUniversalRAMDiskDetected(), hasRAMDisk);
        // The table has no line for this address. The calls report success but must keep what the
        // last answer told.
        char szSilent[] = "10.0.0.6";
        EXPECT_TRUE(pPrinterData->DetectDuplexer(szSilent));
        EXPECT_TRUE(pPrinterData->DetectHardDisk(szSilent));
        EXPECT_TRUE(pPrinterData->DetectRAMDisk(szSilent));
        EXPECT_EQ(pPrinterData->GetUniversalDuplexerDetected(), hasDuplexer) << "silence tells nothing";
        EXPECT_EQ(pPrinterData->GetUniversalHardDiskDetected(), hasHardDisk);
        EXPECT_EQ(pPrinterData->GetUniversalRAMDiskDetected(), hasRAMDisk);
    }
    host::Settings().major = 5;
    std::vector<char> port = {'I', 'P', '_', '1', '0', '.', '0', '.', '0', '.', '5', '_', '2', 0};
    pPrinterData->SetUniversalDuplexerDetected(TRUE);
    EXPECT_TRUE(pPrinterData->DetectDuplexer(port.data()));
    EXPECT_STREQ(port.data(), "10.0.0.5");
    EXPECT_FALSE(pPrinterData->GetUniversalDuplexerDetected());
}

TEST_F(UniversalDriver, FilesAreMadeWhereNobodyElseMayWrite) {
    auto& environment = host::Settings().environment;
    environment[u"TEMP"] = u"C:\\Users\\user\\Temp";
    EXPECT_EQ(GetWorkFolder(), u"C:\\Users\\user\\Temp\\");
    environment[u"TEMP"] = u"c:\\windows\\Temp";
    // Set to offer a wrong choice: neither a TEMP below the Windows folder nor the public folder
    // may be used, so the driver's folder remains.
    environment[u"PUBLIC"] = u"C:\\Users\\Public";
    EXPECT_EQ(GetWorkFolder(), DRIVER_FOLDER);

    EXPECT_TRUE(Open(PRINTER)->UpdateUniversalModelDataFile("C 100"));
    Put(u"C:\\Users\\Public\\C100.MDX", Content(u"C:\\Users\\Public\\C100.MDX") + "no model");   // left there by some user
    EXPECT_TRUE(IsColour(*Open(PRINTER)));
}

TEST_F(UniversalDriver, TakesOnlyWholeAddresses) {
    const PrinterData pPrinterData = Open(PRINTER);
    EXPECT_TRUE(pPrinterData->IsIPv4Address("10.0.0.5"));
    // The first two are well formed but name no single device, so the form alone doesn't decide.
    for (const char* szText : {"0.0.0.0", "255.255.255.255", "printer", "fe80::1", ""})
        EXPECT_FALSE(pPrinterData->IsIPv4Address(szText)) << szText;
    EXPECT_FALSE(pPrinterData->IsIPv4Address(nullptr));
}

}   // namespace
