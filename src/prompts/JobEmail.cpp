/*
 * Judges an e-mail address by its form alone and writes it into the printer setup.
 * FindAddressFault returns the first fault it meets as a text number that a dialog can show, and
 * KeepEmailAddress fills the short or the long field, depending on the model. It checks nothing
 * itself, so the caller has to ask FindAddressFault first.
 */
#include "prompts/JobEmail.h"
#include <algorithm>
#include <cstring>
#include "api/PrinterSetup.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"

namespace {

enum Text : WORD { TEXT_MISSING = 8595, TEXT_MALFORMED = 8596, TEXT_HAS_SPACE = 8600, TEXT_HAS_OTHER_LETTERS = 8601 };

// Overwrites the whole field, so nothing of a longer earlier address stays behind. cbField must
// not exceed cchMost + 1 characters, the size of the buffer copied from.
template<SIZE_T cchMost>
void SetAddress(void* pField, SIZE_T cbField, const std::u16string& address) {
    static_assert(cchMost > 0);
    WCHAR szAddress[cchMost + 1] = {};
    StringCchCopyW(szAddress, cchMost + 1, address.c_str());
    std::memcpy(pField, szAddress, cbField);
}

}   // namespace

WORD FindAddressFault(std::u16string_view address) {
    constexpr WCHAR LAST_ASCII = 127;
    if (address.empty()) return TEXT_MISSING;
    const SIZE_T nAt = address.find(u'@');
    if (nAt == address.npos) return TEXT_MALFORMED;
    if (address.find(u' ') != address.npos) return TEXT_HAS_SPACE;
    if (std::ranges::any_of(address, [](WCHAR ch) { return ch > LAST_ASCII; })) return TEXT_HAS_OTHER_LETTERS;
    const std::u16string_view name = address.substr(0, nAt), host = address.substr(nAt + 1);
    const bool bGoodName = !name.empty() && !name.starts_with(u'.') && !name.ends_with(u'.');
    const bool bGoodHost = host.find(u'@') == host.npos && host.find(u'.') != host.npos && !host.ends_with(u'.');
    return bGoodName && bGoodHost && address.find(u"..") == address.npos ? 0 : WORD{TEXT_MALFORMED};
}

void KeepEmailAddress(CApiPrinterData& printerData, const std::u16string& address) {
    const bool bLong = IsLongEmailModel(printerData.GetModelHeader());
    ToPrinterData(&printerData)->LayOverPrinterSetup([&](PRINTER_SETUP& setup) {   // it is the job's, not the printer's
        SetAddress<SHORT_ADDRESS>(&setup.wszEmailAddress, sizeof setup.wszEmailAddress, bLong ? u"" : address);
        SetAddress<LONG_ADDRESS>(&setup.wszLongEmailAddress, sizeof setup.wszLongEmailAddress, bLong ? address : u"");
    });
}
