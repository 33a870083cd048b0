#include "prompts/PrinterPicture.h"
#include <algorithm>
#include <iterator>
#include <optional>
#include "common/TextConvert.h"
#include "modeldata/CPrinterCommonData.h"
#include "settings/PaperSourceField.h"

namespace {

// ---- how it is looked at --------------------------------------------------------------------------------------------------------------

struct View {
    WORD wFirst, wLast;   // numbers of the family's models
    float fDistance;
    bool bLeftSide = false;
};
constexpr View FAMILY_1[] = {{1, 1, 1.6f},   {2, 2, 1.4f},   {3, 4, 1.6f},   {5, 5, 2.6f},   {6, 7, 1.25f},        {9, 9, 1.4f},
                             {10, 12, 1.5f}, {13, 13, 2.6f}, {14, 14, 1.5f}, {15, 15, 2.6f}, {16, 16, 1.5f, true}, {17, 17, 1.5f},
                             {18, 18, 2.8f}, {19, 19, 1.5f}, {20, 20, 2.6f}, {21, 22, 2.0f}, {23, 23, 1.2f},       {24, 24, 1.5f},
                             {25, 25, 1.2f}, {26, 26, 1.5f}, {27, 27, 1.2f}, {28, 28, 2.6f}, {29, 29, 2.5f},       {30, 30, 1.5f},
                             {31, 32, 1.2f}, {33, 35, 1.6f}, {36, 37, 1.2f}, {38, 39, 1.5f}, {40, 40, 1.2f},       {41, 41, 2.5f},
                             {42, 45, 1.5f}, {46, 46, 2.6f}, {47, 100, 2.0f}};
constexpr View FAMILY_2[] = {{3, 3, 2.4f},    {4, 4, 2.5f},   {6, 7, 2.0f, true}, {8, 8, 1.75f, true}, {9, 9, 2.3f},   {10, 10, 2.5f},
                             {13, 14, 2.9f},  {15, 15, 2.3f}, {16, 16, 2.8f},     {17, 17, 2.5f},      {18, 18, 1.5f}, {19, 19, 2.0f},
                             {20, 20, 3.2f},  {21, 21, 1.5f}, {22, 22, 2.5f},     {23, 24, 2.0f},      {25, 28, 2.5f}, {29, 29, 1.5f},
                             {30, 31, 2.0f},  {32, 32, 3.2f}, {33, 33, 2.0f},     {34, 38, 2.5f},      {39, 39, 3.0f}, {40, 41, 1.5f},
                             {42, 44, 3.0f},  {45, 50, 1.5f}, {51, 51, 2.5f},     {52, 52, 2.0f},      {53, 56, 3.0f}, {57, 58, 2.0f},
                             {59, 60, 2.5f},  {61, 63, 1.5f}, {64, 65, 2.5f},     {66, 67, 1.6f},      {68, 70, 1.2f}, {71, 74, 1.5f},
                             {75, 76, 1.35f}, {77, 78, 1.6f}, {79, 80, 3.0f},     {81, 82, 1.5f},      {83, 83, 1.2f}, {84, 85, 1.5f},
                             {86, 87, 1.2f},  {88, 90, 2.0f}, {91, 91, 2.5f},     {92, 95, 3.0f},      {96, 97, 2.5f}, {98, 100, 2.0f}};
constexpr View FAMILY_3[] = {{30, 31, 1.5f}, {32, 33, 2.5f}, {34, 36, 3.0f}, {42, 43, 1.5f}, {47, 47, 2.5f},
                             {51, 52, 3.0f}, {54, 54, 3.0f}, {55, 55, 1.5f}, {58, 59, 3.0f}, {61, 65, 3.0f},
                             {79, 79, 2.5f}, {81, 83, 1.5f}, {88, 89, 3.0f}, {90, 91, 1.5f}};
constexpr std::span<const View> VIEWS[] = {{}, FAMILY_1, FAMILY_2, FAMILY_3};

const View* FindView(MODEL_ID model) {
    if (model.dwFamily >= std::size(VIEWS)) return nullptr;
    const std::span<const View> views = VIEWS[model.dwFamily];
    const auto view =
        std::ranges::find_if(views, [&](const View& each) { return model.dwNumber >= each.wFirst && model.dwNumber <= each.wLast; });
    return view == views.end() ? nullptr : &*view;
}

// ---- what moves ------------------------------------------------------------------------------------------------------------------------

struct Motion {
    DWORD dwFirstCode, dwSecondCode, dwFamily;   // no family: any
    WORD wAlert;
    DWORD dwMotion = 0, dwCamera = 0;   // without a motion the alert is shown
};
constexpr Motion MOTIONS[] = {{33, 34, 0, 60001},    {37, 38, 0, 40034},    {41, 49, 2, 0, 27, 5},
                              {44, 44, 1, 0, 18, 5}, {62, 63, 2, 0, 18, 5}, {66, 66, 2, 0, 29, 12}};

Motion FindMotion(DWORD dwCode, DWORD dwFamily) {
    const auto motion = std::ranges::find_if(MOTIONS, [=](const Motion& each) {
        return (each.dwFirstCode == dwCode || each.dwSecondCode == dwCode) && (!each.dwFamily || each.dwFamily == dwFamily);
    });
    return motion == std::end(MOTIONS) ? Motion{} : *motion;
}

// ---- which part is marked ---------------------------------------------------------------------------------------------------------------

enum Part : DWORD {   // of the picture; the component takes them as bits
    NO_PART = 0,
    CASSETTE1 = 1 << 0,
    CASSETTE2 = 1 << 1,
    CASSETTE3 = 1 << 2,
    CASSETTE4 = 1 << 3,
    CASSETTE5 = 1 << 4,
    CASSETTE6 = 1 << 5,
    LARGE_FEEDER1 = 1 << 6,
    LARGE_FEEDER2 = 1 << 8,
    LARGE_FEEDER3 = 1 << 9,
    LARGE_FEEDER4 = 1 << 10,
    MANUAL_AT_THE_SIDE = 1 << 11,
    MANUAL_IN_FRONT = 1 << 12,
    UNKNOWN = 0xFFFFFFFF   // the picture stays as it is
};

// By the two kinds of large feeders, each without and with a second cassette; the last for neither.
struct PartByOptions {
    Part first, firstAndCassette, second, secondAndCassette, other;
};
struct MarkedPart {
    PaperSourceId source;
    Part part;                 // UNKNOWN: the options decide on all models
    PartByOptions byOptions;   // on models that stack feeders
};
constexpr PartByOptions NO_OPTIONS{UNKNOWN, UNKNOWN, UNKNOWN, UNKNOWN, UNKNOWN},
    LOWER{CASSETTE5, CASSETTE4, LARGE_FEEDER2, LARGE_FEEDER1, CASSETTE3},
    LOWEST{CASSETTE6, CASSETTE5, LARGE_FEEDER3, LARGE_FEEDER2, UNKNOWN}, THIRD{UNKNOWN, CASSETTE6, UNKNOWN, LARGE_FEEDER3, UNKNOWN};
constexpr MarkedPart PARTS[] = {
    {SOURCE_CASSETTE3, CASSETTE3, LOWER},
    {SOURCE_CASSETTE2, CASSETTE2, {CASSETTE4, CASSETTE2, LARGE_FEEDER1, CASSETTE2, CASSETTE2}},
    {SOURCE_CASSETTE4, CASSETTE4, LOWEST},
    {SOURCE_CASSETTE5, CASSETTE5, THIRD},
    {SOURCE_LARGE_CAPACITY1, UNKNOWN, LOWER},
    {SOURCE_LARGE_CAPACITY2, UNKNOWN, LOWEST},
    {SOURCE_LARGE_CAPACITY3, UNKNOWN, THIRD},
    {SOURCE_ENVELOPE, MANUAL_IN_FRONT, NO_OPTIONS},
    {SOURCE_AUTO, NO_PART, NO_OPTIONS},
    {SOURCE_CASSETTE1, CASSETTE1, NO_OPTIONS},
    {SOURCE_CASSETTE6, CASSETTE6, NO_OPTIONS},
    {SOURCE_260, MANUAL_IN_FRONT, NO_OPTIONS},
    {SOURCE_SIDE_DECK, LARGE_FEEDER3, NO_OPTIONS},
    {SOURCE_LARGE_CAPACITY_TRAY, LARGE_FEEDER2, NO_OPTIONS},
    {SOURCE_BULK_FEEDER, LARGE_FEEDER2, NO_OPTIONS},
    {SOURCE_LARGE_CAPACITY_FEEDER, LARGE_FEEDER2, NO_OPTIONS},
    {SOURCE_SIDE_DECK_267, LARGE_FEEDER4, NO_OPTIONS},
    {SOURCE_UNIVERSAL_FEEDER2, CASSETTE2, NO_OPTIONS},
    {SOURCE_UNIVERSAL_FEEDER3, CASSETTE3, NO_OPTIONS},
    {SOURCE_UNIVERSAL_FEEDER4, CASSETTE4, NO_OPTIONS},
    {SOURCE_UNIVERSAL_FEEDER5, CASSETTE5, NO_OPTIONS},
};

Part ChooseByOptions(const PartByOptions& parts, DWORD dwInstalledOptions) {
    constexpr DWORD SECOND_CASSETTE = 1 << 1, FIRST_FEEDER = 1 << 3, SECOND_FEEDER = 1 << 4;
    const bool bCassette = dwInstalledOptions & SECOND_CASSETTE;
    if (dwInstalledOptions & FIRST_FEEDER) return bCassette ? parts.firstAndCassette : parts.first;
    if (dwInstalledOptions & SECOND_FEEDER) return bCassette ? parts.secondAndCassette : parts.second;
    return parts.other;
}

Part GetManualFeeder(MODEL_ID model) {
    constexpr DWORD FIRST_IN_FRONT = 40;
    if (model.dwFamily == 1) {
        const bool bOldInFront = IsModelIn(model, {{1, 15}, {1, 18}, {1, 20}, {1, 28, 29}});
        return model.dwNumber < FIRST_IN_FRONT && !bOldInFront ? MANUAL_AT_THE_SIDE : MANUAL_IN_FRONT;
    }
    if (model.dwFamily == 2) return IsModelIn(model, {{2, 18}, {2, 29}}) ? MANUAL_AT_THE_SIDE : MANUAL_IN_FRONT;
    return UNKNOWN;
}

Part FindMarkedPart(const MD_BASE& base, DWORD dwInstalledOptions, WORD wSource) {
    const MODEL_ID model = GetModelId(&base);
    if (wSource == SOURCE_MANUAL) return GetManualFeeder(model);
    const bool bOneCassetteMore = !base.Flags2.DevicePictureVariant && IsModelIn(model, {{2, 4}, {2, 14}});
    if (bOneCassetteMore && wSource == SOURCE_CASSETTE2) return CASSETTE3;
    if (bOneCassetteMore && wSource == SOURCE_CASSETTE3) return CASSETTE4;
    const auto found = std::ranges::find_if(PARTS, [=](const MarkedPart& each) { return each.source == wSource; });
    if (found == std::end(PARTS)) return UNKNOWN;
    if (model == MODEL_ID{2, 13} && found->part == LARGE_FEEDER2) return LARGE_FEEDER3;
    const bool bStacksFeeders = IsPairedFeederModel(&base);
    const bool bByOptions = found->part == UNKNOWN || (bStacksFeeders && found->byOptions.firstAndCassette != UNKNOWN);
    return bByOptions ? ChooseByOptions(found->byOptions, dwInstalledOptions) : found->part;
}

// ---- what it is told -------------------------------------------------------------------------------------------------------------------

DWORD GetDeviceCapsFlags(CPrinterData& printer, const PRINTER_SETUP& setup) {
    CPrinterCommonData* const pCommonData = printer.GetPrinterCommonData();
    if (!pCommonData) return 0;
    const std::span<const MODEL_FLAG_ENTRY> sources = pCommonData->MarkInstalledSources(setup.dwInstalledOptions);
    if (sources.empty()) return 0;
    return pCommonData->GetMediaSourceFlags(sources, pCommonData->GetDeviceOptionFlags(pCommonData->GetDeviceOptionList(), FALSE));
}

WORD GetCaseColour(const MD_BASE& base) {
    if (base.Select_ThreeD_Color) return base.Select_ThreeD_Color;
    const bool bLikeTheMakers = IsOneOf(DWORD{base.Flags2.OEM_Res_ID}, 3, 7, 8) || base.Flags5.Color_Type_ThreeD;
    return base.Flags1.OEM_ID && !bLikeTheMakers;
}

void SetUpPicture(const PictureComponent& component, CPrinterData& printer, const MD_BASE& base, const PRINTER_SETUP& setup) {
    constexpr DWORD OPTION = 16;
    const MODEL_ID model = GetModelId(&base);
    component.SetDataPath(nullptr, NarrowName(printer.GetDriverDirectory()).c_str());
    component.SetPicture(nullptr, static_cast<WORD>(model.dwFamily), static_cast<WORD>(model.dwNumber), GetDeviceCapsFlags(printer, setup),
                         GetCaseColour(base));
    constexpr COLORREF BLUE = RGB(98, 151, 193), GREEN = RGB(25, 225, 180);
    component.SetColor(nullptr, 1, BLUE);
    component.SetColor(nullptr, 2, GREEN);
    if (const View* const pView = FindView(model)) {
        if (pView->bLeftSide) component.ShowLeftSide(nullptr);
        component.SetDistance(nullptr, pView->fDistance);
    }
    component.SetOption(nullptr, OPTION);
}

void SetUpMotion(const PictureComponent& component, const MD_BASE& base, HWND hwndDialog) {
    const Motion motion = FindMotion(GetModelCode(&base), GetModelId(&base).dwFamily);
    if (!motion.dwMotion) return component.SetAlert(hwndDialog, motion.wAlert);
    component.SetMotionID(nullptr, motion.dwMotion);
    component.SetCameraID(nullptr, motion.dwCamera);
}

}   // namespace

std::vector<BYTE> DrawPrinter(const PictureComponent& component, CPrinterData& printer, HWND hwndDialog, DWORD cx, DWORD cy) {
    const MD_BASE* const pBase = printer.GetModelHeader();
    const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup();
    const DEVMODEW* const pDevMode = printer.GetDevModeW();
    if (!component.IsUsable() || !pBase || !pSetup || !pDevMode) return {};
    if (!GetModelId(pBase).dwFamily || !GetModelId(pBase).dwNumber) return {};
    SetUpPicture(component, printer, *pBase, *pSetup);
    SetUpMotion(component, *pBase, hwndDialog);
    const Part part = FindMarkedPart(*pBase, pSetup->dwInstalledOptions, setting::GetPaperSource(printer, *pDevMode));
    if (part != UNKNOWN) component.SetHighlight(nullptr, NO_PART, part);

    DWORD cbFile = 0;
    component.GetBitmapStream(cx, cy, nullptr, &cbFile);
    std::vector<BYTE> file(cbFile);
    component.GetBitmapStream(cx, cy, file.data(), &cbFile);
    return file;
}
