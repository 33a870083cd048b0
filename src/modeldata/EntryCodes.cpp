/*
 * Writes one record for each combination of n installed options, from mask 0 to 2^n - 1, and lets
 * FindCode pick the input and the output code of that combination out of two shorter lists.
 */
#include "modeldata/EntryCodes.h"
#include <algorithm>
#include <stdexcept>

// With optionChanges {1, 2, 1} and mask 6, options 1 and 2 are installed. Option 2 is the second
// digit for input, so input code 2 is taken; for output it is code 1. A list that ends earlier
// gives 0.
static DWORD FindCode(std::span<const DWORD> codes, DWORD dwInstalled, std::span<const BYTE> optionChanges, OptionChanges change) {
    SIZE_T nCode = 0, nWeight = 1;
    for (SIZE_T nOption = 0; nOption < optionChanges.size(); ++nOption) {
        if (!(optionChanges[nOption] & change)) continue;
        if (dwInstalled >> nOption & 1) nCode += nWeight;
        nWeight *= 2;
    }
    return nCode < codes.size() ? codes[nCode] : 0;
}

void AddEntryCodes(std::span<const BYTE> optionChanges, std::span<const DWORD> inputCodes, std::span<const DWORD> outputCodes,
                   ModelRecordArray* pRecords) {
    constexpr SIZE_T MOST_OPTIONS = 16;
    if (optionChanges.size() > MOST_OPTIONS) throw std::runtime_error("the model has more than 16 device options");
    const SIZE_T cOptions = std::max<SIZE_T>(optionChanges.size(), 1);   // without options the model still has its codes
    for (DWORD dwInstalled = 0; dwInstalled >> cOptions == 0; ++dwInstalled) {
        auto* pCode = pRecords->Add<MD_ENTRYCODE>(MD_KIND_ENTRYCODE, static_cast<WORD>(dwInstalled));
        pCode->OptionMask = dwInstalled;
        pCode->InputEntryCode = FindCode(inputCodes, dwInstalled, optionChanges, OPTION_CHANGES_INPUT);
        pCode->OutputEntryCode = FindCode(outputCodes, dwInstalled, optionChanges, OPTION_CHANGES_OUTPUT);
    }
}
