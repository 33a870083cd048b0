// Features that a table can tell: what a printer offers, its names to show and the parameters that go with it.
#pragma once
#include "printticket/provider/Keywords.h"
#include "printticket/provider/QzPTXMLHandler.h"

struct OptionParameter {   // a ScoredProperty of the Option that refers to a parameter of the same namespace
    XmlName name;
    const WCHAR* szParameter;
};
struct OfferedOption {
    XmlName name;
    WORD stringIDs[2] = {};   // shown in a row
    SettingCondition isOffered = nullptr;
    std::span<const OptionParameter> parameters = {};
};
struct OfferedParameter {
    QzPTXMLHandler::ParameterDef definition;
    SettingCondition isOffered = nullptr;
};
struct OfferedFeature {   // no condition anywhere: always
    XmlName name;
    WORD wStringID;
    std::span<const OfferedOption> options;
    SettingCondition isOffered = nullptr;
    std::span<const OfferedParameter> parameters = {};
    std::span<const OfferedFeature> features = {};   // inside of it
};

constexpr QzPTXMLHandler::ParameterDef DefineText(const WCHAR* szName, const WCHAR* szDefault, const WCHAR* szMin, const WCHAR* szMax,
                                                  const WCHAR* szUnit = u"characters") {
    return {.name = Priv(szName), .type = XSD_STRING, .szDefault = szDefault, .szMax = szMax, .szMin = szMin, .szUnitType = szUnit};
}

inline constexpr OfferedOption ON_OFF_OPTIONS[] = {{Psk(u"Off"), {562}}, {Psk(u"On"), {561}}};
