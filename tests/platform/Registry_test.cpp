/*
 * Tests the registry calls by the plain Win32 codes they return: 0 for success, 2 not found, 5
 * access denied, 6 invalid handle, 87 invalid parameter, 161 bad path, 234 more data, 259 no more
 * items and 1018 key marked for deletion. The fixture's helpers create, open and fill keys, and
 * host::Settings changes the user and the rights under which later calls are judged. Handles got
 * from Create belong to the test, which has to close them.
 */
#include "platform/registry.h"
#include "tests/HostTest.h"

namespace {

struct RegistryTest : HostTest {
    // Opens the key if it is already there, and makes missing keys on the way to it. After a
    // failure the test goes on with a null handle.
    HKEY Create(HKEY parent, const WCHAR* path) {
        HKEY key = nullptr;
        EXPECT_EQ(RegCreateKeyExW(parent, path, 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &key, nullptr), 0);
        return key;
    }
    // Only the code matters to the callers, so a key that could be opened is closed at once and
    // doesn't count as a leak.
    LONG Open(HKEY parent, const WCHAR* path, REGSAM access = KEY_READ) {
        HKEY key = nullptr;
        const LONG code = RegOpenKeyExW(parent, path, 0, access, &key);
        if (code == 0) RegCloseKey(key);
        return code;
    }
    void SetNumber(HKEY key, const WCHAR* name, DWORD number) {
        EXPECT_EQ(RegSetValueExW(key, name, 0, REG_DWORD, reinterpret_cast<BYTE*>(&number), sizeof(number)), 0);
    }
    // Gives an empty text when there is no value at the index or its name has more than 19
    // characters, as the buffer also needs room for the terminator.
    std::u16string ValueName(HKEY key, DWORD index) {
        WCHAR name[20];
        DWORD size = 20;
        return RegEnumValueW(key, index, name, &size, nullptr, nullptr, nullptr, nullptr) == 0 ? std::u16string(name, size) : u"";
    }
};

TEST_F(RegistryTest, PathsAreFoundWhateverTheirCaseAndTrailingSlashes) {
    RegCloseKey(Create(HKEY_LOCAL_MACHINE, u"Software\\\\Maker\\Tool\\"));
    // Registry calls return their error and leave the last error alone, so the 77 must still be
    // there at the end.
    SetLastError(77);
    // Doubled and trailing backslashes are skipped, but a leading one is a bad path. An empty or
    // null path opens the parent itself.
    const struct {
        const WCHAR* path;
        LONG code;
    } cases[] = {{u"SOFTWARE\\maker\\TOOL", 0}, {u"Software\\Maker\\\\Tool\\\\", 0},  {u"", 0}, {nullptr, 0}, {u"\\Software", 161},
                 {u"Software\\Other", 2},       {u"Software\\Maker\\Tool\\Deeper", 2}};
    for (const auto& [path, code] : cases) EXPECT_EQ(Open(HKEY_LOCAL_MACHINE, path), code) << (path ? Utf8FromUtf16(path) : "null");
    HKEY key;
    EXPECT_EQ(RegOpenKeyExA(HKEY_LOCAL_MACHINE, "software\\maker", 0, KEY_READ | KEY_WOW64_64KEY, &key), 0);
    EXPECT_EQ(RegCloseKey(key), 0);
    EXPECT_EQ(GetLastError(), 77u);
}

TEST_F(RegistryTest, UserKeysBelongToTheUser) {
    RegCloseKey(Create(HKEY_CURRENT_USER, u"Software\\Mine"));
    // HKEY_CURRENT_USER is a view of the key under HKEY_USERS that has the user's name, so
    // changing the user below makes Mine disappear from it.
    EXPECT_EQ(Open(HKEY_USERS, u"user\\Software\\Mine"), 0);
    EXPECT_EQ(Open(HKEY_USERS, u".Default"), 0);
    host::Settings().user = u"other";
    EXPECT_EQ(Open(HKEY_CURRENT_USER, u"Software\\Mine"), 2);

    host::Settings().user = u"user";
    // Without this key, opening below it finds nothing and creating is denied, while
    // RegOpenCurrentUser still reaches the user's data.
    host::Settings().currentUserKey = false;
    HKEY key = nullptr;
    EXPECT_EQ(Open(HKEY_CURRENT_USER, u"Software\\Mine"), 2);
    EXPECT_EQ(RegCreateKeyExW(HKEY_CURRENT_USER, u"New", 0, nullptr, 0, KEY_READ, nullptr, &key, nullptr), 5);
    ASSERT_EQ(RegOpenCurrentUser(KEY_ALL_ACCESS, &key), 0);
    EXPECT_EQ(Open(key, u"Software\\Mine"), 0);
    RegCloseKey(key);
}

TEST_F(RegistryTest, OnlyAdministratorsWriteTheMachineKeys) {
    RegCloseKey(Create(HKEY_LOCAL_MACHINE, u"Software"));
    // Set after the key was created, which itself needs the administrator's rights.
    host::Settings().administrator = false;
    HKEY key = nullptr;
    EXPECT_EQ(Open(HKEY_LOCAL_MACHINE, u"Software", KEY_ALL_ACCESS), 5);
    EXPECT_EQ(Open(HKEY_LOCAL_MACHINE, u"Software", KEY_SET_VALUE), 5);
    // Creating is a write to the parent, so asking for KEY_READ alone doesn't help.
    EXPECT_EQ(RegCreateKeyExW(HKEY_LOCAL_MACHINE, u"Software\\New", 0, nullptr, 0, KEY_READ, nullptr, &key, nullptr), 5);
    EXPECT_EQ(RegDeleteKeyW(HKEY_LOCAL_MACHINE, u"Software"), 5);
    ASSERT_EQ(RegOpenKeyW(HKEY_LOCAL_MACHINE, u"Software", &key), 0);
    // The key could be opened, so the refusal comes with the write.
    EXPECT_EQ(RegSetValueExW(key, u"a", 0, REG_SZ, nullptr, 0), 5);
    RegCloseKey(key);
    RegCloseKey(Create(HKEY_CURRENT_USER, u"Software"));
}

TEST_F(RegistryTest, QueriesTellTheSizeAndNeverCutData) {
    HKEY key = Create(HKEY_CURRENT_USER, u"Sizes");
    const BYTE data[] = {1, 2, 3, 4, 5};
    ASSERT_EQ(RegSetValueExW(key, u"Value", 0, REG_BINARY, data, 5), 0);
    // The nines show which bytes a call has written.
    BYTE buffer[6] = {9, 9, 9, 9, 9, 9};
    DWORD size = 0, type = 0;
    EXPECT_EQ(RegQueryValueExW(key, u"VALUE", nullptr, &type, nullptr, &size), 0);
    EXPECT_EQ(size, 5u);
    EXPECT_EQ(type, DWORD{REG_BINARY});
    // One byte too few: the call gives 234, sets the size to the needed 5 and leaves the buffer
    // untouched. The next query relies on that 5.
    size = 4;
    EXPECT_EQ(RegQueryValueExW(key, u"Value", nullptr, nullptr, buffer, &size), 234);
    EXPECT_EQ(size, 5u);
    EXPECT_EQ(buffer[0], 9);
    EXPECT_EQ(RegQueryValueExW(key, u"Value", nullptr, nullptr, buffer, &size), 0);
    EXPECT_EQ(buffer[4], 5);
    EXPECT_EQ(buffer[5], 9);
    // A null name means the key's default value, which was never set.
    EXPECT_EQ(RegQueryValueExW(key, nullptr, nullptr, nullptr, buffer, &size), 2);
    EXPECT_EQ(RegQueryValueExW(key, u"Value", nullptr, nullptr, buffer, nullptr), 87);
    EXPECT_EQ(RegSetValueExW(key, u"Value", 0, REG_BINARY, nullptr, 5), 87);
    RegCloseKey(key);
}

TEST_F(RegistryTest, EightBitCallsConvertTextsOnly) {
    HKEY key = Create(HKEY_CURRENT_USER, u"Texts");
    // The literal is split because the e would otherwise be read as another hex digit of \xDF.
    const char text[] =
        "Gr\xFC\xDF"
        "e";
    ASSERT_EQ(RegSetValueExA(key, "Text", 0, REG_SZ, reinterpret_cast<const BYTE*>(text), sizeof(text)), 0);
    ASSERT_EQ(RegSetValueExA(key, "Bytes", 0, REG_BINARY, reinterpret_cast<const BYTE*>(text), sizeof(text)), 0);
    WCHAR wide[10];
    DWORD size = sizeof(wide);
    ASSERT_EQ(RegQueryValueExW(key, u"Text", nullptr, nullptr, reinterpret_cast<BYTE*>(wide), &size), 0);
    // The size is in bytes: five letters and the terminator make 6 units, or 12 bytes.
    EXPECT_EQ(std::u16string(wide, size / 2), std::u16string(u"Grüße", 6));
    for (const char* name : {"Text", "Bytes"}) {
        char back[10];
        size = sizeof(back);
        ASSERT_EQ(RegQueryValueExA(key, name, nullptr, nullptr, reinterpret_cast<BYTE*>(back), &size), 0);
        // The text comes back converted to 8 bits again; the binary value was never converted.
        EXPECT_EQ(std::string(back, size), std::string(text, sizeof(text)));
    }
    RegCloseKey(key);
}

TEST_F(RegistryTest, ValuesKeepTheirOrder) {
    HKEY key = Create(HKEY_CURRENT_USER, u"Order");
    for (const WCHAR* name : {u"Zebra", u"Ant", u"Mole", u"Bee"}) SetNumber(key, name, 1);
    // Names ignore case, so this overwrites Ant, which keeps its place and its first spelling.
    SetNumber(key, u"ANT", 2);
    EXPECT_EQ(RegDeleteValueW(key, u"zebra"), 0);
    EXPECT_EQ(RegDeleteValueW(key, u"zebra"), 2);
    // Having been deleted, Zebra is a new value and goes to the end.
    SetNumber(key, u"Zebra", 3);
    for (DWORD i = 0; const WCHAR* name : {u"Ant", u"Mole", u"Bee", u"Zebra", u""}) EXPECT_EQ(ValueName(key, i++), name);

    WCHAR name[4];
    // A name size of 3 holds "Ant" but not its terminator, hence 234. With 4 it fits, and the size
    // returned is 3, without the terminator.
    DWORD nameSize = 3, data = 0, dataSize = 4;
    EXPECT_EQ(RegEnumValueW(key, 0, name, &nameSize, nullptr, nullptr, reinterpret_cast<BYTE*>(&data), &dataSize), 234);
    nameSize = 4;
    EXPECT_EQ(RegEnumValueW(key, 0, name, &nameSize, nullptr, nullptr, reinterpret_cast<BYTE*>(&data), &dataSize), 0);
    EXPECT_EQ(data, 2u);
    EXPECT_EQ(nameSize, 3u);
    EXPECT_EQ(RegEnumValueW(key, 4, name, &nameSize, nullptr, nullptr, nullptr, nullptr), 259);
    RegCloseKey(key);
}

TEST_F(RegistryTest, KeysAreDeletedFromTheLeaves) {
    HKEY key = Create(HKEY_CURRENT_USER, u"Tree\\Leaf");
    RegCloseKey(Create(HKEY_CURRENT_USER, u"Tree\\Bud"));
    SetNumber(key, u"Value", 1);
    EXPECT_EQ(RegDeleteKeyW(HKEY_CURRENT_USER, u"Tree"), 5);
    HKEY tree = Create(HKEY_CURRENT_USER, u"Tree");
    WCHAR name[10];
    DWORD size = 10;
    EXPECT_EQ(RegEnumKeyExW(tree, 0, name, &size, nullptr, nullptr, nullptr, nullptr), 0);
    // Bud was created after Leaf but is listed first: unlike values, keys don't come in the order
    // of their creation.
    EXPECT_EQ(std::u16string(name, size), u"Bud");
    EXPECT_EQ(RegDeleteKeyW(tree, u"Bud"), 0);
    EXPECT_EQ(RegDeleteKeyW(tree, u"Leaf"), 0);
    // The call before replaced the size with the length of the name it found, so it is set again.
    size = 10;
    EXPECT_EQ(RegEnumKeyExW(tree, 0, name, &size, nullptr, nullptr, nullptr, nullptr), 259);
    // The key was deleted through another handle. This one stays valid for closing, but its other
    // uses give 1018.
    EXPECT_EQ(RegSetValueExW(key, u"Value", 0, REG_SZ, nullptr, 0), 1018);
    EXPECT_EQ(Open(key, u""), 1018);

    // A new key of the same name starts empty, and the old handle doesn't reach it.
    HKEY again = Create(HKEY_CURRENT_USER, u"Tree\\Leaf");
    EXPECT_EQ(ValueName(again, 0), u"");
    EXPECT_EQ(RegQueryValueExW(key, u"Value", nullptr, nullptr, nullptr, nullptr), 1018);
    for (HKEY open : {key, tree, again}) EXPECT_EQ(RegCloseKey(open), 0);
}

TEST_F(RegistryTest, ClosedHandlesStayUnknown) {
    HKEY old = Create(HKEY_CURRENT_USER, u"Old");
    EXPECT_EQ(RegCloseKey(old), 0);
    // Opened after the close to show that the old handle's value isn't given out again; otherwise
    // the second close would succeed and hit this key.
    HKEY next = Create(HKEY_CURRENT_USER, u"Next");
    EXPECT_EQ(RegCloseKey(old), 6);
    EXPECT_EQ(RegQueryValueExW(old, u"a", nullptr, nullptr, nullptr, nullptr), 6);
    EXPECT_EQ(RegCloseKey(nullptr), 6);
    EXPECT_EQ(RegCloseKey(HKEY_LOCAL_MACHINE), 0);
    (void)next;
    host::Stop();
    // Next was left open on purpose, and the report names it by its full path below HKEY_USERS.
    EXPECT_EQ(host::Leaks(), std::vector<std::string>{"registry key left open: HKEY_USERS\\user\\Next"});
}

TEST_F(RegistryTest, PlannedFaultsAndAStoppedHostAreAnswered) {
    // The planned fault is used up by one call, so the second Open succeeds.
    host::Fail("RegOpenKeyExW", 5);
    EXPECT_EQ(Open(HKEY_CURRENT_USER, u""), 5);
    EXPECT_EQ(Open(HKEY_CURRENT_USER, u""), 0);
    host::Stop();
    EXPECT_NE(Open(HKEY_LOCAL_MACHINE, u""), 0);
}

}   // namespace
