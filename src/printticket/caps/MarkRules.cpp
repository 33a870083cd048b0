#include "printticket/caps/MarkRules.h"

void ApplyRule(const MarkRule& rule, const Settings& settings, CDMConstraint& constraint, OptionMarks& marks, ConstraintLevel eLevel) {
    if (!rule.applies(settings, constraint)) return;
    for (const OptionGroup& group : rule.groups) marks.Constrain(group, eLevel);
    if (rule.bPosters) marks.ConstrainPosterOptions(eLevel);
    if (rule.wOnlyPagesPerSheet) marks.ConstrainNUpOptions(rule.wOnlyPagesPerSheet, eLevel);
}
