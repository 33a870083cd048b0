#include "settings/DriverNotes.h"
#include <algorithm>
#include <cstddef>
#include <cstring>

namespace {

// An older driver's block may end before a member.
template<class Member>
void Write(PD_HEADER& main, SIZE_T nAt, const Member& value) {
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

void ForgetDriverNotes(CApiPrinterData& printer, const PrivateBlockChain& blocks) {
    PD_HEADER* const pMain = FindCurrentMain(blocks);
    if (!pMain) return;
    QVPM_AREA nothingForced{};
    nothingForced.bForcedPagesPerSheet = 1;
    Write(*pMain, offsetof(PD_MAIN, Qvpm), nothingForced);
    Write(*pMain, offsetof(PD_MAIN, Policy), POLICY_AREA{});
    if (!IsColorAllowed(blocks) || !IsColorAllowed(PrivateBlockChain(printer.GetPrinterDevMode())))
        Write(*pMain, offsetof(PD_MAIN, bColorAllowed), BYTE{0});
}
