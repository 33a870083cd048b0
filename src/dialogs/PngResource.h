// The pictures in modules' resources, of type "PNGS".
#pragma once
#include "platform/image.h"

inline CxImage LoadPngResource(HMODULE hModule, WORD wPicture) {   // not valid when it's missing
    CxImage image;
    image.LoadResource(FindResourceW(hModule, MakeIntResourceW(wPicture), u"PNGS"), CXIMAGE_FORMAT_PNG, hModule);
    return image;
}
