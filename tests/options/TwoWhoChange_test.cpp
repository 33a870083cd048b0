// Two programs have the printer's options open at the same time. What both have chosen holds as if one had come after the other.
#include <algorithm>
#include <random>
#include <sstream>
#include <thread>
#include "host/PlatformText.h"
#include "host/PrinterOptions.h"
#include "tests/StoredValues.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

// Split acts on this: One stays a single element, so the later choice replaces the whole value,
// Each gives one element for each comma-separated part, and Bits gives 32, one for each switch.
enum class Parts { One, Each, Bits };   // what is chosen with an option: one thing, several of which each stands by itself, or switches

// As a person types them for spoolhost.
struct Choices {
    const char* szOption;   // with its item, as in "10030:2"
    // Must not be empty, since pick takes a remainder by its size. WhoComesLaterIsObeyed needs
    // three different values and passes over an option with fewer.
    std::vector<const char*> values;
    Parts eParts = Parts::One;
    std::vector<std::pair<const char*, const char*>> needed = {};   // options, set before
};
// Values for Bits have to read back as one plain number for std::stoul. Values for Each have to
// read back with as many parts as one another, because they are compared place by place.
const Choices CHOICES[] = {
    {"1", {"9,0,0", "1,0,0", "256,2000,1500", "256,2100,1600"}},
    {"2", {"0", "11", "9"}},
    {"3", {"1", "12", "7"}},
    {"4", {"1", "2"}},
    {"5", {"0", "1"}},
    {"6", {"7", "14", "3"}},
    {"7", {"1", "2", "257"}},
    {"8", {"0,0,0", "1,0,1", "5,0,4", "31,1,14"}},
    {"9", {"0", "1,2 5,0,1", "3,3,0,4", "5,2,1,14"}},
    {"10", {"0,0,0", "1,0,1", "3,0,4"}, Parts::One, {{"7", "2"}}},
    {"11", {"0", "1"}},
    {"13", {"Arial,2,255,10,2,3,0.2,0.1", "Courier New,4,255,12,1,1,0.2,0.2", "Arial,6,128,12,3,2,0.1,0.1"}},
    {"14", {"5,9,0.5,0.1,0.5,0.5", "8,1,0.25,0.2,0.5,0.25", "3,9,0.25,0.1,0.25,0.5"}},
    {"15", {"0", "1,2 5", "1,3", "1,4 5 6"}},
    {"20", {"1,0,0", "4,1,5", "2,0,1", "6,1,2", "9,0,4"}, Parts::Each},
    {"21", {"100", "141", "70"}},
    {"22", {"1", "2", "3"}},
    {"23", {"0", "1", "2"}},
    {"24", {"0,0,1", "0.5,0,1", "0.25,0,0", "0.25,0.25,1"}},
    {"25", {"1,1,0,0,0", "2,2,3,0,0", "3,3,1,1,0", "2,2,2,2,5"}},
    {"26", {"0", "1", "2", "3"}},
    {"40", {"0", "1", "2"}, Parts::Each},
    {"41", {"0,0", "10,-20", "10,30", "-5,30"}},
    {"42", {"1", "2", "3"}},
    {"43", {"0", "1"}, Parts::One, {{"3300", "3"}}},
    {"44", {"0", "3", "1", "2", "12"}, Parts::Bits, {{"3300", "3"}}},
    {"49", {"0", "1", "2", "3"}},
    {"50", {"0,0", "2,0", "4,0", "5,0"}},
    {"51", {"1,1", "0,0", "2,2", "2,0"}},
    {"52", {"0", "1", "2", "3"}},
    {"53", {"0", "1", "2", "3"}},
    {"54", {"0", "1", "2", "3", "4"}},
    {"55", {"0", "1", "2", "3"}},
    {"56", {"0", "1"}},
    {"57", {"0", "1"}},
    {"58", {"0", "1"}},
    {"59", {"1,0,0,0,0,0,0,0,0", "1,1,0,0,0,0,0,3,4", "1,0,1,0,0,0,0,3,5", "1,0,0,1,0,0,0,1,4"}},
    {"10030:2", {"0,0,0,0", "1,-2,3,4", "1,2,3,5"}},
    {"60", {"0", "1", "2"}},
    {"61", {"0", "29", "20"}},
    {"63", {"1,0,0", "1,2,0", "1,0,1", "1,1,0"}, Parts::Each},
    {"64", {"0,0", "1,2", "1,3", "1,4"}},
    {"65", {"0,0", "1,2", "1,3"}},
    {"66", {"0", "2"}},
    {"67", {"0,0,0", "1,3,1", "1,4,0", "1,1,1"}},
    {"68", {"0,0,0,0", "1,3,1,1", "1,4,0,1", "1,1,1,0"}},
    {"70", {"0", "1", "2", "3", "4"}},
    {"80", {"4", "1,0", "2,1,", "3,0"}},
    {"81", {"1", "2"}},
    {"82", {"0", "1"}},
    {"83", {"Order", "Invoice", "Letter"}, Parts::One, {{"81", "2"}}},
    {"84", {"0", "1"}},
    {"100", {"0", "1"}},
    {"110", {"0", "3,2,Draft,1-3", "1,1,Copy,2", "1,2,Draft,"}},
    {"120", {"0", "1,2,Copy,1", "1,1,Draft,"}},
    {"130", {"0", "1"}},
    {"131", {"0", "1"}},
    {"3000", {"512", "1024", "3072"}},
    {"3005", {"0", "1", "2", "3", "8"}, Parts::Bits},
    {"3100", {"0", "2", "3", "4"}},
    {"3102", {"1", "2", "3", "6", "7", "14"}},
    {"3103", {"0", "1"}},
    {"3104", {"0", "1"}},
    {"3107", {"0", "24", "2", "8", "4"}, Parts::Bits},
    {"3108", {"0", "1"}},
    {"3109", {"0", "1,1234", "2", "3", "4", "5"}},
    {"3112", {"0", "1"}},
    {"3113", {"0", "1"}},
    {"3121", {"0", "1"}},
    {"3122", {"0", "1"}},
    {"3123", {"0", "1"}},
    {"3124", {"0", "1"}},
    {"3125", {"0", "1"}},
    {"3126", {"0", "1"}},
    {"3127", {"0", "1"}},
    {"3128", {"anna", "bert", "carl"}},
    {"3130", {"1234", "1", "22"}},
    {"3133", {"0", "1"}},
    {"3134", {"0", "1", "2"}},
    {"3135", {"anna@example.com", "bert@example.com", "carl"}},
    {"3139", {"0", "1"}},
    {"3140", {"0", "1"}},
    {"3200", {"Anna", "Bert", "Carl"}},
    {"3201", {"Sales", "Stores", ""}},
    {"3202", {"0", "2"}},
    {"3203", {"7", "9", "12"}},
    {"3300", {"0", "3", "7", "11"}},
    {"3301", {"0", "1"}},
    {"3302:0", {"0,0,0", "1,1,0", "0,1,1"}, Parts::Each},
    {"3303", {"0", "1"}},
    {"3304", {"0", "1", "2"}},
    {"3400", {"0", "1"}},
    {"3401", {"0", "1"}},
    {"3402", {"0", "1"}},
    {"3404", {"1,5", "0,9;1,7", "0,3"}},
    {"10002", {"0", "1"}},
    {"10003", {"0", "1"}, Parts::One, {{"10002", "1"}}},
    {"10004", {"anna", "bert", "carl"}, Parts::One, {{"10002", "1"}}},
    {"10006", {"server", "other", ""}, Parts::One, {{"10002", "1"}}},
    {"10007", {"9100", "80", "443"}, Parts::One, {{"10002", "1"}}},
    {"10008", {"0", "1"}, Parts::One, {{"10002", "1"}}},
    {"10009", {"1", "2", "3"}, Parts::One, {{"10002", "1"}}},
    {"10010", {"0", "1"}, Parts::One, {{"10002", "1"}}},
    {"10020", {"0", "1"}},
};

// Both programs are played by PrinterOptions objects on the one m_pDriver. An object that a test
// opens and keeps stands for the program that opened the options before the other one changed
// something.
class TwoWhoChange : public PrinterTest {
protected:
    bool PrintsPostersAndWatermarks() const override { return true; }
    void SetUp() override {
        PrinterTest::SetUp();
        m_pDriver = std::make_unique<PrinterDriver>(ToUtf8(COLOUR));
    }
    void TearDown() override {
        m_pDriver.reset();
        PrinterTest::TearDown();
    }
    void Prepare(const Choices& choices) {
        for (const auto& [szOption, szValue] : choices.needed) EXPECT_TRUE(Change(Open(), szOption, szValue)) << szOption;
    }
    PrinterOptions Open() { return PrinterOptions(*m_pDriver, ToUtf8(COLOUR)); }

    // std::stoul stops at the colon, so "10030:2" gives option 10030 with item "2", and "20" gives
    // option 20 with an empty item. Read and Change follow the pointer at once, so the number has
    // to be one that FindOption knows.
    static std::pair<const OptionRow*, std::string> Find(const std::string& words) {
        const SIZE_T nColon = words.find(':');
        return {FindOption(std::stoul(words)), nColon == words.npos ? "" : words.substr(nColon + 1)};
    }
    // The reference only binds and nothing is moved out here. That is why a test can pass a
    // temporary from Open() as well as a named object with std::move, and go on using the named
    // one.
    static std::string Read(PrinterOptions&& options, const std::string& words) {
        const auto [pOption, item] = Find(words);
        return options.Read(*pOption, item);
    }
    // A std::runtime_error counts as a refusal and becomes false. Other exceptions, such as
    // std::invalid_argument from std::stoul, pass through and fail the test.
    static bool Change(PrinterOptions&& options, const std::string& words, const char* szValue) try {
        const auto [pOption, item] = Find(words);
        options.Change(*pOption, item, szValue);
        return true;
    } catch (const std::runtime_error&) { return false; }

    std::unique_ptr<PrinterDriver> m_pDriver;
};

std::vector<std::string> Split(const std::string& words, Parts eParts) {
    std::vector<std::string> parts;
    if (eParts == Parts::One) return {words};
    // The shift binds tighter than &, so "3" becomes "1", "1" and thirty times "0".
    if (eParts == Parts::Bits)
        for (int nBit = 0; nBit < 32; ++nBit) parts.push_back(std::to_string(std::stoul(words) >> nBit & 1));
    // For Bits the stream is empty, so the loop adds nothing to the 32 elements. With Each,
    // "4,1,5" gives "4", "1" and "5".
    std::istringstream all(eParts == Parts::Each ? words : "");
    for (std::string part; std::getline(all, part, ',');) parts.push_back(part);
    return parts;
}

// A merge of three states: the parts that mine changed against former win, and the rest stays as
// the other left it. With option 20 read back as typed, former "1,0,0", other "4,1,5" and mine
// "2,0,1" must end as "2,1,1".
TEST_F(TwoWhoChange, WhoComesLaterIsObeyed) {
    constexpr int ROUNDS = 2;
    std::mt19937 random(5);
    const StoredValues before = StoredValues::ReadAll();
    for (const Choices& choices : CHOICES)
        for (int nRound = 0; nRound < ROUNDS && choices.values.size() >= 3; ++nRound) {
            std::vector<const char*> values = choices.values;
            std::ranges::shuffle(values, random);
            const char *const szFormer = values[0], *const szMine = values[1], *const szOther = values[2];
            const auto read = [&](PrinterOptions&& options) { return Split(Read(std::move(options), choices.szOption), choices.eParts); };
            Prepare(choices);
            EXPECT_TRUE(Change(Open(), choices.szOption, szFormer)) << choices.szOption << "=" << szFormer;
            // Taken as it is read back, not as typed, so that a different spelling doesn't pass
            // for a change.
            const auto former = read(Open());
            // Both are opened before either changes anything, so neither starts from the other's
            // choice.
            PrinterOptions mine = Open(), other = Open();
            EXPECT_TRUE(Change(std::move(other), choices.szOption, szOther)) << choices.szOption << "=" << szOther;
            auto expected = read(std::move(other));
            EXPECT_TRUE(Change(std::move(mine), choices.szOption, szMine)) << choices.szOption << "=" << szMine;
            const auto chosen = read(std::move(mine));
            // A part that mine shows as it was before is one it didn't touch, so there the other's
            // part stays expected. All three lists need the same length.
            for (SIZE_T n = 0; n < chosen.size(); ++n)
                if (chosen[n] != former[n]) expected[n] = chosen[n];
            EXPECT_EQ(read(Open()), expected) << choices.szOption << ": from " << szFormer << " to " << szMine << ", while another made it "
                                              << szOther;
            // Each round starts from the same stored values, or one option's choices would carry
            // over into the next.
            before.Restore();
        }
}

// Unless the two can't be had together.
TEST_F(TwoWhoChange, NobodyUndoesAnotherOption) {
    constexpr int ROUNDS = 50;
    std::mt19937 random(7);
    // decltype(auto) hands back a reference into the list, not a copy. The comparison of addresses
    // below depends on it to see that the same option was picked twice.
    const auto pick = [&](const auto& list) -> decltype(auto) { return list[random() % std::size(list)]; };
    const StoredValues before = StoredValues::ReadAll();
    for (int nRound = 0; nRound < ROUNDS; ++nRound) {
        const Choices &mine = pick(CHOICES), &other = pick(CHOICES);
        if (&mine == &other) continue;
        Prepare(mine);
        Prepare(other);
        const char *const szMine = pick(mine.values), *const szOther = pick(other.values);
        const auto readBoth = [&] { return std::vector{Read(Open(), mine.szOption), Read(Open(), other.szOption)}; };
        const std::string former = Read(Open(), mine.szOption);
        // Opened before the other's change and used after it, so this one has to cope with a
        // change made in between.
        PrinterOptions first = Open();
        const bool bOther = Change(Open(), other.szOption, szOther);
        const std::string otherAlone = Read(Open(), other.szOption);
        // Holds the other's change but not mine. From here mine is made a second time, by a
        // program that opens later.
        const StoredValues changed = StoredValues::ReadAll();
        // True only if the choice was accepted and made a difference. Choosing what stood already
        // proves nothing here, because it can't be told from not choosing.
        const bool bMine = Change(std::move(first), mine.szOption, szMine) && Read(std::move(first), mine.szOption) != former;
        const auto besideEachOther = readBoth();
        changed.Restore();
        // Change comes first in the condition, so it runs in any case. The results are compared
        // only if both choices were accepted and mine is accepted after the other's too.
        if (Change(Open(), mine.szOption, szMine) && bMine && bOther) {
            auto oneAfterTheOther = readBoth();
            // Two outcomes pass for the other option: its value untouched, or the value that the
            // sequence gives. A third one fails.
            if (besideEachOther[1] == otherAlone) oneAfterTheOther[1] = otherAlone;   // what an option switches off by the way may stay
            EXPECT_EQ(besideEachOther, oneAfterTheOther)
                << mine.szOption << "=" << szMine << " beside " << other.szOption << "=" << szOther;
        }
        before.Restore();
    }
}

// Each changes them as they are when it is its turn, whatever the case in which the printer's name was typed.
TEST_F(TwoWhoChange, WaitForEachOther) {
    PrinterDriver first("sample colour");
    // The second thread runs and is joined inside the callback, so the first driver keeps its turn
    // the whole time and the second one's wait has to end in an exception.
    first.ChangeUserSettings([&] {
        std::thread([] {
            PrinterDriver second("Sample COLOUR");
            host::Settings().timeScale = 0.001;   // they are waited for to the end
            EXPECT_THROW(second.ChangeUserSettings([&] { return second.GetUserSettings(); }), std::runtime_error);
        }).join();
        return first.GetUserSettings();
    });
}

// Another program changes option 2 after first was opened. Then first changes a different option,
// and the other's 9 must remain, not the value that stood when first was opened.
TEST_F(TwoWhoChange, WhatOnePaperNeedsUndoesNoPrintSize) {
    const StoredValues before = StoredValues::ReadAll();
    constexpr struct {
        const char *szFormer, *szOption, *szValue;
    } CASES[] = {{"0", "1", "28,0,0"}, {"0", "26", "1"}, {"28", "6", "14"}};   // cassette 1 doesn't take envelopes
    for (const auto& [szFormer, szOption, szValue] : CASES) {
        // The case with former "28" sets option 6 to 14, so it has to start from 7 for that to be
        // a change. The others start from 14.
        EXPECT_TRUE(Change(Open(), "6", *szFormer == '0' ? "14" : "7"));
        EXPECT_TRUE(Change(Open(), "2", szFormer));
        PrinterOptions first = Open();
        EXPECT_TRUE(Change(Open(), "2", "9"));
        EXPECT_TRUE(Change(std::move(first), szOption, szValue)) << szOption;
        EXPECT_EQ(Read(Open(), "2"), "9") << szOption;
        before.Restore();
    }
}

}   // namespace
