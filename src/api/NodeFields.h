// The texts and marks of the stored list nodes: how they are put into a new node and read back.
#pragma once
#include <algorithm>
#include <concepts>
#include <cstring>
#include <span>
#include <string_view>
#include "api/StoredNodes.h"

namespace nodefields {
inline constexpr SIZE_T CODE_LENGTH = 5;   // the job name follows the job code and shares its last byte
inline constexpr SIZE_T NAME_LENGTH = 33;

// The field of a new node is zero, which ends the text. The length counts no terminator.
template<class Character>
void Set(void* pField, SIZE_T cchField, const Character* szText) {
    // Null counts as an empty text, so the field keeps what it holds.
    const std::basic_string_view<Character> text = szText ? szText : std::basic_string_view<Character>();
    // A longer text is cut without notice and no zero is written. That is why the node must be
    // new: "AB" set over "WXYZ" would leave "ABYZ".
    std::memcpy(pField, text.data(), std::min(text.size(), cchField) * sizeof(Character));
}

template<class Character>
void Get(std::span<Character> text, const void* pField, SIZE_T cchField) {
    // Without this test, size() - 1 would wrap round for an empty span. A caller can pass one to
    // skip a text.
    if (text.empty()) return;
    // One element is kept for the terminator: a span of 4 takes at most 3 characters of a field of
    // 5, and text[3] becomes 0.
    const SIZE_T cch = std::min(cchField, text.size() - 1);
    std::memcpy(text.data(), pField, cch * sizeof(Character));
    text[cch] = 0;
    // Clears what was copied from behind the first zero, so leftovers in the field don't reach the
    // caller. Elements after text[cch] are not touched.
    std::fill(std::find(text.begin(), text.begin() + cch, Character{}), text.begin() + cch, Character{});
}
}

// Keeps the templates below to the two node types named here, whose abID and bMarker they use.
template<class Node>
concept JobIDNode = std::same_as<Node, PrivatePrintNode> || std::same_as<Node, JobStorageNode>;

// ---- the fields of CCursorList::Add and GetHead --------------------------------------------------------------------
inline void SetFields(JobAccountingIDNode& node, const WCHAR* szID) {
    // The last element is left out and stays zero in a new node, so even a cut text ends inside
    // its field.
    nodefields::Set(&node.wszAccountID, std::size(node.wszAccountID) - 1, szID);
}
inline void GetFields(const JobAccountingIDNode& node, std::span<WCHAR> id) {
    nodefields::Get(id, &node.wszAccountID, std::size(node.wszAccountID) - 1);
}

inline void SetFields(JobEmailNode& node, const WCHAR* szAddress) {
    nodefields::Set(&node.wszAddress, std::size(node.wszAddress) - 1, szAddress);
}
inline void GetFields(const JobEmailNode& node, std::span<WCHAR> address) {
    nodefields::Get(address, &node.wszAddress, std::size(node.wszAddress) - 1);
}

inline void SetFields(UserLoginNode& node, const WCHAR* szUserID, const WCHAR* szPassword) {
    nodefields::Set(&node.wszUserID, std::size(node.wszUserID) - 1, szUserID);
    nodefields::Set(&node.wszPassword, std::size(node.wszPassword) - 1, szPassword);
}
inline void GetFields(const UserLoginNode& node, std::span<WCHAR> userID, std::span<WCHAR> password) {
    nodefields::Get(userID, &node.wszUserID, std::size(node.wszUserID) - 1);
    nodefields::Get(password, &node.wszPassword, std::size(node.wszPassword) - 1);
}

inline void SetFields(UserBoxNode& node, WORD wBoxNumber, const char* szPassword, BYTE bMarker) {
    node.wBoxNumber = wBoxNumber;
    // Here the whole array is used: a password that fills it has no zero behind it in the node,
    // and Get adds one in the caller's span.
    nodefields::Set(&node.szBoxPassword, std::size(node.szBoxPassword), szPassword);
    node.bMarker = bMarker;
}
// Both pointers are written unconditionally and must not be null; only the password can be
// skipped.
inline void GetFields(const UserBoxNode& node, WORD* pwBoxNumber, std::span<char> password, BYTE* pbMarker) {
    *pwBoxNumber = node.wBoxNumber;
    nodefields::Get(password, &node.szBoxPassword, std::size(node.szBoxPassword));
    *pbMarker = node.bMarker;
}

template<JobIDNode Node>
void SetFields(Node& node, const char* szCode, BYTE bMarker) {
    nodefields::Set(node.abID, nodefields::CODE_LENGTH, szCode);
    node.bMarker = bMarker;
}
template<JobIDNode Node>
void GetFields(const Node& node, std::span<char> code, BYTE* pbMarker) {
    // The limit matters: a code of 5 characters runs straight into the name at byte 5.
    nodefields::Get(code, node.abID, nodefields::CODE_LENGTH);
    *pbMarker = node.bMarker;
}

// ---- the fields of CCursorList::AddSecond and GetHeadSecond ------------------------------------------------------------
inline void SetSecondFields(JobEmailNode& node, const WCHAR* szLongAddress) {
    nodefields::Set(&node.wszLongAddress, std::size(node.wszLongAddress) - 1, szLongAddress);
}
inline void GetSecondFields(const JobEmailNode& node, std::span<WCHAR> longAddress) {
    nodefields::Get(longAddress, &node.wszLongAddress, std::size(node.wszLongAddress) - 1);
}

template<JobIDNode Node>
void SetSecondFields(Node& node, const char* szName, BYTE bMarker) {
    // The name takes at most bytes 5 to 37 of abID; the code before it stays.
    nodefields::Set(node.abID + nodefields::CODE_LENGTH, nodefields::NAME_LENGTH, szName);
    // The same byte that SetFields writes, so the later call decides the marker.
    node.bMarker = bMarker;
}
template<JobIDNode Node>
void GetSecondFields(const Node& node, std::span<char> name, BYTE* pbMarker) {
    nodefields::Get(name, node.abID + nodefields::CODE_LENGTH, nodefields::NAME_LENGTH);
    *pbMarker = node.bMarker;
}
