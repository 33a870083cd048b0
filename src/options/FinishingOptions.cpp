// Output bins and what is done with the printed sheets.
#include <algorithm>
#include <vector>
#include "api/ModelIds.h"
#include "modeldata/ModelLookup.h"
#include "options/CDriverControl.h"
#include "options/ExtraSheetOptions.h"
#include "options/PossibleSettings.h"
#include "settings/FinishingFields.h"

namespace {

// ---- the model's output bins, as far as they are installed ---------------------------------------------------------------------------
using Bin = OUTPUTBIN_TABLE_ENTRY_EX;

std::vector<Bin> GetAllBins(const OptionCall& call) {
    const CMDXData& model = call.control.GetModel();
    // The table is filled through a bare pointer without a size, so the vector must have an
    // element for each record beforehand.
    std::vector<Bin> bins(model.GetRecords(MD_KIND_OUTPUTBIN).size());
    model.GetOutputBinTableEx(bins.data());
    return bins;
}

// Gives the first installed bin that passes the test. It is a copy, because the table is built for
// this call and is gone afterwards.
template<class Test>
std::optional<Bin> FindBin(const OptionCall& call, Test test) {
    for (const Bin& bin : GetAllBins(call))
        if (bin.wInstalled && test(bin)) return bin;
    return {};
}
std::optional<Bin> FindBinByIndex(const OptionCall& call, DWORD dwIndex) {
    return FindBin(call, [=](const Bin& bin) { return bin.dwIndex == dwIndex; });
}
std::optional<Bin> FindBinById(const OptionCall& call, DWORD dwID) {
    return FindBin(call, [=](const Bin& bin) { return bin.dwValueID == dwID; });
}
// Finds nothing when the stored index belongs to a bin that isn't installed, so callers have to
// handle that case even though the settings do name a bin.
std::optional<Bin> FindSelectedBin(const OptionCall& call) { return FindBinByIndex(call, call.main.wOutputBinIndex); }

// ---- the selected bin: chosen by a person, another one begins without finishing ----
OptionResult SelectBin(const OptionCall& call, const std::optional<Bin>& bin) {
    // Both the table's entry and the model's record are needed. They are looked up before the
    // first write, so a refusal leaves the old bin with its finishing.
    const auto* pRecord = bin ? GetRecord<MD_OUTPUTBIN>(call.printer, bin->dwIndex) : nullptr;
    if (!pRecord) return REFUSED_SILENTLY;
    PD_MAIN& main = call.main;
    main.wOutputBinIndex = static_cast<WORD>(bin->dwIndex);
    main.PrintFlags.bFaceUp = (bin->dwFlags & BINFLAG_FACE_UP) != 0;
    main.PrintFlags.bBinCanOffset = (bin->dwFlags & BINFLAG_OFFSET) != 0;
    // The ID alone isn't enough: a record with the default's ID but another direction doesn't
    // count as the default bin.
    main.PrintFlags.bDefaultBin = pRecord->ValueID == BIN_PRINTER_DEFAULT && pRecord->Direction == 0;
    main.PrintFlags.bReversePageOrder = main.PrintFlags.bRotateSort = main.PrintFlags.bOffsetSort = 0;
    main.Mailbox.bMailboxBin = (bin->dwFlags & BINFLAG_MAILBOX) != 0;
    main.Mailbox.wNumber = main.Mailbox.bMailboxOn = 0;
    // The bin says what is allowed, and what is on is cleared. Staples, holes and a mailbox number
    // therefore have to be set after the bin, or they are lost here.
    main.Staple.bAllowed = (bin->dwFlags & BINFLAG_STAPLE) != 0;
    main.Staple.bOn = 0;
    main.Staple.nCount = 0;
    main.StapleCount.nCount = 0;
    main.Punch.bAllowed = (bin->dwFlags & BINFLAG_PUNCH) != 0;
    main.Punch.nCode = main.Punch.bOn = 0;
    // Collating isn't reset with the bin, so buffering follows whatever it was before.
    RecalcJobBuffered(main);
    return DONE;
}

OptionResult SetOutputBin(const OptionCall& call, LONG lIndex) {
    // Has to come before the cast, which would turn -1 into a huge index.
    if (lIndex < 0) return REFUSED_SILENTLY;
    // Choosing the current bin again must not go through SelectBin, which would clear its staples,
    // holes and sorting. SetOutputBinByID has no such exception and does clear them.
    if (lIndex == call.main.wOutputBinIndex) return DONE;
    return SelectBin(call, FindBinByIndex(call, static_cast<DWORD>(lIndex)));
}
OptionResult GetOutputBin(const OptionCall& call, DWORD& dwIndex) {
    dwIndex = call.main.wOutputBinIndex;
    return DONE;
}

OptionResult SetOutputBinByID(const OptionCall& call, LONG lID) {
    if (lID < 0) return REFUSED_SILENTLY;
    std::optional<Bin> bin = FindBinById(call, static_cast<DWORD>(lID));
    // A finisher's top bin stands in for the top tray, but just when no top tray is installed.
    // GetOutputBinByID turns the number back, so that the caller reads the ID that was set.
    if (!bin && lID == BIN_TOP_TRAY) bin = FindBinById(call, BIN_FINISHER_TOP_FD);
    return SelectBin(call, bin);
}
OptionResult GetOutputBinByID(const OptionCall& call, DWORD& dwID) {
    const std::optional<Bin> bin = FindSelectedBin(call);
    if (!bin) return OPTERR_NO_TABLE;
    dwID = bin->dwValueID == BIN_FINISHER_TOP_FD ? DWORD{BIN_TOP_TRAY} : bin->dwValueID;
    return DONE;
}
OptionResult GetOutputBinValue(const OptionCall& call, DWORD& dwID) {
    const std::optional<Bin> bin = FindSelectedBin(call);
    if (!bin) return OPTERR_BIN_MISSING;
    // Takes the ID from the model's record and not from the table, and doesn't translate the
    // finisher's top bin as GetOutputBinByID does.
    const auto* pRecord = GetRecord<MD_OUTPUTBIN>(call.printer, bin->dwIndex);
    if (!pRecord) return OPTERR_NO_BIN_RECORD;
    dwID = pRecord->ValueID;
    return DONE;
}

OptionResult SetMailBox(const OptionCall& call, const SWITCH_OPTION& value) {
    const std::optional<Bin> bin = FindSelectedBin(call);
    // Asks the bin's own flags again and doesn't rely on the mark that SelectBin left in the
    // settings.
    if (!bin || !(bin->dwFlags & BINFLAG_MAILBOX)) return REFUSED_SILENTLY;
    call.main.Mailbox.bMailboxOn = value.bOn != 0;
    // Off also forgets the number, so an old mailbox can't come back when it is switched on later.
    call.main.Mailbox.wNumber = static_cast<WORD>(value.bOn ? value.dwValue : 0);
    return DONE;
}

// ---- order and separation ---------------------------------------------------------------------------------------------------------------
enum FinishSeparation : LONG { FINISH_UNSEPARATED, FINISH_ROTATE, FINISH_OFFSET };   // SetSeparation has another order

OptionResult SetFinish(const OptionCall& call, const FINISH_OPTION& value) {
    PD_MAIN& main = call.main;
    // Collating is kept in the public device mode and in the private flags; both are written so
    // that they agree. Buffering is derived from the private one and so comes last.
    call.devMode.dmCollate = value.bCollate != 0;
    main.PrintFlags.bCollate = value.bCollate != 0;
    main.PrintFlags.bRotateSort = value.lSeparation == FINISH_ROTATE;
    main.PrintFlags.bOffsetSort = value.lSeparation == FINISH_OFFSET;
    main.PrintFlags.bReversePageOrder = value.bReversePageOrder != 0;
    RecalcJobBuffered(main);
    return DONE;
}
OptionResult GetFinish(const OptionCall& call, FINISH_OPTION& value) {
    const PD_MAIN_PrintFlags flags = call.main.PrintFlags;
    value = {flags.bCollate, FINISH_UNSEPARATED, flags.bReversePageOrder};
    if (flags.bOffsetSort) value.lSeparation = FINISH_OFFSET;
    // Asked after the offset, so rotation wins if both bits are set.
    if (flags.bRotateSort) value.lSeparation = FINISH_ROTATE;
    return DONE;
}

OptionResult SetSeparation(const OptionCall& call, DWORD dwSeparation) {
    if (dwSeparation > setting::SEPARATION_ROTATE) return OPTERR_VALUE;
    // The two functions are a change and the test of whether it held. ChangeIfPossible gets both,
    // and a separation that can't be had is reported as a conflict. SetFinish writes the same kind
    // of bits directly, without such a test.
    const auto separate = [=](const Settings& settings) { setting::SEPARATION.set(settings, dwSeparation); };
    const auto isSeparated = [=](const Settings& settings) { return setting::SEPARATION.get(settings) == dwSeparation; };
    return ChangeIfPossible(call, separate, isSeparated) ? DONE : OPTERR_CONFLICT;
}
OptionResult GetSeparation(const OptionCall& call, DWORD& dwSeparation) {
    dwSeparation = static_cast<DWORD>(setting::SEPARATION.get(call.settings));
    return DONE;
}

// ---- staples, holes, binding ----
// A bin that can't do it gives way to one that can: the rules find it for who has chosen none.
template<class Change, class Test>
OptionResult SetFinishing(const OptionCall& call, Change finish, Test isKept) {
    // Without an installed bin to start from, neither attempt below is made.
    if (!FindSelectedBin(call)) return REFUSED_SILENTLY;
    const auto finishElsewhere = [&](const Settings& settings) {
        // Index 0 is set before the finishing is applied, so the second attempt starts without the
        // user's bin.
        settings.pMain->wOutputBinIndex = 0;
        finish(settings);
    };
    // The second attempt runs just when the first fails, so a bin that can do the finishing is
    // kept.
    return ChangeIfPossible(call, finish, isKept) || ChangeIfPossible(call, finishElsewhere, isKept) ? DONE : OPTERR_NO_DEVICE;
}

OptionResult SetStaple(const OptionCall& call, const SWITCH_OPTION& value) {
    // Cut to a byte before it is stored and compared. The test below therefore looks for the same
    // number that was written.
    const BYTE nPosition = static_cast<BYTE>(value.dwValue);
    const auto staple = [&](const Settings& settings) {
        // Off is passed on as position 0, but the line below stores the caller's position in both
        // cases.
        SwitchStaples(*settings.pMain, value.bOn ? nPosition : BYTE{0});
        settings.pMain->Staple.nPosition = nPosition;
    };
    const auto isStapled = [&](const Settings& settings) {
        const PD_MAIN_Staple staple = settings.pMain->Staple;
        // Switching off counts as kept whatever is left. Switching on needs the same position too:
        // staples that ended up in another corner are a failure.
        return !value.bOn || (staple.bOn && staple.nPosition == nPosition);
    };
    return SetFinishing(call, staple, isStapled);
}
OptionResult SetPunch(const OptionCall& call, const SWITCH_OPTION& value) {
    const auto punch = [&](const Settings& settings) {
        settings.pMain->Punch.bOn = value.bOn != 0;
        settings.pMain->Punch.nCode = static_cast<WORD>(value.dwValue);
    };
    // Asks just whether punching is still on; the code isn't compared, unlike the position of
    // staples.
    return SetFinishing(call, punch, [&](const Settings& settings) { return !value.bOn || settings.pMain->Punch.bOn; });
}

// The three getters differ in their fields alone. The number is filled in just when the feature is
// on; otherwise the caller's dwValue stays as it came.
#define SWITCH_GETTER(name, on, number)                               \
    OptionResult name(const OptionCall& call, SWITCH_OPTION& value) { \
        value.bOn = call.main.on;                                     \
        if (value.bOn) value.dwValue = call.main.number;              \
        return DONE;                                                  \
    }
SWITCH_GETTER(GetMailBox, Mailbox.bMailboxOn, Mailbox.wNumber)
SWITCH_GETTER(GetStaple, Staple.bOn, Staple.nPosition)
SWITCH_GETTER(GetPunch, Punch.bOn, Punch.nCode)

constexpr DWORD BINDING_EDGES = 4;
OptionResult SetBindingEdge(const OptionCall& call, DWORD dwEdge) {
    if (dwEdge > BINDING_EDGES) return OPTERR_ARGUMENT;
    // Callers count edges from 1 because 0 means off: 3 is stored as edge 2. Switching off leaves
    // the stored edge.
    call.main.Binding.bOn = dwEdge != 0;
    if (dwEdge) call.main.Binding.nEdge = static_cast<BYTE>(dwEdge - 1);
    return DONE_SILENTLY;
}
OptionResult GetBindingEdge(const OptionCall& call, DWORD& dwEdge) {
    const PD_MAIN_Binding binding = call.main.Binding;
    // A stored edge beyond the last one is reported as the first: 7 gives 1, while 2 gives 3.
    dwEdge = !binding.bOn ? 0 : binding.nEdge < BINDING_EDGES ? binding.nEdge + 1 : 1;
    return DONE;
}

// ---- folds: each excludes the others, but a tri-fold leaves them on ----
OptionResult SetBiFold(const OptionCall& call, const FOLD_OPTION& value) {
    const auto fold = [&](const Settings& settings) {
        PD_MAIN& main = *settings.pMain;
        main.Fold.bBiFold = value.bOn != 0;
        main.Fold.nBiFoldSheets = value.dwSheets;
        // Clears the other folds whether the bi-fold is being switched on or off. The bi-fold has
        // its own number of sheets; nFoldSheets belongs to the tri-fold and the Z-fold and starts
        // again at 1.
        main.Fold.bTriFold = main.Fold.bLeftUp = 0;
        main.Fold.nFoldSheets = 1;
        main.Fold2.bBiFoldInside = value.bFlag != 0;
        main.Fold2.bZFold = main.Fold2.bEngineeringFold = 0;
    };
    // Switching off passes at any rate; switching on passes just if the fold is still there after
    // the change.
    const auto isFolded = [&](const Settings& settings) { return !value.bOn || settings.pMain->Fold.bBiFold; };
    return ChangeIfPossible(call, fold, isFolded) ? DONE_SILENTLY : OPTERR_NO_DEVICE;
}
OptionResult GetBiFold(const OptionCall& call, FOLD_OPTION& value) {
    value = {call.main.Fold.bBiFold, call.main.Fold.nBiFoldSheets, call.main.Fold2.bBiFoldInside};
    return DONE;
}

OptionResult SetTriFold(const OptionCall& call, const TRIFOLD_OPTION& value) {
    const auto fold = [&](const Settings& settings) {
        PD_MAIN_Fold& fold = settings.pMain->Fold;
        // Number of sheets and bLeftUp are shared with the Z-fold, so whichever of the two is set
        // last decides them.
        fold.bTriFold = value.bOn != 0;
        fold.nFoldSheets = value.dwSheets;
        fold.bTriFoldInside = value.bInside;
        fold.bLeftUp = value.bLeftUp;
    };
    const auto isFolded = [&](const Settings& settings) { return !value.bOn || settings.pMain->Fold.bTriFold; };
    return ChangeIfPossible(call, fold, isFolded) ? DONE_SILENTLY : OPTERR_NO_DEVICE;
}
OptionResult GetTriFold(const OptionCall& call, TRIFOLD_OPTION& value) {
    const PD_MAIN_Fold fold = call.main.Fold;
    value = {fold.bTriFold, fold.nFoldSheets, fold.bTriFoldInside, fold.bLeftUp};
    return DONE;
}

// Clears what SetZFold and SetEngineeringFold must not find on. The bi-fold's number of sheets and
// the marks for folding inwards are left.
void TurnOffFolds(PD_MAIN& main) {
    main.Fold.bBiFold = main.Fold.bTriFold = main.Fold.bLeftUp = 0;
    main.Fold.nFoldSheets = 0;
    main.Fold2.bZFold = main.Fold2.bEngineeringFold = 0;
}

OptionResult SetZFold(const OptionCall& call, const FOLD_OPTION& value) {
    // Comes before the model is asked, so on a model without a Z-fold the request still ends with
    // the other folds off.
    TurnOffFolds(call.main);
    if (!call.model.Flags8.FoldZ) return DONE_SILENTLY;
    // With bOn at 0 this is a way to switch all folds off; the number of sheets and bFlag are
    // stored even then.
    call.main.Fold2.bZFold = value.bOn != 0;
    call.main.Fold.nFoldSheets = value.dwSheets;
    call.main.Fold.bLeftUp = value.bFlag;
    return DONE_SILENTLY;
}
OptionResult GetZFold(const OptionCall& call, FOLD_OPTION& value) {
    // A model without this fold answers with zeros, whatever the settings hold.
    value = {};
    if (call.model.Flags8.FoldZ) value = {call.main.Fold2.bZFold, call.main.Fold.nFoldSheets, call.main.Fold.bLeftUp};
    return DONE;
}

OptionResult SetEngineeringFold(const OptionCall& call, DWORD dwOn) {
    TurnOffFolds(call.main);
    // Like the Z-fold, a request to a model that can't do it is accepted and leaves all folds off.
    call.main.Fold2.bEngineeringFold = call.model.Flags8.FoldHalfZ ? dwOn : 0;
    return DONE_SILENTLY;
}
OptionResult GetEngineeringFold(const OptionCall& call, DWORD& dwOn) {
    // The logical and makes the answer exactly 0 or 1, and 0 where the model can't fold this way.
    dwOn = call.model.Flags8.FoldHalfZ && call.main.Fold2.bEngineeringFold;
    return DONE;
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<SetOutputBin, GetOutputBin>(60, "OutputBin", OptionForm::Number).WithoutValue(REFUSED_SILENTLY, OPTERR_NOT_READY),
    OwnOption<SetOutputBinByID, GetOutputBinByID>(61, "OutputBinByCategory", OptionForm::Number)
        .Named("SetOutputBin", nullptr)
        .WithoutValue(REFUSED_SILENTLY, OPTERR_NOT_READY),
    OwnOption<SetMailBox, GetMailBox>(62, "MailBox").WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetFinish, GetFinish>(63, "Finish").WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetStaple, GetStaple>(64, "Staple").WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetPunch, GetPunch>(65, "Punch").WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetSeparation, GetSeparation>(66, "Separation", OptionForm::Number),
    OwnOption<SetBiFold, GetBiFold>(67, "BiFold").WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetTriFold, GetTriFold>(68, "TriFold").WithoutValue(REFUSED_SILENTLY),
    OwnOption<nullptr, GetOutputBinValue>(69, "OutputBinValue", OptionForm::Number),
    OwnOption<SetBindingEdge, GetBindingEdge>(70, "BindingEdge", OptionForm::Number).WithoutValue(OPTERR_ARGUMENT),
    OwnOption<SetZFold, GetZFold>(71, "ZFold").WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetEngineeringFold, GetEngineeringFold>(72, "EngineeringFold", OptionForm::Flag)
        .WithoutValue(REFUSED_SILENTLY, OPTERR_ARGUMENT),
};

}   // namespace

// Rows 60 and 61 set the same field, one by the index in the bin table and one by the bin's ID, so
// the later call wins. Row 69 can just be read.
std::span<const OptionRow> GetFinishingOptions() { return OPTIONS; }
