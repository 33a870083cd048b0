// Rules that tell which Options can't be chosen: as the printer is set up, or beside what a ticket chooses already.
#pragma once
#include <initializer_list>
#include "constraint/CDMConstraint.h"
#include "printticket/caps/OptionMarks.h"
#include "printticket/provider/Keywords.h"

struct MarkRule {
    using Condition = bool (*)(const Settings& settings, CDMConstraint& constraint);

    Condition applies;
    std::span<const OptionGroup> groups = {};
    bool bPosters = false;         // posters of several sheets, too
    WORD wOnlyPagesPerSheet = 0;   // and all other numbers of pages on a sheet
};

#define WHEN(condition) \
    [](const Settings& settings [[maybe_unused]], CDMConstraint& constraint [[maybe_unused]]) -> bool { return condition; }
constexpr std::span<const OptionGroup> One(const OptionGroup& group) { return {&group, 1}; }

// Settings with their main block, model and setup.
void ApplyRule(const MarkRule& rule, const Settings& settings, CDMConstraint& constraint, OptionMarks& marks, ConstraintLevel eLevel);

// The words that all of these settings refuse: the rules of the gate take them back.
void MarkRefusedWords(const TicketRow& feature, std::initializer_list<Settings> allSettings, OptionMarks& marks, ConstraintLevel eLevel);

void MarkBySettings(QzPTXMLHandler& capabilities, CApiPrinterData* pPrinterData);
// The settings: those that the ticket gives.
void MarkByTicket(QzPTXMLHandler& capabilities, const QzPTXMLHandler& ticket, const Settings& settings);
