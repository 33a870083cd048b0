// Texts of controls mark the letter that reaches them by keyboard. Where a text is shown as a caption or in a message, the mark goes.
#pragma once
#include <string>
#include "platform/types.h"

// "&Name" becomes "Name"; in languages whose letters aren't on the keyboard, "名前(&N)" becomes "名前". "&&" stands for itself.
std::u16string RemoveAccessKeyMarker(std::u16string text, LANGID wLanguage);
