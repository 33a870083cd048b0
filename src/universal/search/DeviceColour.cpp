/*
 * Decides on colour by the first source that has an answer: what is known of the device already,
 * the device itself, the model list, and at last the stored type. That type is a text, so its last
 * part is compared with the word for colour in the languages of the resource module.
 */
#include "universal/search/DeviceColour.h"
#include "common/CResourceManager.h"
#include "common/TextConvert.h"
#include "printerdata/PrinterTexts.h"
#include "universal/UniversalTexts.h"
#include "universal/search/AskedDevice.h"
#include "universal/search/ModelNames.h"

namespace {

// The text's language is that of whoever stored it.
bool IsInAnyLanguage(CPrinterData& printer, WORD wText, std::u16string_view text) {
    // The numbers 1 to 255 are primary languages, with no sublanguage set.
    constexpr LANGID LANGUAGES = 256;
    GetPrinterText(printer, wText);   // loads the module
    const HMODULE hModule = printer.GetResourceModule();
    for (LANGID wLanguage = 1; hModule && wLanguage < LANGUAGES; ++wLanguage) {
        CResourceManager texts;
        WCHAR szText[MAX_PATH] = {};
        if (!texts.LoadStringTable(hModule, CResourceManager::GetLanguageTableID(wLanguage), "Strings")) continue;
        if (texts.SelectLanguage(wLanguage) && texts.GetString(wText, szText, MAX_PATH) > 0 && text == szText) return true;
    }
    return false;
}

bool IsColourType(CPrinterData& printer, const std::u16string& type) {
    const SIZE_T nSeparator = type.rfind(TYPE_SEPARATOR);
    if (nSeparator == type.npos) return false;
    // The size of the separator counts its closing zero, hence 1 less.
    return IsInAnyLanguage(printer, TEXT_TYPE_COLOUR, std::u16string_view(type).substr(nSeparator + std::size(TYPE_SEPARATOR) - 1));
}

}   // namespace

bool IsColourDevice(CPrinterData& printer, const NetworkDevice& device) {
    if (device.colour) return *device.colour;
    const DeviceQueries queries(printer);
    AskedDevice asked(queries, device.address);
    if (const std::optional<bool> colour = asked.AskColour()) return *colour;
    const ListedColour listed = GetModelColorKind(printer, NarrowName(device.model.c_str()));
    const bool bListed = listed == ListedColour::Colour || listed == ListedColour::BlackAndWhite;
    if (bListed) return listed == ListedColour::Colour;
    // A device that answers but neither tells its colour nor is listed counts as black and white,
    // whatever its stored type says. If it has turned silent above, IsAnswering() fails without
    // another question.
    return !asked.IsAnswering() && IsColourType(printer, device.type);
}
