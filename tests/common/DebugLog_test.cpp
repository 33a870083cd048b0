/*
 * Runs short bodies of logging calls and compares the lines that the simulated host collected with
 * the expected ones, text and order alike. Log starts a gtest death test; in the child process
 * ExpectLog sets the switch in the registry, runs the body and turns the comparison into an exit
 * code.
 */
#include "common/DebugLog.h"
#include <cstdio>
#include <functional>
#include <iostream>
#include <random>
#include <stdexcept>
#include "common/DriverKey.h"
#include "tests/HostTest.h"

namespace {
using Lines = std::vector<host::Text>;

// The switch is read once a process, so each case runs in one of its own.
[[noreturn]] void ExpectLog(DWORD dwDebug, const std::function<void()>& body, const Lines& expected) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("log test " + std::to_string(getpid()));
    host::Start(folder);
    SetRegistryNumber(HKEY_LOCAL_MACHINE, DRIVER_KEY, "Debug", dwDebug);
    // Drops what the setup may have logged, so that only the body's lines are compared.
    host::TakeLog();
    body();
    const Lines lines = host::TakeLog();
    host::Stop();
    std::filesystem::remove_all(folder);
    for (const host::Text& line : lines) std::cerr << "[" << Utf8FromUtf16(line) << "]\n";
    std::_Exit(lines == expected ? 0 : 1);
}

void Log(DWORD dwDebug, const std::function<void()>& body, const Lines& expected) {
    // This style starts the test program anew for the child instead of only forking, so nothing
    // that the parent has read or cached is carried over.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(ExpectLog(dwDebug, body, expected), testing::ExitedWithCode(0), "");
}
}

TEST(DebugLog, WritesWithItsPrefixes) {
    Log(1,
        [] {
            DebugLogPrint("%s, error# %d\n", u"wide", ERROR_ACCESS_DENIED);
            DebugLogPrintW(u"%s: %S\n", u"\x65E5", "text");
            DebugLogPrintUnknown("%08x\n", 255);
        },
        {u"Zq User  : wide, error# 5\n", u"Zq User  : \x65E5: text\n", u"Unknown: 000000ff\n"});
}

TEST(DebugLog, CutsLongLines) {
    const std::string text(600, 'x');
    // The prefix has 11 characters, and 11 + 500 + the terminator fill a buffer of 512.
    const host::Text cut = u"Zq User  : " + host::Text(500, u'x');
    Log(1,
        [&] {
            DebugLogPrint("%s", text.c_str());
            DebugLogPrintW(u"%S", text.c_str());
        },
        {cut, cut});
}

TEST(DebugLog, RandomLinesAgreeWithAPlainPrintf) {
    std::mt19937 random(3);
    std::vector<std::pair<std::string, int>> values;
    Lines expected;
    for (int i = 0; i < 200; ++i) {
        // Up to 599 characters, so some lines lose their numbers and line break to the limit of
        // 512 and others don't.
        std::string text(random() % 600, ' ');
        for (char& ch : text) ch = static_cast<char>(' ' + random() % 95);
        const int number = static_cast<int>(random());
        char szLine[512];
        std::snprintf(szLine, sizeof szLine, "Zq User  : %s, %d = %08x\n", text.c_str(), number, number);
        expected.push_back(Utf16FromUtf8(szLine));
        values.emplace_back(text, number);
    }
    Log(
        1,
        [&] {
            for (const auto& [text, number] : values) DebugLogPrint("%s, %d = %08x\n", text.c_str(), number, number);
        },
        expected);
}

TEST(DebugLog, OnlyOneTurnsItOn) {
    for (DWORD dwDebug : {0u, 2u, 0xFFFFFFFFu})
        Log(dwDebug,
            [] {
                CTraceScope trace("Function()");
                DebugLogPrint("text\n");
            },
            {});
}

TEST(TraceScope, IndentsByDepthWhateverHappens) {
    Log(1,
        [] {
            CTraceScope outer("Outer()", "handle %s", "%s");
            try {
                // A scope without a name writes nothing but still counts as a level: inner is
                // indented by three spaces, outer by one.
                CTraceScope nameless(nullptr);
                CTraceScope inner("%d()");
                CTraceScope::Print("size %d", 3);
                throw std::runtime_error("");
            } catch (const std::exception&) {}
            // Two spaces again, since unwinding has closed both scopes of the try block.
            CTraceScope next("Next()");
        },
        {u"Zq User  : Enter -->> Outer()  handle %s\n", u"Zq User  : Enter   -->> %d()  \n", u"Zq User  :   Msg      #### size 3\n",
         u"Zq User  : Leave   <<-- %d() \n", u"Zq User  : Enter  -->> Next()  \n", u"Zq User  : Leave  <<-- Next() \n",
         u"Zq User  : Leave <<-- Outer() \n"});
}
