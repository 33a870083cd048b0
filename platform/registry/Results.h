// How the registry's calls hand names and data to their callers.
#pragma once
#include <span>
#include <string_view>
#include "platform/base.h"

namespace platform {

// A size counts the terminator on the way in, but not on the way out.
DWORD CopyName(std::u16string_view name, WCHAR* buffer, DWORD* size);

// Without a buffer the size is the answer; a buffer that is too small stays as it was.
DWORD CopyData(std::span<const BYTE> data, BYTE* buffer, DWORD* size);

}   // namespace platform
