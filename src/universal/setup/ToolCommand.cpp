#include "universal/setup/ToolCommand.h"
#include "modeldata/ModelTests.h"

namespace {

using Text = std::u16string;

const Text RESULTS = u"/O:HKEY_CURRENT_USER\\Software\\Velmora Drun";

Text Switch(const Text& text) { return u" \"" + text + u'"'; }

Text DescribeAddress(const PortAddress& address) {
    switch (address.kind) {
        case PortAddress::Kind::Address:
            return u"/C:IP=" + address.text + u":public";
        case PortAddress::Kind::Host:
            return u"/C:HOST=" + address.text;
        case PortAddress::Kind::Unknown:
            break;
    }
    return u"/C:";
}

// Reads its line as it stands: behind an address it expects a quote mark that nothing has opened.
Text MakeOlderParameters(const PortAddress& address) {
    const WCHAR* const szEnd = address.kind == PortAddress::Kind::Address ? u"\"" : u"";
    return DescribeAddress(address) + szEnd + u' ' + RESULTS;
}

Text EscapeQuotes(const Text& name) {
    Text escaped;
    for (const WCHAR ch : name) {
        if (ch == u'"') escaped += u'\\';
        escaped += ch;
    }
    return escaped;
}

// Models that take settings over the network know the printer; the others are read with an empty login.
Text DescribeAccess(const MD_BASE& model, const Text& printerName) {
    if (model.Flags6.SupportSNMPSet) return Switch(u"/P:" + printerName);
    const bool bOwnWay = model.Flags2.ThreeDDataType == 1 && GetModelCode(&model) == 28;
    return bOwnWay ? Switch(u"/a:SF") + Switch(u"/u:") : Switch(u"/a:WC") + Switch(u"/u:") + Switch(u"/w:");
}

}   // namespace

ToolCommand MakeToolCommand(const MD_BASE& model, const Text& folder, const PortAddress& address, const Text& printerKey) {
    if (!model.Flags6.SupportVACT2) return {folder + u"vact.exe", MakeOlderParameters(address)};
    const Text name = EscapeQuotes(printerKey);
    return {folder + u"vact2.exe", Switch(DescribeAddress(address)).substr(1) + Switch(RESULTS + u"\\BIDI Support\\" + name) +
                                       Switch(u"/F:VACT2") + DescribeAccess(model, name)};
}
