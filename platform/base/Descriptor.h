// An open file or folder, closed at the end.
#pragma once
#include <unistd.h>

namespace platform {

class Descriptor {
public:
    explicit Descriptor(int descriptor) : m_descriptor(descriptor) {}   // -1: it couldn't be opened
    ~Descriptor() {
        if (m_descriptor >= 0) close(m_descriptor);
    }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;
    operator int() const { return m_descriptor; }

private:
    const int m_descriptor;
};

}   // namespace platform
