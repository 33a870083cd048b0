/*
 * Builds the 32-bit word of picture bits from tables of rules. GetPictureOptionFlags starts with
 * MODEL_RULES and passes the word through ApplyRules for each option that counts;
 * AddPictureSourceFlags takes that word, does the same with the sources and ends with the bits of
 * the model itself. The steps have to come in this order, because rows can clear bits set earlier
 * and AddLargeFeeder looks for a finisher's bit. GetFinisherLevel walks the same options but has
 * nothing to do with the word.
 */
#include "modeldata/DevicePicture.h"
#include "modeldata/ModelLookup.h"

namespace {
using Models = std::span<const MODEL_RANGE>;

// Three things differ on these models: two finisher rows take away the 0x80000 that MODEL_RULES
// gives, cassette 4 clears the bits of cassettes 2 and 3, and cassette 5 goes to AddLargeFeeder.
// Cassettes 2, 3, 4 and 5 in turn make the low bits 2, 6, 0 and 2.
constexpr MODEL_RANGE PAIRED_FEEDER[] = {{1, 18}, {2, 16}};
constexpr MODEL_RANGE MODELS_2_13[] = {{2, 13}};
constexpr MODEL_RANGE MODELS_2_19[] = {{2, 19}, {2, 30}};
constexpr MODEL_RANGE MODELS_2_79[] = {{2, 79, 80}, {3, 35, 36}, {3, 54}};
constexpr MODEL_RANGE FAMILY_1[] = {{1, 0, ANY_NUMBER}};

constexpr MODEL_RANGE INNER_FINISHER[] = {{1, 46},     {2, 39},     {2, 42, 44}, {2, 53, 56}, {2, 59, 60}, {2, 79, 80}, {2, 91, 95},
                                          {3, 34, 36}, {3, 51, 52}, {3, 54},     {3, 58, 59}, {3, 61, 65}, {3, 79},     {3, 88, 89}};
// Holds the ranges of INNER_FINISHER except {3, 88, 89}. Those models take the last row of the
// simple finishers, which turns their 0x90000 into 0x8090000.
constexpr MODEL_RANGE SIMPLE_FINISHER[] = {{1, 46},     {2, 39},     {2, 42, 44}, {2, 53, 56}, {2, 59, 60}, {2, 79, 80}, {2, 91, 95},
                                           {3, 34, 36}, {3, 51, 52}, {3, 54},     {3, 58, 59}, {3, 61, 65}, {3, 79}};
// Has no model in common with SIMPLE_FINISHER, so the order of their rows is free; both have to
// stand before the row without models.
constexpr MODEL_RANGE SMALL_FINISHER[] = {{2, 37, 38}, {2, 51}, {2, 97}, {2, 99}, {3, 32, 33}, {3, 48, 49}};
constexpr MODEL_RANGE LARGE_INNER_FINISHER[] = {{2, 79, 80}, {2, 94, 95}, {3, 34, 36}, {3, 51, 52}, {3, 54}, {3, 61, 65}};
constexpr MODEL_RANGE INNER_FOLDER[] = {{1, 28, 29}, {1, 41},     {1, 46},     {2, 22},     {2, 25},     {2, 28},
                                        {2, 32},     {2, 34},     {2, 39},     {2, 42, 44}, {2, 53, 56}, {2, 92, 95},
                                        {3, 34},     {3, 51, 52}, {3, 58, 59}, {3, 61, 65}, {3, 88, 89}};
// Cassette 2 alone sets 0x100 here; when cassette 3 follows, its row replaces that by 6. This
// relies on cassette 2 standing before 3 among the sources: the other way round the word would be
// 0x106.
constexpr MODEL_RANGE CASSETTES_SWAPPED[] = {{2, 37, 38}, {2, 96, 99}, {3, 32, 33}, {3, 47, 49}, {3, 98, 99}};
constexpr MODEL_RANGE NO_CASSETTE4[] = {{1, 46}, {2, 39},     {2, 42, 44}, {2, 53, 56}, {2, 59, 60}, {2, 91, 95},
                                        {3, 34}, {3, 51, 52}, {3, 58, 59}, {3, 61, 65}, {3, 79}};

// The first row that fits an option or a source changes the word. A row without models fits all of them.
struct PictureRule {
    WORD wID;
    Models models;
    DWORD dwClear, dwSet;
    WORD wStringID = 0;   // 0: any
};

// Of several rows with one wID, those with models or a string ID have to stand first, as a row
// with neither ends the search. The internal finisher on a {2, 39} model shows the clearing:
// MODEL_RULES gives 0x80000, the row removes 0x480000 and adds 0x120000, so 0x120000 is left,
// where the plain row would leave 0x180000.
constexpr PictureRule OPTION_RULES[] = {
    // by MD_DEVICEOPTION.Description
    {OPT_DUPLEX_OUTPUT, {}, 0, 0x200000},
    {OPT_DUPLEX_UNIT, MODELS_2_19, 0, 0x20000},
    {OPT_DUPLEX_UNIT, {}, 0, 0x10000},
    {OPT_PUNCH_UNIT, {}, 0, 0x100000},
    {OPT_MAILBOX_AND_PUNCH, MODELS_2_79, 0, 0x820000},
    {OPT_MAILBOX_AND_PUNCH, {}, 0, 0x800000},
    {OPT_BOOKLET_STITCHER, {}, 0, 0x200000},
    {OPT_DOCUMENT_FINISHER, {}, 0, 0x200000},
    {OPT_OFFSET_STACKER, {}, 0, 0x100000},
    {OPT_SORTER_STACKER, {}, 0, 0x400000},
    {OPT_INTERNAL_FINISHER, INNER_FINISHER, 0x480000, 0x120000},
    {OPT_INTERNAL_FINISHER, {}, 0, 0x100000},
    {OPT_JOB_SEPARATOR, {}, 0, 0x80000, OPTNAME_INNER_SHIFT_TRAY},
    {OPT_JOB_SEPARATOR, {}, 0, 0x400000},
    {OPT_SIDE_DECK, {}, 0, 0x10, OPTNAME_SIDE_DECK_9170},
    {OPT_SIDE_DECK, {}, 0, 0x200},
    {19, {}, 0, 0x100},
    {OPT_INTERNAL_FINISHER_2, MODELS_2_19, 0, 0x100000},
    {OPT_INTERNAL_FINISHER_2, {}, 0, 0x1000000},
    {OPT_TOPMOUNT_SORTER, INNER_FINISHER, 0x480000, 0x120000},
    {OPT_TOPMOUNT_SORTER, {}, 0, 0x100000},
    {OPT_MULTI_FINISHER, PAIRED_FEEDER, 0x80000, 0x300000},
    {OPT_MULTI_FINISHER, {}, 0, 0x300000},
    {OPT_SIMPLE_FINISHER, PAIRED_FEEDER, 0x80000, 0x100000},
    {OPT_SIMPLE_FINISHER, {}, 0, 0x100000},
    {OPT_MULTI_TRAY, {}, 0x200000, 0x800000},
    {OPT_BOOKLET_FOLDER, INNER_FOLDER, 0, 0x200000},
    {OPT_BOOKLET_FOLDER, {}, 0, 0x400000},
    {29, {}, 0, 0x38},
    {30, {}, 0, 0x340},
    {OPT_SIMPLE_FINISHER_31, SMALL_FINISHER, 0, 0x1020000},
    {OPT_SIMPLE_FINISHER_31, SIMPLE_FINISHER, 0x400000, 0x8020000},
    {OPT_SIMPLE_FINISHER_31, {}, 0, 0x8000000},
    {32, {}, 0, 0x400},
    {OPT_SIMPLE_FINISHER_35, SMALL_FINISHER, 0, 0x1020000},
    {OPT_SIMPLE_FINISHER_35, SIMPLE_FINISHER, 0x400000, 0x8020000},
    {OPT_SIMPLE_FINISHER_35, {}, 0, 0x8000000},
    {OPT_RIGHT_TRAY, {}, 0, 0x10000},
    {OPT_SIMPLE_FINISHER_42, SMALL_FINISHER, 0, 0x1020000},
    {OPT_SIMPLE_FINISHER_42, SIMPLE_FINISHER, 0x400000, 0x8020000},
    {OPT_SIMPLE_FINISHER_42, {}, 0, 0x8000000},
    {OPT_MAILBOX_TOP, {}, 0, 0x8000},
    {OPT_FINISHER_ADDON, {}, 0, 0x40},
    {OPT_FOLD_UNIT, {}, 0, 0x80},
};

// SOURCE_LARGE_CAPACITY3 has no row, as AddLargeFeeder handles it. The row of NO_CASSETTE4 changes
// nothing but is needed: it ends the search before the plain row can set 8.
constexpr PictureRule SOURCE_RULES[] = {
    // by MD_PAPERSOURCE.ValueID
    {SOURCE_CASSETTE3, CASSETTES_SWAPPED, 0x100, 6},
    {SOURCE_CASSETTE3, {}, 0, 4},
    {SOURCE_CASSETTE2, CASSETTES_SWAPPED, 0, 0x100},
    {SOURCE_CASSETTE2, {}, 0, 2},
    {SOURCE_MANUAL, FAMILY_1, 0, 0x800},
    {SOURCE_MANUAL, {}, 0, 0x1000},
    {SOURCE_ENVELOPE, {}, 0, 0x1000},
    {SOURCE_LARGE_CAPACITY_TRAY, MODELS_2_13, 0, 0x200},
    {SOURCE_LARGE_CAPACITY_TRAY, {}, 0, 0x100},
    {SOURCE_CASSETTE1, {}, 0, 1},
    {SOURCE_CASSETTE4, PAIRED_FEEDER, 6, 0},
    {SOURCE_CASSETTE4, NO_CASSETTE4, 0, 0},
    {SOURCE_CASSETTE4, {}, 0, 8},
    {SOURCE_CASSETTE5, {}, 0, 0x10},
    {SOURCE_CASSETTE6, {}, 0, 0x20},
    {SOURCE_260, {}, 0, 0x1000},
    {SOURCE_SIDE_DECK, {}, 0, 0x200},
    {SOURCE_BULK_FEEDER, MODELS_2_13, 0, 0x200},
    {SOURCE_BULK_FEEDER, {}, 0, 0x100},
    {SOURCE_LARGE_CAPACITY_FEEDER, MODELS_2_13, 0, 0x200},
    {SOURCE_LARGE_CAPACITY_FEEDER, {}, 0, 0x100},
    {SOURCE_LARGE_CAPACITY1, {}, 0, 4},
    {SOURCE_LARGE_CAPACITY2, {}, 6, 0},
    {SOURCE_SIDE_DECK_267, {}, 0, 0x400},
    {SOURCE_UNIVERSAL_FEEDER2, {}, 0, 2},
    {SOURCE_UNIVERSAL_FEEDER3, {}, 0, 4},
    {SOURCE_UNIVERSAL_FEEDER4, {}, 0, 8},
    {SOURCE_UNIVERSAL_FEEDER5, {}, 0, 0x10},
    {SOURCE_LARGE_CAPACITY3_QL316, MODELS_2_79, 0, 0x100},
    {SOURCE_LARGE_CAPACITY3_QL316, {}, 0, 8},
    {SOURCE_LARGE_CAPACITY6, {}, 0, 0x40},
};

// What the model shows whatever is installed; every row that fits counts.
struct ModelRule {
    MODEL_RANGE models;
    DWORD dwSet;
};
constexpr ModelRule MODEL_RULES[] = {
    // before the options
    {{1, 18}, 0x80000},     {{1, 46}, 0x400000}, {{2, 16}, 0x80000},      {{2, 39}, 0x80000},  {{2, 44}, 0x80000},
    {{2, 53}, 0x80000},     {{2, 55}, 0x80000},  {{2, 59, 60}, 0x400000}, {{2, 91}, 0x400000}, {{2, 92, 93}, 0x80000},
    {{3, 58, 59}, 0x80000}, {{3, 79}, 0x400000}, {{3, 88, 89}, 0x90000},
};
// Added when all clearing is over, so no option or source can take these bits away. Unlike
// MODEL_RULES they also count when no options are listed.
constexpr ModelRule LAST_MODEL_RULES[] = {
    // behind the sources
    {{2, 16}, 0x800},        {{2, 17, 18}, 0x4000000}, {{2, 21, 22}, 0x4000000}, {{2, 23}, 0x2000000},    {{2, 25, 28}, 0x4000000},
    {{2, 30}, 0x4000000},    {{2, 34, 36}, 0x4000000}, {{4, 10, 11}, 0x4000000}, {{2, 37, 38}, 0x400000}, {{2, 51}, 0x400000},
    {{2, 96, 99}, 0x400000}, {{3, 32, 33}, 0x400000},  {{3, 47, 49}, 0x400000},  {{3, 98, 99}, 0x400000},
};
// A {2, 29} model gets 0x4000000 with SupportDP and 0x2000000 without it. Family 3 has a row for
// the first case only.
constexpr ModelRule RULES_WITH_DP[] = {{{2, 29}, 0x4000000}, {{2, 37, ANY_NUMBER}, 0x4000000}, {{3, 32, ANY_NUMBER}, 0x4000000}};
constexpr ModelRule RULES_WITHOUT_DP[] = {{{2, 29}, 0x2000000}, {{2, 37, ANY_NUMBER}, 0x2000000}};

// An ID without a fitting row gives the word back unchanged. A row with a string ID can't fit a
// source, for which AddPictureSourceFlags passes 0.
DWORD ApplyRules(std::span<const PictureRule> rules, MODEL_ID model, WORD wID, WORD wStringID, DWORD dwFlags) {
    for (const PictureRule& rule : rules) {
        if (rule.wID != wID || (rule.wStringID && rule.wStringID != wStringID)) continue;
        if (rule.models.empty() || IsModelIn(model, rule.models)) return (dwFlags & ~rule.dwClear) | rule.dwSet;
    }
    return dwFlags;
}

DWORD GetModelFlags(std::span<const ModelRule> rules, MODEL_ID model) {
    DWORD dwFlags = 0;
    for (const ModelRule& rule : rules)
        if (IsModelIn(model, {&rule.models, 1})) dwFlags |= rule.dwSet;
    return dwFlags;
}

// The large feeder takes the place of cassettes 2 and 3, and a finisher beside it is drawn in another place.
DWORD AddLargeFeeder(DWORD dwFlags) {
    // FINISHER_MOVED is dropped first, whichever rule set it, and comes back only beside FINISHER:
    // 0x100006 becomes 0x1100002, but 0x1000006 becomes 2. A source that comes later can set the
    // bit of cassette 3 again.
    constexpr DWORD CASSETTE2 = 2, CASSETTE3 = 4, FINISHER = 0x100000, FINISHER_MOVED = 0x1000000;
    dwFlags = (dwFlags & ~(CASSETTE3 | FINISHER_MOVED)) | CASSETTE2;
    return dwFlags & FINISHER ? dwFlags | FINISHER_MOVED : dwFlags;
}
}

// The last level counts, not the highest: OPT_INTERNAL_FINISHER followed by OPT_SIMPLE_FINISHER_31
// gives 1, the reverse order gives 3. Options without a case leave the level as it is,
// OPT_MULTI_FINISHER among them. An installed option must have its pRecord.
DWORD GetFinisherLevel(std::span<const MODEL_OPTION_ENTRY> options, bool bLargeInnerFinisher) {
    constexpr DWORD SMALL = 1, MEDIUM = 2, LARGE = 3;
    DWORD dwLevel = 0;
    for (const MODEL_OPTION_ENTRY& option : options) {
        if (!option.bInstalled) continue;
        switch (option.pRecord->Description) {
            case OPT_INTERNAL_FINISHER:
            case OPT_TOPMOUNT_SORTER:
            case OPT_SIMPLE_FINISHER_35:
            case OPT_SIMPLE_FINISHER_42:
                dwLevel = LARGE;
                break;
            case OPT_SIMPLE_FINISHER_31:
                dwLevel = SMALL;
                break;
            case OPT_INTERNAL_FINISHER_2:
                dwLevel = bLargeInnerFinisher ? LARGE : MEDIUM;
                break;
        }
    }
    return dwLevel;
}

// The model matters for OPT_INTERNAL_FINISHER_2 alone: 3 on the listed models, 2 on the others.
DWORD GetPictureFinisherLevel(MODEL_ID model, std::span<const MODEL_OPTION_ENTRY> options) {
    return GetFinisherLevel(options, IsModelIn(model, LARGE_INNER_FINISHER));
}

DWORD GetPictureOptionFlags(MODEL_ID model, std::span<const MODEL_OPTION_ENTRY> options, bool bByState) {
    // A list in which nothing is installed is a different case: it still gives the model's own
    // bits, for example 0x80000 for {2, 16}.
    if (options.empty()) return 0;
    DWORD dwFlags = GetModelFlags(MODEL_RULES, model);
    for (const MODEL_OPTION_ENTRY& option : options) {
        const bool bChecked = option.wState == OPTION_STATE_CHECKED || option.wState == OPTION_STATE_CHECKED_LOCKED;
        if (!(bByState ? bChecked : option.bInstalled)) continue;
        dwFlags = ApplyRules(OPTION_RULES, model, option.pRecord->Description, option.pRecord->StringID, dwFlags);
    }
    return dwFlags;
}

DWORD AddPictureSourceFlags(const MD_BASE* pBase, std::span<const MODEL_FLAG_ENTRY> sources, DWORD dwFlags) {
    // pBase may be null: the sources are still added, by the ID that this call gives, and the
    // model's own bits are left out below.
    const MODEL_ID model = GetPictureModelId(pBase);
    for (const MODEL_FLAG_ENTRY& source : sources) {
        if (!source.bFlag) continue;
        const WORD wSource = AsRecord<MD_PAPERSOURCE>(source.pRecord)->ValueID;
        // Cassette 5 is a large feeder on the paired models and the plain bit 0x10 elsewhere.
        // AddLargeFeeder looks for the finisher in dwFlags, so the option flags have to be in it
        // already.
        const bool bLargeFeeder = wSource == SOURCE_LARGE_CAPACITY3 || (wSource == SOURCE_CASSETTE5 && IsModelIn(model, PAIRED_FEEDER));
        dwFlags = bLargeFeeder ? AddLargeFeeder(dwFlags) : ApplyRules(SOURCE_RULES, model, wSource, 0, dwFlags);
    }
    if (!pBase) return dwFlags;
    if (pBase->Flags3.DuplexIsCass1) dwFlags |= 1;
    dwFlags |= GetModelFlags(LAST_MODEL_RULES, model);
    return dwFlags | (pBase->Flags7.SupportDP ? GetModelFlags(RULES_WITH_DP, model) : GetModelFlags(RULES_WITHOUT_DP, model));
}
