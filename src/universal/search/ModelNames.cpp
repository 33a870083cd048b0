#include "universal/search/ModelNames.h"
#include "modeldata/ModelList.h"
#include "universal/search/NetworkDevice.h"

static constexpr char MAKER_SUFFIX[] = " QZ";

bool IsPartnerBrand(CPrinterData& printer) {
    const MD_BASE* const pModel = printer.GetModelHeader();
    return pModel && pModel->Flags1.OEM_ID;
}

std::u16string GetPrinterNameForModel(CPrinterData& printer, const std::string& model) {
    const std::string maker = printer.GetModelMakerPrefix(model.c_str());   // none for models that aren't listed
    return WidenDeviceText(maker.empty() || IsPartnerBrand(printer) ? model : maker + model + MAKER_SUFFIX);
}

std::u16string GetModelDisplayName(CPrinterData& printer, const std::string& model) {
    const std::string maker = printer.GetModelMakerPrefix(model.c_str());
    if (maker.empty()) return WidenDeviceText(model);
    return WidenDeviceText((IsPartnerBrand(printer) ? "" : maker + ' ') + model + MAKER_SUFFIX);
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
