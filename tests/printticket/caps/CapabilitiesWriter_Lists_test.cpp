/*
 * Stores lists of boxes, mailboxes, accounts and logins as raw records among the printer's
 * registry values, builds the capabilities from them, and checks the options and marks that come
 * out. Tests call Store and StoreNumber first, then Build, then List, Mark or GetMark. The option
 * names carry the entry's number in four hexadecimal digits.
 */
#include <gtest/gtest.h>
#include "tests/printticket/caps/CapabilitiesTest.h"

namespace {

class StoredLists : public CapabilitiesTest {
protected:
    // Sets the lowest byte of a little-endian DWORD, so it can store 0 to 255; larger counts need
    // WriteValue.
    static void StoreNumber(const char* szName, BYTE bNumber) { WriteValue(szName, {bNumber, 0, 0, 0}, REG_DWORD); }
    template<class Record>
    static void Store(const char* szName, const std::vector<Record>& records) {
        // The records are stored as they lie in memory, so their layout must be the one that the
        // driver reads.
        const auto* pBytes = reinterpret_cast<const BYTE*>(records.data());
        WriteValue(szName, host::Bytes(pBytes, pBytes + records.size() * sizeof(Record)));
    }
    // Copies no terminating zero: the field must be zeroed beforehand and be longer than the text.
    static void Copy(void* pField, std::u16string_view text) { std::memcpy(pField, text.data(), text.size() * sizeof(WCHAR)); }

    // "name: value ..." of each Option
    std::vector<std::string> List(std::initializer_list<XmlName> path) {
        ElementPtr pFeature;
        // Walks from the outer feature to the inner one, beginning at the root with a null parent;
        // a missing step gives an empty list.
        for (const XmlName& name : path)
            if (pFeature = m_Document.FindFeature(pFeature.Get(), name); !pFeature) return {};
        std::vector<std::string> options;
        m_Document.FindElement(pFeature.Get(), [&](IXMLDOMElement* pOption) {
            if (!IsElement(pOption, Psf(u"Option"))) return false;
            std::u16string text = m_Document.GetNameAttribute(pOption).local + u":";
            m_Document.FindElement(pOption, [&](IXMLDOMElement* pProperty) {
                // An empty value still adds its space, so two spaces in a row in an expected text
                // stand for an empty value.
                text += u' ' + m_Document.GetValueText(pProperty);
                return false;
            });
            options.push_back(Utf8FromUtf16(text));
            return false;
        });
        return options;
    }
    // GetMark of the base class searches under the root alone; this one reaches a feature nested
    // in another.
    std::string Mark(XmlName outer, XmlName feature, XmlName option) {
        const ElementPtr pOuter = m_Document.FindFeature(nullptr, outer);
        return GetMark(m_Document.FindOption(m_Document.FindFeature(pOuter.Get(), feature).Get(), option).Get());
    }
};
using Texts = std::vector<std::string>;

TEST_F(StoredLists, BoxesInUseAreOffered) {
    USER_BOX_ENTRY box{};
    Copy(&box.wszBoxName, u"Invoices");
    Copy(&box.wszOwnerName, u"ada");
    std::memcpy(box.szBoxNumber, "0042", 5);
    std::memcpy(box.szBoxPassword, "s3cret", 7);
    box.bPasswordRequired = 1;
    // Neither the zeroed record nor the box has bRegistered set yet, so no box is offered and
    // DisplayList is constrained.
    Store<USER_BOX_ENTRY>("ZqUBOXData", {{}, box});
    StoreNumber("ZqUBOXCount", 200);   // more than there are
    Build();
    EXPECT_EQ(List({Priv(u"JobStorage"), Priv(u"JobUserBox"), Priv(u"JobUserBoxList")}), Texts());
    EXPECT_EQ(Mark(Priv(u"JobStorage"), Priv(u"JobUserBox"), Priv(u"DisplayList")), "DeviceSettings");

    box.bRegistered = 1;
    // The box moves into the second value, behind one empty record. It becomes UserBox0002, so
    // numbers run on across both values and start at one. The empty value between 0042 and ada
    // shows that the password is not given away.
    Store<USER_BOX_ENTRY>("ZqUBOXData", {{}});   // a list in two values
    Store<USER_BOX_ENTRY>("ZqUBOXData2", {box});
    Build();
    EXPECT_EQ(List({Priv(u"JobStorage"), Priv(u"JobUserBox"), Priv(u"JobUserBoxList")}),
              Texts{"UserBox0002: Invoices Invoices 0042  ada True"});
    EXPECT_EQ(Mark(Priv(u"JobStorage"), Priv(u"JobUserBox"), Priv(u"DisplayList")), "None");
}

TEST_F(StoredLists, MailboxesAreNumberedFromZero) {
    auto& model = *m_pPrinterData->GetModelHeader();
    // Changes the model data of the open printer, so it has to happen before Build.
    model.Flags1.CodeJobs = 1;
    model.Flags5.CustomBox = 0;
    std::vector<VMB_ENTRY> mailBoxes(300);
    Copy(&mailBoxes[10].wszName, u"Ten");
    std::memcpy(mailBoxes[10].szTrayName, "Tray", 5);
    Store("ZqVMBData", mailBoxes);
    // 0x012C is 300, too much for the single byte of StoreNumber.
    WriteValue("ZqVMBCount", {0x2C, 1, 0, 0}, REG_DWORD);
    Build();
    const Texts list = List({Priv(u"JobStorage"), Priv(u"JobStorageVMBList")});
    // Of 300 stored mailboxes 256 are offered. Unused ones count too, so the entry at index 10
    // keeps its number 000A.
    ASSERT_EQ(list.size(), 256u);
    EXPECT_EQ(list[10], "VMB000A: Ten Tray");
}

TEST_F(StoredLists, AccountsNameTheirUsers) {
    // The first account stays empty and is offered nevertheless, with empty values.
    std::vector<MANAGE_LIST_ENTRY> accounts(2);
    Copy(&accounts[1].wszManageCode, u"12345678");
    Copy(&accounts[1].wszName, u"Sales");
    Copy(&accounts[1].wszUserNames[0], u"ada");
    Copy(&accounts[1].wszUserNames[1], u"bob");
    // Slot 2 is empty, so this name lies behind a gap and must not move up to become UserName002.
    Copy(&accounts[1].wszUserNames[3], u"left over");
    StoreNumber("ZqManageListCount", 2);
    Store("ZqManageList2W", accounts);
    Build();
    EXPECT_EQ(List({Priv(u"JobAccounting"), Priv(u"JobAccountIDList")}),
              (Texts{"AccountID0000:   ", "AccountID0001: Sales Sales 12345678 "}));
    const ElementPtr pList =
        m_Document.FindFeature(m_Document.FindFeature(nullptr, Priv(u"JobAccounting")).Get(), Priv(u"JobAccountIDList"));
    // The users are properties inside UserName, which has no text of its own; hence the empty
    // value at the end of the second account's text.
    const ElementPtr pUsers =
        m_Document.FindScoredProperty(m_Document.FindOption(pList.Get(), Priv(u"AccountID0001")).Get(), Priv(u"UserName"));
    EXPECT_EQ(m_Document.GetValueText(m_Document.FindScoredProperty(pUsers.Get(), Priv(u"UserName001")).Get()), u"bob");
    EXPECT_FALSE(m_Document.FindScoredProperty(pUsers.Get(), Priv(u"UserName002")));
    EXPECT_EQ(GetMark(Priv(u"JobAccounting"), Priv(u"DisplayList")), "None");
}

// Each by the sizes of ID, password and user name.
TEST_F(StoredLists, LoginsOfAllFormatsAreRead) {
    // Password and user name follow the ID directly. With 17, 17 and 64 the last record starts at
    // 59 * 64 = 3776, its password at 3793 and its user name at 3810.
    constexpr struct {
        SIZE_T cbID, cbPassword, cbRecord;
    } FORMATS[] = {{643, 1025, 2192}, {322, 1025, 1488}, {65, 1025, 1232}, {1025, 1025, 2080}, {65, 65, 272}, {17, 17, 64}};
    for (const auto& [cbID, cbPassword, cbRecord] : FORMATS) {
        host::Bytes data(60 * cbRecord);
        const auto put = [&](SIZE_T nAt, const char* szText) { std::memcpy(&data[nAt], szText, strlen(szText)); };
        put(59 * cbRecord, "J\xC3\xB6rg");
        put(59 * cbRecord + cbID, "s3cret");
        put(59 * cbRecord + cbID + cbPassword, "joerg");
        StoreNumber("ZqManageUserIDListCount", 60);
        StoreNumber("ZqManageUserIDSupport", 1);
        // The first value takes 50 records and the second the other 10. The only filled record is
        // the last one, so it is found only if both are read as one list.
        WriteValue("ZqManageUserIDListA", host::Bytes(data.begin(), data.begin() + 50 * cbRecord));
        WriteValue("ZqManageUserIDListB", host::Bytes(data.begin() + 50 * cbRecord, data.end()));
        Build();
        const Texts list = List({Priv(u"JobUserLogin"), Priv(u"JobUserIDList")});
        ASSERT_EQ(list.size(), 60u) << cbRecord;
        // Index 59 is 3B in hexadecimal, counted from zero. The empty value before joerg stands
        // where the password would be.
        EXPECT_EQ(list[59], "UserID003B: J\xC3\xB6rg J\xC3\xB6rg  joerg");
    }
    // Three bytes make no whole record. Though the first value still holds 50 good ones,
    // VerifyUsername is then constrained.
    WriteValue("ZqManageUserIDListB", {1, 2, 3});
    Build();
    EXPECT_EQ(GetMark(Priv(u"JobUserLogin"), Priv(u"VerifyUsername")), "DeviceSettings");
}

}   // namespace
