// The outline that texts leave between BeginPath and EndPath. Not for the driver.
#pragma once
#include <vector>
#include "platform/graphics/Font.h"

namespace platform {

class Path {
public:
    void Begin() { *this = {}, m_state = State::Open; }
    void End() { m_state = State::Made; }
    bool IsOpen() const { return m_state == State::Open; }
    bool IsMade() const { return m_state == State::Made; }

    // As the text would be drawn. Curves are lines from the start: nobody wants them otherwise.
    void AddText(const LaidText& text, POINT corner, bool isCentered, bool withCell);

    const std::vector<POINT>& GetPoints() const { return m_points; }
    const std::vector<BYTE>& GetTypes() const { return m_types; }

private:
    enum class State { None, Open, Made };
    void Add(const cairo_path_t& path);
    void CloseFigure();

    State m_state = State::None;
    std::vector<POINT> m_points;
    std::vector<BYTE> m_types;
};

}   // namespace platform
