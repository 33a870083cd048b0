#include <algorithm>
#include "common/DebugLog.h"
#include "common/Files.h"
#include "common/HostInfo.h"
#include "common/TextConvert.h"
#include "modeldata/CUdmFile.h"
#include "modeldata/ModelList.h"
#include "modeldata/ModelTests.h"
#include "platform/shell.h"
#include "printerdata/CPrinterData.h"

namespace {

constexpr char16_t UNIVERSAL_DRIVER_NAME[] = u"Velmora Drun Universal";

constexpr struct {
    std::string_view code;   // in the model list
    const char* szMaker;
} MAKERS[] = {{"QV", "Velmora Drun "}, {"V", "Velmora "}, {"OEM", "OEM "}};

std::u16string GetFileName(const std::u16string& path) { return path.substr(path.find_last_of(u"\\/") + 1); }

std::u16string GetEnvironmentText(const WCHAR* szName) {
    WCHAR szValue[MAX_PATH];
    const DWORD cchValue = GetEnvironmentVariableW(szName, szValue, MAX_PATH);
    return cchValue && cchValue < MAX_PATH ? szValue : u"";
}

}   // namespace

// ---- the model in use ---------------------------------------------------------------------------------------------------------

BOOL CPrinterData::UpdateUniversalModelDataFile(const char* szModelName) {
    const CTraceScope trace(" *** CPrinterData::UpdateUniversalModelDataFile \n");
    if (GetUniversalDriverOFF() && GetUniversalDeviceConfigOnce()) return TRUE;
    ConvertText(m_szUniversalModelName, std::size(m_szUniversalModelName), szModelName, m_dwCodePage);
    const std::u16string path = WidenName(GetUniversalModelDataFile(szModelName).c_str());
    SetUniversalDriverInstalled(TRUE);
    if (LoadModelFile(path)) return TRUE;
    const std::u16string ownFile = GetDriverDataFile();
    StringCchCopyW(m_szModelDataFile, std::size(m_szModelDataFile), ownFile.c_str());
    return LoadModelFile(ownFile);
}

std::optional<std::u16string> CPrinterData::ReadChosenModelFile() {
    const BOOL bChosen = GetUniversalDriverInstalled();
    if (!m_UniversalDriverInstalled) return {};
    return bChosen ? ReadPrinterValue("UniversalMDXFile").GetText() : std::u16string();
}

// Every user and every host program has its own folder for these files: one that is missing there, or older than the driver's
// databases, is made again. Nothing: the model's name can't be read.
std::optional<std::u16string> CPrinterData::FindUniversalModelDataFile(std::u16string path, bool bMakeAnew) {
    DebugLogPrint("*** LOG -- CPrinterData:LoadModelData() MDX changed to UPD\n");
    if (!path.empty() && IsWindows7OrLater()) {
        WCHAR szFolder[MAX_PATH];
        GetWorkFolder(szFolder, MAX_PATH);
        path = szFolder + GetFileName(path);
    }
    if (!path.empty()) StringCchCopyW(m_szModelDataFile, std::size(m_szModelDataFile), path.c_str());
    const bool bUsable = !bMakeAnew && *m_szModelDataFile && OpenForReading(m_szModelDataFile);
    const bool bUsersOwn = IsWindows7OrLater() || IsPrinterConnection();
    if (bUsable && (!bUsersOwn || IsNewerThanDatabases(m_szModelDataFile))) return m_szModelDataFile;

    if (bUsersOwn) {
        const std::optional<std::u16string> name = ReadPrinterValue("UniversalModelName").GetText();
        if (!name) return {};
        path = WidenName(GetUniversalClientModelDataFile(NarrowName(name->c_str()).c_str(), bMakeAnew).c_str());
        if (!path.empty() && OpenForReading(path.c_str())) return path;
        if (bUsable) return m_szModelDataFile;
        SetDefaultUniversalMDXFile();
    } else if (SetDefaultUniversalMDXFile()) {
        WritePrinterText("UniversalMDXFile", m_szModelDataFile);
    }
    return m_szModelDataFile;
}

// An installer may leave the databases the dates that they were made on: what counts is when they came.
bool CPrinterData::IsNewerThanDatabases(const WCHAR* szModelFile) {
    CApiModuleMgr* pModules = GetModuleMgr();
    FILE_BASIC_INFO model, database;
    if (!GetFileFacts(szModelFile, &model)) return false;
    if (!pModules) return true;
    return std::ranges::none_of(
        std::initializer_list{pModules->GetMduFileNameA(), pModules->GetBinFileNameA(), pModules->GetXmuFileNameA()},
        [&](const char* szName) {
            return *szName && GetFileFacts((m_szDriverDirectory + WidenName(szName)).c_str(), &database) &&
                   std::max(database.LastWriteTime, database.ChangeTime) > model.LastWriteTime;
        });
}

char* CPrinterData::GetUniversalModelName(char* szModelName) { return ReadPrinterText("UniversalModelName", szModelName); }

// ---- files for all models -------------------------------------------------------------------------------------------------------

BOOL CPrinterData::SetUniversalOEMID(DWORD dwOEMID) { return WritePrinterNumber("UniversalOEMID", dwOEMID); }

DWORD CPrinterData::GetUniversalOEMID() {
    const std::optional<DWORD> stored = ReadPrinterValue("UniversalOEMID").Get(UNKNOWN_BRAND);
    if (stored && *stored != UNKNOWN_BRAND) return *stored;
    const std::u16string path = GetDriverDataFile();
    if (path.empty()) return UNKNOWN_BRAND;
    const DWORD dwBrand = GetUniversalFileBrand(path);
    if (stored) SetUniversalOEMID(dwBrand);
    return dwBrand;
}

// FALSE for a driver that has no such file.
BOOL CPrinterData::SetDefaultUniversalMDXFile() {
    constexpr DWORD OWN_BRAND = 0;
    m_szModelDataFile[0] = 0;
    DWORD dwBrand = OWN_BRAND;
    if (_wcsicmp(GetDriverName(), UNIVERSAL_DRIVER_NAME) != 0) {
        if (!IsUniversalDriverName(GetDriverName())) return FALSE;
        dwBrand = GetUniversalOEMID() == 1 ? 1 : 2;
    }
    const std::u16string path = m_szDriverDirectory + WidenName(GetUniversalModelFileName(dwBrand, GetUniversalDriverColorMode()));
    return SUCCEEDED(StringCchCopyW(m_szModelDataFile, std::size(m_szModelDataFile), path.c_str()));
}

BOOL CPrinterData::IsUniversalMDXFile() {
    const std::optional<std::u16string> path = ReadPrinterValue("UniversalMDXFile").GetText();
    const DWORD dwBrand = GetPartnerBrand(GetModelHeader());
    if (!path) return FALSE;   // what is known of its device is kept
    return path->empty() || std::ranges::any_of(std::initializer_list<bool>{false, true}, [&](bool bColour) {
               return path->find(WidenName(GetUniversalModelFileName(dwBrand, bColour))) != std::u16string::npos;
           });
}

// ---- the file of one model --------------------------------------------------------------------------------------------------------

std::string CPrinterData::GetUniversalModelDataFile(const char* szModelName) {
    const CTraceScope trace(" *** CPrinterData::GetUniversalModelDataFile\n");
    std::string path = GetMDXNameFromData(szModelName);
    if (path.find('\\') == std::string::npos) path = NarrowName(m_szDriverDirectory) + path;
    DebugLogPrint("*** LOG MDX File Name %s\n", path.c_str());
    StringCchCopyW(m_szModelDataFile, std::size(m_szModelDataFile), WidenName(path.c_str()).c_str());
    WritePrinterText("UniversalMDXFile", m_szModelDataFile);
    if (!GetUniversalDriverOFF()) WritePrinterText("UniversalModelName", WidenName(szModelName));
    return path;
}

std::string CPrinterData::GetMDXNameFromData(const char* szModelName) {
    const CTraceScope trace(" *** CPrinterData::GetMDXNameFromData \n");
    char szFolder[MAX_PATH];
    GetWorkFolderA(szFolder, MAX_PATH);
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    const LANGID language = pSetup && pSetup->bLanguageOverride ? static_cast<LANGID>(pSetup->dwLanguageID) : GetUILanguage();
    const std::string path =
        MakeUniversalModelFile(szModelName, IsWindows7OrLater() ? szFolder : NarrowName(m_szDriverDirectory), language, true);
    return path.empty() ? GetUniversalModelFileName(GetPartnerBrand(GetModelHeader()), GetUniversalDriverColorMode()) : path;
}

// Runs while the model is being loaded, so it asks for nothing that needs the model.
std::string CPrinterData::GetUniversalClientModelDataFile(const char* szModelName, bool bMakeAnew) {
    const CTraceScope trace("*** CPrinterData::GetUniversalClientModelDataFile\n");
    char szFolder[MAX_PATH];
    GetWorkFolderA(szFolder, MAX_PATH);
    return MakeUniversalModelFile(szModelName, szFolder, GetUILanguage(), bMakeAnew);
}

// A file that is there already stays in use when it can't be made anew.
std::string CPrinterData::MakeUniversalModelFile(const char* szModelName, const std::string& folder, LANGID language, bool bMakeAnew) {
    enum Field { MODEL_ID_FILE = 4, MODEL_FILE, JAPANESE_ID_FILE, JAPANESE_MODEL_FILE };
    constexpr LANGID JAPANESE = 0x11;
    CApiModuleMgr* pModules = GetModuleMgr();
    if (!szModelName || !pModules) return {};
    const std::vector<std::string> fields = FindListedModel(GetModelListPath().c_str(), szModelName);
    const bool bJapanese = PRIMARYLANGID(language) == JAPANESE && fields.size() > JAPANESE_MODEL_FILE;
    if (fields.size() <= MODEL_FILE) return {};
    const std::string& idFile = fields[bJapanese ? JAPANESE_ID_FILE : MODEL_ID_FILE];
    const std::string path = folder + fields[bJapanese ? JAPANESE_MODEL_FILE : MODEL_FILE];
    if (!bMakeAnew && IsNewerThanDatabases(WidenName(path.c_str()).c_str())) return path;

    const bool bExists = static_cast<bool>(OpenForReading(WidenName(path.c_str()).c_str()));
    DebugLogPrint(bExists ? " *** LOG EXISTING -- Overwrite the MDX %s\n" : " *** LOG Creating the MDX %s\n", path.c_str());
    const std::string driverFolder = NarrowName(m_szDriverDirectory);
    LONG lResult = CUdmFile::RESULT_UNKNOWN_MODEL;
    if (path.find(".MDX") == std::string::npos) {
        lResult = CUdmFile((driverFolder + pModules->GetXmuFileNameA()).c_str()).WriteModelListXml(szModelName, path.c_str());
    } else if (const SIZE_T cchID = idFile.rfind('.'); cchID != std::string::npos) {
        CUdmFile database((driverFolder + pModules->GetMduFileNameA()).c_str(), (driverFolder + pModules->GetBinFileNameA()).c_str());
        lResult = database.CreateModelData(idFile.substr(0, cchID).c_str(), path.c_str());
    }
    return bExists || lResult == CUdmFile::RESULT_WRITTEN ? path : "";
}

// The user's folder for temporary files. A service, which has his in the Windows folder, takes the driver's: nobody else may write there.
BOOL CPrinterData::GetWorkFolder(WCHAR* szFolder, DWORD cchFolder) {
    WCHAR szTemp[MAX_PATH];
    const std::u16string folder = GetTempPathW(MAX_PATH, szTemp) ? szTemp : u"";
    std::u16string upperFolder = folder, windowsFolder = GetEnvironmentText(u"SystemRoot");
    _wcsupr(upperFolder.data());
    _wcsupr(windowsFolder.data());
    const bool bOfService = folder.empty() || (!windowsFolder.empty() && upperFolder.find(windowsFolder) != std::u16string::npos);
    return SUCCEEDED(StringCchCopyW(szFolder, cchFolder, bOfService ? m_szDriverDirectory : folder.c_str()));
}

BOOL CPrinterData::GetWorkFolderA(char* szFolder, DWORD cchFolder) {
    WCHAR szWide[MAX_PATH];
    const BOOL bFound = GetWorkFolder(szWide, MAX_PATH) && ConvertText(szFolder, cchFolder, szWide, CP_ACP, Conversion::Forced);
    DebugLogPrint("MLN %s\n", szFolder);
    return bFound;
}

// ---- the list of models -------------------------------------------------------------------------------------------------------------

std::u16string CPrinterData::GetModelListPath() {
    CApiModuleMgr* pModules = GetModuleMgr();
    return pModules ? m_szDriverDirectory + std::u16string(pModules->GetDatFileNameW()) : std::u16string();
}

BOOL CPrinterData::SetUniversalSupportedDevice(DWORD dwValue) { return WritePrinterNumber("UniversalSupportedDevice", dwValue); }

BOOL CPrinterData::GetUniversalSupportedDevice() {
    const StoredValue supported = ReadPrinterValue("UniversalSupportedDevice");
    if (!supported.IsAbsent()) return supported.Get<DWORD>().value_or(TRUE) != 0;
    const std::u16string modelName = ReadPrinterValue("UniversalModelName").GetText().value_or(u"");
    return !modelName.empty() && IsModelInModelList(modelName.c_str());
}

BOOL CPrinterData::IsModelInModelList(const WCHAR* szModelName) {
    const BOOL bListed = IsModelListed(GetModelListPath().c_str(), NarrowName(szModelName).c_str());
    SetUniversalSupportedDevice(bListed);
    return bListed;
}

const char* CPrinterData::GetModelMakerPrefix(const char* szModelName) {
    constexpr SIZE_T BRAND = 3;
    if (!szModelName) return "";
    const std::vector<std::string> fields = FindListedModel(GetModelListPath().c_str(), szModelName);
    const auto pMaker = std::ranges::find(MAKERS, fields.size() > BRAND ? fields[BRAND] : "", [](const auto& maker) { return maker.code; });
    return pMaker == std::end(MAKERS) ? "" : pMaker->szMaker;
}

// The driver's name for a model that isn't listed.
const char* CPrinterData::GetModelNameWithoutMaker(const char* szFullName) {
    constexpr SIZE_T MOST_CHARACTERS = 31;
    const std::string fullName = szFullName ? szFullName : "";
    const std::vector<std::string> fields = FindModelNamedIn(GetModelListPath().c_str(), fullName.c_str());
    m_modelNameWithoutMaker = fields.empty() ? NarrowName(GetDriverName()) : fullName.substr(fullName.find(fields[1]), MOST_CHARACTERS);
    return m_modelNameWithoutMaker.c_str();
}
