// Scales, turns and moves points of the page.
#pragma once

class CAffinePoint {
public:
    CAffinePoint() = default;
    CAffinePoint(double x, double y) : x(x), y(y) {}

    double x = 0, y = 0, w = 1;
};

class CAffineMatrix {
public:
    CAffineMatrix() { SetScale(1); }

    void SetScale(double scale);
    void SetRotation(double radians);   // clockwise, as y grows downwards
    void SetTranslation(double dx, double dy);

    void Multiply(const CAffineMatrix& later);   // applies the other one after what this one does already
    CAffinePoint Transform(const CAffinePoint& point) const;

private:
    double m_entries[3][3];
};
