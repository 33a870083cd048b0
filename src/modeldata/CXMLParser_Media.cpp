#include <algorithm>
#include "api/ModelIds.h"
#include "modeldata/CXMLParser.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelText.h"

// ---- papers ---------------------------------------------------------------------------------------------------------
#define PAGE_OFFSET(element, part, member) \
    { TEXT(element), STORE(member), ReadAs::Tenths, part, 50 }
#define PRINTABLE(element, part, member, default) \
    { TEXT(element), STORE(member), ReadAs::Number, part, default }
#define PAPER_AREA                                                                                                         \
    PRINTABLE("PrintablePort", 0, PrintablePortWidth, 1200), PRINTABLE("PrintablePort", 1, PrintablePortLength, 1800),     \
        PRINTABLE("PrintableLand", 0, PrintableLandWidth, 1200), PRINTABLE("PrintableLand", 1, PrintableLandLength, 1800), \
        PAGE_OFFSET("PageOffsetPort", 0, PageOffsetPortX), PAGE_OFFSET("PageOffsetPort", 1, PageOffsetPortY),              \
        PAGE_OFFSET("PageOffsetLand", 0, PageOffsetLandX), PAGE_OFFSET("PageOffsetLand", 1, PageOffsetLandY)

void CXMLParser::CompilePaperSizes() {
    static constexpr ModelField<MD_PAPERSIZE> FIELDS[] = {
        NUMBER(Attribute),
        NUMBER(StringID),
        NUMBER(Description),
        NUMBER(ValueID),
        NUMBER(BitMapID),
        {TEXT("PageSize"), STORE(PageSizeWidth), ReadAs::Tenths, 0, 2000},
        {TEXT("PageSize"), STORE(PageSizeLength), ReadAs::Tenths, 1, 2000},
        PAPER_AREA,
        YES_NO(Duplex),
        YES_NO(Staple),
        NUMBER(Punch),
        NUMBER(Fold),
        YES_NO(ZStaple),
        NUMBER(ZPunch),
        NUMBER(ZFold),
        NUMBER(FoldZ),
        NUMBER(SEPunch),
    };
    CompileItems(TEXT("Paper_Size_PCL-XL"), MD_KIND_PAPERSIZE, FIELDS);
    CompilePaperAreas(GetSection(TEXT("Paper_Size_PCL-XL")).children);
}

static const WCHAR* PdlIdToName(WORD wPDL) {
    const auto pdl = std::ranges::find(PDL_NAME_TABLE, wPDL, &PDL_NAMES::nPDL);
    return pdl == std::end(PDL_NAME_TABLE) || !pdl->szDescription ? PDL_NAME_TABLE[0].szDescription : pdl->szDescription;
}

// Each PDL has its own idea of what a sheet's printable area is: inside a paper's area elements stands an element for each.
void CXMLParser::CompilePaperAreas(const std::vector<ModelNode>& papers) {
    static constexpr ModelField<MD_PAPERAREA> FIELDS[] = {PAPER_AREA};
    const std::span<const MD_WORD> pdls = GetPDLList(m_records.GetBase());
    WORD wIndex = 0;
    for (const ModelNode& paper : papers)
        for (const MD_WORD pdl : pdls) {
            auto* pArea = m_records.Add<MD_PAPERAREA>(MD_KIND_PAPERAREA, wIndex++);
            pArea->PDLID = pdl.Value;
            pArea->ValueID = static_cast<WORD>(ReadChildNumber(paper, u"ValueID"));
            for (const ModelField<MD_PAPERAREA>& field : FIELDS) {
                const ModelNode* pElement = paper.FindChild(field.szElement);
                field.pfnStore(pArea, pElement ? ReadChildNumber(*pElement, PdlIdToName(pdl.Value), field.how, field.nPart, field.llDefault)
                                               : field.llDefault);
            }
        }
}

// ---- media types, sources and bins ----------------------------------------------------------------------------------
void CXMLParser::CompileMediaTypes() {
    static constexpr ModelField<MD_MEDIATYPE> FIELDS[] = {
        NUMBER(StringID), NUMBER(ValueID), YES_NO(Duplex), YES_NO(Staple), YES_NO(Punch),
        NUMBER(Fold),     YES_NO(ZStaple), YES_NO(ZPunch), NUMBER(ZFold),  NUMBER(FoldZ),
    };
    CompileItems(TEXT("Media_Type"), MD_KIND_MEDIATYPE, FIELDS);
    const std::vector<ModelNode>& items = GetSection(TEXT("Media_Type")).children;
    const auto isUnspecified = [](const ModelNode& item) { return Contains(Condense(item.label), u"UNSPECIFIED"); };
    m_records.GetBase()->Flags1.MediaTypesPresent = !items.empty();
    m_records.GetBase()->Flags6.UnspecifiedMediaType = std::ranges::any_of(items, isUnspecified);
}

void CXMLParser::CompilePaperSources() {
    static constexpr ModelField<MD_PAPERSOURCE> FIELDS[] = {
        NUMBER(StringID),
        NUMBER(ValueID),
        NUMBER(MediaType),
        NUMBER(MediaSize),
        NUMBER(MediaFeed),
        {TEXT("MaxPageSize"), STORE(MaxPageSizeWidth), ReadAs::Tenths, 0, 800},
        {TEXT("MaxPageSize"), STORE(MaxPageSizeLength), ReadAs::Tenths, 1, 1000},
        {TEXT("MinPageSize"), STORE(MinPageSizeWidth), ReadAs::Tenths, 0, 800},
        {TEXT("MinPageSize"), STORE(MinPageSizeLength), ReadAs::Tenths, 1, 1000},
        YES_NO(CustomPaper),
        YES_NO(CustomEnvelope),
        YES_NO(EnvSizeSupport),
        YES_NO(StdSizeSupport),
        YES_NO(Staple),
        YES_NO(Duplex),
    };
    CompileItems(TEXT("Paper_Source"), MD_KIND_PAPERSOURCE, FIELDS);
}

void CXMLParser::CompileOutputBins() {
    static constexpr ModelField<MD_OUTPUTBIN> FIELDS[] = {
        NUMBER(StringID), NUMBER(ValueID), NUMBER(Finisher), NUMBER(Direction), YES_NO(Sorter), NUMBER(Mailbox),
    };
    CompileItems(TEXT("Output"), MD_KIND_OUTPUTBIN, FIELDS);
}
