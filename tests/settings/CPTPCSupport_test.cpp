/*
 * Checks how the driver finds its private blocks behind a DEVMODEW, which texts it lets into a
 * quoted PJL string, whether it takes a model for a Unicode one, and how it widens narrow text.
 * Each test stands alone and calls the functions directly.
 */
#include "settings/CPTPCSupport.h"
#include <vector>
#include "tests/HostTest.h"

namespace {

class CPTPCSupportTest : public HostTest {};

TEST_F(CPTPCSupportTest, FindsOnlyWholeBlocks) {
    // Holds both blocks and then sizeof(PD_HEADER) + 1 zero bytes, room for a header that has no
    // signature. The walk must pass over this rest without taking it for a block.
    std::vector<BYTE> bytes(sizeof(DEVMODEW) + 2 * sizeof(PD_HEADER) + sizeof(PD_PRINTFORMAT) + 1);
    auto* pDevMode = reinterpret_cast<DEVMODEW*>(bytes.data());
    pDevMode->dmSize = sizeof(DEVMODEW);
    pDevMode->dmDriverExtra = static_cast<WORD>(bytes.size() - sizeof(DEVMODEW));
    auto* pFirst = reinterpret_cast<PD_HEADER*>(pDevMode + 1);
    *pFirst = {PD_SIGNATURE, PD_ID_MAIN, 0, PD_VERSION, 0, sizeof(PD_HEADER)};
    auto* pSecond = pFirst + 1;
    *pSecond = {PD_SIGNATURE, PD_ID_PRINTFORMAT, 0, PD_VERSION, 0, sizeof(PD_PRINTFORMAT)};

    // Finds a block by its id alone, while FindBlock also wants the whole structure to be there.
    EXPECT_EQ(CPTPCSupport::FindPrivateBlock(pDevMode, PD_ID_MAIN), pFirst);
    EXPECT_EQ(FindBlock<PD_MAIN>(pDevMode), nullptr);   // a header alone is no PD_MAIN
    EXPECT_EQ(&FindBlock<PD_PRINTFORMAT>(pDevMode)->Header, pSecond);
    EXPECT_EQ(FindBlock<PD_WATERMARK>(pDevMode), nullptr);
    EXPECT_EQ(FindBlock<PD_MAIN>(nullptr), nullptr);
}

TEST_F(CPTPCSupportTest, KnowsWhatAPrinterCommandMayQuote) {
    EXPECT_TRUE(CPTPCSupport::IsPJLSafeText("J\xF6rg Smith-2"));
    EXPECT_TRUE(CPTPCSupport::IsPJLSafeText(""));
    EXPECT_FALSE(CPTPCSupport::IsPJLSafeText("a\"b"));
    EXPECT_FALSE(CPTPCSupport::IsPJLSafeText("a\tb"));
}

// Without a registry value the answer is yes. The second call sees the change, so the value isn't
// remembered between calls.
TEST_F(CPTPCSupportTest, UnicodeUnlessTheMachineSaysOtherwise) {
    EXPECT_TRUE(CPTPCSupport::IsUnicodeModel());
    SetRegistryNumber(HKEY_LOCAL_MACHINE, SHARED_FILES_KEY, "IsUnicodeModel", 0);
    EXPECT_FALSE(CPTPCSupport::IsUnicodeModel());
}

TEST_F(CPTPCSupportTest, WidensByTheCodePageAsked) {
    EXPECT_EQ(CPTPCSupport::Widen("J\xC3\xB6rg", CP_UTF8), u"J\u00F6rg");
    EXPECT_EQ(CPTPCSupport::Widen("J\xF6rg", 1252), u"J\u00F6rg");
    EXPECT_EQ(CPTPCSupport::Widen("", 1252), u"");
}

}   // namespace
