#include "modeldata/ModelTests.h"
#include <gtest/gtest.h>
#include <cstring>
#include <functional>
#include <map>
#include <set>
#include "modeldata/ModelTables.h"

namespace {
using Numbers = std::set<DWORD>;

MD_BASE Model(DWORD family, DWORD number) {
    MD_BASE base{};
    base.Flags2.ThreeDDataType = family;
    base.Flags3.ExtGroupIDFlag = 1;
    base.ThreeDDataNumber = number;
    return base;
}

Numbers From(DWORD first, DWORD last = 120) {
    Numbers numbers;
    for (DWORD n = first; n <= last; ++n) numbers.insert(n);
    return numbers;
}
Numbers operator+(Numbers left, const Numbers& right) {
    left.insert(right.begin(), right.end());
    return left;
}

struct Rule {
    const char* name;
    bool (*test)(const MD_BASE*);
    std::map<DWORD, Numbers> models;   // by family
    std::function<void(MD_BASE&)> prepare = [](MD_BASE&) {};
};
}

TEST(ModelTests, RulesHoldForTheirModelsOnly) {
    const Numbers late = From(62);
    const Rule rules[] = {
        {"ColorTrueType",
         IsColorTrueTypeModel,
         {{1, From(33)}, {2, From(28)}, {3, From(30)}, {4, From(10)}},
         [](MD_BASE& m) { m.Flags1.ColorDevice = 1; }},
        {"Late", IsLateModel, {{3, late}, {4, From(10)}, {5, late}, {6, late}}},
        {"EmptyCode",
         IsEmptyCodeModel,
         {{3, From(62, 69) + From(71)}, {4, From(10)}, {5, From(62, 69) + From(71)}, {6, From(62, 69) + From(71)}}},
        {"LongEmail", IsLongEmailModel, {{3, {36, 42, 43, 54, 55, 56, 57}}}},
        {"JobPassword",
         IsJobPasswordModel,
         {{3, From(10, 13) + From(88, 94) + From(97, 99)}, {4, From(10, 13) + From(88, 94) + From(97, 99)}}},
        {"HashMode",
         IsJobPasswordModel,
         {{3, From(10, 13) + From(62, 65) + From(88, 94) + From(97, 99)}, {4, From(10, 13) + From(62, 65) + From(88, 94) + From(97, 99)}},
         [](MD_BASE& m) { m.Flags8.SupportHashMode = 1; }},
        {"QvpmCredential", IsQvpmCredentialModel, {{2, {18, 21}}}},
        {"FullInnerFinisher", IsFullInnerFinisherModel, {{2, {94, 95}}, {3, Numbers{34, 51, 52} + From(61, 65)}}},
        {"PunchLimited", IsPunchLimitedModel, {{2, {94, 95}}, {3, Numbers{34, 51, 52, 79} + From(61, 65)}}},
        {"SideDeckCassette5",
         IsSideDeckCassette5Model,
         {{1, {46}}, {2, Numbers{39, 42, 43, 44} + From(53, 56) + From(92, 95)}, {3, Numbers{34, 51, 52, 58, 59} + From(61, 65)}}},
        {"Cassette5Swap", IsCassette5SwapModel, {{2, From(53, 56) + From(92, 95)}, {3, Numbers{34, 51, 52, 58, 59} + From(61, 65)}}},
        {"SideDeckOption",
         IsSideDeckOptionModel,
         {{1, {46}},
          {2, Numbers{39, 42, 43, 44} + From(53, 56) + From(92, 96)},
          {3, Numbers{34, 51, 52, 58, 59} + From(61, 65)},
          {4, From(10)}}},
        {"PairedFeeder", IsPairedFeederModel, {{1, {18}}, {2, {16}}}},
        {"Option3ForFinisher", NeedsOption3ForFinisher, {{2, {25, 28}}}},
        {"Model3_88", IsModel3_88, {{3, {88, 89}}}},
    };
    for (const Rule& rule : rules) {
        EXPECT_FALSE(rule.test(nullptr)) << rule.name;
        for (DWORD family = 0; family <= 6; ++family) {
            Numbers found;
            for (DWORD number = 0; number <= 120; ++number) {
                MD_BASE model = Model(family, number);
                rule.prepare(model);
                if (rule.test(&model)) found.insert(number);
            }
            const auto expected = rule.models.find(family);
            EXPECT_EQ(found, expected == rule.models.end() ? Numbers{} : expected->second) << rule.name << ", family " << family;
        }
    }
}

TEST(ModelTests, NumberInForceFollowsItsFlag) {
    MD_BASE model = Model(2, 94);
    model.Flags2.ThreeDDataShortNumber = 7;
    EXPECT_EQ(GetModelId(&model), (MODEL_ID{2, 94}));
    model.Flags3.ExtGroupIDFlag = 0;
    EXPECT_EQ(GetModelId(&model), (MODEL_ID{2, 7}));
    EXPECT_EQ(GetModelCode(&model), 94u);
    model.Flags4.Custom_UI = 16;
    EXPECT_EQ(GetPictureModelId(&model), (MODEL_ID{0, 0}));
    EXPECT_EQ(GetModelId(&model), (MODEL_ID{2, 7}));
}

TEST(ModelTests, RotationNeedsStorage) {
    MD_BASE model{};
    model.MinRAMMemory = 64;
    PRINTER_SETUP setup{};
    setup.dwMemorySize = 63;
    setup.DeviceFlags.bRamDisk = 1;
    EXPECT_FALSE(HasRotationStorage(&model, &setup));
    setup.dwMemorySize = 64;
    EXPECT_TRUE(HasRotationStorage(&model, &setup));
    setup.DeviceFlags.bRamDisk = 0;
    EXPECT_FALSE(HasRotationStorage(&model, &setup));
    setup.DeviceFlags.bSSD = 1;
    EXPECT_TRUE(HasRotationStorage(&model, &setup));
    EXPECT_FALSE(HasRotationStorage(&model, nullptr));
    model.Flags1.BuiltInRAMDisk = 1;
    EXPECT_TRUE(HasRotationStorage(&model, nullptr));
}

TEST(ModelTests, RotateCollatePapers) {
    MD_BASE model{};
    MD_PAPERSIZE legal{}, a4{}, other{};
    legal.StringID = 379, a4.StringID = 385, other.StringID = 500;
    EXPECT_TRUE(IsRotateCollatePaper(&model, &legal, 3));
    EXPECT_FALSE(IsRotateCollatePaper(&model, &other, 3));
    EXPECT_FALSE(IsRotateCollatePaper(&model, nullptr, 3));
    model.EnableRCSizeUpper = 0x8001;
    EXPECT_TRUE(IsRotateCollatePaper(&model, &other, 16));
    EXPECT_TRUE(IsRotateCollatePaper(&model, &other, 31));
    EXPECT_FALSE(IsRotateCollatePaper(&model, &legal, 0));
    EXPECT_FALSE(IsRotateCollatePaper(&model, &other, 48));
    model.Flags4.LimitRC = 1;
    EXPECT_TRUE(IsRotateCollatePaper(&model, &a4, 99));
    EXPECT_FALSE(IsRotateCollatePaper(&model, &legal, 16));
}

TEST(ModelTests, PapersOfTheMachine) {
    MD_BASE model{};
    model.Flags2.A3_or_A4_Machine = 1;
    EXPECT_TRUE(IsPaperAvailable(&model, 8, false));
    EXPECT_FALSE(IsPaperAvailable(&model, 8, true));
    EXPECT_TRUE(IsPaperAvailable(&model, 9, true));
    for (DWORD never : {266, 293, 298}) EXPECT_FALSE(IsPaperAvailable(&model, never, false)) << never;
    EXPECT_TRUE(IsPaperAvailable(&model, 299, false));
    model.Flags2.A3_or_A4_Machine = 0;
    EXPECT_FALSE(IsPaperAvailable(&model, 12, false));
}

TEST(ModelTests, SourcesOfBothLayoutsTakeTheirPapers) {
    MD_PAPERSOURCE source{};
    source.Header.Size = sizeof source;
    source.MediaSize = ULONGLONG{1} << 40 | 1;
    source.Staple = 1;
    EXPECT_TRUE(SourceTakesPaper(&source, 40));
    EXPECT_FALSE(SourceTakesPaper(&source, 8));
    EXPECT_TRUE(SourceTakesPaper(&source, 64));

    // The older layout has 32 bits of papers, so all that follows stands 4 bytes earlier.
    BYTE old[42];
    source.MediaSize = 0x10;
    source.MediaType = 0xABCD;
    source.MaxPageSizeLength = 4318;
    std::memcpy(old, &source, 20);
    std::memcpy(old + 20, reinterpret_cast<BYTE*>(&source) + 24, 22);
    auto& record = reinterpret_cast<MD_PAPERSOURCE&>(old);
    record.Header.Size = sizeof old;
    EXPECT_TRUE(SourceTakesPaper(&record, 4));
    EXPECT_FALSE(SourceTakesPaper(&record, 32));
    const MEDIASOURCE_TABLE_ENTRY entry = DecodePaperSource(&record.Header, 5);
    EXPECT_EQ(entry.dwPosition, 5u);
    EXPECT_EQ(entry.dwMediaType, 0xABCDu);
    EXPECT_EQ(entry.wMaxLength, 4318);
    EXPECT_EQ(entry.bStaple, 1);
    record.Header.Size = 41;
    EXPECT_EQ(DecodePaperSource(&record.Header, 0).dwMediaType, 0u);
}

TEST(ModelTests, ForcedSettingsNeedTheirUnits) {
    MD_BASE model{};
    PRINTER_SETUP setup{};
    EXPECT_FALSE(IsDuplexForceAllowed(&model, &setup));
    model.Flags1.DuplexUnit = 1;
    EXPECT_FALSE(IsDuplexForceAllowed(&model, &setup));
    setup.DeviceFlags.bDuplexUnit = 1;
    EXPECT_TRUE(IsDuplexForceAllowed(&model, &setup));
    model.Flags1.DuplexStandard = 1;
    EXPECT_TRUE(IsDuplexForceAllowed(&model, nullptr));
    model.Flags3.DuplexUnitEmpty = 1;
    EXPECT_FALSE(IsDuplexForceAllowed(&model, &setup));

    EXPECT_TRUE(IsTonerForceAllowed(&model, PDL_PCLXL));
    model.Flags4.New_Tonerlite = 1;
    EXPECT_FALSE(IsTonerForceAllowed(&model, PDL_PCLXL));
    EXPECT_TRUE(IsTonerForceAllowed(&model, PDL_XPS));
    model.Flags1.ColorDevice = 1, model.Flags2.Color_UI_Type = 4;
    EXPECT_FALSE(IsTonerForceAllowed(&model, PDL_XPS));
}

TEST(ModelTests, QualitySelectorNeedsAChoice) {
    MD_BASE model{};
    MD_PDLRESOLUTION resolution{};
    resolution.NumRes = 1;
    model.Flags4.TonerliteNotAvailable = 1;
    EXPECT_TRUE(IsQualitySelectorUsable(&model, PDL_PCLXL, &resolution));
    EXPECT_FALSE(IsQualitySelectorUsable(&model, PDL_XPS, &resolution));
    model.Flags2.NoVIR = 1;
    EXPECT_FALSE(IsQualitySelectorUsable(&model, PDL_PCLXL, &resolution));
    resolution.NumRes = 2;
    EXPECT_TRUE(IsQualitySelectorUsable(&model, PDL_PCLXL, &resolution));
}

TEST(ModelTests, FallbackMediaTypeFollowsModelAndPdl) {
    MD_BASE model{};
    PRINTER_SETUP setup{};
    EXPECT_EQ(GetFallbackMediaType(&model, &setup), 284);
    model.Flags6.UnspecifiedMediaType = 1;
    for (BYTE pdl : {0, 1, 2, 3, 4, 7, 11, 13}) {
        setup.bPdlID = pdl;
        EXPECT_EQ(GetFallbackMediaType(&model, &setup), 290) << int{pdl};
    }
    for (BYTE pdl : {5, 6, 8, 9, 200}) {
        setup.bPdlID = pdl;
        EXPECT_EQ(GetFallbackMediaType(&model, &setup), 284) << int{pdl};
    }
    EXPECT_EQ(GetFallbackMediaType(nullptr, &setup), 284);
}

TEST(ModelTests, LoginFieldsFitTheModel) {
    PRINTER_SETUP setup{};
    MD_BASE model{};
    const auto expect = [&](const char* id, const char* password) {
        const LOGIN_FIELDS fields = GetLoginFields(&model);
        EXPECT_EQ(fields.ID.In(&setup), id);
        EXPECT_EQ(fields.Password.In(&setup), password);
    };
    expect(setup.szLoginID, setup.szLoginPassword);
    model.ExtUserLogin = 1;
    expect(setup.szLongLoginID, setup.szLongLoginPassword);
    EXPECT_EQ(GetLoginFields(&model).Password.cbText, 1025u);
    model.UserLoginDomains = 64;
    expect(setup.szDomainLoginID, setup.szLongLoginPassword);
    model.ExtUserLogin = 0;
    expect(setup.szDomainLoginID, setup.szLoginPassword);
    model.UserLoginDomains = 0, model.ExtUserLogin = 2;
    expect(nullptr, nullptr);
}

TEST(ModelTests, UniversalModelFileOfTheBrand) {
    MD_BASE model{};
    model.Flags2.OEM_Res_ID = 1;
    EXPECT_STREQ(GetUniversalModelFileName(GetPartnerBrand(&model), false), "QVUPD10.MDX");
    model.Flags1.OEM_ID = 1;
    EXPECT_STREQ(GetUniversalModelFileName(GetPartnerBrand(&model), true), "QVUPD60.MDX");
    model.Flags2.OEM_Res_ID = 2;
    EXPECT_STREQ(GetUniversalModelFileName(GetPartnerBrand(&model), false), "QVUPD30.MDX");
    model.Flags2.OEM_Res_ID = 7;
    EXPECT_STREQ(GetUniversalModelFileName(GetPartnerBrand(&model), true), "QVUPD20.MDX");
    EXPECT_STREQ(GetUniversalModelFileName(GetPartnerBrand(nullptr), false), "QVUPD10.MDX");
}
