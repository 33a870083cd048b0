// Which paper sources and output bins a printer has, for every set of installed options.
#pragma once
#include <span>
#include "modeldata/ModelRecordArray.h"

enum OptionChanges : BYTE { OPTION_CHANGES_INPUT = 1, OPTION_CHANGES_OUTPUT = 2 };

// Adds an MD_ENTRYCODE for each set of options. Code k belongs to set k of those options that change what it tells: counted
// in binary, the first such option being the lowest digit. Throws when there are more options than a record's index can hold.
void AddEntryCodes(std::span<const BYTE> optionChanges, std::span<const DWORD> inputCodes, std::span<const DWORD> outputCodes,
                   ModelRecordArray* pRecords);
