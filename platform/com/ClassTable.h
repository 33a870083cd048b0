// The classes that CoCreateInstance can make: the layer's own ones and those the host adds.
#pragma once
#include "platform/com.h"

namespace platform {

bool IsComInitialized();   // on the calling thread
void ForgetHostClasses();

}   // namespace platform
