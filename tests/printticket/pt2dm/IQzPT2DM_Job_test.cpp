#include <gtest/gtest.h>
#include "api/ModelIds.h"
#include "tests/printticket/pt2dm/ReaderTest.h"

namespace {

class JobReaders : public ReaderTest {
protected:
    MD_BASE& Model() { return *m_pPrinterData->GetModelHeader(); }

    static std::u16string Storage(const std::u16string& mode, const std::u16string& inner = u"") {
        return Feature(u"ns0000:JobStorage", u"ns0000:" + mode, u"", inner);
    }
    static std::u16string Name(const std::u16string& name) {
        return Feature(u"ns0000:JobJobName", u"ns0000:CustomJobName") + Parameter(u"ns0000:JobNameCustomName", name);
    }
    static std::string CustomName(const PD_MAIN& main) { return std::string(FieldText(main.szCustomJobName)); }
};

TEST_F(JobReaders, StorageIsSwitchedAsTheModelWantsIt) {
    for (const bool bRetention : {true, false}) {
        Model().Flags1.JobRetention = bRetention;
        EXPECT_EQ(Read(Storage(u"Permanent")), S_OK);
        EXPECT_EQ(OutputMain().JobStorage.wJobRetentionMode, STORAGE_PERMANENT);
        EXPECT_EQ(OutputMain().CodeJob.dwCodeMode, STORAGE_PERMANENT);
        EXPECT_EQ(OutputMain().JobStorage.bJobRetention, bRetention);
        EXPECT_EQ(OutputMain().CodeJob.bCodeJob, !bRetention);
    }
    InputMain() = OutputMain();
    Read(Feature(u"ns0000:JobStorage", u"psk:None"));
    EXPECT_FALSE(OutputMain().JobStorage.bJobRetention || OutputMain().CodeJob.bCodeJob);
    EXPECT_EQ(OutputMain().JobStorage.wJobRetentionMode, STORAGE_PERMANENT);
    Read(u"<psf:Feature name='ns0000:JobStorage'/>");
    EXPECT_TRUE(OutputMain().CodeJob.bCodeJob);
}

TEST_F(JobReaders, LockedJobSettingsStay) {
    m_pPrinterData->GetPrinterSetup()->JobFlags.bLockJobTab = 1;
    InputMain().JobStorage.wJobRetentionMode = STORAGE_USER_BOX;
    InputMain().JobStorage.bJobRetention = 1;
    InputMain().wUserBoxMode = 1;
    m_pPrinterData->SetCurrentDevMode(&Input());
    m_pPrinterData->KeepAsPrinterDefault(m_pPrinterData->GetDevModeW());
    Read(Storage(u"QuickCopy") + Name(u"Mine") + Parameter(u"ns0000:JobUserBoxNumber", u"7"));
    EXPECT_EQ(OutputMain().JobStorage.wJobRetentionMode, STORAGE_USER_BOX);
    EXPECT_EQ(OutputMain().wUserBoxNumber, 0);
    EXPECT_FALSE(OutputMain().JobName.bCustomJobName);
}

TEST_F(JobReaders, BarcodesGoWithCodeJobs) {
    Model().Flags1.CodeJobs = 1;
    Model().Flags2.NoBarcode = 0;
    const std::u16string barcode =
        Feature(u"ns0000:JobBarcode", u"ns0000:AllPages", u"",
                Feature(u"ns0000:BarcodePosition", u"ns0000:LowerLeft") + Feature(u"ns0000:BarcodeOrientation", u"ns0000:Vertical"));
    Read(Storage(u"Temporary", barcode));
    const PD_MAIN_Barcode read = OutputMain().Barcode;
    EXPECT_TRUE(read.bOn && read.bAllPages && read.bVertical);
    EXPECT_EQ(read.nPosition, 2);
    EXPECT_EQ(read.nPlacement, 6);
    Read(Storage(u"QuickCopy", barcode));
    EXPECT_FALSE(OutputMain().Barcode.bOn);
}

TEST_F(JobReaders, MailboxesAreAddedToThoseSelected) {
    std::u16string options;
    for (const WCHAR* szName : {u"VMB0003", u"VMB000A", u"VMB0100", u"VMBnone", u"VMB", u"Other"})
        options += std::u16string(u"<psf:Option name='ns0000:") + szName + u"'/>";
    InputMain().dwVirtualMailBoxes[1] = 1;
    Read(Storage(u"VirtualMailBox", u"<psf:Feature name='ns0000:JobStorageVMBList'>" + options + u"</psf:Feature>"));
    EXPECT_EQ(OutputMain().dwVirtualMailBoxes[0], 1u << 3 | 1u << 10);
    EXPECT_EQ(OutputMain().dwVirtualMailBoxes[1], 1u);
    EXPECT_EQ(OutputMain().bVirtualMailBoxListRead, 1);
}

TEST_F(JobReaders, TheUsersOwnTicketTellsAllMailboxes) {
    InputMain().dwVirtualMailBoxes[0] = 1u << 5;
    const std::u16string snapshot = Snapshot(m_Input),
                         list = u"<psf:Feature name='ns0000:JobStorageVMBList'><psf:Option name='ns0000:VMB0003'/></psf:Feature>";
    EXPECT_EQ(Read(snapshot + Storage(u"VirtualMailBox", list)), S_OK);
    EXPECT_EQ(OutputMain().dwVirtualMailBoxes[0], 1u << 3);
    EXPECT_EQ(Read(snapshot + Storage(u"VirtualMailBox")), S_OK);
    EXPECT_EQ(OutputMain().dwVirtualMailBoxes[0], 0u);
}

TEST_F(JobReaders, BoxNumbersAndPasswordsAreNeverCut) {
    const std::u16string box = Storage(u"UserBox", Feature(u"ns0000:JobUserBox", u"ns0000:UseSpecificBox"));
    const auto read = [&](const std::u16string& number, const std::u16string& password) {
        Read(box + Parameter(u"ns0000:JobUserBoxNumber", number) + Parameter(u"ns0000:JobUserBoxPassword", password));
        return std::to_string(OutputMain().wUserBoxNumber) + ' ' + std::string(FieldText(OutputMain().szUserBoxPassword));
    };
    EXPECT_EQ(read(u"5", u"s3cret"), "5 s3cret");
    EXPECT_EQ(read(u"5", u"s3cret-of-sixteen"), "5 ");
    EXPECT_EQ(read(u"5", u"s3cret Юля"), "5 ");   // no letters of the user's language
    EXPECT_EQ(read(u"1001", u"s3cret"), "0 s3cret");
    EXPECT_EQ(read(u"65541", u"s3cret&quot;&#10;@PJL"), "0 ");
    Read(Storage(u"UserBox") + Parameter(u"ns0000:JobUserBoxNumber", u"5"));   // the user is asked
    EXPECT_EQ(OutputMain().wUserBoxNumber, 0);
}

TEST_F(JobReaders, OnlyThePrintBoxTakesACode) {
    for (const WCHAR* szParameter : {u"JobStorageQPBSelection", u"JobStorageMPBSelection", u"JobStorageAccessCode"}) {
        const std::u16string name = std::u16string(u"ns0000:") + szParameter;
        Read(Storage(u"QuillonPrintBox") + Parameter(name, u"042"));
        EXPECT_STREQ(OutputMain().szAccessCode, "042") << Utf8FromUtf16(name);
        for (const WCHAR* szCode : {u"42", u"0420", u"04x", u""}) {
            Read(Storage(u"QuillonPrintBox") + Parameter(name, szCode));
            EXPECT_STREQ(OutputMain().szAccessCode, "") << Utf8FromUtf16(szCode);
        }
        Read(Storage(u"PrivatePrint") + Parameter(name, u"042"));
        EXPECT_STREQ(OutputMain().szAccessCode, "");
    }
}

TEST_F(JobReaders, LongNamesEndAtAWholeCharacter) {
    Read(Name(u"Short"));
    EXPECT_EQ(CustomName(OutputMain()), "Short");
    Read(Name(std::u16string(100, u'n')));
    EXPECT_EQ(CustomName(OutputMain()), "");
    EXPECT_EQ(FieldText(OutputMain().szCustomJobNameLong), std::string(100, 'n'));
    Read(Name(std::u16string(200, u'\u20AC')));
    EXPECT_EQ(FieldText(OutputMain().szCustomJobNameLong).size(), 86 * 3);
    Read(Name(u"Mine&quot;&#10;@PJL SET QTY=99"));
    EXPECT_EQ(CustomName(OutputMain()), "");
    Read(Feature(u"ns0000:JobJobName", u"ns0000:ApplicationDefined") + Parameter(u"ns0000:JobNameCustomName", u"Ignored") +
         Parameter(u"ns0000:JobNameNoApplicationName", u"On") + Parameter(u"ns0000:JobNameOverwriteMode", u"AllowOverwrite"));
    EXPECT_EQ(CustomName(OutputMain()), "");
    EXPECT_TRUE(OutputMain().JobNameOptions.bNoApplicationName && OutputMain().bJobNameOverwrite);
}

// Whether it becomes a file is the document's own choice, not the printer's.
TEST_F(JobReaders, JobsAreSavedToTheFolderOfTheTicket) {
    const std::u16string folder = Parameter(u"ns0000:JobSavePathType", u"Folder") + Parameter(u"ns0000:JobSavePath", u"C:\\Jobs") +
                                  Parameter(u"ns0000:JobSaveNamingMode", u"AppendDateTime");
    std::u16string former;
    for (const WCHAR* szOption : {u"SaveAndPrint", u"Print", u"Save"}) {
        SCOPED_TRACE(Utf8FromUtf16(szOption));
        Read(Feature(u"ns0000:JobSaveAndPrint", std::u16string(u"ns0000:") + szOption) + folder + former);
        former = Snapshot(m_Output);
        PRINTER_SETUP choice = {};
        ChangePdlSetting(*m_pPrinterData, Output(), [&](const PRINTER_SETUP& setup) { choice = setup; });
        EXPECT_EQ(choice.SaveFlags.bSaveToFile, szOption != std::u16string_view(u"Print"));
        EXPECT_EQ(choice.bSaveMode, szOption != std::u16string_view(u"Save"));
        EXPECT_TRUE(choice.SaveFlags.bSaveToFolder && choice.bSaveAppendDateTime);
        EXPECT_EQ(StoredText<WCHAR>(&choice.wszSaveFolder, std::size(choice.wszSaveFolder)), u"C:\\Jobs");
        EXPECT_FALSE(m_pPrinterData->GetPrinterSetup()->SaveFlags.bSaveToFile);
    }
    Read(former + Parameter(u"ns0000:JobSavePath", std::u16string(260, u'x')));
    EXPECT_EQ(Snapshot(m_Output), former);
}

}   // namespace
