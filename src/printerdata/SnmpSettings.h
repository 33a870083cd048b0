// "SNMPSetting": how a printer answers questions, as one text of elements <Name>text</Name>.
#pragma once
#include <string>
#include <string_view>

std::u16string GetSNMPElementText(std::u16string_view settings, std::u16string_view name);   // empty when there is none
