/*
 * Adds the lists stored for the printer (mailboxes, user boxes, accounts and logins) to a
 * capabilities document that already has its features. WriteStoredLists looks up the feature a
 * list belongs to and calls the matching method, which loads the data and turns it into ListEntry
 * records. WriteList then nests a new feature in that parent, with one option per entry. If
 * accounts or logins can't be loaded, or no user box slot is registered, RuleOut marks the options
 * that depend on the list instead.
 */
#include <algorithm>
#include <span>
#include "lists/CManageList.h"
#include "lists/CUserBoxList.h"
#include "lists/CUserIDList.h"
#include "lists/VirtualMailBoxes.h"
#include "printticket/caps/CapabilitiesWriter.h"
#include "settings/CPTPCSupport.h"
#include "settings/JobRules.h"

namespace {

enum StringId : WORD { STRING_MAILBOXES = 194, STRING_ACCOUNTS = 921, STRING_LOGINS = 3401, STRING_USER_BOXES = 7016 };

constexpr ListKeyword USER_BOX_KEYWORD = {u"UserBox"}, ACCOUNT_KEYWORD = {u"AccountID"}, LOGIN_KEYWORD = {u"UserID"};
constexpr ListKeyword USER_NAME_KEYWORD = {u"UserName", u"%.3X"};
// Caps the slots that are looked at, not the boxes written: unregistered slots count towards it
// too.
constexpr SIZE_T MAX_USER_BOXES = 1000;

std::u16string FromUtf8(std::string_view text) { return CPTPCSupport::Widen(text, CP_UTF8); }

}   // namespace

// One option of a list before it becomes XML. The texts turn into scored properties in the order
// given.
struct CapabilitiesWriter::ListEntry {
    std::u16string keyword, name;
    struct Text {
        const WCHAR* szProperty;
        std::u16string value;
    };
    std::vector<Text> texts;
    // Filled by the account list alone; the names end up nested in a single UserName property.
    std::vector<std::u16string> userNames = {};   // inside of one property
};

// Features that the model lacks have no lists.
void CapabilitiesWriter::WriteStoredLists() {
    // The HRESULT of WriteList is dropped by the methods called here, so a list that fails doesn't
    // keep the next one from being tried.
    if (!m_pModel) return;
    if (const ElementPtr pStorage = m_Capabilities.FindFeature(nullptr, Priv(u"JobStorage"))) {
        if (HasVirtualMailBoxes(m_Settings)) WriteVirtualMailBoxList(pStorage.Get());
        // Looked up inside the storage feature, so without JobStorage there is no user box list
        // either.
        if (const ElementPtr pUserBox = m_Capabilities.FindFeature(pStorage.Get(), Priv(u"JobUserBox"))) WriteUserBoxList(pUserBox.Get());
    }
    if (const ElementPtr pAccounting = m_Capabilities.FindFeature(nullptr, Priv(u"JobAccounting"))) WriteAccountIDList(pAccounting.Get());
    if (const ElementPtr pLogin = m_Capabilities.FindFeature(nullptr, Priv(u"JobUserLogin"))) WriteUserIDList(pLogin.Get());
}

// ---- the lists ------------------------------------------------------------------------------------------------------------
void CapabilitiesWriter::WriteVirtualMailBoxList(IXMLDOMElement* pStorage) {
    std::vector<ListEntry> entries;
    // The count of entries so far is the number, so numbers run from 0 without gaps and mailboxes
    // past MAX_MAILBOXES are left out.
    for (const VMB_ENTRY& mailBox : lists::LoadVirtualMailBoxes(*ToPrinterData(m_pPrinterData)))
        if (const DWORD dwNumber = static_cast<DWORD>(entries.size()); dwNumber < MAX_MAILBOXES)
            entries.push_back({GetListKeyword(MAILBOX_KEYWORD, dwNumber),
                               STORED_TEXT(mailBox.wszName),
                               {{u"VirtualOutputTray", CPTPCSupport::WidenUserText(FieldText(mailBox.szTrayName))}}});
    WriteList(pStorage, u"JobStorageVMBList", STRING_MAILBOXES, entries);
}

void CapabilitiesWriter::WriteUserBoxList(IXMLDOMElement* pUserBox) {
    CUserBoxList list;
    list.Load(*ToPrinterData(m_pPrinterData));
    // span::first must not be asked for more elements than there are, hence the min: 12 slots give
    // 12, 1500 give 1000.
    const std::span boxes = std::span(list.GetEntries()).first(std::min(list.GetEntries().size(), MAX_USER_BOXES));
    std::vector<ListEntry> entries;
    // The number follows the slot and not the count of entries, so it stays the same when a box
    // before it goes away: with slots 0 and 2 registered, the numbers are 1 and 3.
    for (DWORD i = 0; i < boxes.size(); ++i)
        if (const USER_BOX_ENTRY& box = boxes[i]; box.bRegistered)
            entries.push_back({GetListKeyword(USER_BOX_KEYWORD, i + 1),
                               STORED_TEXT(box.wszBoxName),
                               {{u"BoxName", STORED_TEXT(box.wszBoxName)},
                                {u"BoxNumber", CPTPCSupport::WidenUserText(FieldText(box.szBoxNumber))},
                                {u"Password", {}},
                                {u"UserName", STORED_TEXT(box.wszOwnerName)},
                                {u"VerifyPassword", box.bPasswordRequired ? u"True" : u"False"}}});
    // Slots without a single registered box rule out the options that need a list. With no slots
    // at all nothing is marked; in both cases WriteList adds nothing.
    if (!boxes.empty() && entries.empty()) RuleOut(pUserBox, {u"DisplayList", u"VerifyUsername"});
    WriteList(pUserBox, u"JobUserBoxList", STRING_USER_BOXES, entries);
}

void CapabilitiesWriter::WriteAccountIDList(IXMLDOMElement* pAccounting) {
    CManageList list;
    // A list that loads but is empty gets past this: the options stay unmarked and WriteList
    // writes nothing.
    if (list.Load(*ToPrinterData(m_pPrinterData)) != StoredList::Loaded)
        return RuleOut(pAccounting, {u"PromptAndValidate", u"DisplayList", u"VerifyUsername"});
    std::vector<ListEntry> entries;
    for (const MANAGE_LIST_ENTRY& account : list.GetEntries()) {
        const std::u16string description = STORED_TEXT(account.wszName);
        entries.push_back({GetListKeyword(ACCOUNT_KEYWORD, static_cast<DWORD>(entries.size())),
                           description,
                           {{u"Description", description}, {u"AccountID", STORED_TEXT(account.wszManageCode)}}});
        // The first empty name ends the list, so a name behind a gap isn't written.
        for (SIZE_T i = 0; i < std::size(account.wszUserNames); ++i) {
            std::u16string userName = STORED_TEXT(account.wszUserNames[i]);
            if (userName.empty()) break;
            entries.back().userNames.push_back(std::move(userName));
        }
    }
    WriteList(pAccounting, u"JobAccountIDList", STRING_ACCOUNTS, entries);
}

void CapabilitiesWriter::WriteUserIDList(IXMLDOMElement* pLogin) {
    CUserIDList list;
    if (list.Load(*ToPrinterData(m_pPrinterData)) != StoredList::Loaded) return RuleOut(pLogin, {u"PromptAndValidate", u"VerifyUsername"});
    std::vector<ListEntry> entries;
    for (const USER_ID_ENTRY& login : list.GetEntries()) {
        const std::u16string id = FromUtf8(FieldText(login.szLoginID));
        entries.push_back({GetListKeyword(LOGIN_KEYWORD, static_cast<DWORD>(entries.size())),
                           id,
                           {{u"UserID", id}, {u"Password", {}}, {u"UserName", FromUtf8(FieldText(login.szUserName))}}});
    }
    WriteList(pLogin, u"JobUserIDList", STRING_LOGINS, entries);
}

// ---- shared steps -----------------------------------------------------------------------------------------------------------
HRESULT CapabilitiesWriter::WriteList(IXMLDOMElement* pParent, const WCHAR* szName, WORD wStringID, const std::vector<ListEntry>& entries) {
    // An empty list adds no feature at all, rather than one without options.
    if (entries.empty()) return S_OK;
    ElementPtr pList;
    HRESULT hr = WriteFeature(Priv(szName), wStringID, &pList, pParent);
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteProperty(pList.Get(), Psf(u"SelectionType"), Psk(u"PickMany"));
    for (const ListEntry& entry : entries)
        if (SUCCEEDED(hr)) hr = WriteListEntry(pList.Get(), entry);
    return EndFeature(pList.Get(), hr, pParent);
}

HRESULT CapabilitiesWriter::WriteListEntry(IXMLDOMElement* pList, const ListEntry& entry) {
    ElementPtr pOption, pUsers;
    HRESULT hr = CreateOption(pList, Priv(entry.keyword.c_str()), {}, &pOption);
    // The name is stored data and not a string resource, so CreateOption gets no string number and
    // DisplayName is written here.
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteProperty(pOption.Get(), Psk(u"DisplayName"), XSD_STRING, entry.name.c_str());
    for (const auto& [szProperty, value] : entry.texts)
        if (SUCCEEDED(hr)) hr = m_Capabilities.WriteScoredPropertyValue(pOption.Get(), Priv(szProperty), XSD_STRING, value.c_str());
    // User boxes and logins already have a UserName among their texts. Stopping here for entries
    // without userNames keeps them from getting a second, empty one.
    if (FAILED(hr) || entry.userNames.empty()) return hr;
    hr = m_Capabilities.CreateScoredProperty(pOption.Get(), Priv(u"UserName"), pUsers.Out());
    for (DWORD i = 0; i < entry.userNames.size(); ++i) {
        const std::u16string keyword = GetListKeyword(USER_NAME_KEYWORD, i);
        if (SUCCEEDED(hr))
            hr = m_Capabilities.WriteScoredPropertyValue(pUsers.Get(), Priv(keyword.c_str()), XSD_STRING, entry.userNames[i].c_str());
    }
    return hr;
}

// The options stay in the document and are marked as constrained by device settings.
void CapabilitiesWriter::RuleOut(IXMLDOMElement* pFeature, std::initializer_list<const WCHAR*> options) {
    for (const WCHAR* szOption : options)
        OptionMarks(m_Capabilities)
            .SetConstrainedLevel(m_Capabilities.FindOption(pFeature, Priv(szOption)).Get(), ConstraintLevel::DeviceSettings);
}
