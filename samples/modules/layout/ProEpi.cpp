// Files that a printer is sent before and behind each job.
#include "DefaultBlock.h"

static constexpr PD_PROEPI NO_FILES = {.Header = MakeHeader<PD_PROEPI>(PD_ID_PROEPI)};

const PD_HEADER* const DEFAULT_BLOCK = &NO_FILES.Header;
