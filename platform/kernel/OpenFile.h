// An open file or folder behind a handle.
#pragma once
#include "platform/kernel/FileShares.h"
#include "platform/kernel/Handles.h"

namespace platform {

struct OpenRequest {
    DWORD dwAccess, dwShare, dwDisposition, dwFlags;
};

class OpenFile : public KernelObject {
public:
    // Null with the last error set when the file can't be opened that way.
    static std::shared_ptr<OpenFile> Open(std::u16string_view path, const OpenRequest& request);
    ~OpenFile() override;

    std::string Describe() const override;
    int GetDescriptor() const { return m_descriptor; }

private:
    OpenFile(int descriptor, std::u16string_view path) : m_descriptor(descriptor), m_path(path) {}
    DWORD Admit(const OpenRequest& request);

    int m_descriptor;
    std::u16string m_path;
    FileShares::File m_file{};
    FileShares::Open m_open{};
    bool m_isEntered = false;
};

}   // namespace platform
