// Window classes: those of this layer's controls, and those that modules register.
#include <algorithm>
#include <mutex>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/base/SameName.h"
#include "platform/windows/WindowObject.h"

using namespace platform;

namespace {

// Keeps the list of window classes and finds a class by name or atom. Controls enter theirs
// through RegisterControlClass without a module, so each module can find them; classes from
// RegisterClassExW and RegisterClassExA belong to one module. Records are constant once listed and
// are shared, so one that FindClass has handed out outlives its removal from the list. One lock
// guards the list and the atom counter.
constexpr ATOM FIRST_ATOM = 0xC000;

struct Classes {
    std::mutex lock;
    std::vector<std::shared_ptr<const ClassRecord>> records;
    // Raised before use, so the first class gets 0xC001.
    ATOM last = FIRST_ATOM;
};

Classes& AllClasses() {
    // The object is never deleted, so it can still be used while other static objects are being
    // destroyed.
    static Classes& classes = *new Classes;   // controls register while the library is being loaded
    return classes;
}

void ForgetModuleClasses() {
    const std::lock_guard guard(AllClasses().lock);
    // Records without a module are the controls' and stay, as they register just once, when their
    // static objects are made.
    std::erase_if(AllClasses().records, [](const auto& record) { return record->module; });
}

const RegisterPart g_part({"window classes", 40, nullptr, ForgetModuleClasses, nullptr});

ATOM Register(ClassRecord record) {
    Classes& classes = AllClasses();
    const std::lock_guard guard(classes.lock);
    // The same name may exist in several modules, but once in each. Test and insertion share one
    // lock, so two threads cannot both enter a name.
    const bool isKnown = std::ranges::any_of(
        classes.records, [&](const auto& known) { return known->module == record.module && IsSameName(known->name, record.name); });
    if (isKnown) return SetLastError(ERROR_CLASS_ALREADY_EXISTS), 0;
    record.atom = ++classes.last;
    classes.records.push_back(std::make_shared<const ClassRecord>(std::move(record)));
    return classes.last;
}

// Modules are told apart by their handles; a class without one is the program's.
HINSTANCE OwnerOf(HINSTANCE hInstance) { return hInstance ? hInstance : GetModuleHandleW(nullptr); }

template<class Character>
ATOM Register(const WindowClass<Character>& windowClass, std::u16string name) {
    if (windowClass.cbSize != sizeof windowClass || !windowClass.lpfnWndProc) return SetLastError(ERROR_INVALID_PARAMETER), 0;
    return Register({std::move(name), windowClass.lpfnWndProc, OwnerOf(windowClass.hInstance), windowClass.style, windowClass.hbrBackground,
                     windowClass.hCursor, windowClass.cbWndExtra, 0});
}

bool IsInUse(const ClassRecord& record) {
    const auto isOfClass = [&](const WindowRef& window) { return window->windowClass.get() == &record; };
    // Compares records by address, so windows of a class with the same name in another module do
    // not count.
    return std::ranges::any_of(WindowTable::Get().GetAll(), isOfClass);
}

}   // namespace

RegisterControlClass::RegisterControlClass(const WCHAR* szName, WNDPROC pfnProcedure, DWORD dwStyle, int cbExtra) {
    // The null module is stored as it is, without OwnerOf, which would make the class the
    // program's own.
    Register({szName, pfnProcedure, nullptr, dwStyle, nullptr, nullptr, cbExtra, 0});
}

std::shared_ptr<const ClassRecord> platform::FindClass(const WCHAR* szNameOrAtom, HINSTANCE hInstance) {
    const auto atom = reinterpret_cast<std::uintptr_t>(szNameOrAtom);
    const HINSTANCE owner = OwnerOf(hInstance);
    const std::lock_guard guard(AllClasses().lock);
    std::shared_ptr<const ClassRecord> found;
    for (const auto& record : AllClasses().records) {
        // A value up to 0xFFFF is an atom and must not be read as text: 0xC001 is compared with
        // the atoms, a real pointer with the names.
        const bool isCalled = atom > 0xFFFF ? IsSameName(record->name, szNameOrAtom) : record->atom == atom;
        if (!isCalled || (record->module && record->module != owner)) continue;
        // The search goes on after a control's class, since a module's own class of that name may
        // follow; a control's class never replaces one already found.
        if (!found || record->module) found = record;   // a module's own one wins
    }
    return found;
}

ATOM RegisterClassExW(const WNDCLASSEXW* pClass) { return Register(*pClass, pClass->lpszClassName); }
ATOM RegisterClassExA(const WNDCLASSEXA* pClass) { return Register(*pClass, FromAnsi(pClass->lpszClassName)); }

BOOL UnregisterClassW(const WCHAR* szClass, HINSTANCE hInstance) {
    const auto record = FindClass(szClass, hInstance);
    // A control's class has no module and is refused as if it did not exist.
    if (!record || !record->module) return SetLastError(ERROR_CLASS_DOES_NOT_EXIST), FALSE;
    if (IsInUse(*record)) return SetLastError(ERROR_CLASS_HAS_WINDOWS), FALSE;
    // Locked only now, because FindClass takes the same lock, and a std::mutex must not be locked
    // twice by one thread.
    const std::lock_guard guard(AllClasses().lock);
    std::erase(AllClasses().records, record);
    return TRUE;
}
BOOL UnregisterClassA(const char* szClass, HINSTANCE hInstance) { return UnregisterClassW(FromAnsi(szClass).c_str(), hInstance); }
