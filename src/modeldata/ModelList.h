// The list of models that the universal driver knows: lines of fields between commas. One that begins with
// the field "S" describes a model, whose name is the second field.
#pragma once
#include <string>
#include <vector>
#include "platform/base.h"

// One line with its end, if it has one: its length, or 0 at the end of the file and for a line that does not fit.
DWORD ReadModelListLine(HANDLE hFile, char* szLine, DWORD cbLine);
std::vector<std::string> SplitModelListLine(const char* szLine);   // empty fields are left out, and the line's end

// All fields of the first such model's line, or none.
std::vector<std::string> FindListedModel(const WCHAR* szListPath, const char* szModelName);
std::vector<std::string> FindModelNamedIn(const WCHAR* szListPath, const char* szText);   // somewhere in the text
bool IsModelListed(const WCHAR* szListPath, const char* szModelName);
