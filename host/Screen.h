// A window on this machine's display for each window of the platform that waits for a person.
#pragma once
#include <memory>

class Screen {
public:
    Screen();   // throws when there is no display
    ~Screen();
    Screen(const Screen&) = delete;

private:
    class Windows;
    const std::unique_ptr<Windows> m_windows;
};
