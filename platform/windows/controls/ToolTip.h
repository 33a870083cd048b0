// Tooltips wait until the pointer has rested on a tool.
#pragma once

namespace platform {

void RestPointer();   // it has, on this thread's windows: what is due appears at once

}   // namespace platform
