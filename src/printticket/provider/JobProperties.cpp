#include "printticket/provider/JobProperties.h"
#include <algorithm>
#include "common/HostInfo.h"
#include "common/TextConvert.h"
#include "platform/format.h"
#include "platform/kernel.h"

namespace {

constexpr DWORD CUSTOMER_7 = 7;   // Custom_UI: calls a user without name "Unknown"

std::u16string OnOrOff(bool bOn) { return bOn ? u"On" : u"Off"; }

std::optional<std::u16string> GetPagesPerSheet(const Settings&) { return u"1"; }   // pages that reach the printer, whatever the layout

std::optional<std::u16string> GetHardDisk(const Settings& settings) {
    return OnOrOff((settings.pModel && settings.pModel->Flags1.BuiltInHardDisk) ||
                   (settings.pSetup && settings.pSetup->DeviceFlags.bHardDisk));
}

std::optional<std::u16string> GetRamDisk(const Settings& settings) {
    return OnOrOff((settings.pModel && settings.pModel->Flags1.BuiltInRAMDisk) ||
                   (settings.pSetup && settings.pSetup->DeviceFlags.bRamDisk));
}

std::optional<std::u16string> GetNameSize(const Settings& settings) {
    if (!settings.pModel) return {};
    WCHAR szSize[12];
    FormatW(szSize, std::size(szSize), u"%d", settings.pModel->JobNameSize);
    return szSize;
}

std::string GetLogonName() {
    char szName[32] = "";
    DWORD cbName = sizeof szName - 1;
    const bool bRead = IsWindowsNT()
                           ? CPTPCSupport::ReadRegValueA(HKEY_LOCAL_MACHINE, "SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion\\Winlogon",
                                                         "DefaultUserName", szName, &cbName)
                           : CPTPCSupport::ReadRegValueA(HKEY_LOCAL_MACHINE, "Network\\Logon", "username", szName, &cbName);
    return bRead ? szName : "";
}

std::string GetCurrentUser(const MD_BASE& model) {
    char szName[MAX_PATH];
    DWORD cchName = std::size(szName);
    if (GetUserNameA(szName, &cchName)) return szName;
    return model.Flags4.Custom_UI == CUSTOMER_7 ? "Unknown" : "No UserName";
}

std::string FindUserName(const Settings& settings) {
    if (settings.pSetup && settings.pSetup->szUserName[0])
        return std::string(FieldText(settings.pSetup->szUserName).substr(0, MAX_PATH - 1));
    if (settings.pModel && settings.pModel->Flags5.CUST_FRN_MSG) return GetLogonName();
    if (settings.pModel && settings.pModel->Flags5.SupportJobLog) return GetCurrentUser(*settings.pModel);
    return "No UserName";
}

std::optional<std::u16string> GetUserName(const Settings& settings) {
    const std::string name = FindUserName(settings);
    if (!CPTPCSupport::IsPJLSafeText(name)) return u"";
    const bool bUnicode = settings.pModel && settings.pModel->Flags5.UnicodeOutput && CPTPCSupport::IsUnicodeModel();
    return bUnicode ? CPTPCSupport::Widen(name, CP_ACP) : WidenByValue(name);
}

constexpr JobProperty PROPERTIES[] = {
    {Priv(u"JobPagesPerSheet"), XSD_INTEGER, GetPagesPerSheet}, {Priv(u"JobHardDiskSupport"), XSD_STRING, GetHardDisk},
    {Priv(u"JobRamSupport"), XSD_STRING, GetRamDisk},           {Priv(u"JobUserName"), XSD_STRING, GetUserName},
    {Priv(u"JobNameSize"), XSD_INTEGER, GetNameSize},
};

}   // namespace

const std::span<const JobProperty> JOB_PROPERTIES = PROPERTIES;

const JobProperty* FindJobProperty(XmlName name) {
    const auto pProperty = std::ranges::find_if(PROPERTIES, [&](const JobProperty& property) { return IsSameName(property.name, name); });
    return pProperty != std::end(PROPERTIES) ? pProperty : nullptr;
}
