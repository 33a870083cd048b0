/*
 * Multiplies and divides in 64 bits and rounds halves away from zero, so 5 * 1 / 2 gives 3; a zero
 * divisor or an overflow gives -1.
 */
#include <limits>
#include "platform/base.h"

int MulDiv(int nNumber, int nNumerator, int nDenominator) {
    if (nDenominator == 0) return -1;
    const LONGLONG product = static_cast<LONGLONG>(nNumber) * nNumerator;
    const LONGLONG divisor = nDenominator;
    const LONGLONG half = (divisor < 0 ? -divisor : divisor) / 2;
    const LONGLONG result = (product < 0 ? product - half : product + half) / divisor;
    return result >= std::numeric_limits<int>::min() && result <= std::numeric_limits<int>::max() ? static_cast<int>(result) : -1;
}
