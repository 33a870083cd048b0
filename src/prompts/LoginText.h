// Which characters a model takes in a login.
#pragma once
#include <string_view>
#include "api/ModelRecords.h"

enum class LoginText { Refused, Usual, EastAsian };
LoginText CheckLoginText(const MD_BASE* pModel, std::u16string_view text);   // an empty text is usual
