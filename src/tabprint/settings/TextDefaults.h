// What a new text across the page looks like, by the printer and its language.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include "api/CApiPrinterData.h"
#include "common/Languages.h"

// In whole degrees, along the diagonal of the current paper. Nothing when the paper isn't known.
std::optional<LONG> GetDiagonalAngle(CApiPrinterData& printer);

Language GetTextLanguage(CApiPrinterData& printer);

// Old systems know the faces of some languages by other names, which are among the texts.
std::string GetDefaultFace(Language language, const std::function<std::string(WORD wStringID)>& loadText, const char* szUsual = "Arial");
std::string GetDefaultFace(CApiPrinterData& printer);
