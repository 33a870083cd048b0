/*
 * Checks which name a custom medium gets: its numbered default, or the device's own name from the
 * printer's CustomMediaName value while bCustomMediaNames is set. UpdateCustomMediaName is tested
 * as the way in: it takes over names that a tool left in the current user's registry and sets that
 * flag. The tests put one block of names in either place, then read a name back or look at the
 * flag.
 */
#include "tests/printerdata/OpenPrinterTest.h"

class MediaNames : public OpenPrinterTest {
protected:
    void SetUp() override {
        OpenPrinterTest::SetUp();
        ASSERT_TRUE(m_pPrinter->GetPrinterSetup());
    }

    host::Text Get(WORD wStringID, DWORD cchText = 129) {
        const std::unique_ptr<WCHAR[]> szText(new WCHAR[cchText]);
        EXPECT_TRUE(m_pPrinter->GetMediaTypeString(wStringID, szText.get(), cchText));
        return szText.get();
    }
    static host::Bytes MakeNames() {
        host::Bytes names(1024);
        // The block has eight places of 128 bytes. Place 1 gets seven bytes of UTF-8 for six
        // characters, and place 7 gets no terminating zero.
        std::ranges::copy(std::string("Z\xC3\xBCrich"), names.begin() + 128);
        std::fill_n(names.begin() + 7 * 128, 128, BYTE{'x'});   // fills its place
        return names;
    }
    static void LeaveToolNames(const WCHAR* szPrinter, const host::Bytes& names) {
        const RegKey hKey = CreateRegKey(HKEY_CURRENT_USER, (host::Text(u"Software\\Velmora Drun\\BIDI Support\\") + szPrinter).c_str());
        RegSetValueExA(hKey.get(), "CustomMediaName", 0, REG_BINARY, names.data(), static_cast<DWORD>(names.size()));
    }
};

TEST_F(MediaNames, AreTheDevicesForCustomMediaWhenInUse) {
    WriteValue("CustomMediaName", MakeNames());
    m_pPrinter->GetPrinterSetup()->bCustomMediaNames = FALSE;
    EXPECT_EQ(Get(365), u"Custom 2");
    m_pPrinter->GetPrinterSetup()->bCustomMediaNames = TRUE;
    EXPECT_EQ(Get(365), u"Z\u00FCrich");
    // A buffer of three holds two characters and the terminator, so the name is cut rather than
    // refused.
    EXPECT_EQ(Get(365, 3), u"Z\u00FC");
    // 371 is 364 + 7, the place without a terminator: reading has to stop after 128 characters and
    // not run past the block.
    EXPECT_EQ(Get(371), host::Text(128, u'x'));
    EXPECT_EQ(Get(366), u"Custom 3") << "the device has no name for it";
    EXPECT_EQ(Get(346), u"Plain");
    // One byte more than eight places: the value is refused as a whole, the default name returns
    // and the flag is cleared.
    WriteValue("CustomMediaName", host::Bytes(1025));
    EXPECT_EQ(Get(365), u"Custom 2");
    EXPECT_FALSE(m_pPrinter->GetPrinterSetup()->bCustomMediaNames);
}

TEST_F(MediaNames, ComeFromTheToolThatAsksTheDevice) {
    m_pPrinter->UpdateCustomMediaName(TRUE, FALSE);
    EXPECT_FALSE(m_pPrinter->GetPrinterSetup()->bCustomMediaNames);
    LeaveToolNames(COLOUR, MakeNames());
    m_pPrinter->UpdateCustomMediaName(FALSE, FALSE);
    EXPECT_FALSE(m_pPrinter->GetPrinterSetup()->bCustomMediaNames);
    m_pPrinter->UpdateCustomMediaName(TRUE, FALSE);
    EXPECT_TRUE(m_pPrinter->GetPrinterSetup()->bCustomMediaNames);
    EXPECT_EQ(ReadValue("CustomMediaName"), MakeNames());
    // Passing FALSE neither fetches names nor gives up those already taken over.
    m_pPrinter->UpdateCustomMediaName(FALSE, FALSE);
    EXPECT_TRUE(m_pPrinter->GetPrinterSetup()->bCustomMediaNames);
}

TEST_F(MediaNames, AreFoundWhateverThePrinterIsCalled) {
    // Names outside ASCII, the last one in Cyrillic, must lead to the same registry key that
    // LeaveToolNames made for them.
    for (const WCHAR* szPrinter : {u"B\u00FCro \u2013 2", u"\u201CPost\u201D 5\u20AC", u"\u0416"}) {
        host::AddQueue({.name = szPrinter, .driver = COLOUR, .port = PORT, .server = u""});
        LeaveToolNames(szPrinter, MakeNames());
        m_pPrinter = Open(szPrinter);
        m_pPrinter->UpdateCustomMediaName(TRUE, FALSE);
        EXPECT_TRUE(m_pPrinter->GetPrinterSetup()->bCustomMediaNames) << Utf8FromUtf16(szPrinter);
    }
}

TEST_F(MediaNames, OfAConnectionAreTheServers) {
    m_pPrinter = Open(CONNECTION);
    m_pPrinter->UpdateCustomMediaName(TRUE, FALSE);
    EXPECT_TRUE(m_pPrinter->GetPrinterSetup()->bCustomMediaNames);
}
