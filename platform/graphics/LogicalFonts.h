// Fonts as device contexts select them. Not for the driver.
#pragma once
#include <optional>
#include <string_view>
#include "platform/host.h"

namespace platform {

HGDIOBJ SystemFont();   // in every new context; never deleted
bool IsFont(HGDIOBJ font);
bool DeleteFont(HGDIOBJ font);
bool MeasureText(HGDIOBJ font, std::u16string_view text, SIZE* pSize);
std::optional<host::Font> FindFont(const host::Text& face, bool bold, bool italic);

}   // namespace platform
