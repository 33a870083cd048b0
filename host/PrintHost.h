// The platform at work on a root folder, for as long as this object lives.
#pragma once
#include <string>

class PrintHost {
public:
    enum class Root { Existing, New };

    // Throws when an existing root isn't one, or when the platform can't work on the folder.
    explicit PrintHost(const std::string& root, Root kind = Root::Existing);
    ~PrintHost();
    PrintHost(const PrintHost&) = delete;
    PrintHost& operator=(const PrintHost&) = delete;

    void Close();   // ends it now; throws when something was left open

private:
    bool m_open = true;
};
