/*
 * Settles where a job's PDF or XPS output goes before it is printed: to the port, into a fixed
 * folder, or to a file the user picks. Choose leads through it and answers IDOK or CANCEL_JOB; the
 * Kind record supplies the value names, texts and setup fields of the format. IsAsked must run
 * first, because it reads the port name into m_port, which IsDefaultPort compares later. A picked
 * path goes into the user's registry key and into the answers of the running job.
 */
#include "prompts/OutputFile.h"
#include <algorithm>
#include <array>
#include <ranges>
#include "api/ModelIds.h"
#include "api/StoredRecords.h"
#include "common/Bytes.h"
#include "common/DebugLog.h"
#include "common/Handles.h"
#include "common/PrinterKeys.h"
#include "platform/shell.h"
#include "printerdata/PdlSetting.h"
#include "printerdata/PrintJob.h"
#include "printerdata/ProfileValues.h"
#include "printerdata/SpoolerInfo.h"

// What differs between the formats; the methods themselves never ask which one they serve.
// szExtension includes the dot, and the functions change or read only the setup they are given.
struct OutputFile::Kind {
    BYTE bPdlID;
    const char* szCaller;
    const WCHAR *szStateValue, *szFileValue, *szExtension, *szPattern, *szDefaultFile;
    WORD wTitle, wFilter, wReplace, wInUse;
    bool (*pfnIsAsked)(const PRINTER_SETUP&);
    void (*pfnStopAsking)(PRINTER_SETUP&);
    std::u16string (*pfnGetFolder)(const PRINTER_SETUP&);   // with a separator at its end; empty: the user is asked
    void (*pfnForgetFolder)(PRINTER_SETUP&);
    bool bChecksFile;    // in the folder, for whether it is open elsewhere
    bool bUserDecides;   // each user may have a wish of his own
};

namespace {

// 259 characters, which leaves room for the terminating zero in a buffer of MAX_PATH.
constexpr SIZE_T LONGEST_PATH = MAX_PATH - 1;
constexpr WORD FOLDER_CAPTION = 2602, BAD_FOLDER = 2644;

// The separator lets callers append a file name directly: "C:\Out" becomes "C:\Out\". A folder
// that isn't switched on counts as none, even if its text is still in the setup.
std::u16string GetFolderText(bool bFixed, std::u16string folder) {
    if (!bFixed || folder.empty()) return {};
    if (!folder.ends_with(u'\\')) folder += u'\\';
    return folder;
}

}   // namespace

const OutputFile::Kind OutputFile::PDF = {
    .bPdlID = PDL_PDF,
    .szCaller = "CPrintOption::OnPDFSaveToFile()",
    .szStateValue = u"QzPDFFileState",
    .szFileValue = u"QzPDFFile",
    .szExtension = u".pdf",
    .szPattern = u"*.pdf",
    .szDefaultFile = u"qzpdf.pdf",
    .wTitle = 2602,
    .wFilter = 2600,
    .wReplace = 2603,
    .wInUse = 2638,
    .pfnIsAsked = [](const PRINTER_SETUP& setup) -> bool { return setup.PdfSaveFlags.bPdfSaveToFile; },
    .pfnStopAsking = [](PRINTER_SETUP& setup) { setup.PdfSaveFlags.bPdfSaveToFile = 0; },
    .pfnGetFolder =
        [](const PRINTER_SETUP& setup) { return GetFolderText(setup.PdfFolderFlags.bPdfFixedFolder, STORED_TEXT(setup.wszPdfFolder)); },
    .pfnForgetFolder = [](PRINTER_SETUP& setup) { setup.PdfFolderFlags.bPdfFixedFolder = 0; },
    .bChecksFile = true,
    .bUserDecides = true,
};
const OutputFile::Kind OutputFile::XPS = {
    .bPdlID = PDL_XPS,
    .szCaller = "CPrintOption::OnXPSSaveToFile()",
    .szStateValue = u"QzXPSFileState",
    .szFileValue = u"QzXPSFile",
    .szExtension = u".xps",
    .szPattern = u"*.xps",
    .szDefaultFile = u"qzxps.xps",
    .wTitle = 5515,
    .wFilter = 5514,
    .wReplace = 5516,
    .wInUse = 5517,
    .pfnIsAsked = [](const PRINTER_SETUP& setup) -> bool { return setup.SaveFlags.bSaveToFile; },
    .pfnStopAsking = [](PRINTER_SETUP& setup) { setup.SaveFlags.bSaveToFile = 0; },
    .pfnGetFolder =
        [](const PRINTER_SETUP& setup) { return GetFolderText(setup.SaveFlags.bSaveToFolder, STORED_TEXT(setup.wszSaveFolder)); },
    .pfnForgetFolder = [](PRINTER_SETUP& setup) { setup.SaveFlags.bSaveToFolder = 0; },
    .bChecksFile = false,
    .bUserDecides = false,
};

OutputFile::OutputFile(CPrinterData& printerData, const Kind& kind, const DOCINFOW& document)
    : m_printerData(printerData),
      m_kind(kind),
      m_document(document.lpszDocName ? document.lpszDocName : u""),
      m_output(document.lpszOutput ? document.lpszOutput : u"") {}

int OutputFile::Tell(WORD wText, WORD wCaption, UINT uStyle) const {
    return MessageBoxW(nullptr, GetText(wText).c_str(), GetText(wCaption).c_str(), uStyle | MB_ICONEXCLAMATION);
}
// Without the key nothing is written, and the job goes on regardless.
void OutputFile::Keep(const WCHAR* szValueName, std::span<const BYTE> data) const {
    const RegKey hKey = CreateUserKey(m_printerData.GetFriendlyPrinterName(), "CPrintOption::SetRegistryData()");
    if (hKey) RegSetValueExW(hKey.get(), szValueName, 0, REG_BINARY, data.data(), static_cast<DWORD>(data.size()));
}

// ---- whether the driver asks at all ----------------------------------------------------------------------------------------------------

// Programs may print into a file of their own; then the system has asked already.
bool OutputFile::IsAsked() {
    const auto* const pInfo = GetSpoolerInfo<PRINTER_INFO_2W>(m_printerData);
    m_port = pInfo && pInfo->pPortName ? pInfo->pPortName : u"";
    const bool bFilePort = m_port.find(u"FILE") != m_port.npos;
    // Names such as "Ne01:" stand for a network printer's port, not for a file.
    const bool bNetworkPort = m_output.size() == 5 && m_output.starts_with(u"Ne") && m_output.ends_with(u':');
    // With the port "LPT1:", the output "C:\a.pdf" is the program's own file, while "LPT1:" or
    // "Ne01:" is not.
    const bool bOwnFile = !bFilePort && !m_output.empty() && m_output != m_port && !bNetworkPort;
    if (!bFilePort && !m_output.empty()) DebugLogPrint("%s - Application PRINT TO FILE : %s!\n", m_kind.szCaller, bOwnFile ? "OK" : "NG");
    const BYTE bState = bOwnFile;
    // Without the spooler's answer m_port is empty and the comparison above proves nothing, so the
    // stored state is left alone.
    if (pInfo) Keep(m_kind.szStateValue, AsBytes(bState));

    const PRINTER_SETUP& setup = *m_printerData.ViewPrinterSetup();
    const std::u16string key =
        u"SYSTEM\\CurrentControlSet\\Control\\Print\\Printers\\" + std::u16string(m_printerData.GetFriendlyPrinterName());
    if (!OpenRegKey(HKEY_LOCAL_MACHINE, key.c_str(), KEY_READ)) m_printerData.LayOverPrinterSetup(m_kind.pfnStopAsking);   // a connection
    BYTE bWish = 0;
    DWORD cbWish = sizeof bWish;
    // A wish of the user outranks the setup, even where asking was just switched off. Only its
    // lowest bit counts: 3 means yes, 2 means no.
    const bool bHasWish = m_kind.bUserDecides && m_printerData.GetUserReg("QzPDFSaveToFile", &bWish, &cbWish);
    const bool bWanted = bHasWish ? bWish & 1 : m_kind.pfnIsAsked(setup);
    return bWanted && !bFilePort && !bOwnFile;
}

// On another computer: "\\server\folder", which the system also knows as "\??\UNC\server\folder".
static bool IsElsewhere(const std::u16string& folder) {
    const auto isSeparator = [](WCHAR ch) { return ch == u'\\' || ch == u'/'; };
    return folder.size() > 1 && isSeparator(folder[0]) && (isSeparator(folder[1]) || folder[1] == u'?');
}

DWORD OutputFile::Choose() {
    const PRINTER_SETUP* const pSetup = m_printerData.ViewPrinterSetup();
    // Another output format is no concern of this kind, so the job simply goes on.
    if (!pSetup || pSetup->bPdlID != m_kind.bPdlID) return IDOK;
    const bool bAsked = IsAsked();
    const std::u16string folder = m_kind.pfnGetFolder(*pSetup);
    // The order spares work: IsOwnFolder sets up printer data and reads every profile, so it is
    // asked last and only for a folder on another computer.
    const bool bForeign = IsElsewhere(folder) && !IsDefaultPort(folder) && !IsOwnFolder(folder);
    // Even when nobody is to be asked, a foreign folder has to leave the settings first.
    if (!bAsked) return bForeign ? ForgetFolder() : IDOK;   // the renderer would still go there
    if (folder.empty()) return AskForFile();
    if (bForeign) return AskInsteadOf(folder);
    if (!IsDefaultPort(folder)) return UseFolder(folder);
    // The folder and the port lead to the same file, so there is nothing to ask and no folder to
    // prepare.
    m_printerData.LayOverPrinterSetup(m_kind.pfnStopAsking);
    return IDOK;
}

// The port writes the very file.
bool OutputFile::IsDefaultPort(const std::u16string& folder) const {
    std::u16string port = m_port;
    // The port may lack the separator after the drive: "C:qzpdf.pdf" becomes "C:\qzpdf.pdf" and
    // then matches the folder "C:\". The size test comes first because port[2] must exist.
    if (port.size() > 2 && port[1] == u':' && port[2] != u'\\') port.insert(2, 1, u'\\');
    return _wcsicmp(port.c_str(), (folder + m_kind.szDefaultFile).c_str()) == 0;
}

// ---- a fixed folder --------------------------------------------------------------------------------------------------------

namespace {

bool IsFolder(const std::u16string& path) {
    // Opening a folder takes FILE_FLAG_BACKUP_SEMANTICS. Write access is requested as well, so a
    // folder in which the user may not write counts as none.
    const HANDLE hFolder = CreateFileW(path.c_str(), GENERIC_READ | GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_DELETE, nullptr,
                                       OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS, nullptr);
    if (hFolder == INVALID_HANDLE_VALUE) return false;
    const SystemHandle folder(hFolder);
    FILE_BASIC_INFO facts{};
    // A plain file opens just as well, so the attribute has to decide.
    return GetFileInformationByHandleEx(hFolder, FileBasicInfo, &facts, sizeof facts) && facts.FileAttributes & FILE_ATTRIBUTE_DIRECTORY;
}

// With all folders above it.
bool MakeFolder(const std::u16string& path) {
    if (IsFolder(path)) return true;
    // "C:\a\b\" is tried as "C:\", "C:\a\" and "C:\a\b\". The path must end with a separator, or
    // its last folder would not be made. Failures are ignored, since the upper folders mostly
    // exist already; the final IsFolder gives the verdict.
    for (SIZE_T nEnd = path.find(u'\\'); nEnd != path.npos; nEnd = path.find(u'\\', nEnd + 1))
        CreateDirectoryW(path.substr(0, nEnd + 1).c_str(), nullptr);
    return IsFolder(path);
}

// Opens and closes at once, just to learn the error code. OPEN_EXISTING keeps the test from
// creating the file: a missing one yields ERROR_FILE_NOT_FOUND.
DWORD TryToOpen(const std::u16string& path, DWORD dwAccess, DWORD dwShare) {
    const HANDLE hFile = CreateFileW(path.c_str(), dwAccess, dwShare, nullptr, OPEN_EXISTING, 0, nullptr);
    if (hFile == INVALID_HANDLE_VALUE) return GetLastError();
    CloseHandle(hFile);
    return ERROR_SUCCESS;
}
DWORD TryToWrite(const std::u16string& path) { return TryToOpen(path, GENERIC_READ | GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_WRITE); }

}   // namespace

// Whether jobs of this user go there without anybody's document, or those of all users: by default, or with a stored profile.
bool OutputFile::IsOwnFolder(const std::u16string& folder) const {
    // A setup whose fixed folder is off yields an empty text, which can't match, because Choose
    // asks only about folders on another computer.
    const auto isNamed = [&](const PRINTER_SETUP& setup) { return !_wcsicmp(m_kind.pfnGetFolder(setup).c_str(), folder.c_str()); };
    // First round for the user's own settings, second for the printer-wide ones; each looks at the
    // defaults and then at the profiles, and the first match ends the search. Fresh printer data
    // is used in each, so the settings of the job stay untouched.
    return std::ranges::any_of(std::array{FALSE, TRUE}, [&](BOOL bOfAll) {
        const auto pPrinter = std::make_unique<CPrinterData>();
        if (!pPrinter->Setup(nullptr, m_printerData.GetFullPrinterName(), DRIVER_PLATFORM, TRUE, FALSE, nullptr)) return false;
        pPrinter->SetPrinterWideSettings(static_cast<BYTE>(bOfAll));
        pPrinter->GetDevModeW();
        const PRINTER_SETUP* const pSetup = pPrinter->ViewPrinterSetup();
        if (pSetup && isNamed(*pSetup)) return true;
        return std::ranges::any_of(std::views::iota(DWORD{0}, PROFILE_COUNT), [&](DWORD dwProfile) {
            const ProfileValueName name(dwProfile);
            StoredValue stored = bOfAll ? pPrinter->ReadPrinterValue(name) : pPrinter->ReadUserValue(name);
            std::vector<BYTE> profile = pPrinter->ConvertStoredDevMode(std::move(stored).Take().value_or(std::vector<BYTE>()));
            const auto* const pSetting = FindBlock<PD_PDLSETTING>(reinterpret_cast<DEVMODEW*>(profile.data()));
            return pSetting && isNamed(GetPdlPart(*pSetting));
        });
    });
}

DWORD OutputFile::UseFolder(const std::u16string& folder) {
    const SIZE_T cchExtension = wcslen(m_kind.szExtension);
    // Leaves at least one character for the name: a folder of 254 with ".pdf" makes 258 and
    // passes, one of 255 makes 259 and is refused. ProposeName relies on this for its subtraction.
    if (folder.size() + cchExtension >= LONGEST_PATH || !MakeFolder(folder)) {
        Tell(BAD_FOLDER, FOLDER_CAPTION, MB_SYSTEMMODAL);
        return CANCEL_JOB;
    }
    const PRINTER_SETUP& setup = *m_printerData.ViewPrinterSetup();
    if (!m_kind.bChecksFile || setup.bPdfAppendDateTime) return IDOK;
    const std::u16string path = folder + ProposeName(LONGEST_PATH - folder.size(), true);
    // Only a warning: the job goes on even if the file is in use. Other errors, such as a file
    // that doesn't exist yet, are passed over.
    if (TryToWrite(path) == ERROR_SHARING_VIOLATION) Tell(m_kind.wInUse, FOLDER_CAPTION, 0);
    return IDOK;
}

// ---- the user's file -------------------------------------------------------------------------------------------------------

// The name of the document as the user knows it, with an extension of ours.
std::u16string OutputFile::ProposeName(SIZE_T cchMost, bool bOthersToo) const {
    constexpr WCHAR FORBIDDEN[] = u"\\/:*?\"<>|";
    std::u16string name = m_document;
    bool bKnown = m_document.find(u"Microsoft") == m_document.npos;
    for (const std::u16string_view program : {u"Microsoft Word - ", u"Microsoft PowerPoint - "}) {
        const SIZE_T nStart = m_document.find(program);
        if (nStart == m_document.npos) continue;
        name = m_document.substr(nStart + program.size());
        bKnown = true;
        break;
    }
    if (!bKnown && !bOthersToo) name.clear();
    std::ranges::replace_if(
        name, [&](WCHAR ch) { return wcschr(FORBIDDEN, ch) != nullptr; }, u'_');
    // Without a dot rfind returns npos, and min keeps the whole name.
    name.resize(std::min(name.rfind(u'.'), name.size()));
    name.resize(std::min(name.size(), cchMost - wcslen(m_kind.szExtension)));
    return name + m_kind.szExtension;
}

// What is there is replaced only when the user wants it, and nobody else is using it.
bool OutputFile::MayReplace(const std::u16string& path) const {
    // Read access is enough to see whether the file is there; writing is tried only after the user
    // has agreed to replace it.
    DWORD dwError = TryToOpen(path, GENERIC_READ, FILE_SHARE_READ);
    if (dwError == ERROR_FILE_NOT_FOUND) return true;
    if (dwError == ERROR_SUCCESS) {
        if (Tell(m_kind.wReplace, m_kind.wTitle, MB_OKCANCEL) != IDOK) return false;
        dwError = TryToWrite(path);
    }
    if (dwError == ERROR_SHARING_VIOLATION) Tell(m_kind.wInUse, m_kind.wTitle, 0);
    // False brings the save dialog up again in AskForFile, so the user can pick another name.
    return dwError == ERROR_SUCCESS;
}

// Somebody else may have prepared the document: his folder gets a copy only when the user wants it.
DWORD OutputFile::AskInsteadOf(const std::u16string& folder) { return AskForFile(folder) == IDOK ? ForgetFolder() : CANCEL_JOB; }

DWORD OutputFile::ForgetFolder() {
    m_printerData.LayOverPrinterSetup(m_kind.pfnForgetFolder);
    DEVMODEW* const pDevMode = m_printerData.GetDevModeW();   // goes on to the renderer
    // The folder is dropped from the printer setup and from the DEVMODE. If the latter fails, the
    // job is cancelled, because the renderer would still find the folder there.
    return pDevMode && ChangePdlSetting(m_printerData, *pDevMode, m_kind.pfnForgetFolder) ? IDOK : CANCEL_JOB;
}

DWORD OutputFile::AskForFile(const std::u16string& folder) {
    WCHAR szPath[MAX_PATH] = {};
    // A folder too long to hold a name is left out, and the dialog starts with the name alone.
    const bool bFits = folder.size() + wcslen(m_kind.szExtension) < LONGEST_PATH;
    const std::u16string proposed = bFits ? folder + ProposeName(LONGEST_PATH - folder.size(), false) : ProposeName(LONGEST_PATH, false);
    StringCchCopyW(szPath, MAX_PATH, proposed.c_str());
    std::u16string filter = GetText(m_kind.wFilter) + u" (" + m_kind.szPattern + u")";
    // The dialog wants pairs of text and pattern, each ended by a zero, and one more zero after
    // the last. The empty part and the line after the loop supply that end.
    for (const WCHAR* szPart : {m_kind.szPattern, u"All Files (*.*)", u"*.*", u""}) (filter += u'\0') += szPart;
    filter += u'\0';
    // title and filter must live until the dialog closes, because the structure holds only
    // pointers to them.
    const std::u16string title = GetText(m_kind.wTitle);
    OPENFILENAMEW file{};
    file.lStructSize = sizeof file;
    file.lpstrFilter = filter.c_str();
    file.nFilterIndex = 1;
    file.lpstrFile = szPath;
    file.nMaxFile = MAX_PATH;
    file.lpstrTitle = title.c_str();
    // OFN_OVERWRITEPROMPT is left out because MayReplace asks that question itself; with it the
    // user would be asked twice.
    file.Flags = OFN_PATHMUSTEXIST | OFN_NOREADONLYRETURN | OFN_LONGNAMES;
    // The dialog expects the extension without its dot, so ".pdf" is passed as "pdf".
    file.lpstrDefExt = m_kind.szExtension + 1;
    do {
        // A failure of the dialog counts like Cancel. After a refused file it opens again with
        // szPath as the user left it.
        if (!GetSaveFileNameW(&file)) return CANCEL_JOB;
    } while (!MayReplace(szPath));
    Keep(m_kind.szFileValue, AsBytes(std::u16string_view(szPath)));
    if (const PrintJobPtr pJob = FindJob(m_printerData.GetPrinterHandle())) pJob->answers.KeepFile(szPath);
    return IDOK;
}
