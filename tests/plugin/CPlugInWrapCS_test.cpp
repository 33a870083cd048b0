/*
 * Tests how a plug-in's private settings are kept in a block of the printer's DEVMODE. The fixture
 * registers a real plug-in with the printer's module manager and also loads it itself, so that a
 * test can tell it through its exports how many bytes to ask for. The printer data is then told to
 * verify its blocks, and the tests compare the bytes behind the block's header.
 */
#include "plugin/CPlugInWrapCS.h"
#include <cstring>
#include "common/ModuleHandle.h"
#include "tests/Folders.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class PlugInSettings : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        const host::Text path = DRIVER_FOLDER + host::Text(u"PlugIn.dll");
        std::filesystem::copy_file(TEST_MODULE_FOLDER + "/PlugIn.dll", PlatformPath(path));
        // The test's own reference keeps the plug-in loaded, so what its exports set is still
        // there when the printer data asks it.
        hPlugIn.reset(LoadLibraryW(path.c_str()));
        pPrinter = Open();
        pPrinter->InstallStdModules();
        ASSERT_EQ(pPrinter->GetModuleMgr()->AddModule(path.c_str(), 1), MODULE_DONE);
        ASSERT_TRUE(pPrinter->GetDevModeW());
    }
    void TearDown() override {
        // The printer data goes first, while the plug-in is still loaded.
        pPrinter.reset();
        hPlugIn.reset();
        PrinterTest::TearDown();
    }

    // What the settings keep for a plug-in that asks for that many bytes.
    host::Bytes Verify(WORD wDataSize) {
        FindExport<void (*)(WORD)>(hPlugIn, "SetDataSize")(wDataSize);
        EXPECT_TRUE(pPrinter->VerifyPrivateDevModeData());
        return GetData(pPrinter->GetPrivateBlock(PD_ID_PLUGIN, 7));
    }
    static host::Bytes GetData(const PD_HEADER* pBlock) {
        const BYTE* pData = reinterpret_cast<const BYTE*>(pBlock + 1);
        // dwSize includes the header, so it is subtracted to get the length of the data. A missing
        // block gives no bytes.
        return pBlock ? host::Bytes(pData, pData + pBlock->dwSize - sizeof *pBlock) : host::Bytes();
    }

    ModuleHandle hPlugIn;
    PrinterData pPrinter;
};

TEST_F(PlugInSettings, SurviveAChangeOfSize) {
    EXPECT_EQ(Verify(4), host::Bytes(4));
    // The data starts right behind the header, hence the + 1.
    std::memcpy(pPrinter->GetPrivateBlock(PD_ID_PLUGIN, 7) + 1, "\1\2\3\4", 4);
    EXPECT_EQ(Verify(4), host::Bytes({1, 2, 3, 4}));
    // When the block grows, the old bytes stay and the new ones are zero; when it shrinks, the end
    // is cut off.
    EXPECT_EQ(Verify(6), host::Bytes({1, 2, 3, 4, 0, 0}));
    EXPECT_EQ(Verify(3), host::Bytes({1, 2, 3}));
    EXPECT_EQ(Verify(0xFFFF), host::Bytes({1, 2, 3})) << "there is no room for that: the old ones stay";
    EXPECT_EQ(Verify(0), host::Bytes()) << "none wanted any more";
    // Removing the plug-in's block must leave the driver's main block in place.
    EXPECT_TRUE(pPrinter->GetPrivateBlock(PD_ID_MAIN, 0));
}

TEST_F(PlugInSettings, AreCopiedAsFarAsBothHaveThem) {
    const auto copySettings = [&] {
        const BYTE* pBytes = reinterpret_cast<const BYTE*>(pPrinter->GetDevModeW());
        return host::Bytes(pBytes, pBytes + pPrinter->GetDevModeSizeW());
    };
    Verify(4);
    std::memcpy(pPrinter->GetPrivateBlock(PD_ID_PLUGIN, 7) + 1, "\1\2\3\4", 4);
    // Taken while the plug-in has four bytes, so this copy holds a smaller block than the DEVMODE
    // has after the next call.
    host::Bytes small = copySettings();
    Verify(6);
    std::memset(pPrinter->GetPrivateBlock(PD_ID_PLUGIN, 7) + 1, 9, 6);
    auto* pSmall = reinterpret_cast<DEVMODEW*>(small.data());

    const auto pfnGetClass = FindExport<PFN_GETCLASS>(hPlugIn, "GetClass");
    const ApiPtr<CApiCtrlSetCollection> pControlSets(pPrinter->LoadControlSet(pfnGetClass, ""));
    ASSERT_TRUE(pControlSets);
    EXPECT_EQ(pControlSets->GetControlSetCount(2), 0u);
    pControlSets->CopyPrivateData(pPrinter.get(), pSmall, pPrinter->GetDevModeW());
    // The first four bytes come from the smaller copy. The last two have no counterpart there and
    // keep their 9.
    EXPECT_EQ(GetData(pPrinter->GetPrivateBlock(PD_ID_PLUGIN, 7)), host::Bytes({1, 2, 3, 4, 9, 9}));
}

TEST_F(PlugInSettings, AreThoseOfAPlugInThatAsksTheDriverToo) {
    const auto pfnAskAbout = FindExport<void (*)(const WCHAR*)>(hPlugIn, "AskAbout");
    // Empties the log, so that the counts below cover this test only.
    host::TakeLog();
    pfnAskAbout(COLOUR);
    EXPECT_EQ(Verify(4), host::Bytes(4));
    pfnAskAbout(nullptr);
    const std::vector<host::Text> log = host::TakeLog();
    // Proves that the plug-in did ask; without it, the absence of failed answers would mean
    // nothing.
    EXPECT_NE(std::ranges::count(log, u"plug-in has asked"), 0);
    EXPECT_EQ(std::ranges::count(log, u"plug-in got no answer"), 0);
}

}   // namespace
