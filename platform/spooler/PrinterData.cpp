#include <algorithm>
#include "platform/registry/Results.h"
#include "platform/spooler/Printers.h"

using namespace platform;

namespace {

DWORD ReadData(HANDLE handle, KeyPointer* data) {
    std::shared_ptr<const OpenPrinter> printer;
    KeyPointer queue;
    const DWORD code = FindPrinter(handle, 0, &printer, &queue);
    if (code != ERROR_SUCCESS) return code;
    static const auto& fold = *new std::u16string(FoldName(DATA_KEY));   // modules may still ask while the process ends
    const auto subKey = std::ranges::find(queue->subKeys, fold, &SubKey::fold);   // a printer has only two or three
    *data = subKey != queue->subKeys.end() ? CurrentStore().Read(subKey->id) : nullptr;
    return ERROR_SUCCESS;
}

// Unlike the registry's query: without a buffer, or with one that is too small, there is more data.
DWORD Get(HANDLE handle, const WCHAR* name, DWORD* type, BYTE* buffer, DWORD size, DWORD* needed) {
    *needed = 0;
    KeyPointer data;
    const DWORD code = ReadData(handle, &data);
    if (code != ERROR_SUCCESS) return code;
    const Value* value = data && name ? data->FindValue(name) : nullptr;
    if (!value) return ERROR_FILE_NOT_FOUND;
    if (type) *type = value->type;
    *needed = static_cast<DWORD>(value->data.size());
    if (*needed > (buffer ? size : 0)) return ERROR_MORE_DATA;
    std::ranges::copy(value->data, buffer);
    return ERROR_SUCCESS;
}

// Runs the body on the printer's data key in one transaction.
template<class Body>
DWORD ChangeData(HANDLE handle, Body&& body) {
    std::shared_ptr<const OpenPrinter> printer;
    KeyPointer queue;
    DWORD code = FindPrinter(handle, PRINTER_ACCESS_ADMINISTER, &printer, &queue);
    if (code != ERROR_SUCCESS) return code;
    Change change(CurrentStore());
    const KeyId data = change.Make(printer->key, DATA_KEY);
    if (!data) return ERROR_INVALID_HANDLE;
    code = body(change, data);
    if (code == ERROR_SUCCESS) change.Commit();
    return code;
}

DWORD Set(HANDLE handle, const WCHAR* name, DWORD type, std::span<const BYTE> bytes) {
    if (!name || (!bytes.data() && !bytes.empty())) return ERROR_INVALID_PARAMETER;
    return ChangeData(handle, [&](Change& change, KeyId data) {
        change.Set(data, name, type, bytes);
        return ERROR_SUCCESS;
    });
}

DWORD Delete(HANDLE handle, const WCHAR* name) {
    if (!name) return ERROR_INVALID_PARAMETER;
    return ChangeData(handle, [&](Change& change, KeyId data) { return change.Remove(data, name) ? ERROR_SUCCESS : ERROR_FILE_NOT_FOUND; });
}

DWORD NameBytes(const Value& value) { return static_cast<DWORD>((value.name.size() + 1) * sizeof(WCHAR)); }

void TellLargest(const Key* data, DWORD* nameSize, DWORD* dataSize) {
    *nameSize = *dataSize = 0;
    if (!data) return;
    for (const Value& value : data->values) {
        *nameSize = std::max(*nameSize, NameBytes(value));
        *dataSize = std::max(*dataSize, static_cast<DWORD>(value.data.size()));
    }
}

}   // namespace

DWORD GetPrinterDataW(HANDLE hPrinter, WCHAR* szValueName, DWORD* pdwType, BYTE* pData, DWORD cbData, DWORD* pcbNeeded) {
    return Answer(__func__, [&] { return Get(hPrinter, szValueName, pdwType, pData, cbData, pcbNeeded); });
}

DWORD SetPrinterDataW(HANDLE hPrinter, WCHAR* szValueName, DWORD dwType, BYTE* pData, DWORD cbData) {
    return Answer(__func__, [&] { return Set(hPrinter, szValueName, dwType, {pData, cbData}); });
}

DWORD DeletePrinterDataW(HANDLE hPrinter, WCHAR* szValueName) {
    return Answer(__func__, [&] { return Delete(hPrinter, szValueName); });
}

DWORD EnumPrinterDataW(HANDLE hPrinter, DWORD dwIndex, WCHAR* szValueName, DWORD cbValueName, DWORD* pcbValueName, DWORD* pdwType,
                       BYTE* pData, DWORD cbData, DWORD* pcbData) {
    return Answer(__func__, [&] {
        KeyPointer data;
        const DWORD code = ReadData(hPrinter, &data);
        if (code != ERROR_SUCCESS) return code;
        if (dwIndex == 0 && cbValueName == 0 && cbData == 0) {
            DWORD largest;
            TellLargest(data.get(), pcbValueName, pcbData ? pcbData : &largest);
            return ERROR_SUCCESS;
        }
        if (!data || dwIndex >= data->values.size()) return ERROR_NO_MORE_ITEMS;
        const Value& value = data->values[dwIndex];
        *pcbValueName = NameBytes(value);
        if (cbValueName < *pcbValueName) return ERROR_MORE_DATA;
        if (pdwType) *pdwType = value.type;
        if (pcbData) *pcbData = cbData;
        const DWORD copied = CopyData(value.data, pData, pcbData);
        DWORD cchName = cbValueName / sizeof(WCHAR);
        return copied == ERROR_SUCCESS ? CopyName(value.name, szValueName, &cchName) : copied;
    });
}
