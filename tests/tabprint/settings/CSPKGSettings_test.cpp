/*
 * Tests the settings of the security package and the texts by which a machine names itself.
 * CSPKGSettings values go in and out by field id as raw bytes, start from defaults that depend on
 * printer and language, and are taken over by assignment. The MachineIdentity functions are asked
 * with simulated adapters, user names and failing system calls, to see that another source steps
 * in or an empty text comes back.
 */
#include "tabprint/settings/CSPKGSettings.h"
#include "tabprint/settings/MachineIdentity.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class SecuritySettings : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        namespace fs = std::filesystem;
        const fs::path folder = PlatformPath(DRIVER_FOLDER);   // the package brings texts like the driver's own
        fs::copy(fs::path(MODULE_FOLDER) / "QVRc60_X.dll", folder / "QVSP60_X.dll");
        fs::copy(fs::path(MODULE_FOLDER) / "QVRc60_X.dll.res", folder / "QVSP60_X.dll.res");
        // The driver lists the copied QVSP60_X.dll among its files, and the queue names the
        // driver, so files, driver and queue come in this order.
        host::AddDriver({u"Secure",
                         u"QVUU60_X.dll",
                         u"SMPC1412.XML",
                         u"QVUU60_X.dll",
                         {u"SMPC1412.DAT", u"QVSP60_X.dll", u"QVFs60_X.dll", u"QVRc60_X.dll"}});
        host::AddQueue({.name = u"Secure", .driver = u"Secure", .port = PORT, .server = u""});
    }
    template<class Value>
    static Value Get(CSPKGSettings& settings, DWORD dwFieldID) {
        // GetValue returns null for ids it doesn't know, so ask only for known ones and with the
        // type of the field.
        return *static_cast<const Value*>(settings.GetValue(dwFieldID));
    }
};

TEST_F(SecuritySettings, BeginWithThePackagesTextsAndThePrintersPaper) {
    const PrinterData pPrinter = Open(u"Secure");
    pPrinter->GetDevModeW()->dmPaperSize = DMPAPER_A4;
    CSPKGSettings settings(pPrinter.get(), CSPKGSettings::TEXT_RECORD);
    for (const auto& [wContrast, dwExpected] : {std::pair<WORD, DWORD>{3, 2}, {0, 4}, {10, 4}}) {
        pPrinter->GetModelHeader()->SWMKTextContrast = wContrast;
        // The value is derived anew at each call: a contrast of 3 gives 2 in field 19, while 0 and
        // 10 both give 4.
        settings.SetTextDefaults(*pPrinter);
        EXPECT_EQ(Get<DWORD>(settings, 19), dwExpected);
    }
    EXPECT_EQ(host::Text(static_cast<const WCHAR*>(settings.GetValue(1))), u"COPY");
    EXPECT_STREQ(static_cast<const char*>(settings.GetValue(7)), "ARIAL");
    EXPECT_EQ(Get<LONG>(settings, 14), 55);
    settings.SetItemDefaults();
    EXPECT_EQ(host::Text(settings.GetItemText(0)), u"Document");
    host::Settings().userLanguage = 30;
    const PrinterData pThai = Open(u"Secure");
    settings.SetTextDefaults(*pThai);
    EXPECT_STREQ(static_cast<const char*>(settings.GetValue(7)), "Microsoft Sans Serif");
    EXPECT_TRUE(CSPKGSettings().LoadString(8018).empty());
}

TEST_F(SecuritySettings, KeepValuesByTheirIds) {
    const PrinterData pPrinter = Open(u"Secure");
    CSPKGSettings settings(pPrinter.get(), CSPKGSettings::TEXT_RECORD), copy;
    const DWORD dwValue = 0x12345678;
    for (const DWORD dwFieldID : {4, 5, 6, 8, 9, 11, 12, 14, 16, 17, 18, 19, 23, 25}) {
        settings.SetValue(dwFieldID, &dwValue);
        EXPECT_EQ(Get<DWORD>(settings, dwFieldID), dwValue) << dwFieldID;
    }
    const BYTE bOff = 0;
    settings.SetValue(13, &bOff);
    // Field 13 can't be switched off: it reads 1 after a 0 was written.
    EXPECT_EQ(Get<BYTE>(settings, 13), 1);
    for (const bool bOver : {false, true}) {
        pPrinter->GetModelHeader()->Flags7.DefaultOverprintSW = bOver;
        settings.SetValue(20, &bOff);
        // The written 0 counts for nothing here; field 20 follows DefaultOverprintSW of the model
        // header.
        EXPECT_EQ(Get<BYTE>(settings, 20), bOver);
    }
    for (const DWORD dwUnknown : {22, 27, 5000}) {
        settings.SetValue(dwUnknown, &dwValue);
        EXPECT_EQ(settings.GetValue(dwUnknown), nullptr);
    }
    settings.SetItemText(9, std::u16string(60, u'x').c_str());
    // Of 60 characters 39 remain; a longer item text is cut, not refused.
    EXPECT_EQ(std::u16string(settings.GetItemText(9)).size(), 39u);
    EXPECT_EQ(settings.GetItemText(10), nullptr);
    copy = settings;
    EXPECT_EQ(Get<DWORD>(copy, 26), CSPKGSettings::TEXT_RECORD);
    EXPECT_EQ(Get<DWORD>(copy, 25), dwValue);
    EXPECT_EQ(host::Text(copy.GetItemText(9)), u"");   // only its own kind
}

class MachineTexts : public PrinterTest {
protected:
    static void AddAdapter(const std::string& description, const std::string& address, BYTE last, DWORD type = 6) {
        // The bytes 0, 27, 33, 58, 79 and 92 make 00-1B-21-3A-4F-5C; only the last one differs
        // from card to card.
        host::AddAdapter({.description = description, .address = address, .mac = {0, 27, 33, 58, 79, last}, .type = type});
    }
};

TEST_F(MachineTexts, NameTheFirstNetworkCard) {
    EXPECT_EQ(machine::GetMACAddress(), u"");
    EXPECT_EQ(machine::GetIPAddress(Open().get()), u"");
    AddAdapter("WAN Miniport (IP)", "", 1);
    AddAdapter("Wireless", "", 2, 71);
    // Neither the miniport, though of type 6, nor the adapter of type 71 counts as a network card.
    EXPECT_EQ(machine::GetMACAddress(), u"");
    AddAdapter("Network Card", "192.168.7.5", 92);
    AddAdapter("Second Card", "192.168.7.6", 93);
    for (const DWORD dwMajor : {10, 5}) {
        host::Settings().major = dwMajor;
        for (const char* szFailing : {"GetIfTable", "GetAdaptersInfo", ""}) {
            if (*szFailing) host::Fail(szFailing, 50);
            // The address is the same on both system versions and whichever of the two calls
            // fails, so each has to stand in for the other.
            EXPECT_EQ(machine::GetMACAddress(), u"00-1B-21-3A-4F-5C");
            if (*szFailing) host::Fail(szFailing, 0, 0, 0);
        }
    }
    EXPECT_EQ(machine::GetIPAddress(nullptr), u"192.168.7.5");
    host::Fail("GetIpAddrTable", 50);
    EXPECT_EQ(machine::GetIPAddress(nullptr), u"192.168.7.6");
}

TEST_F(MachineTexts, NameComputerUserAndFormats) {
    EXPECT_EQ(machine::GetComputerName(), u"HOST");
    EXPECT_EQ(machine::GetDateTimeFormat(), u"M/d/yyyy h:mm:ss tt");
    host::Settings().user = host::Text(200, u'u');
    EXPECT_EQ(machine::GetUserName(), host::Text(200, u'u'));
    host::Fail("GetUserNameW", 5);
    EXPECT_EQ(machine::GetUserName(), u"");   // nobody else's
    EXPECT_EQ(machine::ByteToHex(0) + machine::ByteToHex(10) + machine::ByteToHex(255), "000AFF");
    // Five bytes are no MAC address, which has six, so the text is empty.
    EXPECT_EQ(machine::FormatMACAddress(std::vector<BYTE>(5)), "");
}

}   // namespace
