// For the tables behind FindFeatureRow and FindParameterRow: how a row reaches its setting. Each theme has a table of its own. The
// capabilities offer its Features in the order of their rows.
#pragma once
#include "printticket/provider/Keywords.h"
#include "settings/SettingFields.h"

struct TicketRowSet {
    std::span<const TicketRow> features, parameters;
};
extern const TicketRowSet PAGE_ROWS, COLOR_ROWS, STORAGE_ROWS, ACCOUNT_ROWS, FINISHING_ROWS, COVER_ROWS, POSTER_ROWS, WATERMARK_ROWS;
std::span<const TicketRowSet* const> GetAllTicketRows();

constexpr bool Always(const Settings&) { return true; }

constexpr TicketKeyword ON_OFF_WORDS[] = {{0, Psk(u"Off"), {562}}, {1, Psk(u"On"), {561}}};
