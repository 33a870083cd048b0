#include <algorithm>
#include <cstring>
#include <span>
#include <string>
#include "api/CCursorList.h"
#include "common/Bytes.h"
#include "common/CPasswordScrambler.h"
#include "common/TextConvert.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/JointValues.h"

namespace {
// The user's value that holds the images of all nodes. Another one, with "Length" behind the name, holds their number.
template<class Node>
constexpr const char* LIST_NAME = nullptr;
template<>
constexpr const char* LIST_NAME<JobAccountingIDNode> = "JobAccountingIDList";
template<>
constexpr const char* LIST_NAME<UserLoginNode> = "UserLoginList";
template<>
constexpr const char* LIST_NAME<PrivatePrintNode> = "PrivatePrintList";
template<>
constexpr const char* LIST_NAME<JobEmailNode> = "JobEmailList";
template<>
constexpr const char* LIST_NAME<JobStorageNode> = "JobStorageList";
template<>
constexpr const char* LIST_NAME<UserBoxNode> = "UserBoxList";

template<class Node>
std::string GetCountName() {
    return std::string(LIST_NAME<Node>) + "Length";
}

template<class Node>
struct SecretNode : Node {
    SecretNode() : Node{} {}
    ~SecretNode() { WipeMemory(this, sizeof *this); }
};

// What can't be scrambled is stored as an empty text, never as it is. Both answer false when a secret would get lost that another
// moment could keep.
bool Scramble(std::span<BYTE> field, const char* szText) {
    const LONG lResult = CPasswordScrambler().ScramblePassword(field, szText);
    if (lResult < 0) std::ranges::fill(field, BYTE{0});
    return lResult != CPasswordScrambler::UNREADY;
}
bool Unscramble(char* szText, std::span<const BYTE> field) {
    return !CPasswordScrambler::HasData(field) || CPasswordScrambler().UnscramblePassword(szText, field) != CPasswordScrambler::UNREADY;
}

// ---- what the kinds of nodes don't have in common: their secrets, and the fields that a model uses -----------------------------------

bool ScrambleSecrets(JobAccountingIDNode&, const MD_BASE*) { return true; }
BOOL AddStored(CCursorList<JobAccountingIDNode>* pList, const JobAccountingIDNode& stored, const MD_BASE*) {
    SecretText<WCHAR, 260> id;
    GetFields(stored, id);
    return pList->Add(id);
}

bool ScrambleSecrets(JobEmailNode&, const MD_BASE*) { return true; }
BOOL AddStored(CCursorList<JobEmailNode>* pList, const JobEmailNode& stored, const MD_BASE* pModel) {
    WCHAR szAddress[259];
    if (IsLongEmailModel(pModel)) {
        GetSecondFields(stored, szAddress);
        return pList->AddSecond(szAddress);
    }
    GetFields(stored, szAddress);
    return pList->Add(szAddress);
}

constexpr SIZE_T LOGIN_PASSWORD_SIZE = sizeof UserLoginNode::wszPassword;
bool ScrambleSecrets(UserLoginNode& node, const MD_BASE*) {
    SecretText<WCHAR, 4100> password;
    SecretText<char, LOGIN_PASSWORD_SIZE> utf8;
    GetFields(node, std::span<WCHAR>(), password);
    ConvertText(utf8, LOGIN_PASSWORD_SIZE, password, CP_UTF8);
    return Scramble({reinterpret_cast<BYTE*>(&node.wszPassword), LOGIN_PASSWORD_SIZE}, utf8);
}
BOOL AddStored(CCursorList<UserLoginNode>* pList, const UserLoginNode& stored, const MD_BASE*) {
    WCHAR szUserID[1040];
    SecretText<WCHAR, 4100> password;
    SecretText<char, LOGIN_PASSWORD_SIZE> utf8;
    GetFields(stored, szUserID, password);
    if (!Unscramble(utf8, {reinterpret_cast<const BYTE*>(&stored.wszPassword), LOGIN_PASSWORD_SIZE})) return FALSE;
    ConvertText(password, 4100, utf8, CP_UTF8);
    return pList->Add(szUserID, password);
}

constexpr SIZE_T BOX_PASSWORD_SIZE = sizeof UserBoxNode::szBoxPassword;
bool ScrambleSecrets(UserBoxNode& node, const MD_BASE*) {
    WORD wBoxNumber;
    BYTE bMarker;
    SecretText<char, BOX_PASSWORD_SIZE + 1> password;
    GetFields(node, &wBoxNumber, password, &bMarker);
    return Scramble({reinterpret_cast<BYTE*>(&node.szBoxPassword), BOX_PASSWORD_SIZE}, password);
}
BOOL AddStored(CCursorList<UserBoxNode>* pList, const UserBoxNode& stored, const MD_BASE*) {
    SecretText<char, BOX_PASSWORD_SIZE> password;
    return Unscramble(password, AsBytes(stored.szBoxPassword)) && pList->Add(WORD{stored.wBoxNumber}, password, stored.bMarker);
}

// A short code, or for some models a name behind it.
constexpr SIZE_T JOB_CODE_SIZE = nodefields::CODE_LENGTH + 1, JOB_NAME_SIZE = nodefields::NAME_LENGTH;
bool HasNamesAsCodes(const MD_BASE* pModel) { return pModel && pModel->Flags7.Job_Storage_AlphaNumeric; }
template<class Byte>
std::span<Byte> GetJobField(std::span<Byte> id, bool bName) {
    return bName ? id.subspan(nodefields::CODE_LENGTH, JOB_NAME_SIZE) : id.first(JOB_CODE_SIZE);
}

template<JobIDNode Node>
bool ScrambleSecrets(Node& node, const MD_BASE* pModel) {
    BYTE bMarker;
    SecretText<char, JOB_NAME_SIZE + 1> id;
    const bool bName = HasNamesAsCodes(pModel);
    bName ? GetSecondFields(node, id, &bMarker) : GetFields(node, id, &bMarker);
    std::memset(&node.abID, 0, sizeof node.abID);
    return Scramble(GetJobField(std::span<BYTE>(node.abID), bName), id);
}
template<JobIDNode Node>
BOOL AddStored(CCursorList<Node>* pList, const Node& stored, const MD_BASE* pModel) {
    SecretText<char, JOB_NAME_SIZE> id;
    const bool bName = HasNamesAsCodes(pModel);
    if (!Unscramble(id, GetJobField(std::span<const BYTE>(stored.abID), bName))) return FALSE;
    return bName ? pList->AddSecond(id, stored.bMarker) : pList->Add(id, stored.bMarker);
}

// The distance between the images in a value; 0 when so many can't be in it. Older ones were shorter, but not by more than half.
template<class Node>
SIZE_T GetStride(SIZE_T cbImages, DWORD cNodes) {
    const SIZE_T cbNode = cNodes ? cbImages / cNodes : 0;
    return cbNode >= sizeof(Node) / 2 && cbImages <= sizeof(Node) * SIZE_T{cNodes} ? cbNode : 0;
}
}

template<class Node>
BOOL CPrinterData::LoadList(CCursorList<Node>* pList) {
    pList->RemoveAll();
    const JointValuesReader values(ValueStore(*this, true));
    const std::optional<DWORD> count = values.Read(GetCountName<Node>()).template Get<DWORD>();
    const std::optional<Bytes> images = count == 0 ? Bytes() : values.Read(LIST_NAME<Node>).Take();
    // Who adds to a list begins a new one in place of none or a damaged one, but not while it can't be read.
    SetLastError(count && images ? ERROR_FILE_NOT_FOUND : ERROR_GEN_FAILURE);
    if (!count || !images) return FALSE;
    DWORD cNodes = *count;
    SIZE_T cbStride = GetStride<Node>(images->size(), cNodes);
    if (!cbStride && images->size() % sizeof(Node) == 0) {   // another program's writer ended in between
        cNodes = static_cast<DWORD>(images->size() / sizeof(Node));
        cbStride = sizeof(Node);
    }
    if (!cbStride || !cNodes) return FALSE;
    for (SIZE_T i = 0; i < cNodes; ++i) {
        SecretNode<Node> secret;
        Node& node = secret;
        std::memcpy(&node, &(*images)[i * cbStride], std::min(sizeof(Node), images->size() - i * cbStride));
        if (!AddStored(pList, node, GetModelHeader())) return SetLastError(ERROR_GEN_FAILURE), FALSE;
    }
    return TRUE;
}

// An empty list is no list.
template<class Node>
BOOL CPrinterData::SaveList(CCursorList<Node>* pList) {
    const std::string names[] = {LIST_NAME<Node>, GetCountName<Node>()};
    const ValueStore store(*this, true);
    if (pList->IsEmpty()) return ReplaceJointValues(store, names, {}), FALSE;
    const DWORD cNodes = pList->GetCount();
    Bytes images;
    pList->MoveFirst();
    do {
        SecretNode<Node> secret;
        Node& node = secret;
        pList->GetCurrent(&node);
        if (!ScrambleSecrets(node, GetModelHeader())) return FALSE;
        node.pNext = nullptr;
        const BYTE* const pImage = reinterpret_cast<const BYTE*>(&node);
        images.insert(images.end(), pImage, pImage + sizeof(Node));
    } while (pList->MoveNext());
    const NewValue values[] = {{names[0], REG_BINARY, images}, {names[1], REG_DWORD, AsBytes(cNodes)}};
    return ReplaceJointValues(store, names, values);
}

BOOL CPrinterData::LoadJobAccountingIDListFromReg(CCursorList<JobAccountingIDNode>* pList) { return LoadList(pList); }
BOOL CPrinterData::SaveJobAccountingIDListToReg(CCursorList<JobAccountingIDNode>* pList) { return SaveList(pList); }
BOOL CPrinterData::LoadUserLoginListFromReg(CCursorList<UserLoginNode>* pList) { return LoadList(pList); }
BOOL CPrinterData::SaveUserLoginListToReg(CCursorList<UserLoginNode>* pList) { return SaveList(pList); }
BOOL CPrinterData::LoadPrivatePrintListFromReg(CCursorList<PrivatePrintNode>* pList) { return LoadList(pList); }
BOOL CPrinterData::SavePrivatePrintListToReg(CCursorList<PrivatePrintNode>* pList) { return SaveList(pList); }
BOOL CPrinterData::LoadJobEmailListFromReg(CCursorList<JobEmailNode>* pList) { return LoadList(pList); }
BOOL CPrinterData::SaveJobEmailListToReg(CCursorList<JobEmailNode>* pList) { return SaveList(pList); }
BOOL CPrinterData::LoadJobStorageListFromReg(CCursorList<JobStorageNode>* pList) { return LoadList(pList); }
BOOL CPrinterData::SaveJobStorageListToReg(CCursorList<JobStorageNode>* pList) { return SaveList(pList); }
BOOL CPrinterData::LoadUserBoxListFromReg(CCursorList<UserBoxNode>* pList) { return LoadList(pList); }
BOOL CPrinterData::SaveUserBoxListToReg(CCursorList<UserBoxNode>* pList) { return SaveList(pList); }
