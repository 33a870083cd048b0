/*
 * Builds 3 by 3 matrices for points taken as columns of x, y and w. Each Set method replaces the
 * whole matrix, so steps are combined by giving Multiply one matrix after another.
 */
#include "tabprint/CAffineMatrix.h"
#include <cmath>
#include <cstring>

void CAffineMatrix::SetScale(double scale) {
    const double entries[3][3] = {{scale, 0, 0}, {0, scale, 0}, {0, 0, 1}};
    std::memcpy(m_entries, entries, sizeof m_entries);
}

void CAffineMatrix::SetRotation(double radians) {
    const double cosine = std::cos(radians), sine = std::sin(radians);
    const double entries[3][3] = {{cosine, -sine, 0}, {sine, cosine, 0}, {0, 0, 1}};
    std::memcpy(m_entries, entries, sizeof m_entries);
}

void CAffineMatrix::SetTranslation(double dx, double dy) {
    // Starts from the identity, so that no earlier scale or turn remains.
    SetScale(1);
    m_entries[0][2] = dx;
    m_entries[1][2] = dy;
}

// Order matters: scaling by 2 and then moving by 10 takes x = 3 to 16, the other way round to 26.
void CAffineMatrix::Multiply(const CAffineMatrix& later) {
    double product[3][3] = {};   // apart, as the other one may be this one
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            for (int n = 0; n < 3; ++n) product[row][column] += later.m_entries[row][n] * m_entries[n][column];
    std::memcpy(m_entries, product, sizeof m_entries);
}

CAffinePoint CAffineMatrix::Transform(const CAffinePoint& point) const {
    const auto apply = [&](const double(&row)[3]) { return row[0] * point.x + row[1] * point.y + row[2] * point.w; };
    CAffinePoint result(apply(m_entries[0]), apply(m_entries[1]));
    result.w = apply(m_entries[2]);
    return result;
}
