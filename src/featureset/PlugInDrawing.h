// Texts and bitmaps that a plug-in puts on a page, such as watermarks and stamps.
#pragma once
#include "api/ApiRender.h"
#include "api/ModuleRecords.h"

bool DrawPlugInText(CApiFeatureSetOwner& owner, const PlugInTextRecord& text);   // false: there is nothing to draw with
void DrawPlugInBitmap(CApiFeatureSetOwner& owner, const PlugInBitmapRecord& bitmap, const RECT& clip);
