#include "sheet/DocumentModes.h"
#include <string>
#include "common/DebugLog.h"

void LogDocumentModes(const char* szCaller, DWORD fMode) {
    static constexpr struct {
        DWORD dwMode;
        const char* szName;
    } MODES[] = {
        {DM_UPDATE, "DM_UPDATE | "},
        {DM_OUT_BUFFER, "DM_COPY | "},
        {DM_PROMPT, "DM_PROMPT | "},
        {DM_IN_BUFFER, "DM_MODIFY | "},
        {DM_ADVANCED, "DM_ADVANCED | "},
        {DM_NOPERMISSION, "DM_NOPERMISSION | "},
        {DM_USER_DEFAULT, "DM_USER_DEFAULT | "},
    };
    if (!fMode) {
        DebugLogPrint("%s: pDocHdr->fMode = none\n", szCaller);
        return;
    }
    std::string names;
    for (const auto& mode : MODES)
        if (fMode & mode.dwMode) names += mode.szName;
    if (!names.empty()) names[names.size() - 2] = ' ';
    DebugLogPrint("%s: pDocHdr->fMode = 0x%08x : %s\n", szCaller, fMode, names.c_str());
}
