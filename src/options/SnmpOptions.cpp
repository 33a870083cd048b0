// How the printer answers questions by SNMP.
#include <algorithm>
#include "common/Bytes.h"
#include "options/CDriverControl.h"
#include "options/OptionTexts.h"
#include "printerdata/SnmpSettings.h"

namespace {

constexpr char SNMP_VALUE[] = "SNMPSetting";
constexpr DWORD VERSION_1 = 1, VERSION_3 = 2;
enum Authentication : DWORD { AUTH_OFF, AUTH_MD5, AUTH_SHA1 };
enum Privacy : DWORD { PRIVACY_OFF, PRIVACY_DES, PRIVACY_AES };

struct Texts {
    explicit Texts(const SNMP_SETTINGS& value)
        : readCommunity(STORED_TEXT(value.wszReadCommunity)),
          writeCommunity(STORED_TEXT(value.wszWriteCommunity)),
          user(STORED_TEXT(value.wszUserName)),
          password(STORED_TEXT(value.wszPassword)) {}
    std::u16string readCommunity, writeCommunity, user;
    SecretString password;
};

// The stored form has no way to write what its elements are made of: such a text would change other settings.
bool IsElementText(const std::u16string& text) {
    constexpr SIZE_T LONGEST = 32;
    return !text.empty() && text.size() <= LONGEST && text.find_first_of(u"<>") == text.npos;
}
bool IsAllowed(const SNMP_SETTINGS& value, const Texts& texts) {
    constexpr SIZE_T SHORTEST_PASSWORD = 8;
    if (value.dwVersion == VERSION_1) return IsElementText(texts.readCommunity) && IsElementText(texts.writeCommunity);
    const std::u16string& password = texts.password.Get();
    return value.dwVersion == VERSION_3 && IsElementText(texts.user) && IsElementText(password) && password.size() >= SHORTEST_PASSWORD &&
           value.dwAuthentication <= AUTH_SHA1 && value.dwPrivacy <= PRIVACY_AES;
}

OptionResult SetSNMPSettings(const OptionCall& call, const SNMP_SETTINGS& value) {
    const Texts texts(value);
    if (!IsAllowed(value, texts)) return OPTERR_ARGUMENT;
    const bool b3 = value.dwVersion == VERSION_3, bAuth = b3 && value.dwAuthentication, bEnc = bAuth && value.dwPrivacy;
    const std::u16string none;
    std::u16string settings;
    settings.reserve(1024);   // no copies of the password are left behind
    const auto add = [&](std::u16string_view name, std::u16string_view text) {
        settings.append(u"<").append(name).append(u">").append(text).append(u"</").append(name).append(u">");
    };
    add(u"SNMPVersion", b3 ? u"v3" : u"v1v2c");
    add(u"ReadCommunity", b3 ? none : texts.readCommunity);
    add(u"WriteCommunity", b3 ? none : texts.writeCommunity);
    add(u"UserName", b3 ? texts.user : none);
    add(u"Pass", b3 ? texts.password.Get() : none);
    add(u"Auth", bAuth ? u"On" : u"Off");
    add(u"Enc", bEnc ? u"On" : u"Off");
    add(u"AuthMode", b3 && value.dwAuthentication == AUTH_SHA1 ? u"SHA1" : u"MD5");
    add(u"EncMode", bAuth && value.dwPrivacy == PRIVACY_AES ? u"AES" : u"DES");
    call.control.GetStaged().WriteRegData(SNMP_VALUE, REG_SZ, AsBytes(settings));
    WipeMemory(settings.data(), settings.size() * sizeof(WCHAR));
    return DONE;
}

OptionResult GetSNMPSettings(const OptionCall& call, SNMP_SETTINGS& value) {
    if (!call.model.Flags6.SupportSNMPSet) return OPTERR_SNMP;
    std::optional<StoredValue::Bytes> stored = call.control.GetStaged().ReadRegData(SNMP_VALUE).Take();
    if (!stored) return OPTERR_READ;
    const SecretString settings(stored->empty() ? std::u16string() : StoredText<WCHAR>(stored->data(), stored->size() / sizeof(WCHAR)));
    WipeMemory(stored->data(), stored->size());
    std::memset(static_cast<void*>(&value), 0, sizeof value);
    const auto take = [&](void* pField, SIZE_T cbField, std::u16string_view name) {
        const SecretString text(GetSNMPElementText(settings.Get(), name));
        if (text.Get().size() < cbField / sizeof(WCHAR)) StoreText(pField, cbField, text.Get());
    };
    take(TEXT_FIELD(value.wszReadCommunity), u"ReadCommunity");
    take(TEXT_FIELD(value.wszWriteCommunity), u"WriteCommunity");
    take(TEXT_FIELD(value.wszUserName), u"UserName");
    take(TEXT_FIELD(value.wszPassword), u"Pass");
    const auto is = [&](std::u16string_view name, std::u16string_view text) { return GetSNMPElementText(settings.Get(), name) == text; };
    value.dwVersion = is(u"SNMPVersion", u"v3") ? VERSION_3 : VERSION_1;
    if (settings.Get().empty()) {
        constexpr WCHAR USUAL[] = u"public";
        std::memcpy(&value.wszReadCommunity, USUAL, sizeof USUAL);
        std::memcpy(&value.wszWriteCommunity, USUAL, sizeof USUAL);
        return DONE;
    }
    value.dwAuthentication = is(u"Auth", u"Off") ? AUTH_OFF : is(u"AuthMode", u"MD5") ? AUTH_MD5 : AUTH_SHA1;
    value.dwPrivacy = is(u"Enc", u"Off") ? PRIVACY_OFF : is(u"EncMode", u"DES") ? PRIVACY_DES : PRIVACY_AES;
    return DONE;
}

constexpr OptionRow OPTIONS[] = {OwnOption<SetSNMPSettings, GetSNMPSettings>(3106, "SNMPSettings").Guarded(GUARD_BOTH)};

}   // namespace

std::span<const OptionRow> GetSnmpOptions() { return OPTIONS; }
