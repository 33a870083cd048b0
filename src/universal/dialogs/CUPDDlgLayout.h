// Room for languages whose texts don't fit the universal driver's dialogs.
#pragma once
#include <vector>
#include "common/Languages.h"

struct LayoutStep {
    int nControl;
    int dxWider, dyHigher;   // its left and top stay
    int dx, dy;              // then it moves; pixels at 96 dpi
};

std::vector<LayoutStep> GetLayoutSteps(WORD wDialog, LANGID wLanguage);   // of the dialog with this template since Windows Vista
