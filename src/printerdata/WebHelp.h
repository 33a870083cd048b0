// The addresses of help topics on the maker's site. Which host that is, the installer says: a value of the driver's key.
#pragma once
#include <string>
#include "api/ModelRecords.h"

inline constexpr WCHAR WEB_HELP_FOLDER[] = u"/support/durerevo_webhelp/";
inline constexpr WCHAR PARTNER_WEB_HELP_FOLDER[] = u"/support_ndx_orbn/durerevo_webhelp/";

std::u16string GetWebHelpHost();   // empty when none is set

// Empty when there is no such page: the model has no web help, no host is set, or the topic is too long.
// The header may be null.
std::u16string GetWebHelpAddress(const MD_BASE* pModel, DWORD dwLanguageID, const char* szTopic);
