/*
 * Reads from the printer's stored SNMPSetting text how its device wants to be asked, and puts
 * questions with it. Read takes the whole text once, cuts the elements out of it and decides by
 * the version which of them count: the communities for v1v2c, a user with passwords and protocols
 * for v3. Ask then goes by bVersion3 alone, so one object can put several questions without
 * reading the printer's value again.
 */
#include "printerdata/SnmpCredentials.h"
#include "api/StoredRecords.h"
#include "common/TextConvert.h"
#include "printerdata/SnmpSettings.h"

namespace {

// Room for the 259 characters that GetSNMPElementText returns at most, and the end, where each
// takes one byte.
constexpr SIZE_T TEXT_SIZE = 260;

SecretString ReadSettings(CPrinterData& printer) {
    std::vector<BYTE> data = printer.ReadPrinterValue("SNMPSetting").Take().value_or(std::vector<BYTE>());
    // Copied before the bytes are wiped, or there would be nothing left to copy. An odd last byte
    // is dropped: 7 bytes count as 3 characters.
    SecretString settings(data.empty() ? std::u16string() : StoredText<WCHAR>(data.data(), data.size() / sizeof(WCHAR)));
    WipeMemory(data.data(), data.size());
    return settings;
}

void ReadCommunity(const std::u16string& settings, const WCHAR* szElement, std::string& community) {
    char szText[TEXT_SIZE];
    const std::u16string text = GetSNMPElementText(settings, szElement);
    // A missing, empty or inconvertible element leaves the community as it was, which is "public"
    // from the start.
    if (!text.empty() && ConvertText(szText, std::size(szText), text.c_str(), GetTextCodePage()) && *szText) community = szText;
}

// Writers that know only one password leave the scrambled ones out: then it serves for both.
SecretString ReadPassword(CPrinterData& printer, const std::u16string& settings, const std::u16string& element) {
    if (GetSNMPElementText(settings, element).empty()) return GetSNMPElementText(settings, u"Pass");
    // This call wants whole tags, brackets included, while GetSNMPElementText adds the brackets
    // itself.
    return std::u16string(
        printer.GetUnscrambledElementText(settings.c_str(), (u"<" + element + u">").c_str(), (u"</" + element + u">").c_str()));
}

std::u16string ReadProtocol(const std::u16string& settings) {   // by the name that the discovery module knows
    std::u16string protocol = GetSNMPElementText(settings, u"AuthMode");
    // "SHA-256", in capitals or not, becomes "SHA-2(256)"; any other name goes through unchanged.
    for (const WCHAR* szLength : {u"224", u"256", u"384", u"512"})
        if (_wcsicmp(protocol.c_str(), (std::u16string(u"SHA-") + szLength).c_str()) == 0)
            return std::u16string(u"SHA-2(") + szLength + u")";
    return protocol;
}

}   // namespace

SnmpCredentials SnmpCredentials::Read(CPrinterData& printer) {
    SnmpCredentials credentials;
    const SecretString stored = ReadSettings(printer);
    const std::u16string& settings = stored.Get();
    const std::u16string version = GetSNMPElementText(settings, u"SNMPVersion");
    if (version == u"v1v2c") {
        ReadCommunity(settings, u"ReadCommunity", credentials.readCommunity);
        ReadCommunity(settings, u"WriteCommunity", credentials.writeCommunity);
    }
    // With no version, or an unknown one, the defaults stay: both communities "public", and no
    // user.
    if (version != u"v3") return credentials;
    credentials.bVersion3 = true;
    credentials.userName = GetSNMPElementText(settings, u"UserName");
    credentials.bAuthentication = GetSNMPElementText(settings, u"Auth") == u"On";
    credentials.bPrivacy = GetSNMPElementText(settings, u"Enc") == u"On";
    credentials.authenticationPassword = ReadPassword(printer, settings, u"AuthPass");
    credentials.privacyPassword = ReadPassword(printer, settings, u"EncPass");
    credentials.authenticationProtocol = ReadProtocol(settings);
    credentials.privacyProtocol = GetSNMPElementText(settings, u"EncMode");
    return credentials;
}

std::optional<std::string> SnmpCredentials::Ask(const DiscoveryDll& discovery, const std::u16string& host, const char* szOID,
                                                const SNMP_QUESTION_KIND& kind) const {
    const std::string narrow = NarrowText(host, GetTextCodePage());
    // A character that the code page lacks doesn't survive the way there and back, so the texts
    // differ.
    if (WidenText(narrow, GetTextCodePage()) != host) return {};   // it would be another host's name
    if (!bVersion3) return discovery.Ask(narrow.c_str(), szOID, kind, readCommunity.c_str(), writeCommunity.c_str());
    return discovery.AskAsUser(narrow.c_str(), szOID, GetUser());
}

SNMP_USER SnmpCredentials::GetUser() const {
    // The pointers lead into this object's own strings, so changing one of these may leave the
    // record pointing at freed memory.
    return {userName.c_str(),
            bAuthentication,
            bPrivacy,
            authenticationPassword.Get().c_str(),
            privacyPassword.Get().c_str(),
            authenticationProtocol.c_str(),
            privacyProtocol.c_str()};
}
