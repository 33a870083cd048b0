#include <algorithm>
#include <bit>
#include <optional>
#include <stdexcept>
#include "api/ModelIds.h"
#include "modeldata/CXMLParser.h"
#include "modeldata/ModelText.h"

namespace {
// Resolution codes as bits.
enum ResolutionClass : WORD {
    CLASS_NONE = 0,
    CLASS_FINE = 1 << RES_1200,
    CLASS_FAST = 1 << RES_600_FINE,
    CLASS_600 = 1 << RES_600,
    CLASS_300 = 1 << RES_300,
};

WORD CodeOf(WORD wClass) { return static_cast<WORD>(std::countr_zero(wClass)); }

// ---- resolutions ----------------------------------------------------------------------------------------------------
enum class Making { Own, Shared, None };   // Shared: one record for all such items of the model

struct ResolutionRule {   // the first whose word stands in the item's name decides
    std::u16string_view word;
    ResolutionClass nClass;
    void (*pfnNote)(MD_BASE* pBase, WORD wRecord);
    Making making;
};

void NoteNothing(MD_BASE*, WORD) {}
void NoteFine(MD_BASE* pBase, WORD wRecord) { pBase->ResIndexFine = wRecord; }
void NoteFast(MD_BASE* pBase, WORD wRecord) { pBase->ResIndexFast = wRecord; }
void Note600(MD_BASE* pBase, WORD wRecord) {
    pBase->ResIndex600 = wRecord;
    pBase->Flags1.Resolution600Present = 1;
}
void Note300(MD_BASE* pBase, WORD wRecord) {
    pBase->ResIndex300 = wRecord;
    pBase->Flags4.Resolution300Present = 1;
}

constexpr ResolutionRule USUAL_RULES[] = {
    {u"FINE", CLASS_FINE, NoteFine, Making::Own}, {u"FAST", CLASS_FAST, NoteFast, Making::Shared},
    {u"600", CLASS_600, Note600, Making::Shared}, {u"300", CLASS_300, Note300, Making::Own},
    {u"", CLASS_NONE, NoteNothing, Making::Own},
};
constexpr ResolutionRule FAST_1200_RULES[] = {
    {u"1200", CLASS_FAST, NoteFast, Making::None},
    {u"600", CLASS_600, Note600, Making::Own},
};
constexpr ResolutionRule FINE_1200_RULES[] = {
    {u"1200", CLASS_FINE, NoteFine, Making::Own},
    {u"2400", CLASS_FINE, NoteFine, Making::Own},
    {u"600", CLASS_600, Note600, Making::Own},
};

struct ResolutionGroup {
    std::span<const ResolutionRule> rules;
    bool bStarCounts;   // a star in the name marks the default class
};

ResolutionGroup GetResolutionGroup(const MD_BASE* pBase) {
    switch (pBase->NewResolutionGroupID) {
        case 1:
            return {{}, false};
        case 2:
        case 4:
        case 5:
            return {FINE_1200_RULES, true};
        case 3:
            return {FAST_1200_RULES, true};
        default:
            return {USUAL_RULES, false};
    }
}

void SetQualityIndexes(MD_BASE* pBase, SIZE_T cResolutions) {
    const bool bGraded = cResolutions == 2 || cResolutions == 3;
    pBase->ResIndexHighQua = bGraded ? static_cast<WORD>(cResolutions - 1) : 0;
    pBase->ResIndexProof = pBase->ResIndexCustom = bGraded;
    pBase->ResIndexDraft = 0;
}
}

void CXMLParser::CompileResolutions() {
    static constexpr ModelField<MD_RESOLUTION> FIELDS[] = {
        NUMBER(StringID),
        {TEXT("Resolution"), STORE(ResolutionX), ReadAs::Number, 0, 300},
        {TEXT("Resolution"), STORE(ResolutionY), ReadAs::Number, 1, 300},
        {TEXT("DitherCOThresh"), STORE(DitherCOThresh), ReadAs::Number, 0, 0xFFFF},
        {TEXT("DitherDOThresh"), STORE(DitherDOThresh), ReadAs::Number, 0, 0xFFFF},
        {TEXT("DitherCOTransfer"), STORE(DitherCOTransfer), ReadAs::Number, 0, 0xFFFF},
        {TEXT("DitherDOTransfer"), STORE(DitherDOTransfer), ReadAs::Number, 0, 0xFFFF},
        {TEXT("ErrorDiffTransfer"), STORE(ErrorDiffTransfer), ReadAs::Number, 0, 0xFFFF},
    };

    MD_BASE* pBase = m_records.GetBase();
    const ResolutionGroup group = GetResolutionGroup(pBase);
    std::optional<WORD> sharedRecord;
    m_resolutions = {};
    for (const ModelNode& item : GetSection(TEXT("Resolution_or_Print_Quality")).children) {
        const std::u16string name = Condense(item.label);
        const auto rule = std::ranges::find_if(group.rules, [&](const ResolutionRule& rule) { return Contains(name, rule.word); });
        if (item.name.empty() || rule == group.rules.end()) continue;

        const WORD wNext = static_cast<WORD>(m_resolutions.byRecord.size());
        const bool bShares = rule->making == Making::Shared && sharedRecord;
        rule->pfnNote(pBase, bShares ? *sharedRecord : wNext);
        m_resolutions.wClasses |= rule->nClass;
        if (group.bStarCounts && Contains(name, u"*")) m_resolutions.wStarredClass = rule->nClass;
        if (bShares || rule->making == Making::None) continue;
        if (rule->making == Making::Shared) sharedRecord = wNext;

        auto* pResolution = m_records.Add<MD_RESOLUTION>(MD_KIND_RESOLUTION, wNext);
        ReadFields<MD_RESOLUTION>(item, FIELDS, pResolution);
        pResolution->ColorFormat = pBase->Flags1.ColorDevice ? FORMAT_COLOR : FORMAT_MONOCHROME;
        m_resolutions.byRecord.push_back(rule->nClass);
    }
    SetQualityIndexes(pBase, m_resolutions.byRecord.size());
}

// ---- resolutions and qualities of each PDL --------------------------------------------------------------------------
namespace {
struct QualityWord {
    std::u16string_view word;
    QualityMode quality;
};
constexpr QualityWord QUALITY_WORDS[] = {
    // the first that stands in the text decides
    {u"CUSTOM", QUALITY_CUSTOM},     {u"DRAFT", QUALITY_DRAFT}, {u"PROOF", QUALITY_STANDARD},
    {u"STANDARD", QUALITY_STANDARD}, {u"HIGH", QUALITY_HIGH},
};

struct DefaultClassWord {
    std::u16string_view word;
    ResolutionClass nClass;
};
constexpr DefaultClassWord DEFAULT_CLASS_WORDS[] = {
    {u"FINE1200", CLASS_FINE},
    {u"1200", CLASS_FAST},
    {u"600", CLASS_600},
    {u"", CLASS_300},
};

std::vector<std::u16string> Split(std::u16string_view text, WCHAR chSeparator) {   // without empty parts
    std::vector<std::u16string> parts(1);
    for (const WCHAR ch : text) {
        if (ch != chSeparator)
            parts.back() += ch;
        else if (!parts.back().empty())
            parts.emplace_back();
    }
    return parts;
}

// These languages know neither of the finer classes.
constexpr DWORD PDLSET_COARSE = PdlSet(PDL_PCL5C, PDL_PCL5E, PDL_GLYPHCODE);

std::vector<WORD> FindPdls(std::u16string_view names) {
    std::vector<WORD> pdls;
    for (const PDL_NAMES& pdl : PDL_NAME_TABLE)
        if (pdl.szDescription && pdl.nPDL != PDL_PDF && pdl.nPDL != PDL_ZIVER && Contains(names, pdl.szDescription))
            pdls.push_back(pdl.nPDL);
    return pdls;
}
}

void CXMLParser::CompileDefaultResolutions() {   // items like "PCLXL,PCL5E: HIGH, STANDARD DEFAULT 600"
    const std::vector<ModelNode>& items = GetSection(TEXT("Default_Resolution_or_Print_Quality_for_each_PDL")).children;
    if (items.empty()) throw std::runtime_error("the section \"Default_Resolution_or_Print_Quality_for_each_PDL\" is empty");
    std::u16string defaultQuality;
    WORD wIndex = 0;
    for (const ModelNode& item : items) {
        std::vector<std::u16string> parts = Split(Condense(item.text), u':');
        parts.resize(2);
        const std::vector<std::u16string> qualities = Split(parts[1], u',');
        const std::vector<WORD> pdls = FindPdls(parts[0]);
        if (pdls.empty()) continue;   // such an item says nothing, not even to those behind it
        for (const std::u16string& quality : qualities)
            if (Contains(quality, u"DEFAULT")) defaultQuality = quality;
        for (const WORD wPDL : pdls) {
            CompilePdlResolution(wIndex++, wPDL, qualities);
            SetDefaultResolution(defaultQuality);
        }
    }
}

void CXMLParser::SetDefaultResolution(std::u16string_view quality) {
    const auto named = std::ranges::find_if(DEFAULT_CLASS_WORDS, [&](const DefaultClassWord& row) { return Contains(quality, row.word); });
    const auto record = std::ranges::find(m_resolutions.byRecord, named->nClass);
    if (record != m_resolutions.byRecord.end())
        m_records.GetBase()->ResIndexDefault = static_cast<WORD>(record - m_resolutions.byRecord.begin());
}

void CXMLParser::CompilePdlResolution(WORD wIndex, WORD wPDL, const std::vector<std::u16string>& qualities) {
    const WORD wClasses = m_resolutions.wClasses, wDraftClass = wClasses & CLASS_600 ? WORD{CLASS_600} : WORD{CLASS_300};
    const WORD wOffered = IsInPdlSet(PDLSET_COARSE, wPDL) ? wClasses & (CLASS_600 | CLASS_300) : wClasses;
    auto* pResolution = m_records.Add<MD_PDLRESOLUTION>(MD_KIND_PDLRESOLUTION, wIndex);
    pResolution->PDLID = wPDL;
    pResolution->MaskRes = wOffered;
    for (WORD wLeft = wOffered; wLeft; wLeft &= wLeft - 1) pResolution->RangeRes[pResolution->NumRes++] = CodeOf(wLeft);

    for (const std::u16string& text : qualities) {
        const auto named = std::ranges::find_if(QUALITY_WORDS, [&](const QualityWord& row) { return Contains(text, row.word); });
        if (named == std::end(QUALITY_WORDS)) continue;
        pResolution->MaskPrintQua |= 1 << named->quality;
        if (Contains(text, u"DEFAULT")) pResolution->DefPrintQua = named->quality;
    }

    const auto choose = [&](QualityMode quality, WORD wClass) {   // the 600 class stands in for what the model lacks
        return CodeOf((pResolution->MaskPrintQua >> quality & 1) && wClass ? wClass : WORD{CLASS_600});
    };
    pResolution->DefResHighQua = choose(QUALITY_HIGH, wOffered);
    pResolution->DefResProof = choose(QUALITY_STANDARD, wClasses & (wClasses - 1));   // the second finest
    pResolution->DefResDraft = choose(QUALITY_DRAFT, wDraftClass);
    pResolution->DefResCustom = choose(QUALITY_CUSTOM, GetCustomClass(wOffered, wDraftClass));
}

// The class that a user starts from who chooses the resolution without a quality.
WORD CXMLParser::GetCustomClass(WORD wOffered, WORD wCoarsest) const {
    const WORD wGroup = m_records.GetBase()->NewResolutionGroupID;
    if (m_resolutions.wStarredClass) return m_resolutions.wStarredClass;
    if ((wGroup == 4 || wGroup == 5) && (wOffered & CLASS_FINE)) return CLASS_FINE;
    return wOffered & CLASS_FAST ? WORD{CLASS_FAST} : wCoarsest;
}
