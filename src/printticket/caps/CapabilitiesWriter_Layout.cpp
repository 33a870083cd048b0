#include "api/CApiPrinterData.h"
#include "printticket/caps/CapabilitiesWriter.h"
#include "printticket/provider/JobProperties.h"
#include "settings/Copies.h"

namespace {

enum StringId : WORD { STRING_SCALING_JAPANESE = 410, STRING_SCALING = 4316 };
constexpr BYTE JAPANESE = 17;

}   // namespace

HRESULT CapabilitiesWriter::WritePageScaling() {
    const ElementPtr pFeature = m_Capabilities.FindFeature(nullptr, Psk(u"PageScaling"));
    if (!pFeature) return S_OK;
    const WORD wStringID = static_cast<BYTE>(m_wLanguage) == JAPANESE ? STRING_SCALING_JAPANESE : STRING_SCALING;
    ElementPtr pOption;
    HRESULT hr = CreateOption(pFeature.Get(), Psk(u"CustomSquare"), {wStringID}, &pOption);
    for (const WCHAR* szName : {u"OffsetWidth", u"OffsetHeight", u"Scale"}) {
        const std::u16string parameter = std::u16string(u"PageScaling") + szName;
        if (SUCCEEDED(hr)) hr = m_Capabilities.WriteScoredPropertyParameterRef(pOption.Get(), Psk(szName), parameter.c_str());
    }
    return hr;
}

HRESULT CapabilitiesWriter::WriteJobProperties() {
    HRESULT hr = S_OK;
    for (const JobProperty& property : JOB_PROPERTIES) {
        const std::optional<std::u16string> text = property.getText(m_Settings);
        if (SUCCEEDED(hr) && text) hr = m_Capabilities.WriteProperty(nullptr, property.name, property.type, text->c_str());
    }
    const bool bDisabled = m_pSetup && m_pSetup->DeviceFlags.bDisableFaceUpReverse;
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteProperty(nullptr, Priv(u"JobDisableFaceupReverse"), XSD_STRING, bDisabled ? u"On" : u"Off");
    return hr;
}

// The base document defines them for any model.
HRESULT CapabilitiesWriter::WriteMostCopies() {
    const ElementPtr pCopies = m_Capabilities.FindParameterDef(Psk(u"JobCopiesAllDocuments"));
    return pCopies ? m_Capabilities.WriteProperty(pCopies.Get(), Psf(u"MaxValue"), GetMostCopies(*m_pModel)) : S_OK;
}
