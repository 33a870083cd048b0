/*
 * Takes out of a main block what the driver noted there for itself, and keeps notes on the layout
 * only where the settings bear them out. Blocks that are missing, unreadable or old are left
 * alone, and shorter ones are written only as far as they reach.
 */
#include "settings/DriverNotes.h"
#include <algorithm>
#include <cstddef>
#include <cstring>
#include "settings/ExtraSheets.h"
#include "settings/Finishing.h"
#include "settings/PagesPerSheet.h"

namespace {

// An older driver's block may end before a member.
template<class Member>
void Write(PD_HEADER& main, SIZE_T nAt, const Member& value) {
    // A member of 8 bytes at offset 100 gets only its first 4 in a block of 104 bytes.
    if (main.dwSize > nAt) std::memcpy(reinterpret_cast<BYTE*>(&main) + nAt, &value, std::min<SIZE_T>(sizeof value, main.dwSize - nAt));
}

PD_HEADER* FindCurrentMain(const PrivateBlockChain& blocks) {
    PD_HEADER* const pMain = blocks.Find(PD_ID_MAIN);
    return pMain && IsReadableVersion(*pMain) && !IsOldMain(*pMain) ? pMain : nullptr;
}

bool IsColorAllowed(const PrivateBlockChain& blocks) {
    const auto* const pMain = AsWholeBlock<PD_MAIN>(FindCurrentMain(blocks));
    return pMain && pMain->bColorAllowed;
}

}   // namespace

void CorrectLayoutNotes(PD_MAIN& main) {
    const bool bBooklet = main.Booklet.bBooklet;
    if (!bBooklet || !IsStapledInFold(main)) main.Booklet.bAdded = 0;
    if (!bBooklet || !main.Cover.bFrontAndBackCover) main.Cover.bBackAdded = 0;
    const int nNeeded = bBooklet ? 2 : HasExtraSheets(main) ? 1 : 0;   // pages a side
    // With one page a side, extra sheets keep the note (1 > 1 is false), while a plain job loses
    // it (1 > 0).
    if (main.wPagesPerSheet > nNeeded || !IsPagesPerSheet(main.Nup.nOwnPages)) main.Nup.nOwnPages = 0;
    // A booklet with two pages a side and no valid note is taken to have had one page before.
    if (IsBookletMade(main) && main.wPagesPerSheet == 2 && !main.Nup.nOwnPages) main.Nup.nOwnPages = 1;
}

void ForgetDriverNotes(CApiPrinterData& printer, const PrivateBlockChain& blocks) {
    PD_HEADER* const pMain = FindCurrentMain(blocks);
    if (!pMain) return;
    if (auto* const pWholeMain = AsWholeBlock<PD_MAIN>(pMain)) CorrectLayoutNotes(*pWholeMain);
    QVPM_AREA nothingForced{};
    nothingForced.bForcedPagesPerSheet = 1;
    Write(*pMain, offsetof(PD_MAIN, Qvpm), nothingForced);
    Write(*pMain, offsetof(PD_MAIN, Policy), POLICY_AREA{});
    if (!IsColorAllowed(blocks) || !IsColorAllowed(PrivateBlockChain(printer.GetPrinterDevMode())))
        Write(*pMain, offsetof(PD_MAIN, bColorAllowed), BYTE{0});
}
