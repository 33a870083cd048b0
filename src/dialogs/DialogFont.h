// The font of the driver's own texts on a sheet, by the language that the sheet speaks.
#pragma once
#include "common/GdiHandles.h"
#include "common/Languages.h"

struct DialogFont {
    const WCHAR* szFace;
    WORD wPoints;
    BYTE nCharSet;

    Font Create(int nExtraPoints, int nWeight, int nDpi) const;
};

// The texts' language may differ from the user's, who decides between the fonts for Latin letters.
DialogFont ChooseDialogFont(LANGID textLanguage, LANGID userLanguage);
bool IsSegoeUILanguage(LANGID language);
