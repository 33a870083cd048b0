#include "platform/kernel/FileMemory.h"
#include <chrono>
#include <thread>
#include "platform/kernel/Paths.h"
#include "tests/HostTest.h"

namespace {

void LetSettle() { std::this_thread::sleep_for(std::chrono::milliseconds(100)); }

class FileMemory : public HostTest {
protected:
    std::string Get() {
        const auto content = m_memory.Get(m_file, [this](const std::string& file) {
            ++m_reads;
            std::ifstream stream(file);
            return std::string(std::istreambuf_iterator<char>(stream), {});
        });
        return content ? *content : "(none)";
    }
    void Write(const char* text) { std::ofstream(m_file) << text; }

    platform::FileMemory<std::string> m_memory;
    const std::string m_file = m_folder / "notes";
    int m_reads = 0;
};

TEST_F(FileMemory, ReadsAgainOnlyWhatHasChanged) {
    EXPECT_EQ(Get(), "(none)");
    Write("one");
    LetSettle();
    EXPECT_EQ(Get(), "one");
    EXPECT_EQ(Get(), "one");
    EXPECT_EQ(m_reads, 1);
    Write("two");
    EXPECT_EQ(Get(), "two");
    std::filesystem::remove(m_file);
    EXPECT_EQ(Get(), "(none)");
}

TEST_F(FileMemory, SeesChangesThatFollowAtOnce) {
    for (const char* text : {"1", "2", "3", "4", "5", "6", "7", "8"}) {
        Write(text);
        EXPECT_EQ(Get(), text);
    }
}

TEST_F(FileMemory, FilesAreFoundAsSoonAsTheyAreThere) {
    LetSettle();
    EXPECT_FALSE(platform::LocateFile(u"C:\\Windows\\Temp\\LATE.txt").Exists());
    std::ofstream(m_folder / "C/Windows/Temp/Late.txt");
    EXPECT_TRUE(platform::LocateFile(u"C:\\Windows\\Temp\\LATE.txt").Exists());
}

}   // namespace
