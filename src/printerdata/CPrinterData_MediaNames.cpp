/*
 * Gives the display name of a media type and keeps the printer's custom names in step with what a
 * tool left in the registry. UpdateCustomMediaName looks for the tool's key, copies its names to
 * the printer's own value when asked, and sets bCustomMediaNames. GetMediaTypeString reads that
 * flag and then the stored names, and falls back to the built-in string wherever a name is
 * missing.
 */
#include <algorithm>
#include <cstring>
#include "api/ModelIds.h"
#include "common/TextConvert.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/SpoolerInfo.h"

namespace {
constexpr char NAMES_VALUE[] = "CustomMediaName";   // UTF-8, one name after the other
constexpr SIZE_T NAME_SIZE = 128;
constexpr SIZE_T NAMES_SIZE = NAME_SIZE * (STRING_CUSTOM_MEDIA8 - STRING_CUSTOM_MEDIA1 + 1);

// Where the tool that asks the devices leaves what it found.
RegKey OpenToolKey(BYTE bDefaultUser, const WCHAR* szPrinterName) {
    WCHAR szPath[2 * MAX_PATH];
    FormatW(szPath, std::size(szPath), u"%sSoftware\\Velmora Drun\\BIDI Support\\%s", bDefaultUser ? u".Default\\" : u"", szPrinterName);
    return OpenRegKey(bDefaultUser ? HKEY_USERS : HKEY_CURRENT_USER, szPath, KEY_READ);
}
}

BOOL CPrinterData::GetMediaTypeString(WORD wStringID, WCHAR* szText, DWORD cchText) {
    if (!szText || !cchText) return TRUE;
    std::fill_n(szText, cchText, WCHAR{0});
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    if (pSetup && pSetup->bCustomMediaNames && wStringID >= STRING_CUSTOM_MEDIA1 && wStringID <= STRING_CUSTOM_MEDIA8) {
        std::optional<Bytes> stored = ReadPrinterValue(NAMES_VALUE).Take();
        // A stored value that is empty or too long can't be cut into places, so the flag goes off
        // and later calls skip the read.
        if (stored && (stored->empty() || stored->size() > NAMES_SIZE)) UseMediaNames(false);
        Bytes names = stored && stored->size() <= NAMES_SIZE ? std::move(*stored) : Bytes();
        // Zero padding lets a short value be indexed at every place; a name that was never stored
        // then reads as empty. The third custom ID starts at byte 2 * 128 = 256.
        names.resize(NAMES_SIZE);
        if (const BYTE* pName = &names[(wStringID - STRING_CUSTOM_MEDIA1) * NAME_SIZE]; *pName) {
            char szName[NAME_SIZE + 1] = {};   // one that fills its place has no end there
            // UTF-8 never gives more UTF-16 units than it has bytes, so 128 bytes and the end fit.
            WCHAR szWideName[NAME_SIZE + 1];
            std::copy_n(pName, NAME_SIZE, szName);
            StringCchCopyW(szText, cchText, ConvertMultiByteToWide(szWideName, szName, CP_UTF8));
            return TRUE;
        }
    }
    GetString(wStringID, szText, cchText, nullptr, FALSE, 0);
    return TRUE;
}

void CPrinterData::UseMediaNames(bool bUse) {
    LayOverPrinterSetup([=](PRINTER_SETUP& setup) { setup.bCustomMediaNames = bUse; });
}

void CPrinterData::UpdateCustomMediaName(BYTE bCopy, BYTE bDefaultUser) {
    if (!ViewPrinterSetup()) return;
    const auto* pPrinter = GetSpoolerInfo<PRINTER_INFO_2W>(*this);
    if (IsThisClient() || (pPrinter && pPrinter->pServerName && *pPrinter->pServerName))
        return UseMediaNames(true);   // the server knows better
    WCHAR szName[MAX_PATH];
    StringCchCopyW(szName, MAX_PATH, m_szFriendlyPrinterName);
    ConvertPrinterNameToRegPrinterNameW(szName);
    RegKey hKey = OpenToolKey(bDefaultUser, szName);
    // The second spelling is tried for local names alone, since a name starting with "\\" needs
    // its backslashes.
    if (!hKey && IsToolKeyRenamed() && !m_bClusterPrinter && wcsncmp(szName, u"\\\\", 2) != 0) {
        std::replace(szName, szName + wcslen(szName), u'\\', u',');
        hKey = OpenToolKey(bDefaultUser, szName);
    }
    if (!hKey) return UseMediaNames(false);

    BYTE names[NAMES_SIZE];
    DWORD cbNames = sizeof names;
    const LONG lResult = RegQueryValueExA(hKey.get(), NAMES_VALUE, nullptr, nullptr, names, &cbNames);
    // Data longer than the buffer make the query fail, so a truncated list is never copied.
    if (bCopy && lResult == ERROR_SUCCESS && cbNames) SetPrinterRegData(NAMES_VALUE, REG_BINARY, names, cbNames);
    // The flag follows what the printer holds now, not what was just read from the tool. If the
    // read fails, it stays as it was.
    const std::optional<Bytes> stored = ReadPrinterValue(NAMES_VALUE).Take();
    if (stored && bCopy) m_pPrinterSetup->bCustomMediaNames = !stored->empty();   // holds for everybody
    if (stored && !bCopy) UseMediaNames(!stored->empty());
}

// The newer tool writes the printer's name with "," for "\".
bool CPrinterData::IsToolKeyRenamed() {
    const MD_BASE* pModel = GetModelHeader();
    return pModel && pModel->Flags6.SupportVACT2 && (IsWindowsVistaOrLater() || (IsUniversalDriver() && !GetUniversalDriverOFF()));
}
