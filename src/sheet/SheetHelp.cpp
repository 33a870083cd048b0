#include "sheet/SheetHelp.h"
#include <algorithm>
#include <iterator>
#include "common/DebugLog.h"
#include "common/Languages.h"
#include "common/TextConvert.h"
#include "platform/shell.h"

namespace {

constexpr DWORD FIRST_TOPIC = 1;
constexpr struct {
    DWORD dwPageID, dwTopic;
} TOPICS[] = {{1, 2}, {2, 10}, {3, 14}, {4, 300}, {5, 18}, {8, 5}, {9, 343}, {11, 513}, {14, 39}, {15, 40}, {19, 39}};

constexpr WCHAR FULL_LIGHT_HELP[] = u"QVLHEN86.CHM", SHORT_LIGHT_HELP[] = u"QVLLEN86.CHM";
constexpr DWORD JAPANESE_LIGHT_TOPIC = 576;

// Models by a part of their driver's name; the first match holds. A new model joins here, and below when its help is the short one.
constexpr struct {
    std::u16string_view namePart;
    DWORD dwNumber;
} MODELS[] = {{u"Sample Colour", 10}, {u"Sample Mono", 11}, {u"Sample", 1}, {u"QV", 2}};
constexpr DWORD MODELS_WITH_SHORT_HELP[] = {11};

DWORD GetTopic(DWORD dwPageID) {
    const auto* pRow = std::ranges::find(TOPICS, dwPageID, [](const auto& row) { return row.dwPageID; });
    return pRow == std::end(TOPICS) ? FIRST_TOPIC : pRow->dwTopic;
}

struct HelpPage {
    std::u16string file;
    DWORD dwTopic;
};
HelpPage GetLightHelp(CPrinterData& printerData, std::u16string file, DWORD dwTopic) {
    const bool bEnglish = file.find(u"EN") != file.npos || file.find(u"En") != file.npos;
    if (GetLanguage(printerData.GetUILanguage()) == LANG_JAPANESE && !bEnglish) {
        constexpr SIZE_T LIGHT_MARK = 2;
        file[LIGHT_MARK] = u'i';
        return {file, JAPANESE_LIGHT_TOPIC};
    }
    const bool bShort = std::ranges::find(MODELS_WITH_SHORT_HELP, GetModelNumber(printerData)) != std::end(MODELS_WITH_SHORT_HELP);
    return {bShort ? SHORT_LIGHT_HELP : FULL_LIGHT_HELP, dwTopic};
}

struct AnsiPath {
    explicit AnsiPath(const std::u16string& path) { ConvertText(text, sizeof text, path.c_str(), CP_ACP, Conversion::Forced); }
    char text[2 * MAX_PATH];
};

}   // namespace

DWORD GetModelNumber(CPrinterData& printerData) {
    const MD_BASE* pModel = printerData.GetModelHeader();
    if (pModel && pModel->Flags1.OEM_ID) {
        const DWORD dwFamily = pModel->Flags2.ThreeDDataType;
        return dwFamily == 1 ? 3 : dwFamily == 2 ? 4 : 0;
    }
    const std::u16string_view driverName = printerData.GetDriverName();
    const auto* pModelRow = std::ranges::find_if(MODELS, [&](const auto& row) { return driverName.find(row.namePart) != driverName.npos; });
    return pModelRow == std::end(MODELS) ? 0 : pModelRow->dwNumber;
}

void ShowSheetHelp(CPrinterData& printerData, DWORD dwPageID, bool bLight) {
    const std::u16string folder = printerData.GetDriverDirectory();
    HelpPage help = {printerData.GetHelpFile(), GetTopic(dwPageID)};
    DebugLogPrint("ShowSheetHelp(): Load szFullDriverPath!%s\n", folder.c_str());
    DebugLogPrint("ShowSheetHelp(): Load szHelpFileName!%s\n", help.file.c_str());
    DebugLogPrint("ShowSheetHelp(): onhelp!!!\n");
    if (!help.file.ends_with(u"CHM") && !help.file.ends_with(u"chm")) {
        WinHelpA(nullptr, AnsiPath(help.file).text, HELP_CONTEXT, help.dwTopic);
        return;
    }
    if (bLight) help = GetLightHelp(printerData, help.file, help.dwTopic);
    HtmlHelpA(nullptr, AnsiPath(folder + help.file).text, HH_HELP_CONTEXT, help.dwTopic);
}
