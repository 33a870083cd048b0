/*
 * Supplies the default watermark block: one slanted grey text.
 */
#include "DefaultBlock.h"

// Fields that aren't named here are zero.
static constexpr PD_WATERMARK NO_WATERMARK = {.Header = MakeHeader<PD_WATERMARK>(PD_ID_WATERMARK),
                                              .wszText = u"CONFIDENTIAL",
                                              .szFontName = "Arial",
                                              .crTextColor = 0xC8C8C8,
                                              .nFontSize = 72,
                                              .nAngle = 45,
                                              .nTextCount = 1,
                                              .dwBitmapScale = 100,
                                              .dwDensity = 50};

// CompleteBlock reads the whole block from this address, so the header has to stay its first
// member.
const PD_HEADER* const DEFAULT_BLOCK = &NO_WATERMARK.Header;
