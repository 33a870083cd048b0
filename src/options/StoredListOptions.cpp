// The lists of accounts, logins and user boxes that are stored with the printer: as a whole, one item, and the users of an account.
#include <algorithm>
#include <optional>
#include <utility>
#include "api/ModelIds.h"
#include "common/TypedText.h"
#include "options/CDriverControl.h"
#include "options/LoginRules.h"
#include "options/OptionLists.h"
#include "options/OptionTexts.h"

namespace {

using Key = std::u16string;

// ---- what the lists differ in ---------------------------------------------------------------------------------------------------------
struct Accounts {
    using List = CManageList;
    using Item = JOB_ACCOUNTING_ITEM;
    using Request = JOB_ACCOUNTING_ITEM_REQUEST;
    static constexpr OptionError UNREADABLE = OPTERR_NO_ACCOUNTS, NO_LIST = OPTERR_NO_ACCOUNTS, NOT_FOUND = OPTERR_ACCOUNT_NOT_FOUND;
    static constexpr SIZE_T MOST = 1000;

    static auto& Get(StagedSettings& staged) { return staged.GetAccounts(); }
    static Item& ItemOf(Request& request) { return request.Item; }
    static bool IsNamed(const Item& item) { return item.wszCode[0]; }
    static Key KeyOf(const Item& item) { return STORED_TEXT(item.wszCode); }
    static Key KeyOf(const MANAGE_LIST_ENTRY& entry) { return GetAccountCode(entry); }
    static OptionError Check(const OptionCall&, const Item& item) {
        const Key code = KeyOf(item), name = STORED_TEXT(item.wszName);
        const bool bFits = code.size() < std::size(item.wszCode) && name.size() < std::size(item.wszName);
        return IsDigitsOnly(code) && bFits ? OPTERR_NONE : OPTERR_ACCOUNT;
    }
    static void Put(CManageList& list, const Item& item) {   // an account keeps its users
        const Key code = KeyOf(item);
        if (!list.FindCode(code)) list.Add(code, u"", u"");
        const auto entries = list.EditEntries();
        std::memcpy(&std::ranges::find(entries, code, GetAccountCode)->wszName, &item.wszName, sizeof item.wszName);
    }
    static void Remove(CManageList& list, const Key& code) { list.Remove(code); }
    static void Answer(const MANAGE_LIST_ENTRY& entry, Item& item) {
        std::memset(static_cast<void*>(&item), 0, sizeof item);
        StoreText(TEXT_FIELD(item.wszCode), GetAccountCode(entry));
        StoreText(TEXT_FIELD(item.wszName), GetAccountDescription(entry));
    }
};

struct Logins {
    using List = CUserIDList;
    using Item = USER_LOGIN_ITEM;
    using Request = USER_LOGIN_ITEM_REQUEST;
    static constexpr OptionError UNREADABLE = OPTERR_NO_ACCOUNTS, NO_LIST = OPTERR_NO_LOGINS, NOT_FOUND = OPTERR_LOGIN_NOT_FOUND;
    static constexpr SIZE_T MOST = 1000;

    static auto& Get(StagedSettings& staged) { return staged.GetLogins(); }
    static Item& ItemOf(Request& request) { return request.Item; }
    static bool IsNamed(const Item& item) { return item.szLoginID[0]; }
    static Key KeyOf(const Item& item) { return WidenText(STORED_TEXT(item.szLoginID), CP_UTF8); }
    static Key KeyOf(const USER_ID_ENTRY& entry) { return GetLoginID(entry); }
    static OptionError Check(const OptionCall& call, const Item& item) {
        constexpr SIZE_T LONGEST_USER = 128;
        const auto fits = [](const auto& field) { return strnlen(field, sizeof field) < sizeof field; };
        if (!fits(item.szLoginID) || !isValid_UserLoginList_UserID(call.model, item.szLoginID)) return OPTERR_LOGIN_ID;
        if (!fits(item.szPassword) || !isValid_UserLoginList_Password(call.model, item.szPassword)) return OPTERR_LOGIN_PASSWORD;
        const bool bGoodUser = strnlen(item.szUserName, sizeof item.szUserName) <= LONGEST_USER && IsUtf8(item.szUserName);
        return bGoodUser ? OPTERR_NONE : OPTERR_LOGIN_USER;
    }
    static void Put(CUserIDList& list, const Item& item) {
        list.Set(KeyOf(item), WidenSecret(item.szPassword).Get(), WidenText(STORED_TEXT(item.szUserName), CP_UTF8));
    }
    static void Remove(CUserIDList& list, const Key& id) { list.Remove(id); }
    static void Answer(const USER_ID_ENTRY& entry, Item& item) {
        std::memset(static_cast<void*>(&item), 0, sizeof item);
        StringCchCopyA(item.szLoginID, sizeof item.szLoginID, entry.szLoginID);
        StringCchCopyA(item.szPassword, sizeof item.szPassword, entry.szPassword);
        StringCchCopyA(item.szUserName, sizeof item.szUserName, entry.szUserName);
    }
};

struct Boxes {
    using List = CUserBoxList;
    using Item = USER_BOX_ENTRY;
    using Request = BOX_ITEM_OPTION;
    static constexpr OptionError UNREADABLE = OPTERR_NO_BOXES, NO_LIST = OPTERR_NO_BOXES, NOT_FOUND = OPTERR_BOX_NOT_FOUND;
    static constexpr SIZE_T MOST = CUserBoxList::MOST_ENTRIES;

    static auto& Get(StagedSettings& staged) { return staged.GetBoxes(); }
    static Item& ItemOf(Request& request) { return request.Box; }
    static bool IsNamed(const Item& box) { return box.szBoxNumber[0]; }
    static Key KeyOf(const Item& box) { return WidenByValue(std::to_string(GetBoxNumber(box))); }
    static OptionError Check(const OptionCall&, const Item&) { return OPTERR_NONE; }
    static void Put(CUserBoxList& list, const Item& box) {
        const auto boxes = list.EditEntries();
        const auto pFormer = std::ranges::find(boxes, GetBoxNumber(box), GetBoxNumber);
        if (pFormer == boxes.end()) return list.Add(box);
        std::memcpy(static_cast<void*>(&*pFormer), &box, offsetof(USER_BOX_ENTRY, szBoxNumber));
        std::memcpy(&pFormer->szBoxPassword, &box.szBoxPassword,
                    offsetof(USER_BOX_ENTRY, bReserved413) - offsetof(USER_BOX_ENTRY, szBoxPassword));
    }
    static void Remove(CUserBoxList& list, const Key& number) {
        list.Remove(static_cast<WORD>(std::strtoul(NarrowByValue(number).c_str(), nullptr, 10)));
    }
    static void Answer(const USER_BOX_ENTRY& entry, Item& box) { box = entry; }
};

// ---- what they have in common ----
template<class Kind, class List>
SIZE_T FindByKey(const List& list, const Key& key) {   // their number: there is none
    SIZE_T n = 0;
    while (n < list.GetEntries().size() && Kind::KeyOf(list.GetEntries()[n]) != key) ++n;
    return n;
}

template<class Kind, class List>
void PutAt(List& list, const typename Kind::Item& item, SIZE_T nPlace) {
    const SIZE_T nCount = list.GetEntries().size();
    Kind::Put(list, item);
    const auto entries = list.EditEntries();
    if (entries.size() > nCount && nPlace < nCount) std::rotate(entries.begin() + nPlace, entries.end() - 1, entries.end());
}

// By its key, or by its place when the request has none.
template<class Kind, class List>
SIZE_T FindRequested(const List& list, typename Kind::Request& request) {
    const auto& item = Kind::ItemOf(request);
    return Kind::IsNamed(item) ? FindByKey<Kind>(list, Kind::KeyOf(item)) : std::min<SIZE_T>(request.dwIndex, list.GetEntries().size());
}

template<class Kind, class Change>
OptionError Stage(const OptionCall& call, Change change, bool bReplaces = false) {
    auto& staged = Kind::Get(call.control.GetStaged());
    const bool bBroken = staged.GetState() == StoredList::Broken;
    if (!IsKnown(staged.GetState()) && !(bBroken && bReplaces)) return Kind::UNREADABLE;
    if (const OptionError eError = staged.Stage(std::move(change), bReplaces)) return eError;
    if (std::is_same_v<Kind, Logins> && staged.GetState() == StoredList::Empty) call.setup.bLoginList = 0;   // nobody would be let in
    return OPTERR_NONE;
}

// Other programs may have stored an account more than once, with different users.
void JoinUsers(const CManageList& former, SIZE_T nFirst, CManageList& list) {
    const Key code = GetAccountCode(former.GetEntries()[nFirst]);
    for (const MANAGE_LIST_ENTRY& again : former.GetEntries().subspan(nFirst + 1)) {
        if (GetAccountCode(again) != code) continue;
        for (const std::u16string& user : GetAccountUsers(again)) list.AddUser(code, user);
    }
}

// An item that the list has already keeps what the caller doesn't say of it.
template<class Kind>
OptionResult SetList(const OptionCall& call, const COUNTED_LIST* pList) {
    using Item = typename Kind::Item;
    using List = typename Kind::List;
    if (pList->dwCount > Kind::MOST) return OPTERR_ARGUMENT;
    const auto* const pItems = reinterpret_cast<const Item*>(pList + 1);
    std::vector<Key> keys;
    for (DWORD i = 0; i < pList->dwCount; ++i) {
        if (const OptionError eError = Kind::Check(call, pItems[i])) return eError;
        keys.push_back(Kind::KeyOf(pItems[i]));
    }
    std::ranges::sort(keys);
    if (std::ranges::adjacent_find(keys) != keys.end()) return OPTERR_DUPLICATE;

    const auto replace = [items = SecretVector<Item>(pItems, pItems + pList->dwCount)](List& list) {
        const List former = std::exchange(list, List());
        for (const Item& item : items) {
            const SIZE_T nFormer = FindByKey<Kind>(former, Kind::KeyOf(item));
            if (nFormer < former.GetEntries().size()) {
                list.Add(former.GetEntries()[nFormer]);
                if constexpr (std::is_same_v<Kind, Accounts>) JoinUsers(former, nFormer, list);
            }
            Kind::Put(list, item);
        }
        return OPTERR_NONE;
    };
    return Stage<Kind>(call, replace, true);
}

template<class Kind>
void AnswerItems(const auto& list, COUNTED_LIST* pList) {
    auto* pItem = reinterpret_cast<typename Kind::Item*>(pList + 1);
    for (const auto& entry : list.GetEntries()) Kind::Answer(entry, *pItem++);
}

template<class Kind>
OptionResult GetList(const OptionCall& call, COUNTED_LIST* pList) {
    const auto& staged = Kind::Get(call.control.GetStaged());
    if (!IsKnown(staged.GetState())) return Kind::UNREADABLE;
    const SIZE_T nRoom = pList->dwCount, nCount = staged.Get().GetEntries().size();
    pList->dwCount = static_cast<DWORD>(nCount);
    if (nCount > nRoom) return OPTERR_ARGUMENT;
    AnswerItems<Kind>(staged.Get(), pList);
    return DONE;
}

// Its callers ask for the number first, and take that for no error.
OptionResult GetUserLoginList(const OptionCall& call, COUNTED_LIST* pList) {
    const auto& staged = Logins::Get(call.control.GetStaged());
    const SIZE_T nRoom = pList->dwCount, nCount = staged.Get().GetEntries().size();
    if (!IsKnown(staged.GetState())) return REFUSED_SILENTLY;
    pList->dwCount = static_cast<DWORD>(nCount);
    if (!nCount) return REFUSED_SILENTLY;
    if (nCount > nRoom) return DONE_SILENTLY;
    AnswerItems<Logins>(staged.Get(), pList);
    return DONE;
}

template<class Kind>
OptionResult AddItem(const OptionCall& call, typename Kind::Request* pRequest) {
    using List = typename Kind::List;
    const auto& item = Kind::ItemOf(*pRequest);
    if (const OptionError eError = Kind::Check(call, item)) return eError;
    return Stage<Kind>(call, [items = SecretVector<typename Kind::Item>(1, item), nIndex = pRequest->dwIndex](List& list) {
        const SIZE_T nCount = list.GetEntries().size();
        if (nCount >= Kind::MOST && FindByKey<Kind>(list, Kind::KeyOf(items[0])) == nCount) return OPTERR_ARGUMENT;
        PutAt<Kind>(list, items[0], nIndex ? nIndex : nCount);
        return OPTERR_NONE;
    });
}

template<class Kind>
OptionResult FindItem(const OptionCall& call, typename Kind::Request* pRequest) {
    const auto& staged = Kind::Get(call.control.GetStaged());
    if (!IsKnown(staged.GetState())) return Kind::NO_LIST;
    if (staged.Get().GetEntries().empty()) return DONE;
    const SIZE_T nPlace = FindRequested<Kind>(staged.Get(), *pRequest);
    if (nPlace == staged.Get().GetEntries().size()) return Kind::NOT_FOUND;
    Kind::Answer(staged.Get().GetEntries()[nPlace], Kind::ItemOf(*pRequest));
    return DONE;
}

template<class Kind>
OptionResult DeleteItem(const OptionCall& call, typename Kind::Request* pRequest) {
    const auto& staged = Kind::Get(call.control.GetStaged());
    if (staged.GetState() != StoredList::Loaded) return Kind::NO_LIST;
    const auto entries = staged.Get().GetEntries();
    const SIZE_T nPlace = FindRequested<Kind>(staged.Get(), *pRequest);
    if (nPlace == entries.size()) return Kind::NOT_FOUND;
    return Stage<Kind>(call, [key = Key(Kind::KeyOf(entries[nPlace]))](typename Kind::List& list) {
        Kind::Remove(list, key);
        return OPTERR_NONE;
    });
}

// ---- who prints on an account ----
constexpr SIZE_T MOST_USERS = sizeof(MANAGE_LIST_ENTRY::wszUserNames) / sizeof(MANAGE_LIST_ENTRY::wszUserNames[0]);
constexpr SIZE_T USER_SIZE = sizeof(MANAGE_LIST_ENTRY::wszUserNames[0]), USER_LENGTH = USER_SIZE / sizeof(WCHAR);

// In the list of accounts; nothing when it isn't there.
std::optional<SIZE_T> FindAccount(const CManageList& list, const JOB_ACCOUNTING_USER_NAMES& value) {
    constexpr SIZE_T CODE_LENGTH = sizeof(MANAGE_LIST_ENTRY::wszManageCode) / sizeof(WCHAR);
    const SIZE_T nPlace = FindByKey<Accounts>(list, StoredText<WCHAR>(&value.wszCode, CODE_LENGTH));
    if (nPlace == list.GetEntries().size()) return {};
    return nPlace;
}
BYTE* GetUserPlace(MANAGE_LIST_ENTRY& entry, SIZE_T nUser) {
    return reinterpret_cast<BYTE*>(&entry) + offsetof(MANAGE_LIST_ENTRY, wszUserNames) + nUser * USER_SIZE;
}

OptionResult PutUsers(const OptionCall& call, const JOB_ACCOUNTING_USER_NAMES& value, bool bAppend) {
    const auto& staged = Accounts::Get(call.control.GetStaged());
    if (staged.GetState() != StoredList::Loaded) return OPTERR_NO_ACCOUNTS;
    if (!FindAccount(staged.Get(), value)) return OPTERR_ACCOUNT_NOT_FOUND;
    if (value.dwCount > MOST_USERS) return OPTERR_USER_NAMES;
    const auto* const pNames = reinterpret_cast<const BYTE*>(&value + 1);
    for (SIZE_T n = 0; n < value.dwCount; ++n)
        if (StoredText<WCHAR>(pNames + n * USER_SIZE, USER_LENGTH).size() == USER_LENGTH) return OPTERR_ARGUMENT;
    const std::vector<BYTE> names(pNames, pNames + value.dwCount * USER_SIZE);
    return Stage<Accounts>(call, [=](CManageList& list) {
        const std::optional<SIZE_T> nPlace = FindAccount(list, value);
        if (!nPlace) return OPTERR_ACCOUNT_NOT_FOUND;
        MANAGE_LIST_ENTRY& entry = list.EditEntries()[*nPlace];
        const SIZE_T nFirst = bAppend ? GetAccountUsers(entry).size() : 0, cbRoom = (MOST_USERS - nFirst) * USER_SIZE;
        if (names.size() > cbRoom) return OPTERR_USER_NAMES;
        BYTE* const pPlace = GetUserPlace(entry, nFirst);
        std::memset(pPlace, 0, cbRoom);
        std::ranges::copy(names, pPlace);
        return OPTERR_NONE;
    });
}
OptionResult SetJobAccountingUserNameList(const OptionCall& call, const JOB_ACCOUNTING_USER_NAMES* pValue) {
    return PutUsers(call, *pValue, false);
}
OptionResult SetJobAccountingUserNameAppend(const OptionCall& call, const JOB_ACCOUNTING_USER_NAMES* pValue) {
    return PutUsers(call, *pValue, true);
}

OptionResult GetJobAccountingUserNameList(const OptionCall& call, JOB_ACCOUNTING_USER_NAMES* pValue) {
    const auto& staged = Accounts::Get(call.control.GetStaged());
    if (staged.GetState() != StoredList::Loaded) return OPTERR_NO_ACCOUNTS;
    const std::optional<SIZE_T> nPlace = FindAccount(staged.Get(), *pValue);
    if (!nPlace) return OPTERR_ACCOUNT_NOT_FOUND;
    const MANAGE_LIST_ENTRY& entry = staged.Get().GetEntries()[*nPlace];
    const SIZE_T nUsers = GetAccountUsers(entry).size();
    if (nUsers > pValue->dwCount) return OPTERR_USER_NAMES;
    BYTE* const pNames = reinterpret_cast<BYTE*>(pValue + 1);
    std::memset(pNames, 0, std::min<SIZE_T>(pValue->dwCount, MOST_USERS) * USER_SIZE);
    std::memcpy(pNames, &entry.wszUserNames, nUsers * USER_SIZE);
    return DONE;
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<SetList<Boxes>, GetList<Boxes>>(3006, "CustomBoxList").Guarded(GUARD_BOTH),
    OwnOption<AddItem<Boxes>, FindItem<Boxes>>(3007, "CustomBoxItemAdd").Guarded(GUARD_BOTH),
    OwnOption<DeleteItem<Boxes>, NotOffered>(3008, "CustomBoxItemDel").Guarded(GUARD_BOTH),
    OwnOption<SetList<Accounts>, GetList<Accounts>>(3115, "JobAccountingList").Guarded(GUARD_BOTH),
    OwnOption<SetList<Logins>, GetUserLoginList>(3116, "UserLoginList").Guarded(GUARD_BOTH),
    OwnOption<AddItem<Accounts>, FindItem<Accounts>>(3117, "JobAccountingItemAdd").Guarded(GUARD_BOTH),
    OwnOption<AddItem<Logins>, FindItem<Logins>>(3118, "UserLoginItemAdd").Guarded(GUARD_BOTH),
    OwnOption<DeleteItem<Accounts>, NotOffered>(3119, "JobAccountingItemDel").Guarded(GUARD_BOTH),
    OwnOption<DeleteItem<Logins>, NotOffered>(3120, "UserLoginItemDel").Guarded(GUARD_BOTH),
    OwnOption<SetJobAccountingUserNameList, GetJobAccountingUserNameList>(3137, "JobAccountingUserNameList"),
    OwnOption<SetJobAccountingUserNameAppend, nullptr>(3138, "JobAccountingUserNameAppend"),
};

}   // namespace

std::span<const OptionRow> GetStoredListOptions() { return OPTIONS; }
