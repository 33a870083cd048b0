/*
 * Turns rules about settings into marks on Options. ApplyRule asks a rule for its condition and,
 * when it holds, marks whatever the rule names; MarkRefusedWords finds its Options by trying each
 * word of a feature on the settings. Both drop the results of OptionMarks, so one failed mark
 * doesn't stop the others.
 */
#include "printticket/caps/MarkRules.h"
#include <algorithm>
#include "constraint/SettingsGate.h"
#include "settings/SettingFields.h"

void ApplyRule(const MarkRule& rule, const Settings& settings, CDMConstraint& constraint, OptionMarks& marks, ConstraintLevel eLevel) {
    if (!rule.applies(settings, constraint)) return;
    for (const OptionGroup& group : rule.groups) marks.Constrain(group, eLevel);
    if (rule.bPosters) marks.ConstrainPosterOptions(eLevel);
    if (rule.wOnlyPagesPerSheet) marks.ConstrainNUpOptions(rule.wOnlyPagesPerSheet, eLevel);
}

void MarkRefusedWords(const TicketRow& feature, std::initializer_list<Settings> allSettings, OptionMarks& marks, ConstraintLevel eLevel) {
    for (const TicketKeyword& word : feature.words) {
        const auto isPossible = [&](const Settings& settings) {   // without its block, no word is
            return feature.field.exists(settings) &&
                   IsPossible(
                       settings, [&](const Settings& tried) { feature.field.set(tried, word.lValue); },
                       [&](const Settings& tried) { return ToMember<LONG>(feature.field.get(tried)) == word.lValue; });
        };
        // One of the settings that accepts the word is enough to keep it free; with an empty list
        // every word would be marked.
        if (std::ranges::none_of(allSettings, isPossible))
            marks.Constrain({.feature = feature.name, .eMembers = OptionGroup::Only, .options = {word.name}}, eLevel);
    }
}
