// For whom the calling thread works.
#pragma once
#include <string>

namespace platform {

std::u16string ThreadUser();   // the program's user, unless the thread took another one's token

}   // namespace platform
