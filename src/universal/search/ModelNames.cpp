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

std::u16string GetListedModelName(CPrinterData& printer, const std::string& model) {
    const std::string maker = printer.GetModelMakerPrefix(model.c_str());
    if (maker.empty()) return WidenDeviceText(model);
    return WidenDeviceText((IsPartnerBrand(printer) ? "" : maker + ' ') + model + MAKER_SUFFIX);
}

bool IsModelServed(CPrinterData& printer, const std::string& model) {
    CApiModuleMgr* const pModules = printer.GetModuleMgr();
    return pModules && IsModelListed((printer.GetDriverDirectory() + std::u16string(pModules->GetDatFileNameW())).c_str(), model.c_str());
}
