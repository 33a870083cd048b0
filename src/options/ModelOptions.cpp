// What callers may know of the printer's model, to build their own controls. None of it can be set.
#include <algorithm>
#include "api/ModelIds.h"
#include "api/ModuleRecords.h"
#include "common/CResourceManager.h"
#include "common/Languages.h"
#include "modeldata/ModelBlock.h"
#include "options/CDriverControl.h"
#include "options/OptionLists.h"
#include "options/OptionTexts.h"
#include "printerdata/PrinterTexts.h"

namespace {

// ---- tables: the caller has asked for their number before --------------------------------------------------------------------------
template<ModelRecordKind KIND>
OptionResult CountRecords(const OptionCall& call, DWORD* pdwCount) {
    const DWORD dwCount = static_cast<DWORD>(call.control.GetModel().GetRecords(KIND).size());
    std::memcpy(pdwCount, &dwCount, sizeof dwCount);
    return Answer(dwCount);
}
template<auto GET_TABLE, class Entry>
OptionResult GetTable(const OptionCall& call, Entry* pEntries) {
    (call.control.GetModel().*GET_TABLE)(pEntries);
    return DONE;
}

OptionResult GetDeviceCaps(const OptionCall& call, DEVICE_CAPS_BLOCK& caps) {
    std::memcpy(static_cast<void*>(&caps), call.control.GetModel().CreateCapsBlock().get(), sizeof caps);
    StringCchCopyA(caps.szPrinterName, sizeof caps.szPrinterName, ToAnsi(call.printer.GetFriendlyPrinterName()).c_str());
    StringCchCopyA(caps.szDriverName, sizeof caps.szDriverName, ToAnsi(call.printer.GetDriverName()).c_str());
    return DONE;
}

OptionResult GetPdlID(const OptionCall& call, PDL_RASTER_OPTION& value) {
    value = {call.setup.bPdlID, call.setup.RasterFlags.bRasterMode};
    return DONE;
}

OptionResult GetMDBaseSize(const OptionCall&, DWORD& dwSize) {
    dwSize = sizeof(MD_BASE);
    return Answer(dwSize);
}
OptionResult GetMDBase(const OptionCall& call, MD_BASE* pHeader) {
    std::memcpy(static_cast<void*>(pHeader), &call.model, sizeof *pHeader);
    return DONE;
}

// ---- the printer languages of its modules -----------------------------------------------------------------------------------------------
OptionResult GetPdlList(const OptionCall& call, COUNTED_LIST* pList) {
    if (pList->dwCount < call.model.PDLCount) {
        pList->dwCount = call.model.PDLCount;
        return OPTERR_ARGUMENT;
    }
    std::vector<PDL_LIST_ENTRY> pdls;
    for (SIZE_T nNumber = 1; nNumber <= call.model.PDLCount; ++nNumber) {
        const auto entry = call.printer.ReadPrinterValue(GetModuleValueName(PDL_LIST, nNumber).c_str()).Get<MODULE_REG_ENTRY>();
        if (!entry) return OPTERR_READ;
        if (entry->dwFlags & MODULE_FLAG_ENABLED) pdls.push_back({entry->dwModuleID, entry->dwFlags & MODULE_FLAGS_PDL});
    }
    return AnswerList(*pList, pdls);
}

// ---- languages and texts ----
constexpr LANGUAGE_LIST_ENTRY LANGUAGES[] = {   // with the texts that name them
    {1033, 711}, {1031, 712}, {1036, 713}, {1040, 715}, {1034, 716}, {1043, 718}, {1046, 719}, {2070, 739}, {1053, 720},
    {1030, 721}, {1044, 722}, {1035, 727}, {1055, 734}, {1029, 728}, {1038, 733}, {1045, 723}, {1048, 737}};

OptionResult GetLanguageList(const OptionCall&, COUNTED_LIST* pList) {
    std::vector<LANGUAGE_LIST_ENTRY> languages;
    std::ranges::copy_if(LANGUAGES, std::back_inserter(languages),
                         [](const LANGUAGE_LIST_ENTRY& language) { return IsValidLocale(language.dwLocaleID, LCID_INSTALLED); });
    return AnswerList(*pList, languages);
}

LONG GetTextIn(LANGID wLanguage, HMODULE hTexts, WORD wStringID, WCHAR* szText, LONG cchText) {
    constexpr char TEXTS[] = "Strings";
    CResourceManager texts;
    const bool bLoaded = texts.LoadStringTable(hTexts, CResourceManager::GetLanguageTableID(wLanguage), TEXTS);
    if (!bLoaded || !texts.SelectLanguage(wLanguage)) {
        texts.LoadStringTable(hTexts, CResourceManager::DEFAULT_TABLE_ID, TEXTS);
        texts.SelectLanguage(LANG_ENGLISH);
    }
    return texts.GetString(wStringID, szText, cchText);
}

OptionResult GetLocalizedString(const OptionCall& call, LOCALIZED_STRING_OPTION* pValue) {
    constexpr LANGID OF_USER = 0xFFFF, OF_SETUP = 0xFFFE;
    constexpr DWORD LONGEST_TEXT = 0x10000;
    LANGID wLanguage = static_cast<LANGID>(pValue->dwLanguageID);
    if (wLanguage == OF_USER) wLanguage = call.printer.GetUILanguage();
    if (wLanguage == OF_SETUP) wLanguage = call.printer.GetDialogLanguage();
    if (!pValue->cchText) return REFUSED_SILENTLY;

    // The caller's room lies at any address.
    std::vector<WCHAR> text(std::min<DWORD>(pValue->cchText, LONGEST_TEXT));
    const WORD wStringID = static_cast<WORD>(pValue->dwStringID);
    LONG cch = call.printer.GetString(wStringID, text.data(), static_cast<DWORD>(text.size()), nullptr, FALSE, FALSE);
    const HMODULE hTexts = call.printer.GetResourceModule();
    if (!hTexts) return OPTERR_RESOURCES;
    if (wLanguage != call.printer.GetDialogLanguage() && wStringID != SUB_TABLE_TEXT)
        cch = GetTextIn(wLanguage, hTexts, wStringID, text.data(), static_cast<LONG>(text.size()));
    if (cch < 0 || !text[0]) return REFUSED_SILENTLY;
    std::memcpy(static_cast<void*>(pValue + 1), text.data(), (std::u16string_view(text.data()).size() + 1) * sizeof(WCHAR));
    return DONE;
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<nullptr, GetDeviceCaps>(1000, "DeviceCaps"),
    OwnOption<nullptr, CountRecords<MD_KIND_PAPERSIZE>>(1001, "MediaTableCount", OptionForm::Number).WithoutValue(REFUSED_SILENTLY),
    OwnOption<nullptr, GetTable<&CMDXData::GetPaperSizeTable, MEDIA_TABLE_ENTRY>>(1002, "MediaTable"),
    OwnOption<nullptr, CountRecords<MD_KIND_OUTPUTBIN>>(1003, "OutputBinCount", OptionForm::Number).WithoutValue(REFUSED_SILENTLY),
    OwnOption<nullptr, GetTable<&CMDXData::GetOutputBinTable, OUTPUTBIN_TABLE_ENTRY>>(1004, "OutputBinTable"),
    OwnOption<nullptr, GetPdlID>(1005, "PdlID").WithoutValue(REFUSED_SILENTLY),
    OwnOption<nullptr, GetMDBaseSize>(1006, "MDBaseSize", OptionForm::Number).WithoutValue(REFUSED_SILENTLY),
    OwnOption<nullptr, GetMDBase>(1007, "MDBase"),
    OwnOption<nullptr, GetLocalizedString>(1008, "LocalizedString"),
    OwnOption<nullptr, GetTable<&CMDXData::GetOutputBinTableEx, OUTPUTBIN_TABLE_ENTRY_EX>>(1009, "OutputBinTableExt"),
    OwnOption<nullptr, GetTable<&CMDXData::GetPaperSizeTableEx, MEDIA_TABLE_ENTRY_EX>>(1010, "MediaTableExt"),
    OwnOption<nullptr, GetPdlList>(1011, "PdlList"),
    OwnOption<nullptr, CountRecords<MD_KIND_PAPERSOURCE>>(1012, "InputBinCount", OptionForm::Number).WithoutValue(REFUSED_SILENTLY),
    OwnOption<nullptr, GetTable<&CMDXData::GetMediaSourceTable, MEDIASOURCE_TABLE_ENTRY>>(1013, "InputBinTable"),
    OwnOption<nullptr, GetLanguageList>(1014, "LanguageList"),
};

}   // namespace

std::span<const OptionRow> GetModelOptions() { return OPTIONS; }
