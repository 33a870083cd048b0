// Watermarks that show on copies of the printed page.
#include "DefaultBlock.h"

static constexpr PD_SECURITYPACKAGE NO_WATERMARK = {.Header = MakeHeader<PD_SECURITYPACKAGE>(PD_ID_SECURITYPACKAGE)};

const PD_HEADER* const DEFAULT_BLOCK = &NO_WATERMARK.Header;
