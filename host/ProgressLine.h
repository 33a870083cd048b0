// Tells on a terminal that something takes its time. What is written next takes the line's place.
#pragma once
#include <string>

class ProgressLine {
public:
    explicit ProgressLine(std::string text);
    ~ProgressLine() { Hide(); }
    ProgressLine(const ProgressLine&) = delete;
    ProgressLine& operator=(const ProgressLine&) = delete;

    void Show();   // again and again: it moves
    void Hide() const;

private:
    const std::string m_text;
    const bool m_isTerminal;
    int m_step = 0;
};
