// Of the security policy only whether the computer belongs to a domain.
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Handles.h"

using namespace platform;

namespace {

constexpr NTSTATUS STATUS_INVALID_HANDLE = static_cast<NTSTATUS>(0xC0000008);
constexpr NTSTATUS STATUS_INVALID_PARAMETER = static_cast<NTSTATUS>(0xC000000D);
constexpr NTSTATUS STATUS_ACCESS_DENIED = static_cast<NTSTATUS>(0xC0000022);

constexpr std::pair<NTSTATUS, DWORD> ERRORS[] = {{STATUS_SUCCESS, ERROR_SUCCESS},
                                                 {STATUS_INVALID_HANDLE, ERROR_INVALID_HANDLE},
                                                 {STATUS_INVALID_PARAMETER, ERROR_INVALID_PARAMETER},
                                                 {STATUS_ACCESS_DENIED, ERROR_ACCESS_DENIED}};

class Policy : public KernelObject {
    std::string Describe() const override { return "security policy"; }
};

struct PrimaryDomain {
    POLICY_PRIMARY_DOMAIN_INFO info;   // first: its address is the whole block's
    std::u16string name;
    BYTE sid[24];
};

}

NTSTATUS LsaOpenPolicy(LSA_UNICODE_STRING*, LSA_OBJECT_ATTRIBUTES*, DWORD, LSA_HANDLE* phPolicy) {
    DWORD dwStatus;
    if (TakeFault(__func__, &dwStatus)) return static_cast<NTSTATUS>(dwStatus);
    *phPolicy = AddHandle(std::make_shared<Policy>());
    return STATUS_SUCCESS;
}

NTSTATUS LsaQueryInformationPolicy(LSA_HANDLE hPolicy, int nInformation, void** ppInformation) {
    DWORD dwStatus;
    if (TakeFault(__func__, &dwStatus)) return static_cast<NTSTATUS>(dwStatus);
    if (!std::dynamic_pointer_cast<Policy>(FindObject(hPolicy))) return STATUS_INVALID_HANDLE;
    if (nInformation != PolicyPrimaryDomainInformation) return STATUS_INVALID_PARAMETER;

    const bool isMember = host::Settings().domainMember;
    auto* pDomain = new PrimaryDomain{{}, isMember ? u"DOMAIN" : u"WORKGROUP", {1, 4, 0, 0, 0, 0, 0, 5, 21}};
    const auto cbName = static_cast<USHORT>(pDomain->name.size() * sizeof(WCHAR));
    pDomain->info = {{cbName, static_cast<USHORT>(cbName + sizeof(WCHAR)), pDomain->name.data()}, isMember ? pDomain->sid : nullptr};
    *ppInformation = pDomain;
    return STATUS_SUCCESS;
}

NTSTATUS LsaFreeMemory(void* pInformation) {
    delete static_cast<PrimaryDomain*>(pInformation);
    return STATUS_SUCCESS;
}

NTSTATUS LsaClose(LSA_HANDLE hPolicy) {
    return std::dynamic_pointer_cast<Policy>(FindObject(hPolicy)) && RemoveHandle(hPolicy) ? STATUS_SUCCESS : STATUS_INVALID_HANDLE;
}

ULONG LsaNtStatusToWinError(NTSTATUS status) {
    for (const auto& [known, dwError] : ERRORS) {
        if (known == status) return dwError;
    }
    return ERROR_MR_MID_NOT_FOUND;
}
