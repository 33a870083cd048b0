// Marks Options of a capabilities document that can't be chosen. Marks only rise: what the device can't do stays marked so
// when a ticket rules it out, too. A Feature that the document lacks is passed over.
#pragma once
#include "printticket/caps/OptionGroups.h"
#include "printticket/provider/QzPTXMLHandler.h"

class CApiPrinterData;

enum class ConstraintLevel { None, PrintTicketSettings, AdminSettings, DeviceSettings };

class OptionMarks {
public:
    explicit OptionMarks(QzPTXMLHandler& capabilities) : m_Capabilities(capabilities) {}

    HRESULT SetConstrainedLevel(IXMLDOMElement* pOption, ConstraintLevel eLevel);   // a missing Option is no error
    HRESULT ConstrainOtherOptions(IXMLDOMElement* pFeature, ConstraintLevel eLevel, XmlName freeOption);

    HRESULT Constrain(const OptionGroup& group, ConstraintLevel eLevel);
    HRESULT ConstrainPosterOptions(ConstraintLevel eLevel);                         // posters of several sheets
    HRESULT ConstrainNUpOptions(WORD wFreePagesPerSheet, ConstraintLevel eLevel);   // all other numbers of pages
    HRESULT ConstrainResolutionOptions(CApiPrinterData* pPrinterData, ConstraintLevel eLevel);
    // Staples on an edge that isn't bound; what another edge ruled out before becomes free, so these are the first marks of a
    // level. The settings: pDevMode, else the current ones.
    HRESULT MarkStaplePositions(CApiPrinterData* pPrinterData, ConstraintLevel eLevel, DEVMODEW* pDevMode);

private:
    ElementPtr FindEither(XmlName feature, XmlName otherFeature) const;
    template<class Test>
    HRESULT ConstrainWhere(IXMLDOMElement* pFeature, ConstraintLevel eLevel, Test test);
    template<class Test>   // of a number on the Option; Options without it stay free
    HRESULT ConstrainByNumber(IXMLDOMElement* pFeature, ConstraintLevel eLevel, XmlName property, Test test);

    QzPTXMLHandler& m_Capabilities;
};
