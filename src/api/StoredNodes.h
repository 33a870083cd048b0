// The six kinds of list nodes that are stored as images; each ends in the link to the next node.
#pragma once
#include "platform/base.h"

struct PACKED JobAccountingIDNode {
    WCHAR wszAccountID[260];
    JobAccountingIDNode* pNext;
};
static_assert(sizeof(JobAccountingIDNode) == 528 && offsetof(JobAccountingIDNode, wszAccountID) == 0);
static_assert(offsetof(JobAccountingIDNode, pNext) == 520);

struct PACKED UserLoginNode {
    WCHAR wszUserID[1040];
    WCHAR wszPassword[4100];   // SECRET
    UserLoginNode* pNext;
};
static_assert(sizeof(UserLoginNode) == 10288 && offsetof(UserLoginNode, wszUserID) == 0 && offsetof(UserLoginNode, wszPassword) == 2080);
static_assert(offsetof(UserLoginNode, pNext) == 10280);

struct PACKED JobEmailNode {
    WCHAR wszAddress[129];       // models with short addresses
    WCHAR wszLongAddress[259];   // long-address models
    JobEmailNode* pNext;
};
static_assert(sizeof(JobEmailNode) == 784 && offsetof(JobEmailNode, wszAddress) == 0 && offsetof(JobEmailNode, wszLongAddress) == 258);
static_assert(offsetof(JobEmailNode, pNext) == 776);

struct PACKED PrivatePrintNode {
    BYTE abID[38];   // SECRET
    BYTE bMarker;    // 1 from a prompt, 0 from the start of a document
    BYTE bReserved39;
    PrivatePrintNode* pNext;
};
static_assert(sizeof(PrivatePrintNode) == 48 && offsetof(PrivatePrintNode, abID) == 0 && offsetof(PrivatePrintNode, bMarker) == 38);
static_assert(offsetof(PrivatePrintNode, pNext) == 40);

struct PACKED JobStorageNode {
    BYTE abID[38];   // as in PrivatePrintNode
    BYTE bMarker;
    BYTE bReserved39;
    JobStorageNode* pNext;
};
static_assert(sizeof(JobStorageNode) == 48 && offsetof(JobStorageNode, abID) == 0 && offsetof(JobStorageNode, bMarker) == 38);
static_assert(offsetof(JobStorageNode, pNext) == 40);

struct PACKED UserBoxNode {
    WORD wBoxNumber;
    char szBoxPassword[17];   // SECRET
    BYTE bMarker;             // 1 from the stored custom box, 0 from the prompt
    DWORD dwReserved20;
    UserBoxNode* pNext;
};
static_assert(sizeof(UserBoxNode) == 32 && offsetof(UserBoxNode, wBoxNumber) == 0 && offsetof(UserBoxNode, szBoxPassword) == 2);
static_assert(offsetof(UserBoxNode, bMarker) == 19 && offsetof(UserBoxNode, pNext) == 24);
