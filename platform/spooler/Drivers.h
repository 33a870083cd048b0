// The installed drivers.
#pragma once
#include <string_view>
#include "platform/registry/Key.h"

namespace platform {

KeyPointer FindDriver(KeyReader& store, std::u16string_view name);   // null: not installed

}   // namespace platform
