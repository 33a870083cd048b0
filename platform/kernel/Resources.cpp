/*
 * Resource lookup for programs, where a resource handle is simply the address of a Resource in the
 * module's resource file. IdFrom turns names and types into ids, FindIn asks the module, and the
 * remaining functions read address and size back from the handle. They can therefore ignore their
 * module argument.
 */
#include "platform/base/CodePages.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/Loader.h"

using namespace platform;

namespace {

HRSRC FindIn(HMODULE hModule, const ResourceFile::Id& name, const ResourceFile::Id& type) {
    Module* module = Loader::Get().Find(hModule);
    const Resource* resource = module ? module->GetResources().Find(type, name) : nullptr;
    if (!resource) SetLastError(ERROR_RESOURCE_NAME_NOT_FOUND);
    return reinterpret_cast<HRSRC>(const_cast<Resource*>(resource));
}

template<class Unit>
ResourceFile::Id IdFrom(const Unit* szOrNumber) {
    const auto number = reinterpret_cast<std::uintptr_t>(szOrNumber);
    // A value up to 0xFFFF is no address but the number itself: 101 becomes WORD 101, and null
    // becomes 0. It must not be dereferenced.
    if (number <= 0xFFFF) return static_cast<WORD>(number);
    if constexpr (sizeof(Unit) == 1)
        return FoldName(FromAnsi(szOrNumber));
    else
        return FoldName(szOrNumber);
}

}

HRSRC FindResourceW(HMODULE hModule, const WCHAR* szName, const WCHAR* szType) { return FindIn(hModule, IdFrom(szName), IdFrom(szType)); }
HRSRC FindResourceA(HMODULE hModule, const char* szName, const char* szType) { return FindIn(hModule, IdFrom(szName), IdFrom(szType)); }

// The data lie in memory already: loading and locking only hand the address on.
HGLOBAL LoadResource(HMODULE, HRSRC hResource) {
    return hResource ? const_cast<BYTE*>(reinterpret_cast<const Resource*>(hResource)->pData) : nullptr;
}
void* LockResource(HGLOBAL hResource) { return hResource; }
DWORD SizeofResource(HMODULE, HRSRC hResource) { return hResource ? reinterpret_cast<const Resource*>(hResource)->cbData : 0; }
// Nothing is freed, as the data belong to the resource file; for this function FALSE means
// success.
BOOL FreeResource(HGLOBAL) { return FALSE; }
