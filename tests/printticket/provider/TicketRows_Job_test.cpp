#include <gtest/gtest.h>
#include "api/CCursorList.h"
#include "api/ModelIds.h"
#include "tests/printticket/TicketPrinterTest.h"

namespace {

class JobRows : public TicketPrinterTest {
protected:
    MD_BASE& Model() { return *m_pPrinterData->GetModelHeader(); }
    PRINTER_SETUP& PrinterSetup() { return *m_pPrinterData->GetPrinterSetup(); }
    void StoreAs(JobStorageMode eMode) {
        Main()->JobStorage.bJobRetention = 1;
        Main()->JobStorage.wJobRetentionMode = eMode;
    }
    std::string Write(const std::u16string& parameter) { return Convert(Parameter(u"ns0000:" + parameter)); }
    static std::string Text(const std::string& name, const std::string& value) {
        return value.empty() ? "<psf:ParameterInit name=\"ns0000:" + name + "\"><psf:Value xsi:type=\"xsd:string\"/></psf:ParameterInit>"
                             : Value("ns0000:" + name, value, "string");
    }
};

TEST_F(JobRows, EverySelectedMailboxHasAnOption) {
    const std::u16string list =
        Feature(u"ns0000:JobStorageVMBList", {u"ns0000:VMB0000", u"ns0000:VMB0001", u"ns0000:VMB0002", u"ns0000:VMB0028"});
    EXPECT_EQ(Convert(list), "");
    Main()->dwVirtualMailBoxes[0] = 0b110;
    Main()->dwVirtualMailBoxes[1] = 1 << 8 | 1 << 9;   // the printer has no mailbox 41
    EXPECT_EQ(Convert(list),
              "<psf:Feature name=\"ns0000:JobStorageVMBList\"><psf:Option name=\"ns0000:VMB0001\"/>"
              "<psf:Option name=\"ns0000:VMB0002\"/><psf:Option name=\"ns0000:VMB0028\"/></psf:Feature>");
}

TEST_F(JobRows, AccessCodesStayInTheSettings) {
    std::memcpy(Main()->szAccessCode, "7361", 5);
    EXPECT_EQ(Write(u"JobStorageAccessCode"), "");
    StoreAs(STORAGE_PRIVATE_PRINT);
    EXPECT_EQ(Write(u"JobStorageAccessCode"), Text("JobStorageAccessCode", ""));
    EXPECT_EQ(Write(u"JobStorageUseAccessCode"), "");
    StoreAs(STORAGE_JOB_STORAGE);
    EXPECT_EQ(Write(u"JobStorageUseAccessCode"), Text("JobStorageUseAccessCode", "Off"));
}

TEST_F(JobRows, TheBoxIsTheDocumentsUnlessAPromptAskedForIt) {
    const std::u16string box = Parameter(u"ns0000:JobUserBoxNumber") + Parameter(u"ns0000:JobUserBoxPassword");
    const auto expected = [](const std::string& number, const std::string& password) {
        return Value("ns0000:JobUserBoxNumber", number) + Text("JobUserBoxPassword", password);
    };
    EXPECT_EQ(Convert(box), "");
    StoreAs(STORAGE_USER_BOX);
    Main()->wUserBoxMode = 1;
    EXPECT_EQ(Convert(box), expected("0", ""));
    m_pPrinterData->SetCustomBoxInfo("CustomBoxNumber", 12, "");
    m_pPrinterData->SetCustomBoxInfo("CustomBoxPassword", 0, "s3cret12");
    EXPECT_EQ(Convert(box), expected("12", "s3cret12"));
    Main()->wUserBoxNumber = 1;
    std::memcpy(Main()->szUserBoxPassword, "s3cret-of-16-let", 17);
    EXPECT_EQ(Convert(box), expected("1", "s3cret-of-16-let"));

    CCursorList<UserBoxNode> list;
    list.Add(WORD{7}, "s3cret7", BYTE{0});
    ASSERT_TRUE(m_pPrinterData->SaveUserBoxListToReg(&list));
    EXPECT_EQ(Convert(box), expected("1", "s3cret-of-16-let"));
    Main()->wUserBoxMode = 0;
    EXPECT_EQ(Convert(box), expected("7", "s3cret7"));
}

TEST_F(JobRows, SetupsDecideHowAccountsAreAskedFor) {
    constexpr struct {
        BYTE bFixed, bList;
        bool bAsk, bByUser;
        const char* szOption;
    } CASES[] = {
        {1, 1, true, false, "ns0000:UseSpecificID"}, {0, 0, true, false, "ns0000:PromptOnly"},
        {0, 1, true, true, "ns0000:UseSpecificID"},  {0, 1, true, false, "ns0000:PromptAndValidate"},
        {0, 1, false, true, "ns0000:DisplayList"},   {0, 0, false, true, "psk:Off"},
    };
    const std::u16string accounting = Feature(u"ns0000:JobAccounting", {u"psk:Off", u"ns0000:UseSpecificID", u"ns0000:PromptOnly",
                                                                        u"ns0000:PromptAndValidate", u"ns0000:DisplayList"});
    EXPECT_EQ(Convert(accounting), Chosen("ns0000:JobAccounting", "psk:Off"));
    PrinterSetup().JobFlags.bJobAccounting = 1;
    for (const auto& [bFixed, bList, bAsk, bByUser, szOption] : CASES) {
        PrinterSetup().bFixedAccountCode = bFixed;
        PrinterSetup().bAccountList = bList;
        PrinterSetup().JobFlags.bAskAccountCode = bAsk;
        PrinterSetup().JobFlags.bCodeByUserName = bByUser;
        EXPECT_EQ(Convert(accounting), Chosen("ns0000:JobAccounting", szOption));
    }
}

TEST_F(JobRows, WhatAPromptAskedForGoesBeforeTheSetup) {
    std::memcpy(PrinterSetup().szAccountCode, "4711", 5);
    EXPECT_EQ(Write(u"JobAccountID"), "");
    PrinterSetup().JobFlags.bJobAccounting = 1;
    PrinterSetup().bFixedAccountCode = 0;
    EXPECT_EQ(Write(u"JobAccountID"), Text("JobAccountID", "4711"));
    CCursorList<JobAccountingIDNode> accounts;
    accounts.Add(u"1234");
    ASSERT_TRUE(m_pPrinterData->SaveJobAccountingIDListToReg(&accounts));
    EXPECT_EQ(Write(u"JobAccountID"), Text("JobAccountID", "1234"));
    PrinterSetup().bFixedAccountCode = 1;
    EXPECT_EQ(Write(u"JobAccountID"), Text("JobAccountID", "4711"));

    PrinterSetup().bUserLogin = 1;
    Model().UserLoginDomains = 0;
    Model().ExtUserLogin = 1;
    std::memcpy(PrinterSetup().szLongLoginID, "J\xC3\xB6rg", 6);
    std::memcpy(PrinterSetup().szLongLoginPassword, "s3cret-long", 12);
    CCursorList<UserLoginNode> logins;
    logins.Add(u"ada", u"s3cret");
    ASSERT_TRUE(m_pPrinterData->SaveUserLoginListToReg(&logins));
    EXPECT_EQ(Write(u"JobUserLoginID"), Text("JobUserLoginID", "J\xC3\xB6rg"));
    EXPECT_EQ(Write(u"JobUserLoginPassword"), Text("JobUserLoginPassword", "s3cret-long"));
    PrinterSetup().bAskLogin = 1;
    EXPECT_EQ(Write(u"JobUserLoginID"), Text("JobUserLoginID", "ada"));
    EXPECT_EQ(Write(u"JobUserLoginPassword"), Text("JobUserLoginPassword", "s3cret"));
    Model().Flags5.UserLogin = 0;
    EXPECT_EQ(Write(u"JobUserLoginPassword"), "");
}

TEST_F(JobRows, SavedJobsTellTheirPlace) {
    EXPECT_EQ(Write(u"JobSavePathType") + Write(u"JobSavePath"), "");
    PrinterSetup().SaveFlags.bSaveToFile = 1;
    EXPECT_EQ(Write(u"JobSavePathType") + Write(u"JobSavePath"), Text("JobSavePathType", "File"));   // nobody has saved one yet
    constexpr WCHAR PATH[] = u"C:\\Jobs\\last.xps";
    SetRegistryValue(HKEY_CURRENT_USER, "Software\\Velmora Drun\\Sample Colour", "QzXPSFile", REG_BINARY, PATH, sizeof PATH);
    EXPECT_EQ(Write(u"JobSavePath"), Text("JobSavePath", "C:\\Jobs\\last.xps"));
    PrinterSetup().SaveFlags.bSaveToFolder = 1;
    std::memcpy(&PrinterSetup().wszSaveFolder, u"D:\\", 8);
    EXPECT_EQ(Write(u"JobSavePath"), Text("JobSavePath", "D:\\"));
}

}   // namespace
