// What a program sets, and is shown as corrected, is what will be printed.
#include "api/ModelIds.h"
#include "constraint/SettingsGate.h"
#include "tests/constraint/ConstraintTest.h"

namespace {

class PublicSettings : public ConstraintTest {
protected:
    template<class Record>
    std::vector<WORD> GetIds(WORD wKind) {
        std::vector<WORD> ids;
        for (DWORD n = 0; n < m_pPrinterData->GetModelRecordCount(wKind); ++n)
            ids.push_back(reinterpret_cast<const Record*>(m_pPrinterData->GetModelRecord(wKind, static_cast<WORD>(n)))->ValueID);
        return ids;
    }
    void ExpectToBePrintedAsShown(WORD wPaper, WORD wMediaType) {
        SCOPED_TRACE(testing::Message() << "paper " << wPaper << ", media type " << wMediaType);
        TestDevModeW wanted({}, 0);
        wanted->dmFields = DM_PAPERSIZE | DM_MEDIATYPE | DM_DUPLEX;
        wanted->dmPaperSize = wPaper;
        wanted->dmMediaType = wMediaType;
        wanted->dmDuplex = DMDUP_VERTICAL;
        ASSERT_TRUE(m_pPrinterData->ProcessDevMode(wanted.Get(), nullptr, 0, DM_IN_BUFFER, FALSE));
        Bytes shown = CopyDevMode(m_pPrinterData->GetDevModeW()), printed = shown;
        const auto* pShown = reinterpret_cast<const DEVMODEW*>(shown.data());
        auto* pPrinted = reinterpret_cast<DEVMODEW*>(printed.data());
        EXPECT_EQ(Engine().ApplyConstraints(pPrinted), 0u);
        EXPECT_EQ(pShown->dmDuplex, pPrinted->dmDuplex);
        EXPECT_EQ(pShown->dmPaperSize, pPrinted->dmPaperSize);
        EXPECT_EQ(pShown->dmMediaType, pPrinted->dmMediaType);
        const PD_MAIN* pMain = m_pPrinterData->GetMainPrivateDataFromDevMode(pPrinted);
        EXPECT_EQ(pShown->dmDuplex != DMDUP_SIMPLEX, pMain->DuplexFlags.bDuplex);
    }
};

TEST_F(PublicSettings, AreStoredAsTheyWillBePrinted) {
    for (const WORD wPaper : GetIds<MD_PAPERSIZE>(MD_KIND_PAPERSIZE))
        for (const WORD wMediaType : GetIds<MD_MEDIATYPE>(MD_KIND_MEDIATYPE)) ExpectToBePrintedAsShown(wPaper, wMediaType);
}

TEST_F(PublicSettings, TellOneSideWhereAProgramAskedForNoneThatThereIs) {
    for (const WORD bBooklet : {0, 1})
        for (const SHORT nAsked : {0, 255, -1}) {
            StartAgain();
            Main().Booklet.bBooklet = bBooklet;
            m_devMode->dmDuplex = nAsked;
            ASSERT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
            EXPECT_EQ(m_devMode->dmDuplex, DMDUP_SIMPLEX) << nAsked << (bBooklet ? " beside a booklet" : "");
            EXPECT_EQ(Main().Booklet.bBooklet, bBooklet);
        }
}

TEST_F(PublicSettings, HaveNoMoreDotsThanThePrintersLanguage) {
    const struct {
        PdlId nPdl;
        SHORT nAsked, nPrinted;
    } cases[] = {{PDL_PCLXL, 1200, 1200}, {PDL_PCL5C, 1200, 600}, {PDL_PDF, 1200, 600}, {PDL_PDF, DMRES_HIGH, 600}};
    for (const auto& [nPdl, nAsked, nPrinted] : cases) {
        StartAgain();
        m_pSetup->bPdlID = static_cast<BYTE>(nPdl);
        m_devMode->dmPrintQuality = m_devMode->dmYResolution = nAsked;
        ASSERT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
        EXPECT_EQ(Main().dwResolution, static_cast<DWORD>(nPrinted)) << nPdl << ' ' << nAsked;
        EXPECT_TRUE(nAsked < 0 || m_devMode->dmPrintQuality == nPrinted) << nPdl << ' ' << nAsked;
    }
}

}   // namespace
