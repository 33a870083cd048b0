/*
 * Puts together the https address of a help page: the host from the driver's key, a root folder by
 * brand, a language folder and the topic. Whatever stands in the way of a page gives an empty
 * text, so callers have one case to test.
 */
#include "printerdata/WebHelp.h"
#include <algorithm>
#include <cstring>
#include "common/DriverKey.h"
#include "common/Handles.h"
#include "common/TextConvert.h"
#include "common/UserRoot.h"

namespace {
constexpr char HOST_VALUE[] = "WebHelpHost";
constexpr char STAGING_HOST_VALUE[] = "WebHelpStagingHost";
constexpr WCHAR STAGING_SWITCH[] =
    u"SOFTWARE\\Velmora Quillon\\QzWebHelp";   // a user who has this key sees pages before they are published

constexpr DWORD BRAND_WITHOUT_HELP = 1, BRAND_WITH_OWN_HELP = 2;
constexpr SIZE_T LONGEST_TOPIC = 24, LONGEST_ADDRESS = 259;

constexpr struct {
    BYTE bLanguage;
    const WCHAR* szFolder;
} LANGUAGE_FOLDERS[] = {{7, u"de"},  {10, u"es"}, {12, u"fr"},   {16, u"it"}, {17, u"ja"},
                        {18, u"ko"}, {19, u"nl"}, {22, u"ptbr"}, {25, u"ru"}, {192, u"zhcn"}};

std::u16string ReadHost(const char* szValueName) { return WidenByValue(ReadDriverText(szValueName)); }

// Only the low byte counts, so regional variants share a folder: 0x0407 and 0x0807 both give 7 and
// "de". 0x0409 gives 9, which isn't in the table, and falls to "en".
const WCHAR* GetLanguageFolder(DWORD dwLanguageID) {
    const auto found =
        std::ranges::find(LANGUAGE_FOLDERS, static_cast<BYTE>(dwLanguageID), [](const auto& folder) { return folder.bLanguage; });
    return found == std::end(LANGUAGE_FOLDERS) ? u"en" : found->szFolder;
}
}

std::u16string GetWebHelpHost() { return ReadHost(HOST_VALUE); }

std::u16string GetWebHelpAddress(const MD_BASE* pModel, DWORD dwLanguageID, const char* szTopic) {
    const DWORD dwBrand = pModel ? pModel->Flags2.OEM_Res_ID : 0;
    if (dwBrand == BRAND_WITHOUT_HELP || !szTopic || strlen(szTopic) > LONGEST_TOPIC) return {};
    // That the key exists is enough. A user who has it but no staging host gets no address; the
    // public host doesn't step in.
    const std::u16string host =
        OpenRegKey(UserRoot("GetWebHelpAddress()"), STAGING_SWITCH, KEY_READ) ? ReadHost(STAGING_HOST_VALUE) : GetWebHelpHost();
    if (host.empty()) return {};
    const WCHAR* szRoot = dwBrand == BRAND_WITH_OWN_HELP ? PARTNER_WEB_HELP_FOLDER : WEB_HELP_FOLDER;
    const std::u16string address = u"https://" + host + szRoot + GetLanguageFolder(dwLanguageID) + u"/" + WidenName(szTopic);
    return address.size() <= LONGEST_ADDRESS ? address : std::u16string();
}
