/*
 * Exercises the recent-device list, the tagged text that stands for one device, and the favourites
 * kept in the registry. Most cases make a round trip: fill a list, save it, load a fresh object
 * from the same store and compare. Favourites have to be loaded successfully before they are
 * saved, since a save compares against what was loaded and is refused after a failed load. Other
 * cases write registry values directly, or make single registry functions fail, to see what a load
 * or save makes of a damaged or changing store.
 */
#include "tests/printerdata/OpenPrinterTest.h"
#include "universal/search/DeviceList.h"
#include "universal/search/FavouritePrinters.h"

namespace {

// One short name yields a whole device whose address, host name, serial number and port differ
// from those of any other name, while model, contact, location and type are the same for all. The
// fields are given by position, so their order has to follow NetworkDevice.
NetworkDevice Device(const std::u16string& name) {
    return {u"10.0.0." + name, u"host" + name, u"Model", u"contact", u"location", u"serial" + name, u"type", u"IP_" + name};
}

class PrinterListsTest : public OpenPrinterTest {
protected:
    // Creates the key if it isn't there, so checking that a subkey is absent has to go through
    // OpenRegKey instead.
    static RegKey OpenFavourites(const std::u16string& path = u"") {
        return CreateRegKey(HKEY_CURRENT_USER, (u"SOFTWARE\\Velmora Drun\\Sample Colour\\Favorite Printers" + path).c_str());
    }
    static void PutText(const RegKey& hKey, const WCHAR* szName, const std::u16string& text) {
        // The size is in bytes and includes the terminating null: "one" takes 2 * 3 + 2 = 8.
        RegSetValueExW(hKey.get(), szName, 0, REG_SZ, reinterpret_cast<const BYTE*>(text.c_str()), static_cast<DWORD>(2 * text.size() + 2));
    }
    static void PutTotal(const RegKey& hKey, DWORD dwTotal) {
        RegSetValueExW(hKey.get(), u"Total", 0, REG_DWORD, reinterpret_cast<const BYTE*>(&dwTotal), sizeof dwTotal);
    }

    FavouritePrinters LoadFavourites() {
        FavouritePrinters favourites(*m_pPrinter);
        // ASSERT_TRUE would not compile here, because it returns without a value; after a failed
        // load the test goes on with whatever was read.
        EXPECT_TRUE(favourites.Load());
        return favourites;
    }
    void StoreSomeFavourites() {
        // Loads before it fills the lists, because an object that hasn't loaded the favourites may
        // not save them. Callers begin with nothing stored.
        FavouritePrinters favourites = LoadFavourites();
        favourites.folders = {{u"Default", {{u"one", Device(u"1")}}}, {u"Empty", {}}};
        favourites.printers = {{u"two", Device(u"2")}};
        ASSERT_TRUE(favourites.Save());
    }
    // Reads through a new object, so it sees what is in the registry and not what a test still
    // holds in memory. Order counts as well, since the vectors are compared element by element.
    void ExpectSomeFavourites() {
        const FavouritePrinters favourites = LoadFavourites();
        const std::vector<FavouriteFolder> folders = {{u"Default", {{u"one", Device(u"1")}}}, {u"Empty", {}}};
        EXPECT_EQ(favourites.folders, folders);
        EXPECT_EQ(favourites.printers, (std::vector<NamedDevice>{{u"two", Device(u"2")}}));
    }
};

TEST_F(PrinterListsTest, TheLatestDeviceComesFirstAndFifteenStay) {
    DeviceList recent = DeviceList::Load(*m_pPrinter, RECENT_DEVICES);
    EXPECT_TRUE(recent.Get().empty());
    // Sixteen devices, a to p, are one more than the list keeps, so a drops out. The second d then
    // has to replace the first: the list runs d, p, o and so on down to e, c, b, which is fifteen
    // with b last. Were d taken for a new device, b would be pushed out and c would be last.
    for (char16_t c = u'a'; c < u'a' + 16; ++c) recent.Add(Device({c}));
    NetworkDevice moved = Device(u"d");
    moved.address = u"10.0.0.99";
    recent.Add(moved);
    ASSERT_TRUE(recent.Save(*m_pPrinter));
    const DeviceList loaded = DeviceList::Load(*m_pPrinter, RECENT_DEVICES);
    ASSERT_EQ(loaded.Get().size(), 15u);
    EXPECT_EQ(loaded.Get(), recent.Get());
    EXPECT_EQ(loaded.Get()[0], moved);
    EXPECT_EQ(loaded.Get()[14], Device(u"b"));
}

TEST_F(PrinterListsTest, NamelessDevicesAreKnownByTheirAddressOrPort) {
    DeviceList recent = DeviceList::Load(*m_pPrinter, RECENT_DEVICES);
    // The third address repeats the first, so two entries remain.
    for (const WCHAR* szAddress : {u"10.0.0.1", u"10.0.0.2", u"10.0.0.1"}) recent.Add({.address = szAddress});
    EXPECT_EQ(recent.Get().size(), 2u);
    // Here the port identifies the device: both stand for "Office" despite their different
    // addresses, and together add one entry to the two.
    for (const WCHAR* szAddress : {u"10.0.0.3", u"10.0.0.4"}) recent.Add({.address = szAddress, .port = u"Office"});
    EXPECT_EQ(recent.Get().size(), 3u) << "an administrator has changed the port's address";
}

TEST_F(PrinterListsTest, ADeviceStandsOnceWithAndWithoutDetails) {
    // The same printer in two poorer forms: bare has an address but no host name or serial number,
    // typed has the host name where the address belongs.
    const NetworkDevice whole = Device(u"1"), bare = {.address = whole.address, .model = whole.model, .port = u"new"};
    const NetworkDevice typed = {.address = whole.hostName, .hostName = whole.hostName, .model = whole.model, .port = whole.hostName};
    // Both orders are tried for each pair, because the later device is merged into the earlier
    // one. The port comes from the later, while details it lacks are filled from the earlier.
    for (const std::vector<NetworkDevice>& chosen : {std::vector{whole, bare}, {bare, whole}, {whole, typed}, {typed, whole}}) {
        DeviceList recent = DeviceList::Load(*m_pPrinter, RECENT_DEVICES);
        for (const NetworkDevice& device : chosen) recent.Add(device);
        ASSERT_EQ(recent.Get().size(), 1u);
        EXPECT_EQ(recent.Get()[0].port, chosen[1].port);
        if (chosen[1] == bare) { EXPECT_EQ(recent.Get()[0].serial, whole.serial) << "what it has told stays known"; }
    }
}

TEST_F(PrinterListsTest, StoredDevicesAreTakenAsFarAsTheyGo) {
    DeviceList recent = DeviceList::Load(*m_pPrinter, RECENT_DEVICES);
    recent.Add(Device(u"1"));
    // Too long for an entry, which holds 259 characters and a terminating null; the address is cut
    // and the device kept.
    recent.Add({.address = std::u16string(400, u'x')});
    ASSERT_TRUE(recent.Save(*m_pPrinter));
    // The count now claims 4294967295 entries where two were saved, so loading has to be bounded
    // by the data itself.
    WriteValue("QzUpdRecentDataCount", {0xFF, 0xFF, 0xFF, 0xFF}, REG_DWORD);
    const DeviceList loaded = DeviceList::Load(*m_pPrinter, RECENT_DEVICES);
    ASSERT_EQ(loaded.Get().size(), 2u);
    EXPECT_EQ(loaded.Get()[0].address.size(), 259u);

    host::Bytes old = ReadValue("QzUpdRecentData");
    // Drops the first entry, the one with the long address as the latest stands first, and leaves
    // Device 1 at the start of the data.
    old.erase(old.begin(), old.begin() + sizeof(UPD_PRINTER_ENTRY));
    old.resize(4160);   // as older versions stored it
    WriteValue("QzUpdRecentData", old);
    WriteValue("QzUpdRecentDataCount", {1, 0, 0, 0}, REG_DWORD);
    NetworkDevice withoutPort = Device(u"1");
    withoutPort.port.clear();
    EXPECT_EQ(DeviceList::Load(*m_pPrinter, RECENT_DEVICES).Get(), std::vector{withoutPort});
    // Loading alone has brought the value to the present entry size; no Save came between.
    EXPECT_EQ(ReadValue("QzUpdRecentData").size(), sizeof(UPD_PRINTER_ENTRY));
}

TEST(DeviceText, WhatADeviceTellsCannotSetItsPort) {
    // Name and contact both contain tags of the record format. Angle brackets are dropped from the
    // texts when the record is built, which is why the name reads back as "IPevil/IP" and the
    // contact can't open a second PORT element.
    NamedDevice printer{u"<IP>evil</IP>", Device(u"1")};
    printer.device.contact = u"</PORT><PORT>elsewhere</PORT>";
    const NamedDevice read = FromDeviceText(BuildDeviceRecordText(printer));
    EXPECT_EQ(read.device.address, u"10.0.0.1");
    EXPECT_EQ(read.device.port, u"IP_1");
    EXPECT_EQ(read.name, u"IPevil/IP");
}

TEST(DeviceText, ComesInUtf8OrInTheCodePage) {
    // Bytes that form valid UTF-8 are read as such, and others by the code page: C3 BC and a lone
    // FC both give U+00FC. Each control character, here 1B, 0A and 7F, turns into one space, so
    // the text keeps its length.
    const std::pair<const char*, const WCHAR*> CASES[] = {{"B\xC3\xBCro", u"B\u00FCro"},
                                                          {"B\xFCro", u"B\u00FCro"},
                                                          {"\xE5\x8D\xB0", u"\u5370"},
                                                          {"DX\x1B[2J\n7\x7F", u"DX [2J 7 "},
                                                          {"", u""}};
    for (const auto& [szTold, szText] : CASES) EXPECT_EQ(WidenDeviceText(szTold), szText) << szTold;
}

TEST(DeviceText, LongTextsLoseTheirDescriptionFirst) {
    const std::u16string longText(400, u'x');
    // Seven texts of 400 characters can't fit into 519, so some are shortened or left out. The
    // address and 259 characters of the host name have to survive. The port is empty and reads
    // back as the address.
    const std::u16string text =
        BuildDeviceRecordText({longText, {u"10.0.0.1", longText, longText, longText, longText, longText, longText, u""}});
    EXPECT_LE(text.size(), 519u);
    const NamedDevice read = FromDeviceText(text);
    EXPECT_EQ(read.device.address, u"10.0.0.1");
    EXPECT_EQ(read.device.port, u"10.0.0.1");
    EXPECT_EQ(read.device.hostName.size(), 259u);
    // A record without a name takes the model for it.
    EXPECT_EQ(FromDeviceText(u"<Model>M</Model>").name, u"M");
}

TEST_F(PrinterListsTest, FavouritesKeepTheirFolders) {
    StoreSomeFavourites();
    ExpectSomeFavourites();
    // Folders are numbered from 001, so two folders leave 003 unused.
    EXPECT_TRUE(OpenRegKey(OpenFavourites().get(), u"001_FavFolder", KEY_READ));
    EXPECT_FALSE(OpenRegKey(OpenFavourites().get(), u"003_FavFolder", KEY_READ));
}

TEST_F(PrinterListsTest, FavouritesSurviveEveryBrokenSave) {
    StoreSomeFavourites();
    for (const char* szFunction : {"RegSetValueExW", "RegCreateKeyExW", "RegDeleteKeyW"}) {
        // Moves the point of failure one call further each round, with all later calls of that
        // function failing too, as on a full disk. Whatever the save had done by then, the old
        // favourites must load in full. The loop ends at the first save that succeeds.
        for (int nSkip = 0; nSkip < 40; ++nSkip) {
            FavouritePrinters favourites = LoadFavourites();
            host::Fail(szFunction, ERROR_DISK_FULL, nSkip, 1000);
            const BOOL bSaved = favourites.Save();
            host::Fail(szFunction, 0, 0, 0);
            ExpectSomeFavourites();
            if (bSaved) break;
            // Fails the test if no save has succeeded by the last round, as then not every point
            // of failure has been tried.
            ASSERT_LT(nSkip, 39);
        }
    }
}

TEST_F(PrinterListsTest, NothingIsSavedOverFavouritesThatCannotBeRead) {
    StoreSomeFavourites();
    for (const char* szFunction : {"RegOpenKeyExW", "RegQueryValueExW", "RegEnumKeyExW"}) {
        for (int nSkip = 0; nSkip < 40; ++nSkip) {
            FavouritePrinters favourites(*m_pPrinter);
            // Only the load meets the failure; it is lifted before Save, so a refusal there comes
            // from the failed load and not from the registry. Once nSkip exceeds the calls that a
            // load makes, both succeed and write the same favourites again.
            host::Fail(szFunction, ERROR_ACCESS_DENIED, nSkip);
            const BOOL bLoaded = favourites.Load();
            host::Fail(szFunction, 0, 0, 0);
            EXPECT_EQ(favourites.Save(), bLoaded) << szFunction << " " << nSkip;
            ExpectSomeFavourites();
        }
    }
}

TEST_F(PrinterListsTest, ChangesOfTwoProgramsAreBothKept) {
    StoreSomeFavourites();
    // Both start from the same stored state, which is what each later save measures its own
    // changes against.
    FavouritePrinters here = LoadFavourites(), there = LoadFavourites();
    there.printers = {{u"two", Device(u"2")}, {u"three", Device(u"3")}};
    there.folders[0].printers.push_back({u"four", Device(u"4")});
    there.folders.pop_back();
    ASSERT_TRUE(there.Save());
    // Replaces "two", so the save has to remove it though the other program still had it, and keep
    // "three", which this object never saw.
    here.printers = {{u"five", Device(u"5")}};
    here.folders.erase(here.folders.begin());   // with what was in it when it was deleted
    here.folders.push_back({u"New", {}});
    ASSERT_TRUE(here.Save());
    const FavouritePrinters stored = LoadFavourites();
    EXPECT_EQ(stored.printers, (std::vector<NamedDevice>{{u"five", Device(u"5")}, {u"three", Device(u"3")}}));
    // "Empty" is gone because the other program deleted it and this one left it alone. "Default"
    // was deleted here, but comes back with "four", which was added after this object loaded;
    // "one" stays deleted. The object's own entries come first, then those of the other program.
    EXPECT_EQ(stored.folders, (std::vector<FavouriteFolder>{{u"New", {}}, {u"Default", {{u"four", Device(u"4")}}}}));
}

TEST_F(PrinterListsTest, AGapAmongFavouritesIsPassedOver) {
    const RegKey hFolder = OpenFavourites(u"\\001_FavFolder");
    PutText(hFolder, u"FolderName", u"Office");
    PutText(hFolder, u"002_Printer", BuildDeviceRecordText({u"one", Device(u"1")}));
    // Total counts numbers and not printers: with 2, the load looks at 001, which is missing, and
    // goes on to 002.
    PutTotal(hFolder, 2);
    EXPECT_EQ(LoadFavourites().folders, (std::vector<FavouriteFolder>{{u"Office", {{u"one", Device(u"1")}}}}));
}

TEST_F(PrinterListsTest, PrintersFromOthersJoinTheFavouritesWithASave) {
    StoreSomeFavourites();
    // Plays another program that leaves a printer in the inbox key: it writes the numbered record
    // and then raises the total to cover it.
    const auto leave = [](const RegKey& hInbox, const WCHAR* szValue, const std::u16string& name, DWORD dwTotal) {
        PutText(hInbox, szValue, BuildDeviceRecordText({name, Device(name)}));
        PutTotal(hInbox, dwTotal);
    };
    leave(OpenFavourites(u"\\Default\\Unorganized"), u"001_Printer", u"3", 1);
    FavouritePrinters favourites = LoadFavourites();
    EXPECT_EQ(favourites.printers.size(), 2u);
    EXPECT_EQ(LoadFavourites().printers.size(), 2u);   // still there without a save

    // Arrives after favourites was loaded, so the save has to read the inbox again; "3" is known
    // from the load and must not be added twice.
    leave(OpenFavourites(u"\\Default\\Unorganized"), u"002_Printer", u"4", 2);
    ASSERT_TRUE(favourites.Save());
    const std::vector<NamedDevice> all = {{u"two", Device(u"2")}, {u"3", Device(u"3")}, {u"4", Device(u"4")}};
    EXPECT_EQ(LoadFavourites().printers, all);
    // The inbox key goes with the save that has taken its printers over.
    EXPECT_FALSE(OpenRegKey(OpenFavourites().get(), u"Default\\Unorganized", KEY_READ));
}

}   // namespace
