/*
 * Marks the Options in a capabilities document that can't be combined with what a ticket asks for.
 * MarkByTicket is the way in: it deals with the binding Features first, then the RULES table, then
 * the ticket rows that are marked by rules, and after these the output tray, the paper source and
 * large paper. The ticket decides which rules are asked, while the settings supply the values that
 * their conditions judge. The marks go through one OptionMarks object and carry one constraint
 * level. What a table row can't express, such as a trial of the punch or the masks of a paper
 * source, has a function of its own.
 */
#include <algorithm>
#include "api/CApiPrinterData.h"
#include "api/ModelIds.h"
#include "common/HostInfo.h"
#include "constraint/SettingsGate.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTables.h"
#include "printticket/caps/MarkRules.h"
#include "printticket/provider/TicketPaper.h"
#include "printticket/provider/TicketRows.h"
#include "settings/ColorRules.h"
#include "settings/ExtraSheets.h"
#include "settings/FinishingFields.h"
#include "settings/JobRules.h"
#include "settings/SettingPapers.h"

using namespace option_groups;

namespace {

constexpr ConstraintLevel LEVEL = ConstraintLevel::PrintTicketSettings;

// ---- conditions -----------------------------------------------------------------------------------------------------------------
bool IsTwoSided(const Settings& settings) {
    const PD_MAIN_DuplexFlags flags = settings.pMain->DuplexFlags;
    // bDuplexAllowed comes before both sources: a public dmDuplex of DMDUP_VERTICAL counts for
    // nothing while it is off. The method of the same name in IQzDM2PT is wider, as it also counts
    // manual duplex and may ask the constraints.
    return flags.bDuplexAllowed && (flags.bDuplex || IsOneOf(settings.pDevMode->dmDuplex, DMDUP_VERTICAL, DMDUP_HORIZONTAL));
}

bool PrintsWatermark(const Settings& settings) {
    const auto* pWatermark = FindBlock<PD_WATERMARK>(settings.pDevMode);
    // A device mode without a watermark block counts as one without a watermark.
    return pWatermark && pWatermark->bWatermarkOn;
}

// Models that punch along the fed edge know it of their own papers alone.
bool IsPunchPaper(const Settings& settings) {
    const MD_PAPERSIZE* pPaper = GetJudgedPaper(settings);
    // A paper with a record is judged by its own Punch flag. Without one the model decides, so
    // HOLE_PUNCH is lost for an unknown paper only where Feeding_Edge is set.
    return pPaper ? pPaper->Punch : !settings.pModel->Flags6.Feeding_Edge;
}

// Whether the chosen media type can't go through that part of the printer.
template<class Member>
bool IsMediaTypeRefused(const Settings& settings, Member MD_MEDIATYPE::*pMember) {
    // A model without media types has none that could refuse, so the answer is no. Where it has
    // them, an index without a record counts as refused.
    if (!settings.pModel->Flags1.MediaTypesPresent) return false;
    const auto* pMediaType = GetRecord<MD_MEDIATYPE>(*settings.pPrinterData, settings.pMain->wMediaTypeIndex);
    return !pMediaType || !(pMediaType->*pMember);
}

// Jobs at 300 dpi stay on a disk only.
bool LacksStorage(const Settings& settings) {
    constexpr DWORD FAMILY = 2, NUMBER = 20;   // of the models that store them without one
    const MD_BASE& model = *settings.pModel;
    // Another kind of model, another resolution or a hard disk each settle it: nothing is lacking.
    // After that a RAM disk leaves the answer to the model's flag alone. With neither disk, one
    // match is enough to be able to store: a model with ThreeDDataType 2 and ThreeDDataNumber 7
    // lacks nothing, and neither does one with 5 and 20.
    if (!IsPrintBoxModel(&model) || settings.pDevMode->dmYResolution != 300 || settings.pSetup->DeviceFlags.bHardDisk) return false;
    if (settings.pSetup->DeviceFlags.bRamDisk) return !model.Flags3.Job_Retention_via_RAM_DISK;
    return model.Flags2.ThreeDDataType != FAMILY && model.ThreeDDataNumber != NUMBER;
}

bool LacksJobName(const Settings& settings) {
    const MD_BASE& model = *settings.pModel;
    // A print box model without FrontPanelSupport lacks no name, whatever the other flags say.
    // Elsewhere a job that isn't stored lacks it, unless the model has both the job log and output
    // management; one of the two isn't enough.
    return !IsJobStored(settings) && (!IsPrintBoxModel(&model) || model.Flags1.FrontPanelSupport) &&
           !(model.Flags5.SupportJobLog && model.Flags5.SupportOutputManagement);
}

bool IsCorrectionRefused(const Settings& settings) {
    const WORD nMode = settings.pMain->Color.nColorMode;
    // Monochrome and restricted color refuse the correction on each model. The quick mode does so
    // only for the listed types: with type 3 the correction stays, with type 4 it goes.
    return nMode == COLORMODE_MONOCHROME || IsColorRestricted(settings) ||
           (nMode == COLORMODE_QUICK && IsOneOf(settings.pModel->Flags2.Color_UI_Type, 2, 4, 5, 6));
}

// Nothing but whole pages goes between extra sheets.
bool HasWholePagesOnly(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    // A booklet or a forced number of pages per sheet makes the answer no, even when extra sheets
    // are on.
    return HasExtraSheets(main) && !IsBookletMade(main) && !main.Qvpm.Force.bForceNup;
}

// ---- rules: what a Feature of the ticket rules out in others -------------------------------------------------------------------------
struct TicketRule {
    // Slots that a row leaves out hold empty names, which the search in MarkByTicket passes over.
    // The longest row, for covers, inserts and interleaving, fills all six.
    XmlName features[6];   // any of them in the ticket
    MarkRule rule;
};

constexpr OptionGroup FULL_SHEETS[] = {SCALING, COLLATE};   // several pages fill them
constexpr OptionGroup POSTERS[] = {COLLATE, SCALING, BOOKLET, DUPLEX};
constexpr OptionGroup EXTRA_SHEETS[] = {PAGE_INSERT, COVER_FRONT, COVER_BACK};
constexpr OptionGroup SORTED_SHEETS[] = {FEEDING_EDGE, STAPLE};
constexpr OptionGroup BOUND_SHEETS[] = {REVERSE_ORIENTATION, OFFSET, ROTATE};

// Rows are judged one by one and add up: PageMediaSize alone can cost DUPLEX, STAPLE, BOOKLET and
// HOLE_PUNCH. The same goes for JobSeparation: offset sorting meets only the row with
// SORTED_SHEETS, while rotated sorting meets that one and the one for HOLE_PUNCH. A condition sees
// the settings and the constraint object that MarkByTicket hands to ApplyRule.
constexpr TicketRule RULES[] = {
    {{Psk(u"PageMediaSize")}, {WHEN(!IsDuplexPaper(settings)), One(DUPLEX)}},
    {{Psk(u"PageMediaSize")}, {WHEN(!constraint.IsStaplePaper(settings)), One(STAPLE)}},
    {{Psk(u"PageMediaSize"), Psk(u"PageMediaType")}, {WHEN(!constraint.IsBookletPaper(settings)), One(BOOKLET)}},
    {{Psk(u"PageMediaSize")}, {WHEN(!IsPunchPaper(settings)), One(HOLE_PUNCH)}},
    {{Psk(u"PageMediaType")}, {WHEN(IsMediaTypeRefused(settings, &MD_MEDIATYPE::Duplex)), One(DUPLEX)}},
    {{Psk(u"PageMediaType")}, {WHEN(IsMediaTypeRefused(settings, &MD_MEDIATYPE::Staple)), One(STAPLE)}},
    {{Psk(u"PageMediaType")}, {WHEN(IsMediaTypeRefused(settings, &MD_MEDIATYPE::Punch)), One(HOLE_PUNCH)}},
    {{Psk(u"DocumentNUp"), Psk(u"JobNUpAllDocumentsContiguously")}, {WHEN(settings.pMain->wPagesPerSheet >= 2), FULL_SHEETS, true}},
    {{Psk(u"DocumentStaple"), Psk(u"JobStapleAllDocuments")}, {WHEN(settings.pMain->Staple.bOn), One(COLLATE)}},
    {{Psk(u"PagePoster")}, {WHEN(settings.pMain->PrintFlags.bPoster), POSTERS, false, 1}},
    {{Psk(u"PageResolution")}, {WHEN(LacksStorage(settings)), One(JOB_STORAGE)}},
    {{Psk(u"PageWatermark")}, {WHEN(PrintsWatermark(settings)), {}, true}},
    {{Psk(u"DocumentBinding"), Psk(u"JobBindAllDocuments")},
     {WHEN(IsBookletMade(*settings.pMain) && settings.pModel->Flags3.Booklet2), One(COLLATE)}},
    {{Psk(u"DocumentBinding"), Psk(u"JobBindAllDocuments")}, {WHEN(IsBookletMade(*settings.pMain)), {}, true, 2}},
    {{Psk(u"DocumentDuplex"), Psk(u"JobDuplexAllDocumentsContiguously")}, {WHEN(IsTwoSided(settings)), {}, true}},
    {{Psk(u"DocumentDuplex"), Psk(u"JobDuplexAllDocumentsContiguously")}, {WHEN(!IsTwoSided(settings)), One(PAGE_INSERT_BACK)}},
    {{Psk(u"DocumentCoverFront"), Psk(u"DocumentCoverBack"), Psk(u"JobPrimaryCoverFront"), Psk(u"JobPrimaryCoverBack")},
     {WHEN(settings.pMain->Cover.bCover), One(INTERLEAVING)}},
    {{Psk(u"DocumentCoverFront"), Psk(u"DocumentCoverBack"), Psk(u"JobPrimaryCoverFront"), Psk(u"JobPrimaryCoverBack"),
      Priv(u"JobPageInsert"), Priv(u"JobTransparencyInterleaving")},
     {WHEN(HasWholePagesOnly(settings)), {}, true, 1}},
    {{Priv(u"JobPageInsert")}, {WHEN(settings.pMain->PageInsert.bPageInsert), One(INTERLEAVING)}},
    {{Priv(u"JobTransparencyInterleaving")}, {WHEN(settings.pMain->Interleaving.bInterleaving), EXTRA_SHEETS}},
    {{Priv(u"JobStorage")}, {WHEN(LacksJobName(settings)), One(JOB_NAME)}},
    {{Priv(u"JobSeparation")}, {WHEN(settings.pMain->PrintFlags.bOffsetSort || settings.pMain->PrintFlags.bRotateSort), SORTED_SHEETS}},
    {{Priv(u"JobSeparation")}, {WHEN(settings.pMain->PrintFlags.bRotateSort), One(HOLE_PUNCH)}},
    {{Psk(u"PageOutputColor")}, {WHEN(PrintsInColor(settings)), One(EDGE_SMOOTHING_OFF)}},
    {{Psk(u"PageOutputColor")}, {WHEN(IsCorrectionRefused(settings)), One(COLOR_CORRECTION)}},
};
// This rule stands outside the table because the presence of a Feature isn't enough for it: the
// binding in the ticket must also contain the feeding edge as a sub Feature, which a TicketRule
// can't ask for.
constexpr MarkRule FEEDING_EDGE_RULE = {WHEN(settings.pMain->Binding.bOn), BOUND_SHEETS, true};

// ---- the tray ------------------------------------------------------------------------------------------------------------------------
bool MayBePunched(const Settings& settings) {
    // Found out by trial: the first function asks for punching at the bound edge, the second looks
    // whether holes come out of it. A count of 0 means that the request had no effect.
    return IsPossible(
        settings, [](const Settings& tried) { setting::PUNCH.set(tried, setting::PUNCH_BOUND); },
        [](const Settings& tried) { return setting::GetPunchedHoles(tried).wCount != 0; });
}

void MarkFinishingOfOtherTrays(const Settings& settings, OptionMarks& marks) {
    if (settings.pMain->wOutputBinIndex == 0) return;   // each choice brings the one that it needs
    // Both names need a row in the ticket tables, as the pointer is used without a test. Punching
    // is judged apart from them, by the trial below.
    for (const XmlName& name : {STAPLE.otherFeature, OFFSET.feature}) MarkRefusedWords(*FindFeatureRow(name), {settings}, marks, LEVEL);
    if (!MayBePunched(settings)) marks.Constrain(HOLE_PUNCH, LEVEL);
}

// ---- the paper source ----------------------------------------------------------------------------------------------------------------
// Bit n: record n may be fed from there. Sources know nothing of further records.
bool IsFed(ULONGLONG ullMask, DWORD dwBits, DWORD dwIndex) { return dwIndex < dwBits && ullMask >> dwIndex & 1; }

// Decodes the record of the chosen source and marks what it can't feed: duplex and staples as
// whole groups, papers and media types Option by Option.
void MarkMediaOfOtherSources(QzPTXMLHandler& capabilities, const Settings& settings, OptionMarks& marks) {
    CApiPrinterData& printerData = *settings.pPrinterData;
    // Without source records there is nothing to decode, and no Option is marked on account of the
    // source.
    if (!printerData.GetModelRecordCount(MD_KIND_PAPERSOURCE)) return;
    const WORD wSource = settings.pMain->wPaperSourceIndex;
    const MEDIASOURCE_TABLE_ENTRY source = DecodePaperSource(printerData.GetModelRecord(MD_KIND_PAPERSOURCE, wSource), wSource);
    const auto mark = [&](const ElementPtr& pFeature, XmlName option) {
        marks.SetConstrainedLevel(capabilities.FindOption(pFeature.Get(), option).Get(), LEVEL);
    };
    if (!source.bDuplex) marks.Constrain(DUPLEX, LEVEL);
    if (!source.bStaple) marks.Constrain(STAPLE, LEVEL);

    if (const ElementPtr pPapers = capabilities.FindFeature(nullptr, Psk(u"PageMediaSize"))) {
        for (WORD i = 0; i < printerData.GetModelRecordCount(MD_KIND_PAPERSIZE); ++i) {
            const WORD wPaperID = GetRecord<MD_PAPERSIZE>(printerData, i)->ValueID;
            // With a mask of binary 101, records 0 and 2 are fed and record 1 is marked. Records
            // from 64 on lie outside the mask and are marked too; IsFed compares with the width
            // first because a shift by 64 or more is undefined. The second test marks papers that
            // the source would feed but that aren't available under the forced print size.
            if (!IsFed(source.ullMediaSize, 64, i) ||
                !IsPaperAvailable(settings.pModel, wPaperID, settings.pMain->Qvpm.Force.bForcePrintSize))
                mark(pPapers, GetMediaSizeKeyword(wPaperID, CPTPCSupport::GetUILanguage()));
        }
        // The model must support custom sizes and the source must take custom paper or custom
        // envelopes; one of these two is enough to leave the Options unmarked.
        if (!settings.pModel->Flags1.Custom_Paper_Size_Support || !(source.bCustomPaper || source.bCustomEnvelope))
            capabilities.FindElement(pPapers.Get(), [&](IXMLDOMElement* pOption) {
                // Such Options are recognized by the form of their names instead of being looked
                // up by one fixed keyword, so that several of them can be marked.
                if (ReadListKeyword(CUSTOM_PAPER_KEYWORD, capabilities.GetNameAttribute(pOption)))
                    marks.SetConstrainedLevel(pOption, LEVEL);
                // An answer of true would end the walk at this Option and leave later ones
                // unmarked.
                return false;
            });
    }
    // The same test for media types, but their mask has 32 bits, so records from 32 on are marked.
    if (const ElementPtr pMediaTypes = capabilities.FindFeature(nullptr, Psk(u"PageMediaType")))
        for (WORD i = 0; i < printerData.GetModelRecordCount(MD_KIND_MEDIATYPE); ++i)
            if (const auto* pMediaType = GetRecord<MD_MEDIATYPE>(printerData, i); !IsFed(source.dwMediaType, 32, i))
                mark(pMediaTypes, GetMediaTypeKeyword(pMediaType->ValueID, settings.pModel, settings.pSetup));
}

// Print management wants smaller paper, also from programs that choose the largest that there is.
void MarkPapersTooLarge(QzPTXMLHandler& capabilities, const Settings& settings, OptionMarks& marks) {
    // All three must hold: the policy manager in use, a forced print size and a photo program as
    // the host. Otherwise the large papers keep the marks that they have.
    if (!IsPolicyManagerUsed(*settings.pSetup) || !settings.pMain->Qvpm.Force.bForcePrintSize || !IsHostPhotoProgram()) return;
    const ElementPtr pPapers = capabilities.FindFeature(nullptr, Psk(u"PageMediaSize"));
    for (const LONG lPaperID : {PAPER_A3, PAPER_B4})
        if (pPapers)
            marks.SetConstrainedLevel(
                capabilities.FindOption(pPapers.Get(), GetMediaSizeKeyword(lPaperID, CPTPCSupport::GetUILanguage())).Get(), LEVEL);
}

}   // namespace

void MarkByTicket(QzPTXMLHandler& capabilities, const QzPTXMLHandler& ticket, const Settings& settings) {
    // Without the main block, the model or the setup no condition can be judged, so the
    // capabilities stay untouched, the imageable size included.
    if (!settings.pMain || !settings.pModel || !settings.pSetup) return;
    const auto tells = [&](std::span<const XmlName> features) {
        // The test of the name comes first, so that empty slots of a rule aren't searched for in
        // the ticket.
        return std::ranges::any_of(features, [&](const XmlName& name) { return name && ticket.FindFeature(nullptr, name); });
    };
    const auto tellsOne = [&](std::initializer_list<XmlName> features) { return tells({features.begin(), features.size()}); };
    OptionMarks marks(capabilities);
    CDMConstraint constraint(settings.pPrinterData);
    // Each of the two names is looked at by itself; a binding without the feeding edge inside is
    // skipped here but still counts for the rows of RULES.
    for (const XmlName& name : {Psk(u"JobBindAllDocuments"), Psk(u"DocumentBinding")}) {
        const ElementPtr pBinding = ticket.FindFeature(nullptr, name);
        if (!pBinding || !ticket.FindFeature(pBinding.Get(), FEEDING_EDGE.subFeature)) continue;
        marks.MarkStaplePositions(settings.pPrinterData, LEVEL, settings.pDevMode);
        ApplyRule(FEEDING_EDGE_RULE, settings, constraint, marks, LEVEL);
    }
    for (const auto& [features, rule] : RULES)
        if (tells(features)) ApplyRule(rule, settings, constraint, marks, LEVEL);
    // These rows aren't tied to the ticket: one with bMarkedByRules set is marked even if the
    // ticket doesn't name its Feature.
    for (const TicketRowSet* pRows : GetAllTicketRows())
        for (const TicketRow& feature : pRows->features)
            if (feature.bMarkedByRules) MarkRefusedWords(feature, {settings}, marks, LEVEL);

    // Bins may be named for the page, the document or the job, and one of the three is enough to
    // have the tray or the source judged.
    if (tellsOne({Psk(u"PageOutputBin"), Psk(u"DocumentOutputBin"), Psk(u"JobOutputBin")})) MarkFinishingOfOtherTrays(settings, marks);
    if (tellsOne({Psk(u"PageInputBin"), Psk(u"DocumentInputBin"), Psk(u"JobInputBin")}))
        MarkMediaOfOtherSources(capabilities, settings, marks);
    // Called whatever the ticket names, since it depends on the setup, the settings and the host
    // program alone.
    MarkPapersTooLarge(capabilities, settings, marks);
    // The printable area follows from size and orientation. A ticket that names neither leaves the
    // area as the document has it.
    if (tellsOne({Psk(u"PageMediaSize"), Psk(u"PageOrientation")}))
        WritePageImageableSize(settings.pPrinterData, capabilities, settings.pDevMode);
}
