// The controls' classes are there as soon as this layer is loaded.
#include "platform/controls.h"

void InitCommonControls() {}
BOOL InitCommonControlsEx(const INITCOMMONCONTROLSEX*) { return TRUE; }
