// Who answers property sheets in the person's place. Not for the driver.
#pragma once
#include "platform/windows/Person.h"

namespace platform {

Script FindSheetScript();   // null: nobody

}   // namespace platform
