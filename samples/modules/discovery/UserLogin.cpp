/*
 * Turns a user's passwords into keys once, and enters the user with those keys in the SNMP
 * library's list for each engine that is asked. The constructor makes the keys and settles whether
 * a login can work at all. UserQuery asks for that first, calls LogIn when its session has learnt
 * the engine's id, and LogOut when it ends. Sessions with the same engine and name share one entry
 * in the library's list; g_logins counts them, so that the last LogOut removes it.
 */
#include "UserLogin.h"
#include <cstdlib>
#include <map>
#include "SnmpLibrary.h"
#include "platform/text.h"

namespace {

using Protocol = std::span<const oid>;
using KeyBytes = SecretVector<u_char>;

// Callers say "SHA1" and "SHA-2(256)", the library "SHA" and "SHA-256".
std::string GetLibraryName(const std::string& protocol) {
    const std::string sha2 = "SHA-2(";
    if (protocol == "SHA1") return "SHA";
    // "SHA-2(256)" has its bracket at place 9 and the prefix takes 6 characters, so 3 are cut out
    // and "SHA-256" comes back. Names such as "MD5" pass unchanged.
    return protocol.starts_with(sha2) ? "SHA-" + protocol.substr(sha2.size(), protocol.find(')') - sha2.size()) : protocol;
}

Protocol FindAuthProtocol(const WCHAR* szName) {   // empty: the library doesn't know it
    size_t length = 0;
    const oid* const pId = sc_get_auth_oid(usm_lookup_auth_type(GetLibraryName(Utf8FromUtf16(szName)).c_str()), &length);
    // The length counts only together with an id, so that an unknown protocol gives an empty span.
    return {pId, pId ? length : 0};
}

Protocol FindPrivacyProtocol(const WCHAR* szName) {
    size_t length = 0;
    const oid* const pId = sc_get_priv_oid(usm_lookup_priv_type(Utf8FromUtf16(szName).c_str()), &length);
    return {pId, pId ? length : 0};
}

// Empty: there is none.
KeyBytes MakeKey(Protocol authProtocol, const WCHAR* szPassword) {
    std::string password = Utf8FromUtf16(szPassword);
    KeyBytes key(sizeof snmp_session::securityAuthKey);
    // Goes in as the room there is and comes back as the size of the hash, such as 16 bytes for
    // MD5 or 20 for SHA-1.
    size_t length = key.size();
    const bool isMade =
        !authProtocol.empty() && password.size() >= USM_LENGTH_P_MIN &&   // the library would print that
        generate_Ku(authProtocol.data(), static_cast<u_int>(authProtocol.size()), reinterpret_cast<const u_char*>(password.data()),
                    password.size(), key.data(), &length) == SNMPERR_SUCCESS;
    WipeMemory(password.data(), password.size());
    // An unknown protocol, a short password and a failed hash all end as an empty key, which the
    // constructor takes as "not possible".
    key.resize(isMade ? length : 0);
    return key;
}

// ---- what a session takes to the library ----------------------------------------------------------------------------------------------

void SetProtocol(oid*& pOwnedId, size_t& ownedLength, Protocol protocol) {   // in place of the library's usual one
    // The session owns its id, so it gets a copy on the heap and not a pointer into the library's
    // table.
    std::free(pOwnedId);
    pOwnedId = snmp_duplicate_objid(protocol.data(), protocol.size());
    ownedLength = protocol.size();
}

template<size_t CAPACITY>
void SetKey(u_char (&key)[CAPACITY], size_t& length, const KeyBytes& bytes) {
    // MakeKey starts with a buffer of this size and cuts it to the hash, so the bytes fit.
    static_assert(CAPACITY == sizeof snmp_session::securityAuthKey);
    std::memcpy(key, bytes.data(), bytes.size());
    length = bytes.size();
}

template<size_t CAPACITY>
void WipeKey(u_char (&key)[CAPACITY], size_t& length) {
    WipeMemory(key, CAPACITY);
    length = 0;
}

// ---- the library's users, with their keys for each engine -----------------------------------------------------------------------

std::map<std::string, int> g_logins;   // in use at the moment, by engine and user; used under the library's lock

std::string GetPlace(const snmp_session& session) {
    // The engine's id is binary and may contain zeros, so its length is passed; the name ends at
    // its zero.
    return std::string(reinterpret_cast<const char*>(session.securityEngineID), session.securityEngineIDLen) + session.securityName;
}

void ForgetUser(const snmp_session& session) {
    usmUser* const pUser = usm_get_user(session.securityEngineID, session.securityEngineIDLen, session.securityName);
    if (!pUser || std::string_view(pUser->name) != session.securityName) return;
    usm_remove_user(pUser);
    // The entry is out of the list by now. Without its links, freeing it can't touch the
    // neighbours that stay.
    pUser->next = pUser->prev = nullptr;
    usm_free_user(pUser);   // wipes its keys
}

}   // namespace

UserLogin::UserLogin(const SnmpUser& user) : m_name(Utf8FromUtf16(user.szName)), m_isPossible(!m_name.empty()) {
    if (!m_isPossible || !user.isAuthenticated) return;
    LockSnmpLibrary();   // starts it. Keys are made without the lock, so that other questions go on meanwhile
    m_auth.protocol = FindAuthProtocol(user.szAuthProtocol);
    m_auth.bytes = MakeKey(m_auth.protocol, user.szAuthPassword);
    m_isPossible = !m_auth.bytes.empty();
    if (!m_isPossible || !user.isEncrypted) return;
    m_privacy.protocol = FindPrivacyProtocol(user.szPrivacyProtocol);
    // The user-based security model hashes this password with the authentication protocol too; the
    // privacy protocol only names the cipher.
    m_privacy.bytes = MakeKey(m_auth.protocol, user.szPrivacyPassword);
    m_isPossible = !m_privacy.protocol.empty() && !m_privacy.bytes.empty();
}

bool UserLogin::LogIn(snmp_session& session) const {
    ForgetUser(session);   // who may have had another password
    // The level rises with the keys there are: with none it stays as the session brought it. A
    // privacy key exists only beside an authentication key, as the constructor returns early
    // otherwise.
    if (!m_auth.bytes.empty()) {
        SetProtocol(session.securityAuthProto, session.securityAuthProtoLen, m_auth.protocol);
        SetKey(session.securityAuthKey, session.securityAuthKeyLen, m_auth.bytes);
        session.securityLevel = SNMP_SEC_LEVEL_AUTHNOPRIV;
    }
    if (!m_privacy.bytes.empty()) {
        SetProtocol(session.securityPrivProto, session.securityPrivProtoLen, m_privacy.protocol);
        SetKey(session.securityPrivKey, session.securityPrivKeyLen, m_privacy.bytes);
        session.securityLevel = SNMP_SEC_LEVEL_AUTHPRIV;
    }
    const bool isKnown = usm_create_user_from_session(&session) == SNMPERR_SUCCESS;
    // Done after success and failure alike, but only once the library has made its user from the
    // keys.
    WipeKey(session.securityAuthKey, session.securityAuthKeyLen);
    WipeKey(session.securityPrivKey, session.securityPrivKeyLen);
    // A failed login isn't counted, so LogOut must follow only a LogIn that returned true.
    if (isKnown) ++g_logins[GetPlace(session)];
    return isKnown;
}

void UserLogin::LogOut(const snmp_session& session) {
    const auto login = g_logins.find(GetPlace(session));
    // Of two logins the first LogOut lowers the count from 2 to 1 and stops here; the second
    // reaches 0 and removes the user.
    if (login == g_logins.end() || --login->second) return;
    g_logins.erase(login);
    ForgetUser(session);
}
