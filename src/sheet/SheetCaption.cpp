#include "sheet/SheetCaption.h"
#include "common/DebugLog.h"
#include "common/Languages.h"
#include "common/TextConvert.h"
#include "platform/text.h"
#include "platform/windows.h"

namespace {

constexpr DWORD BRASTELL_BRAND = 1;
constexpr WORD STRING_PROPERTIES_OF = 8440;

std::u16string GetFullModelName(CPrinterData& printerData) {
    const MD_BASE* pModel = printerData.GetModelHeader();
    char szStored[MAX_PATH];
    std::u16string model = printerData.GetCurrentUniversalModelName();
    if (model.empty()) model = WidenName(printerData.GetUniversalModelName(szStored));
    std::u16string maker;
    if (pModel && !pModel->Flags1.OEM_ID) maker = WidenName(printerData.GetModelMakerPrefix(ToAnsi(model).c_str()));
    if (pModel && pModel->Flags2.OEM_Res_ID == BRASTELL_BRAND) maker = u"Brastell ";
    return maker + model + (printerData.IsUniversalMDXFile() ? u"" : u" QZ");
}

}   // namespace

std::u16string PutModelIntoCaption(std::u16string_view caption, std::u16string_view printerName, const std::u16string& model) {
    if (caption.find(model) != caption.npos) return std::u16string(caption);
    const SIZE_T nName = caption.find(printerName);
    return std::u16string(caption).replace(nName == caption.npos ? 0 : nName, printerName.size(), model);
}

void ShowModelInCaption(HWND hwndSheet, CPrinterData& printerData) {
    if (!printerData.IsUniversalDriver() || printerData.GetUniversalDriverOFF()) return;
    const std::u16string model = GetFullModelName(printerData);
    const std::u16string printerName = printerData.GetFriendlyPrinterName();
    DebugLogPrint(" *** LOG FriendlyPrinterName %s\n", printerName.c_str());
    if (printerData.IsPrinterConnection()) return;

    WCHAR szText[MAX_PATH] = {};
    GetWindowTextW(hwndSheet, szText, MAX_PATH);
    std::u16string caption = szText;
    if (GetLanguage(GetSystemDefaultLangID()) == LANG_ROMANIAN && !caption.starts_with(printerName)) {
        printerData.GetString(STRING_PROPERTIES_OF, szText, MAX_PATH, nullptr, FALSE, FALSE);
        caption = szText + (u" " + model);
    } else {
        caption = PutModelIntoCaption(caption, printerName, model);
    }
    SetWindowTextW(hwndSheet, caption.c_str());
}
