#include "universal/search/ModelNames.h"
#include "common/TextConvert.h"
#include "modeldata/ModelList.h"

static constexpr WCHAR MAKER_SUFFIX[] = u" QZ";

bool IsPartnerBrand(CPrinterData& printer) {
    const MD_BASE* const pModel = printer.GetModelHeader();
    return pModel && pModel->Flags1.OEM_ID;
}

// None for models that aren't listed.
static std::u16string GetMaker(CPrinterData& printer, const std::u16string& model) {
    return WidenName(printer.GetModelMakerPrefix(NarrowName(model.c_str()).c_str()));
}

std::u16string GetPrinterNameForModel(CPrinterData& printer, const std::u16string& model) {
    const std::u16string maker = GetMaker(printer, model);
    return maker.empty() || IsPartnerBrand(printer) ? model : maker + model + MAKER_SUFFIX;
}

std::u16string GetModelDisplayName(CPrinterData& printer, const std::u16string& model) {
    const std::u16string maker = GetMaker(printer, model);
    if (maker.empty()) return model;
    return (IsPartnerBrand(printer) ? u"" : maker + u' ') + model + MAKER_SUFFIX;
}

ListedColour GetModelColorKind(CPrinterData& printer, const std::string& model) {
    constexpr SIZE_T COLOUR = 2;
    CApiModuleMgr* const pModules = printer.GetModuleMgr();
    if (!pModules) return ListedColour::NotListed;
    const std::u16string listPath = printer.GetDriverDirectory() + std::u16string(pModules->GetDatFileNameW());
    const std::vector<std::string> fields = FindListedModel(listPath.c_str(), model.c_str());
    if (fields.empty()) return ListedColour::NotListed;
    const std::string colour = fields.size() > COLOUR ? fields[COLOUR] : "";
    return colour == "Color" ? ListedColour::Colour : colour == "Mono" ? ListedColour::BlackAndWhite : ListedColour::Open;
}
