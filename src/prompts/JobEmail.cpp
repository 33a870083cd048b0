#include "prompts/JobEmail.h"
#include <cstring>
#include "api/PrinterSetup.h"
#include "lists/JobLists.h"
#include "modeldata/ModelTests.h"

namespace {

template<SIZE_T cchMost>
void SetAddress(void* pField, SIZE_T cbField, const std::u16string& address) {
    static_assert(cchMost > 0);
    WCHAR szAddress[cchMost + 1] = {};
    StringCchCopyW(szAddress, cchMost + 1, address.c_str());
    std::memcpy(pField, szAddress, cbField);
}

}   // namespace

WORD GetComplaint(EmailCheck check) {
    switch (check) {
        case EmailCheck::Good:
            return 0;
        case EmailCheck::Empty:
            return 8595;
        case EmailCheck::Malformed:
            return 8596;
        case EmailCheck::HasSpace:
            return 8600;
        case EmailCheck::HasOtherLetters:
            return 8601;
    }
    return 0;
}

void KeepEmailAddress(CApiPrinterData& printerData, const std::u16string& address) {
    const bool bLong = IsLongEmailModel(printerData.GetModelHeader());
    RememberForJobs(printerData, JOB_EMAILS, [&](CCursorList<JobEmailNode>& addresses) {
        const WCHAR* const szAddress = address.c_str();
        return bLong ? addresses.AddSecond(szAddress) : addresses.Add(szAddress);
    });
    PRINTER_SETUP* const pSetup = printerData.GetPrinterSetup();
    if (!pSetup) return;
    SetAddress<SHORT_ADDRESS>(&pSetup->wszEmailAddress, sizeof pSetup->wszEmailAddress, bLong ? u"" : address);
    SetAddress<LONG_ADDRESS>(&pSetup->wszLongEmailAddress, sizeof pSetup->wszLongEmailAddress, bLong ? address : u"");
}
