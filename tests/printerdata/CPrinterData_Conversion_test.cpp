#include <random>
#include "api/ModelIds.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class ConvertDevModes : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        m_pData = Open();
        m_default = CopyDevMode(m_pData->GetDevModeW());
    }
    void TearDown() override {
        m_pData.reset();
        PrinterTest::TearDown();
    }

    static DEVMODEW* AsDevMode(Bytes& bytes) { return reinterpret_cast<DEVMODEW*>(bytes.data()); }
    static PD_MAIN* GetMain(Bytes& bytes) { return reinterpret_cast<PD_MAIN*>(PrivateBlockChain(AsDevMode(bytes)).Find(PD_ID_MAIN)); }

    DWORD Convert(Bytes& input, Bytes& output) {
        DWORD cbOutput = static_cast<DWORD>(output.size());
        return m_pData->ZqCDMConvertDevMode(AsDevMode(input), AsDevMode(output), &cbOutput);
    }
    Bytes Convert(Bytes& input) {
        Bytes output = m_default;
        EXPECT_EQ(Convert(input, output), DWORD{ERROR_SUCCESS});
        return output;
    }

    PrinterData m_pData;
    Bytes m_default;
};

TEST_F(ConvertDevModes, AsksForABufferOfJustTheRightSize) {
    for (const DWORD cbOutput : {0u, 10391u, 20000u}) {
        Bytes input = m_default, output = m_default;
        output.resize(std::max<DWORD>(cbOutput, 1));
        DWORD cbNeeded = cbOutput;
        EXPECT_EQ(m_pData->ZqCDMConvertDevMode(AsDevMode(input), AsDevMode(output), &cbNeeded), DWORD{ERROR_INSUFFICIENT_BUFFER});
        EXPECT_EQ(cbNeeded, DEVMODEW_FULL_SIZE);
    }
    Bytes input = m_default, newer = m_default;
    ++AsDevMode(newer)->dmDriverVersion;
    EXPECT_EQ(Convert(input, newer), DWORD{ERROR_INVALID_PARAMETER});
    DWORD cbNeeded = 0;
    EXPECT_EQ(m_pData->ZqCDMConvertDevMode(nullptr, AsDevMode(newer), &cbNeeded), DWORD{ERROR_INVALID_PARAMETER});
}

TEST_F(ConvertDevModes, KeepsSettingsOfEveryAreaSize) {
    const SIZE_T cbUsed = sizeof(DEVMODEW) + PrivateBlockChain(AsDevMode(m_default)).GetUsedSize();
    for (const SIZE_T cbInput : {cbUsed + 1, m_default.size(), m_default.size() + 3000}) {
        SCOPED_TRACE(cbInput);
        Bytes input = m_default;
        input.resize(cbInput);
        AsDevMode(input)->dmDriverExtra = static_cast<WORD>(cbInput - sizeof(DEVMODEW));
        AsDevMode(input)->dmFields |= DM_COPIES;
        AsDevMode(input)->dmCopies = 5;
        GetMain(input)->wPagesPerSheet = 9;
        Bytes output = Convert(input);
        EXPECT_EQ(AsDevMode(output)->dmCopies, 5);
        EXPECT_EQ(AsDevMode(output)->dmDriverExtra, PD_AREA_SIZE);
        EXPECT_EQ(GetMain(output)->wPagesPerSheet, 9);
    }
}

TEST_F(ConvertDevModes, LeavesTheOutputAloneWithoutReadableBlocks) {
    TestDevModeW publicOnly({}, 0), tooOld({MakeBlock({PD_ID_MAIN}, 4000, 283)});
    for (TestDevModeW* pInput : {&publicOnly, &tooOld}) EXPECT_EQ(Convert(pInput->GetBytes()), m_default);
}

// ---- the device mode that another program leaves for one conversion ----------------------------------------------------------

class ConvertWithDefaultSetting : public ConvertDevModes {
protected:
    void SetUp() override {
        ConvertDevModes::SetUp();
        m_setting = m_default;
        AsDevMode(m_setting)->dmFields |= DM_COPIES;
        AsDevMode(m_setting)->dmCopies = 8;
    }
    SHORT ConvertCopies() {
        Bytes input = m_default;
        AsDevMode(input)->dmFields |= DM_COPIES;
        AsDevMode(input)->dmCopies = 2;
        Bytes output = Convert(input);
        return AsDevMode(output)->dmCopies;
    }

    Bytes m_setting;
};

TEST_F(ConvertWithDefaultSetting, UsesItOnce) {
    WriteValue("DefaultSetting", m_setting);
    EXPECT_EQ(ConvertCopies(), 8);
    EXPECT_EQ(ReadValue("DefaultSetting").size(), m_setting.size());
    EXPECT_EQ(ConvertCopies(), 2);
}

TEST_F(ConvertWithDefaultSetting, TakesOneThatIsCutForNone) {
    for (const SIZE_T cbValue : {SIZE_T{1}, sizeof(DEVMODEW), m_setting.size() - 1}) {
        Bytes value = m_setting;
        value.resize(cbValue);
        WriteValue("DefaultSetting", value);
        EXPECT_EQ(ConvertCopies(), 2) << cbValue;
        EXPECT_EQ(ReadValue("DefaultSetting"), value);
    }
}

TEST_F(ConvertWithDefaultSetting, KeepsItForSomebodyWhoMayMarkItAsUsed) {
    WriteValue("DefaultSetting", m_setting);
    BecomeClient();
    m_pData = Open(COLOUR, FALSE);
    EXPECT_EQ(ConvertCopies(), 2);
    EXPECT_EQ(ReadValue("DefaultSetting"), m_setting);
}

// ---- whatever comes -------------------------------------------------------------------------------------------------------------

// A device mode as large as it says, with anything in it.
class DamagedDevModes {
public:
    explicit DamagedDevModes(const Bytes& sound) : m_sound(sound) {}

    Bytes Make() {
        Bytes bytes = m_sound;
        if (Below(2)) bytes.resize(sizeof(DEVMODEW) + Below(Below(2) ? 200 : 15000));
        auto* pDevMode = reinterpret_cast<DEVMODEW*>(bytes.data());
        pDevMode->dmDriverExtra = static_cast<WORD>(bytes.size() - sizeof(DEVMODEW));
        pDevMode->dmFields = m_random();
        std::vector<PD_HEADER*> blocks;
        for (PD_HEADER* pBlock : PrivateBlockChain(pDevMode)) blocks.push_back(pBlock);
        for (PD_HEADER* pBlock : blocks)
            if (Below(3) == 0) DamageHeader(*pBlock, bytes.data() + bytes.size() - reinterpret_cast<BYTE*>(pBlock));
        for (DWORD nChanges = Below(40); nChanges; --nChanges)
            bytes[offsetof(DEVMODEW, dmFields) + Below(bytes.size() - offsetof(DEVMODEW, dmFields))] = static_cast<BYTE>(m_random());
        return bytes;
    }
    DWORD Below(SIZE_T nLimit) { return static_cast<DWORD>(m_random() % nLimit); }

private:
    void DamageHeader(PD_HEADER& block, DWORD cbLeft) {
        const DWORD sizes[] = {0, 1, 15, 16, 17, cbLeft - 1, cbLeft, cbLeft + 1, 0xFFFFFFF0};
        const WORD versions[] = {0, 283, 284, 300, 346, 347, 352};
        switch (Below(4)) {
            case 0:
                block.dwSize = sizes[Below(std::size(sizes))];
                break;
            case 1:
                block.wVersion = versions[Below(std::size(versions))];
                break;
            case 2:
                block.wMainID = static_cast<WORD>(m_random());
                break;
            default:
                block.wSubID = static_cast<WORD>(Below(3));
        }
    }

    const Bytes& m_sound;
    std::mt19937 m_random;
};

TEST_F(ConvertDevModes, SurvivesDamagedOnes) {
    DamagedDevModes damaged(m_default);
    for (int i = 0; i < 250; ++i) {
        SCOPED_TRACE(i);
        Bytes input = damaged.Make();
        Bytes converted = m_default;
        Convert(input, converted);
        EXPECT_EQ(GetDevModeSize(AsDevMode(converted)), DEVMODEW_FULL_SIZE);

        input = damaged.Make();
        Bytes output(sizeof(DEVMODEW) + damaged.Below(12000));
        m_pData->ProcessDevMode(AsDevMode(input), AsDevMode(output), static_cast<DWORD>(output.size()), DM_IN_BUFFER | DM_OUT_BUFFER,
                                damaged.Below(2));
        EXPECT_LE(GetDevModeSize(AsDevMode(output)), output.size());

        input = damaged.Make();
        m_pData->SetCurrentDevMode(AsDevMode(input));
        EXPECT_TRUE(m_pData->VerifyPrivateDevModeData());
        EXPECT_EQ(m_pData->GetDevModeSizeW(), DEVMODEW_FULL_SIZE);
        EXPECT_FALSE(PrivateBlockChain(m_pData->GetDevModeW()).IsDamaged());
    }
}

}   // namespace
