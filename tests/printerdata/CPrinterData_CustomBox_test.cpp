#include "api/PrivateBlocks.h"
#include "tests/printerdata/PrinterTest.h"

class CustomBox : public PrinterTest {
protected:
    struct Answer {
        BOOL bFound;
        DWORD dwNumber;
        std::string password;
        bool operator==(const Answer&) const = default;
    };
    static Answer Get(CPrinterData& printer) {
        DWORD dwNumber = 0;
        const std::unique_ptr<char[]> szPassword(new char[17]{});
        const BOOL bFound = printer.GetCustomBoxInfo("CustomBoxNumber", &dwNumber, nullptr, TRUE) &&
                            printer.GetCustomBoxInfo("CustomBoxPassword", nullptr, szPassword.get(), TRUE);
        return {bFound, dwNumber, szPassword.get()};
    }
    static void Set(CPrinterData& printer, DWORD dwNumber, const char* szPassword) {
        EXPECT_TRUE(printer.SetCustomBoxInfo("CustomBoxNumber", dwNumber, nullptr));
        EXPECT_TRUE(printer.SetCustomBoxInfo("CustomBoxPassword", 0, szPassword));
    }
    static bool HasUserValue(CPrinterData& printer) {
        DWORD cbData = 0;
        return printer.GetUserReg("CustomBoxNumber", nullptr, &cbData) && cbData;
    }
};

TEST_F(CustomBox, AdministratorsSetThePrintersClientsTheirOwn) {
    const PrinterData pAdministrator = Open();
    Set(*pAdministrator, 70000, "s3cret longer than it may be");
    EXPECT_FALSE(HasUserValue(*pAdministrator));
    DWORD cbPassword = 0;
    pAdministrator->GetPrinterRegData("CustomBoxPassword", nullptr, &cbPassword);
    EXPECT_EQ(cbPassword, 17u);   // other readers count on it

    BecomeClient();
    const PrinterData pClient = Open();
    EXPECT_EQ(Get(*pClient), (Answer{TRUE, 70000, "s3cret longer th"}));
    Set(*pClient, 8, "s3cret");
    EXPECT_TRUE(HasUserValue(*pClient));
    EXPECT_EQ(Get(*pClient), (Answer{TRUE, 8, "s3cret"}));
    EXPECT_TRUE(pClient->DeleteCustomBoxInfo());
    EXPECT_EQ(Get(*pClient), (Answer{TRUE, 70000, "s3cret longer th"}));
}

TEST_F(CustomBox, ADocumentsBoxComesFirst) {
    const PrinterData pPrinter = Open();
    Set(*pPrinter, 9, "s3cret stored");
    PD_MAIN* pMain = pPrinter->GetMainPrivateData();
    ASSERT_TRUE(pMain);
    const auto getNumber = [&] {
        DWORD dwNumber = 0;
        EXPECT_TRUE(pPrinter->GetCustomBoxInfo("CustomBoxNumber", &dwNumber, nullptr, FALSE));
        return dwNumber;
    };
    EXPECT_EQ(getNumber(), 9u);
    pMain->wUserBoxNumber = 7;
    EXPECT_EQ(getNumber(), 7u);
    host::Settings().programPath = u"C:\\Windows\\Explorer.exe";
    EXPECT_EQ(getNumber(), 7u);
}

TEST_F(CustomBox, APasswordNeedsANumber) {
    const PrinterData pPrinter = Open();
    char szPassword[17] = "kept";
    pPrinter->SetCustomBoxInfo("CustomBoxPassword", 0, "s3cret");
    EXPECT_FALSE(pPrinter->GetCustomBoxInfo("CustomBoxPassword", nullptr, szPassword, TRUE));
    pPrinter->DeleteCustomBoxInfo();
    pPrinter->SetCustomBoxInfo("CustomBoxNumber", 5, nullptr);
    EXPECT_TRUE(pPrinter->GetCustomBoxInfo("CustomBoxPassword", nullptr, szPassword, TRUE));
    EXPECT_STREQ(szPassword, "kept");
    EXPECT_TRUE(pPrinter->SetCustomBoxInfo("Setup", 5, "x"));
    EXPECT_TRUE(ReadValue("Setup").size() != 2);
}

TEST_F(CustomBox, TheSpreadsheetsPairStaysTogether) {
    const PrinterData pPrinter = Open(CONNECTION);
    WriteValue("ExcelCustomBoxNumber", {4, 0, 0, 0}, REG_DWORD, ",,server,Sample Remote");
    WriteValue("ExcelCustomBoxPassword", {'s', '3', 'c', 0}, REG_BINARY, ",,server,Sample Remote");
    DWORD dwNumber = 0;
    char szPassword[17] = "";
    EXPECT_FALSE(pPrinter->HasExcelCustomBoxInfo());
    EXPECT_FALSE(pPrinter->GetExcelCustomBoxInfo("ExcelCustomBoxPassword", "ExcelCustomBoxNumber", &dwNumber, szPassword));
    ASSERT_TRUE(pPrinter->GetExcelCustomBoxInfo("ExcelCustomBoxNumber", "ExcelCustomBoxPassword", &dwNumber, szPassword));
    EXPECT_EQ(dwNumber, 4u);
    EXPECT_STREQ(szPassword, "s3c");

    szPassword[0] = 0;
    pPrinter->SetExcelCustomBoxInfo("ExcelCustomBoxNumber", 6, nullptr);
    ASSERT_TRUE(pPrinter->GetExcelCustomBoxInfo("ExcelCustomBoxNumber", "ExcelCustomBoxPassword", &dwNumber, szPassword));
    EXPECT_EQ(dwNumber, 6u);
    EXPECT_STREQ(szPassword, "");
    pPrinter->SetExcelCustomBoxInfo("ExcelCustomBoxPassword", 0, "s3cret");
    EXPECT_TRUE(pPrinter->HasExcelCustomBoxInfo());
}
