/*
 * Runs the spoolhost program through the shell as a process of its own and checks its exit code,
 * output and errors. The fixture gives each test a temporary folder with a root of its own; many
 * tests run `install` there first, and what one command stores in the root the next one reads.
 * Between host::Start and host::Stop some tests open the same root in their own process, to read a
 * value or add a port or a queue, and others rewrite the table from which devices answer. Text put
 * before the command supplies input, limits, rights, a language or a display.
 */
#include <gtest/gtest.h>
#include <pty.h>
#include <signal.h>
#include <sys/wait.h>
#include <termios.h>
#include <unistd.h>
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>
#include "common/DriverKey.h"
#include "host/Installation.h"
#include "platform/graphics.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "samples/agent/SnmpAgent.h"
#include "tests/Folders.h"
#include "tests/SmallDevice.h"

namespace fs = std::filesystem;

namespace {

// The result of one run, copied out of the files, so it stays valid when the next run overwrites
// them.
struct Outcome {
    int code;
    std::string output, errors;
};

// Holds the folder and the helpers that tests share. The runs of one test write to the same two
// files for output and errors, so `Run` can't be used twice at once; tests that need several
// programs side by side build their own command and start it with std::system.
class Spoolhost : public testing::Test {
protected:
    // mkdtemp puts the random letters into the string itself, which is why it needs a buffer that
    // may be written. The root is only named here, not created: some tests check that a refused
    // command doesn't create it.
    Spoolhost() {
        std::string folder = fs::temp_directory_path() / "spoolhost-XXXXXX";
        m_folder = mkdtemp(folder.data());
        m_root = m_folder / "root";
    }
    // A test that takes write permission away from the root has to give it back before it ends, or
    // the files in there can't be removed.
    ~Spoolhost() override { fs::remove_all(m_folder); }

    // In English, and without a display, on which a prompt would wait for somebody; a wrapper may set both.
    Outcome Run(const std::string& arguments, const std::string& wrapper = "") const {
        const fs::path output = m_folder / "output", errors = m_folder / "errors";
        // The wrapper stands directly before the program, so it has to end with a space, a
        // semicolon or a pipe. With "printf 'x' | " the redirections still belong to the program,
        // as the last part of the pipe; with "LC_ALL=de_DE " the variable overrides the exported
        // one for this program alone.
        const std::string command = "unset DISPLAY WAYLAND_DISPLAY; export LC_ALL=C; " + wrapper + "'" + SPOOLHOST + "' --root '" +
                                    m_root.string() + "' " + arguments + " >" + output.string() + " 2>" + errors.string();
        const int status = std::system(command.c_str());
        // std::system returns a wait status, from which the exit code has to be extracted. The -1
        // stands for a shell that was itself ended by a signal, and equals no code that a program
        // can exit with.
        return {WIFEXITED(status) ? WEXITSTATUS(status) : -1, ReadFile(output), ReadFile(errors)};
    }

    // For `Run`, with a display of its own: what is to be done there once the preferences are open. $window is their window, $host
    // the program. The display stays as it is when a client leaves: one that starts over refuses those that come meanwhile. Its number
    // is made of the shell's: two tests that look for a free one at the same time may find the same.
    std::string OnADisplay(const std::string& deeds) const {
        const fs::path script = m_folder / "display.sh";
        // "$@" is the program with its arguments, which `Run` appends after the script's name.
        // `kill -0` sends no signal but asks whether the program still runs, so one that fails
        // before it opens a window ends the loop with code 1 instead of leaving it to the timeout.
        std::ofstream(script) << R"(
"$@" &
host=$!
until window=$(xdotool search --onlyvisible --name "Printing Preferences" 2>/dev/null); do
    kill -0 $host 2>/dev/null || exit 1
    sleep 0.1
done
)" << deeds;
        // For a shell with the process number 123456 the search for a display starts at 100 +
        // 123456 % 50000 = 23556; -a goes on to the next number if that one is taken. The timeout
        // ends a run whose window or key press never comes.
        return "timeout 60 xvfb-run -n $((100 + $$ % 50000)) -a -s '-noreset -screen 0 1280x1024x24' sh " + script.string() + " ";
    }

    // The path is worked out while the host is started on this root, and the host is stopped again
    // before a test starts the program on it.
    fs::path GetDeviceTable() const {   // what the devices of the sample network answer
        host::Start(m_root, m_root / "store.db");
        const fs::path table = PlatformPath(DRIVER_FOLDER + host::Text(u"QvDiscover.txt"));
        host::Stop();
        return table;
    }

    // Some of the sample network take seconds for each answer.
    void HurrySlowDevices(const std::string& delay = "0") const {
        const fs::path table = GetDeviceTable();
        // The old table has to be read completely before the next line opens the same file for
        // writing, which empties it.
        std::istringstream lines(ReadFile(table));
        std::ofstream hurried(table);
        for (std::string line; std::getline(lines, line);) {
            const std::size_t slow = line.find(" delay ");
            hurried << (slow == line.npos ? line : line.substr(0, slow) + " delay " + delay) << "\n";
        }
    }

    // A file that is missing or empty gives an empty string, not an error. Callers that need
    // content check it themselves, for example by the signature at the start of a PNG.
    static std::string ReadFile(const fs::path& path) {
        std::ostringstream text;
        text << std::ifstream(path).rdbuf();
        return text.str();
    }

    // The picture of a page.
    std::string Print(const std::string& arguments) const {
        // Each call overwrites the same file and returns its bytes, so tests compare pictures byte
        // by byte. After a failed print the bytes could be those of the page before; the
        // expectation on the code makes this visible.
        const fs::path file = m_folder / "page.png";
        const Outcome outcome = Run("print 'Sample Colour' " + arguments + " --page " + file.string());
        EXPECT_EQ(outcome.code, 0) << outcome.errors;
        return ReadFile(file);
    }

    // One sentence on one line that names the culprit, and nothing that looks like a success.
    static void ExpectFailure(const Outcome& outcome, int code, const std::string& culprit) {
        // Callers expect 2 where the words of the command line are refused, such as copies=1000,
        // and 1 where something fails later, such as a file that can't be read.
        EXPECT_EQ(outcome.code, code);
        EXPECT_EQ(outcome.output, "");
        EXPECT_TRUE(outcome.errors.starts_with("spoolhost: ")) << outcome.errors;
        // Exactly one line break: a second message, or a report from a library, would fail here
        // even if the first line is right.
        EXPECT_EQ(std::ranges::count(outcome.errors, '\n'), 1) << outcome.errors;
        EXPECT_NE(outcome.errors.find(culprit), std::string::npos) << outcome.errors;
    }

    fs::path m_folder, m_root;
};

TEST_F(Spoolhost, DemoLeavesARootThatOtherCommandsWorkOn) {
    const Outcome demo = Run("demo");
    ASSERT_EQ(demo.code, 0) << demo.errors;
    EXPECT_NE(demo.output.find("Sample Colour"), std::string::npos);
    for (const char* part :
         {"unloads cleanly", "-> 10392 bytes", "PageMediaSize=psk:ISOA4", "and back     paper A4, orientation landscape", "upgraded"})
        EXPECT_NE(demo.output.find(part), std::string::npos) << part;
    // The width is limited from the printer's heading to the end of the output; what comes before
    // may be longer. Without the heading, find would return npos and substr would throw, which
    // fails the test too.
    std::istringstream lines(demo.output.substr(demo.output.find("Sample Colour\n")));
    for (std::string line; std::getline(lines, line);) EXPECT_LE(line.size(), 100u) << line;
    // The root that the demo left behind is complete: a library loads without `install`, and
    // `install` also succeeds on top of it.
    EXPECT_EQ(Run("load").code, 0);
    EXPECT_EQ(Run("install").code, 0);
}

TEST_F(Spoolhost, InstallingAgainKeepsTheSecretsOfStoredPasswords) {
    // Reads the value in the test's own process. The store is closed again with host::Stop before
    // the next `install` opens it, and the copy holds just cbPad bytes, so a pad of another length
    // would differ as well.
    const auto readPad = [this] {
        host::Start(m_root, m_root / "store.db");
        BYTE abPad[32] = {};
        DWORD cbPad = sizeof abPad;
        EXPECT_EQ(ReadDriverValue("ScramblerPad", abPad, &cbPad), 0);
        host::Stop();
        return host::Bytes(abPad, abPad + cbPad);
    };
    ASSERT_EQ(Run("install").code, 0);
    const host::Bytes pad = readPad();
    ASSERT_EQ(Run("install").code, 0);
    // Passwords stored under the first pad could no longer be read if the second installation made
    // a new one.
    EXPECT_EQ(readPad(), pad);
}

TEST_F(Spoolhost, ListsWhatAModelDescriptionSays) {
    const Outcome colour = Run("model '" + MODULE_FOLDER + "/SMPC1412.XML'");
    EXPECT_EQ(colour.code, 0) << colour.errors;
    for (const char* fact : {"16 paper sizes", "family 4, number 12", "PCL XL, PCL 5c", "ColorDevice", "297 x 420", "1200 x 1200 dpi"})
        EXPECT_NE(colour.output.find(fact), std::string::npos) << fact;

    const fs::path broken = m_folder / "broken.XML";
    // Well-formed XML without the expected section, so the message must come from checking the
    // content and not from the parser.
    std::ofstream(broken) << "<models><model><PDL/></model></models>";
    ExpectFailure(Run("model " + broken.string()), 1, "the section \"Device_Options\" is missing");
    ExpectFailure(Run("model /none.XML"), 1, "/none.XML can't be read");
}

TEST_F(Spoolhost, PrintsWithPlugIns) {
    const std::string plugIn = FindInBuild("plugins/BothSides.dll"), print = "print 'Sample Colour'";
    ASSERT_EQ(Run("install").code, 0);
    // The plug-in's effect is visible in the printed settings: duplex is off without it and long
    // with it. The later steps use this line to tell whether it is at work.
    EXPECT_NE(Run(print).output.find("duplex       off\n"), std::string::npos);
    const Outcome installed = Run("plugin 'Sample Colour' '" + plugIn + "'");
    ASSERT_EQ(installed.code, 0) << installed.errors;
    for (const char* file : {"BothSides.dll", "Refused.dll"}) {   // the first one's file stays as it is
        fs::copy_file(TEST_MODULE_FOLDER + "/TooNew.dll", m_folder / file);
        // The refused copies have different names on purpose: one bears the name of the plug-in
        // that is already installed, the other a name that is new to the printer.
        ExpectFailure(Run("plugin 'Sample Colour' '" + (m_folder / file).string() + "'"), 1, "it is no plug-in for this driver");
    }
    // Duplex is still long after both refusals, so the file of the installed plug-in wasn't
    // replaced by the refused one of the same name.
    EXPECT_NE(Run(print).output.find("duplex       long\n"), std::string::npos);
    EXPECT_EQ(Run("plugin 'Sample Colour' BothSides.dll --remove").code, 0);
    EXPECT_NE(Run(print).output.find("duplex       off\n"), std::string::npos);
    // Three ways not to be installed: removed a moment ago, refused before, and not tried at all.
    for (const char* file : {"BothSides.dll", "Refused.dll", "Never.dll"})
        ExpectFailure(Run("plugin 'Sample Colour' --remove " + std::string(file)), 1, "it isn't installed");
    // The driver's own files are turned away both as a new plug-in and for removal, and the second
    // name is written in small letters, so case makes no difference.
    for (const std::string& own : {"'" + MODULE_FOLDER + "/QVPd60_X.dll'", std::string("qvfs60_x.dll --remove")})
        ExpectFailure(Run("plugin 'Sample Colour' " + own), 1, "the driver's own files");
    EXPECT_EQ(Run(print).code, 0);
}

TEST_F(Spoolhost, RemovesADamagedPlugInByItsFilesName) {
    ASSERT_EQ(Run("install").code, 0);
    const fs::path file = m_root / "C/Windows/System32/spool/drivers/ARM64/3/BothSides.dll";
    // A file cut to 1000 bytes and an empty one. Each round installs the plug-in again, because
    // the round before ended with its removal.
    for (const std::uintmax_t size : {1000, 0}) {
        ASSERT_EQ(Run("plugin 'Sample Colour' '" + FindInBuild("plugins/BothSides.dll") + "'").code, 0);
        fs::resize_file(file, size);
        // With the damaged file in place the job fails rather than being printed without the
        // plug-in; after the removal it must work again.
        EXPECT_EQ(Run("print 'Sample Colour'").code, 1) << size;
        // The name is given in small letters although the file was installed as BothSides.dll, and
        // the file can't be loaded any more, so the removal has to get by with the name alone.
        const Outcome removed = Run("plugin 'Sample Colour' bothsides.dll --remove");
        EXPECT_EQ(removed.code, 0) << removed.errors;
        EXPECT_EQ(Run("print 'Sample Colour'").code, 0) << size;
        ExpectFailure(Run("plugin 'Sample Colour' BothSides.dll --remove"), 1, "it isn't installed");
    }
}

TEST_F(Spoolhost, PrintsWithPlugInsWhoseNamesTheCodePageHas) {
    const auto install = [this](const std::string& name) {
        fs::copy_file(FindInBuild("plugins/BothSides.dll"), m_folder / name);
        return Run("plugin 'Sample Colour' '" + (m_folder / name).string() + "'");
    };
    ASSERT_EQ(Run("install").code, 0);
    // The dash is no ASCII character but exists in the driver's code page, so this name can be
    // stored. The Cyrillic letters of the next one don't exist there, and it is refused instead of
    // being stored with substitutes.
    EXPECT_EQ(install("Stamp – 2.dll").code, 0);
    ExpectFailure(install("Штамп.dll"), 1, "code page");
    EXPECT_NE(Run("print 'Sample Colour'").output.find("duplex       long\n"), std::string::npos);
    EXPECT_EQ(Run("plugin 'Sample Colour' 'Stamp – 2.dll' --remove").code, 0);
    EXPECT_NE(Run("print 'Sample Colour'").output.find("duplex       off\n"), std::string::npos);
}

TEST_F(Spoolhost, KeepsTheUsersPreferencesForTheNextProcess) {
    ASSERT_EQ(Run("install").code, 0);
    // Names and values are taken without regard to case, and printed in one spelling: "Paper=a3"
    // comes back as "paper        A3".
    const Outcome change = Run("preferences 'Sample Colour' Paper=a3 duplex=long copies=3 collate=no colour=no 'source=Cassette 2'");
    ASSERT_EQ(change.code, 0) << change.errors;
    const Outcome next = Run("preferences 'Sample Colour'");
    // The command that changes prints the same full list as one that only reads, so equal output
    // means that the next process found each change.
    EXPECT_EQ(next.output, change.output);
    for (const char* line : {"paper        A3\n", "duplex       long\n", "copies       3\n", "collate      no\n", "colour       no\n",
                             "source       Cassette 2\n", "orientation  portrait\n"})
        EXPECT_NE(next.output.find(line), std::string::npos) << line << next.output;
    // The copies were set for the colour printer only; the other printer still has one.
    EXPECT_NE(Run("preferences 'Sample Mono'").output.find("copies       1\n"), std::string::npos);
}

TEST_F(Spoolhost, KeepsWhatAUserSetsSideBySide) {
    ASSERT_EQ(Run("install").code, 0);
    std::string commands;
    // Six programs start at the same time and each changes one setting. If one of them read the
    // settings, changed its own and wrote the whole back without a lock, the change of another
    // would be lost.
    for (const char* change :
         {"preferences 'Sample Colour' paper=A4", "preferences 'Sample Colour' copies=7", "preferences 'Sample Colour' colour=no",
          "preferences 'Sample Colour' orientation=landscape", "sheet 'Sample Colour' --set 'Both sides=Turn at the long edge' --ok",
          "sheet 'Sample Colour' --set 'Resolution=1200 dpi' --ok"})
        commands += std::string("'") + SPOOLHOST + "' --root '" + m_root.string() + "' " + change + " >/dev/null & ";
    // `wait` without arguments returns 0 whatever became of the programs, so this line only makes
    // sure that they have ended. Whether they succeeded shows in the settings below.
    ASSERT_EQ(std::system((commands + "wait").c_str()), 0);
    const std::string settings = Run("preferences 'Sample Colour'").output;
    for (const char* kept :
         {"paper        A4", "copies       7", "colour       no", "orientation  landscape", "duplex       long", "1200 dpi"})
        EXPECT_NE(settings.find(kept), std::string::npos) << kept << "\n" << settings;
}

TEST_F(Spoolhost, TakesPaperOfAnySize) {
    ASSERT_EQ(Run("install").code, 0);
    // Width and length are listed only while the paper is Custom.
    EXPECT_EQ(Run("preferences 'Sample Colour'").output.find("width"), std::string::npos);
    ASSERT_EQ(Run("preferences 'Sample Colour' paper=Custom width=200 length=301").code, 0);
    const std::string custom = Run("preferences 'Sample Colour'").output;
    EXPECT_TRUE(custom.starts_with("paper        Custom\nwidth        200\nlength       301\n")) << custom;
    // A width outside the range is wrong in itself and gives code 2. In the next line the width is
    // a good one, but A4 leaves no room for it, which gives code 1.
    ExpectFailure(Run("preferences 'Sample Colour' width=90"), 2, "98 to 320");
    ExpectFailure(Run("preferences 'Sample Colour' paper=A4 width=200"), 1, "width=200");
    ASSERT_EQ(Run("preferences 'Sample Colour' paper=A4").code, 0);
    // The width of 200 survives the change to A4 and back, while the length takes the new value
    // 148: what isn't named keeps its last value.
    EXPECT_TRUE(Run("preferences 'Sample Colour' paper=Custom length=148")
                    .output.starts_with("paper        Custom\nwidth        200\nlength       148\n"));

    ASSERT_EQ(Run("sheet 'Sample Colour' --set 'Paper size=Custom' 'Width (mm)=150' 'Length (mm)=250' --ok").code, 0);
    EXPECT_TRUE(Run("preferences 'Sample Colour'").output.starts_with("paper        Custom\nwidth        150\nlength       250\n"));
    // The sheet refuses the same contradiction as the command line, here as a setting that the
    // other settings rule out.
    ExpectFailure(Run("sheet 'Sample Colour' --set 'Paper size=A4' 'Width (mm)=150'"), 1, "other settings");

    // A size with a name of its own is stored for the printer, and from then on the name can be
    // chosen as paper. The umlauts are in the code page; the character of the last line isn't, and
    // the message has to show it unchanged.
    EXPECT_NE(Run("option 'Sample Colour' 16=Gr\u00F6\u00DFe,150,250").output.find(" Gr\u00F6\u00DFe,150,250 "), std::string::npos);
    const std::string stored = Run("preferences 'Sample Colour' paper=Gr\u00F6\u00DFe").output;
    EXPECT_TRUE(stored.starts_with("paper        Gr\u00F6\u00DFe\n")) << stored;
    ExpectFailure(Run("option 'Sample Colour' 16=\u7D19,150,250"), 2, "\u7D19");
}

TEST_F(Spoolhost, TellsWhichPreferencesThereAre) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string before = Run("preferences 'Sample Colour'").output;
    // The good copies=2 before the wrong word must not be kept either; the comparison at the end
    // of the test covers this and the following refusals.
    ExpectFailure(Run("preferences 'Sample Colour' copies=2 papr=A4"), 2, "'papr'; there are paper, width, length, orientation");
    ExpectFailure(Run("preferences 'Sample Colour' copies=2 paper=A9"), 2, "Letter, Legal");
    ExpectFailure(Run("preferences 'Sample Colour' copies=1000"), 2, "1 to 999");
    ExpectFailure(Run("preferences 'Sample Colour' duplex"), 2, "off, long, short");
    ExpectFailure(Run("preferences 'Sample Mono' media=Plain"), 2, "no 'media'");
    ExpectFailure(Run("preferences 'Sample Mono' duplex=long"), 1, "duplex=long");   // its duplex unit isn't installed
    // Each value exists on this printer, only the pair doesn't fit: these media and envelopes
    // can't be printed on both sides. The message names the setting that has to give way.
    ExpectFailure(Run("preferences 'Sample Colour' media=Transparency duplex=long"), 1, "duplex=long");
    ExpectFailure(Run("preferences 'Sample Colour' 'paper=Envelope DL' duplex=short"), 1, "duplex=short");
    // The beginning of a name isn't enough to choose a printer, even where it fits several; the
    // message lists the full names instead.
    ExpectFailure(Run("preferences Sample"), 1, "There is no printer 'Sample'; there are '");
    EXPECT_EQ(Run("preferences 'Sample Colour'").output, before);
}

TEST_F(Spoolhost, ChangesOptionsByNumberForEverybody) {
    ASSERT_EQ(Run("install").code, 0);
    // True if the command succeeds and its output holds the value. The spaces around many of the
    // expected values keep a longer number from passing for them.
    const auto tells = [&](const std::string& words, const std::string& value) {
        const Outcome outcome = Run("option 'Sample Colour' " + words);
        return outcome.code == 0 && outcome.output.find(value) != std::string::npos;
    };
    // Two members are given and three come back: what isn't given is filled in.
    EXPECT_TRUE(tells("20=4,1", " 4,1,12 "));
    EXPECT_TRUE(tells("22=2 --json", "{\"number\": 22, \"name\": \"Duplex\", \"value\": \"2\""));
    // The number after the colon picks one entry of a list and comes back as its second member;
    // the empty first member is shown as 0.
    EXPECT_TRUE(tells("3117:3=,Support", " 0,3,Support "));
    // The ticket shows that option 22, set to 2 above, really reaches the driver's settings and is
    // not just printed back.
    EXPECT_NE(Run("ticket 'Sample Colour'").output.find("TwoSidedLongEdge"), std::string::npos);
    EXPECT_TRUE(tells("3105=s3cret", "(hidden)"));
    EXPECT_TRUE(tells("81=2", " 2 ") && tells("83=Gr\u00F6\u00DFe", " Gr\u00F6\u00DFe "));
    EXPECT_NE(Run("ticket 'Sample Colour'").output.find(">Gr\u00F6\u00DFe<"), std::string::npos);

    const std::string all = Run("option 'Sample Colour'").output;
    EXPECT_NE(all.find("in a job only"), std::string::npos);
    // The password must not turn up in the full list either, only in the command that set it.
    EXPECT_EQ(all.find("s3cret"), std::string::npos);
    // While the password of option 3105 is set, this option is closed. The next line gives the
    // same password again to remove it, since the steps after it change options too.
    ExpectFailure(Run("option 'Sample Colour' 3123=1"), 1, "administrator");
    EXPECT_TRUE(tells("3105=s3cret", " "));   // the same once more removes it
    // The second call leaves the account out, and the print below is still charged to 1234, so
    // members that are left out keep their stored value.
    EXPECT_TRUE(tells("3109=1,1234", " 1 ") && tells("3109=1", " 1 "));
    EXPECT_NE(Run("print 'Sample Colour'").output.find("charged to   account 1234\n"), std::string::npos);
    ExpectFailure(Run("option 'Sample Colour' 3=x"), 2, "'x'");
    ExpectFailure(Run("option 'Sample Colour' 3="), 2, "needs a value");
    ExpectFailure(Run("option 'Sample Colour' 17"), 2, "'17'");
    ExpectFailure(Run("option 'Sample Colour' 3:1"), 2, "Option 3 ");
    ExpectFailure(Run("option 'Sample Colour' 3003:99"), 1, "no such device");
    ExpectFailure(Run("option 'Sample Colour' 12=1"), 2, "12");
}

// Whoever looks at the computer's processes would see one that stands on the command line.
TEST_F(Spoolhost, AsksForPasswordsAmongAnOptionsMembers) {
    ASSERT_EQ(Run("install").code, 0);
    const auto set = [&](const std::string& value, const std::string& typed) {
        // The text becomes printf's format, so a percent sign in it would not arrive as typed.
        return Run("option 'Sample Colour' --ask-password '" + value + "'", "printf '" + typed + "' | ");
    };
    for (const char* value : {"85=1,12", "3006=Sales,anna,0012", "3106=2,,,admin,,1,1", "3111=1,anna", "3116=anna,,anna"}) {
        // The typed password holds a comma, which would separate members in a value on the command
        // line. At the prompt it belongs to the password.
        const Outcome outcome = set(value, "Pfirsich,7\n");
        EXPECT_EQ(outcome.code, 0) << value << outcome.errors;
        EXPECT_EQ((outcome.output + outcome.errors).find("Pfirsich"), std::string::npos) << value;
        // With empty input no password can be read, and the command has to fail instead of storing
        // an empty one.
        ExpectFailure(set(value, ""), 1, "password");
    }
    // Two entries lead to two questions. The second answer is an empty line, which is accepted,
    // unlike the missing line above.
    EXPECT_EQ(set("3006=Sales,anna,0012;Service,bert,0013", "one\n\n").code, 0);
    ExpectFailure(Run("option 'Sample Colour' --ask-password 85"), 2, "--ask-password");
}

TEST_F(Spoolhost, PrintsTheTicketOfSettingsWithoutKeepingThem) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string before = Run("preferences 'Sample Colour'").output;
    const Outcome ticket = Run("ticket 'Sample Colour' paper=A3 copies=3 orientation=landscape");
    ASSERT_EQ(ticket.code, 0) << ticket.errors;
    // The line breaks on both sides of a pattern fix whole lines, and with them the indentation,
    // so a ticket on a single line would not pass.
    for (const char* line : {"\n    <psf:Option name=\"psk:ISOA3\">\n", "\n    <psf:Value xsi:type=\"xsd:integer\">3</psf:Value>\n",
                             "\n    <psf:Option name=\"psk:Landscape\"/>\n", "\n</psf:PrintTicket>\n"})
        EXPECT_NE(ticket.output.find(line), std::string::npos) << line << ticket.output;
    // The settings on the command line went into the ticket only; the stored preferences are as
    // before.
    EXPECT_EQ(Run("preferences 'Sample Colour'").output, before);
    ExpectFailure(Run("ticket 'Sample Colour' copies=1000"), 2, "1 to 999");
}

TEST_F(Spoolhost, PrintsWhatAPrinterOffers) {
    ASSERT_EQ(Run("install").code, 0);
    const Outcome capabilities = Run("printcaps 'Sample Colour'");
    ASSERT_EQ(capabilities.code, 0) << capabilities.errors;
    for (const char* line :
         {"\n  <psf:Feature name=\"psk:PageMediaSize\">\n", "\n    <psf:Option name=\"psk:ISOA3\" constrained=\"psk:None\">\n",
          "\n        <psf:Value xsi:type=\"xsd:string\">Cassette 2</psf:Value>\n", "\n</psf:PrintCapabilities>\n"})
        EXPECT_NE(capabilities.output.find(line), std::string::npos) << line;
    ExpectFailure(Run("printcaps Nowhere"), 1, "'Nowhere'");
}

TEST_F(Spoolhost, TellsWhatAPrinterCanDo) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string colour = Run("capabilities 'Sample Colour'").output;
    for (const char* part : {"A3 (297 x 420 mm)", "Cassette 4", "Folding unit tray", "Cardstock", "1200 x 1200 dpi", "staple", "up to 999"})
        EXPECT_NE(colour.find(part), std::string::npos) << part;
    const std::string mono = Run("capabilities 'Sample Mono' --json").output;
    // The sizes of the two parts, 220 public bytes and 10172 of the driver's own, add up to the
    // 10392 bytes that other tests expect for a whole device mode.
    for (const char* part : {"{\"id\": 9, \"name\": \"A4\", \"width_mm\": 210, \"height_mm\": 297}", "\"media_types\": []", "[600, 600]",
                             "\"color\": false", "\"extra\": 10172", "\"size\": 220"})
        EXPECT_NE(mono.find(part), std::string::npos) << part;
    // Without the installed devices the trays and the stapler that belong to them disappear from
    // what the printer offers.
    ASSERT_EQ(Run("option 'Sample Colour' 3005=0").code, 0);
    for (const char* gone : {"Cassette 4", "Folding unit tray", "staple"})
        EXPECT_EQ(Run("capabilities 'Sample Colour'").output.find(gone), std::string::npos) << gone;
    ExpectFailure(Run("capabilities Nowhere"), 1, "'Nowhere'");
}

TEST_F(Spoolhost, ConvertsSavedSettings) {
    ASSERT_EQ(Run("install").code, 0);
    DEVMODEW saved{};   // of a program that knows the public fields only
    saved.dmSpecVersion = 0x401;
    saved.dmSize = sizeof saved;
    // Only paper and copies are marked as valid. Duplex isn't, which is why the conversion below
    // reports it as "(not set) -> off".
    saved.dmFields = DM_PAPERSIZE | DM_COPIES;
    saved.dmPaperSize = DMPAPER_A4;
    saved.dmCopies = 7;
    const fs::path given = m_folder / "given", out = m_folder / "out";
    // Writes the first `size` bytes of the structure, so that the same lambda gives a whole file
    // and one that is cut off.
    const auto write = [&](std::streamsize size) { std::ofstream(given, std::ios::binary).write(reinterpret_cast<char*>(&saved), size); };
    write(sizeof saved);
    const Outcome conversion = Run("convert 'Sample Colour' " + given.string() + " " + out.string());
    ASSERT_EQ(conversion.code, 0) << conversion.errors;
    for (const char* line : {"220 bytes -> 10392 bytes\n", "duplex       (not set) -> off\n"})
        EXPECT_NE(conversion.output.find(line), std::string::npos) << conversion.output;
    const std::string converted = ReadFile(out);
    // The result is the 220 given bytes with the driver's 10172 behind them. The public part
    // stands at the start, so it can be copied back into a DEVMODEW.
    ASSERT_EQ(converted.size(), 10392u);
    DEVMODEW result;
    std::copy_n(converted.data(), sizeof result, reinterpret_cast<char*>(&result));
    EXPECT_EQ(SHORT{result.dmPaperSize}, DMPAPER_A4);
    EXPECT_EQ(SHORT{result.dmCopies}, 7);

    // 100 bytes end in the middle of a structure that says it has 220.
    write(100);
    ExpectFailure(Run("convert 'Sample Colour' " + given.string() + " " + out.string()), 1, "no whole device mode");
}

TEST_F(Spoolhost, PrintsAJobThatNeedsAnAccountCode) {
    ASSERT_EQ(Run("install").code, 0);
    ASSERT_EQ(Run("accounts 'Sample Colour' ask=code").code, 0);
    ExpectFailure(Run("accounts 'Sample Colour' add code 123456789"), 2, "1 to 8 digits");
    ExpectFailure(Run("accounts 'Sample Colour' remove code 77"), 1, "no code '77'");
    // 0xFC alone is an umlaut in a one-byte code page but no valid UTF-8. The next line sends the
    // same byte, octal 374, as a typed password, so both ways in are covered.
    ExpectFailure(Run("accounts 'Sample Colour' add code 12 'J\xFCrgen'"), 2, "UTF-8");
    ExpectFailure(Run("accounts 'Sample Colour' add login berta", "printf 'gr\\374n\n' | "), 2, "UTF-8");
    // Asking for a code opens a prompt, and without a display nobody can answer it. The job has to
    // end with a hint to --code instead of waiting.
    const Outcome unanswered = Run("print 'Sample Colour'");
    EXPECT_EQ(unanswered.code, 1);
    EXPECT_NE(unanswered.errors.find("--code answers it"), std::string::npos) << unanswered.errors;
    const Outcome answered = Run("print 'Sample Colour' --code 1234567");
    EXPECT_EQ(answered.code, 0) << answered.errors;
    EXPECT_NE(answered.output.find("charged to   account 1234567\n"), std::string::npos) << answered.output;
}

TEST_F(Spoolhost, AddsUsersToAnAccountCode) {
    ASSERT_EQ(Run("install").code, 0);
    ASSERT_EQ(Run("option 'Sample Colour' 3117:1234=,Sales").code, 0);
    // The user anna is added twice but listed once, and adding users leaves the name "Sales" of
    // the entry untouched.
    for (const char* user : {"anna", "bert", "anna"}) ASSERT_EQ(Run("accounts 'Sample Colour' add code 1234 " + std::string(user)).code, 0);
    EXPECT_EQ(Run("accounts 'Sample Colour'").output, "code  1234  anna  bert\n");
    EXPECT_NE(Run("option 'Sample Colour' 3117:1234").output.find("Sales"), std::string::npos);
}

TEST_F(Spoolhost, ChangesAPrintersListsSideBySide) {
    ASSERT_EQ(Run("install").code, 0);
    constexpr int PROGRAMS = 8;
    std::string commands;
    for (int n = 0; n < PROGRAMS; ++n) {
        // Each number starts two programs, one that adds a login and one that adds a code. They
        // all change the same lists of one printer at the same time.
        const std::string start = std::string("'") + SPOOLHOST + "' --root '" + m_root.string() + "' ", number = std::to_string(n);
        commands += "printf 'Pfirsich\n' | " + start + "accounts 'Sample Colour' add login user" + number + " & ";
        commands += start + "option 'Sample Colour' 3117:" + number + "=,Sales >/dev/null & ";
    }
    ASSERT_EQ(std::system((commands + "wait").c_str()), 0);
    const std::string lists = Run("accounts 'Sample Colour'").output;
    // One line for each entry: 8 logins and 8 codes make 16. Fewer lines would mean that one
    // program wrote over the entry of another.
    EXPECT_EQ(std::ranges::count(lists, '\n'), 2 * PROGRAMS) << lists;
}

TEST_F(Spoolhost, ChangesAPrinterInEveryWaySideBySide) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string start = std::string("'") + SPOOLHOST + "' --root '" + m_root.string() + "' ";
    // The hard disk alone makes the difference between the two values: 95 - 31 = 64. Going from no
    // to yes and back shows that a round sets the value and doesn't just find it.
    const std::pair<const char*, const char*> disks[] = {
        {"no", "31"}, {"yes", "95"}, {"no", "31"}};   // and the devices that there are then
    for (const auto& [disk, devices] : disks) {
        std::string commands;
        for (const std::string& command : {"plugin 'Sample Colour' '" + FindInBuild("plugins/BothSides.dll") + "'",
                                           "plugin 'Sample Colour' '" + TEST_MODULE_FOLDER + "/PlugIn.dll'",
                                           std::string("option 'Sample Colour' 3123=1"), std::string("option 'Sample Colour' 3124=1"),
                                           std::string("sheet --properties 'Sample Colour' --set 'Hard disk=") + disk + "' --ok"})
            commands += start + command + " >/dev/null & ";
        ASSERT_EQ(std::system((commands + "wait").c_str()), 0);
        // Five programs changed the printer at once; the three options show whether the changes of
        // `option` and of the sheet both survived.
        for (const auto& [option, value] : {std::pair("3123", "1"), {"3124", "1"}, {"3005", devices}}) {
            const std::string output = Run(std::string("option --json 'Sample Colour' ") + option).output;
            EXPECT_NE(output.find(std::string("\"value\": \"") + value + '"'), std::string::npos) << output;
        }
        // Takes back what the round did, so that the next one starts from the same state. Removing
        // the plug-ins also shows that both were installed, since removing one that isn't there
        // fails.
        for (const char* option : {"3123", "3124"}) EXPECT_EQ(Run(std::string("option 'Sample Colour' ") + option + "=0").code, 0);
        for (const char* plugIn : {"BothSides.dll", "PlugIn.dll"})
            EXPECT_EQ(Run(std::string("plugin 'Sample Colour' --remove ") + plugIn).code, 0) << plugIn;
    }
}

TEST_F(Spoolhost, AsksOnlyForWhatAModelHas) {
    ASSERT_EQ(Run("install").code, 0);
    // The colour printer accepts each question, while the other has neither codes nor logins. It
    // refuses both to ask for them and to add one.
    for (const std::string question : {"code", "login"}) {
        EXPECT_EQ(Run("accounts 'Sample Colour' ask=" + question).code, 0);
        for (const std::string& change : {"ask=" + question, "add " + question + " 12"})
            ExpectFailure(Run("accounts 'Sample Mono' " + change, "echo Pfirsich | "), 1, "no " + question);
    }
}

TEST_F(Spoolhost, AsksForNoCodeThatTheJobHas) {
    ASSERT_EQ(Run("install").code, 0);
    // Where the option already holds 4711 the job is printed without a question. Without a number
    // the prompt would have to ask, nobody is there to answer, and the code is 1.
    for (const auto& [value, expected] : {std::pair{"3,0,4711", 0}, {"3,1", 1}, {"2,0,4711", 0}, {"2,1", 1}}) {
        ASSERT_EQ(Run(std::string("option 'Sample Colour' 80=") + value).code, 0);
        EXPECT_EQ(Run("print 'Sample Colour'").code, expected) << value;
    }
}

TEST_F(Spoolhost, PrintsUnderALoginAndNeverItsPassword) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string typed = "printf 'Pfirsich7\n' | ";
    const Outcome added = Run("accounts 'Sample Colour' add login berta", typed);
    ASSERT_EQ(added.code, 0) << added.errors;
    EXPECT_EQ(Run("accounts 'Sample Colour'").output, "login berta\n");
    ASSERT_EQ(Run("accounts 'Sample Colour' ask=login").code, 0);
    // Nine digits are one too many, a letter is no digit, and the empty value has none at all.
    for (const std::string code : {"123456789", "12a", "''"}) ExpectFailure(Run("accounts 'Sample Colour' add code " + code), 2, "digits");
    const Outcome printed = Run("print 'Sample Colour' --login berta --ask-password", typed);
    EXPECT_NE(printed.output.find("charged to   login berta\n"), std::string::npos) << printed.output << printed.errors;
    // The password was typed for two commands, and neither may repeat it, in its output or in its
    // messages.
    for (const std::string& text : {added.output, added.errors, printed.output, printed.errors})
        EXPECT_EQ(text.find("Pfirsich7"), std::string::npos) << text;
}

TEST_F(Spoolhost, TakesOnlyLoginsThatThePromptTakes) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string typed = "printf 'Pfirsich7\n' | ", add = "accounts 'Sample Colour' add login ";
    ExpectFailure(Run(add + "\u5C71\u7530", typed), 1, "characters");
    // The limit is 64 characters: 65 are refused here, and 64 are accepted in the next line.
    ExpectFailure(Run(add + std::string(65, 'b'), typed), 1, "too long");
    EXPECT_EQ(Run(add + std::string(64, 'b'), typed).code, 0);
}

TEST_F(Spoolhost, LeavesProtectedAccountsAlone) {
    ASSERT_EQ(Run("install").code, 0);
    ASSERT_EQ(Run("accounts 'Sample Colour' add code 12 anna").code, 0);
    ASSERT_EQ(Run("option 'Sample Colour' 3105=s3cret").code, 0);
    // Each kind of change is refused while the administrator's password is set, even to stop
    // asking. The list at the end can still be read and is unchanged.
    for (const char* change : {"add code 13", "add login berta", "remove code 12", "ask=code", "ask=nothing"})
        ExpectFailure(Run(std::string("accounts 'Sample Colour' ") + change, "echo Pfirsich | "), 1, "administrator's password");
    EXPECT_EQ(Run("accounts 'Sample Colour'").output, "code  12  anna\n");
}

TEST_F(Spoolhost, ShowsTheTextsThatTheDriverAddsToAPage) {
    ASSERT_EQ(Run("install").code, 0);
    // The set holds the bytes of the pictures, so equal ones fall together: eight texts must leave
    // eight pictures. If two scripts were drawn with the same boxes, or a direction had no effect,
    // there would be fewer.
    std::set<std::string> pictures;
    for (const std::string texts :
         {"", "--watermark DRAFT", "--tab 'One||Three'", "--tab 'One||Three' --tab-direction Upright",
          // letters without a font would be the same boxes
          "--watermark \u6A5F\u5BC6", "--watermark \u8349\u7A3F", "--watermark \u0E01\u0E02", "--watermark \u0E04\u0E07"})
        pictures.insert(Print(texts));
    EXPECT_EQ(pictures.size(), 8u);
    // Any element would do; the set's first one is merely the easiest to reach.
    EXPECT_TRUE(pictures.begin()->starts_with("\x89PNG"));
    const Outcome unsaved = Run("print 'Sample Colour' --page " + (m_folder / "missing" / "page.png").string());
    EXPECT_EQ(unsaved.code, 1);
    EXPECT_NE(unsaved.errors.find("Can't write"), std::string::npos) << unsaved.errors;
    ExpectFailure(Run("print 'Sample Colour' --tab '1|2|3|4'"), 2, "three lines");
    ExpectFailure(Run("print 'Sample Colour' --tab One --tab-direction sideways"), 2, "there are along, stacked");
}

TEST_F(Spoolhost, ShowsOnTheFirstPageOnlyWhatIsMeantForIt) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string empty = Print("");
    // A watermark counts as shown if the page differs from the one without any. The option is
    // stored for the printer, so each call replaces the value of the one before.
    const auto expect = [&](bool isShown, const std::string& watermark) {
        EXPECT_EQ(Run("option 'Sample Colour' 110=" + watermark).code, 0) << watermark;
        EXPECT_EQ(Print("") != empty, isShown) << watermark;
    };
    // In the last value the pages 1-4 include the first one. In the first value of the next line,
    // 2-4 and 11 don't, and so its page must stay empty.
    for (const char* watermark : {"1,0,DRAFT", "1,1,DRAFT", "1,3,DRAFT,7,1-4"}) expect(true, watermark);
    for (const char* watermark : {"1,3,DRAFT,2-4,11", "1,2,DRAFT"}) expect(false, watermark);
    // From here on the stored cover is part of each print, which is why the same "1,0,DRAFT" that
    // showed above is expected to be missing below.
    EXPECT_EQ(Run("option 'Sample Colour' 8=5,1,7").code, 0);   // a cover, on which the first page is printed
    expect(false, "1,0,DRAFT");
    expect(true, "3,0,DRAFT");
    expect(false, "1,2,DRAFT");
    EXPECT_FALSE(Print("--watermark DRAFT") == empty);   // for every page, whatever is stored
}

// The renderer keeps the outline of a text until it gets another one.
TEST_F(Spoolhost, PrintsNoWatermarkThatAPlugInTookAway) {
    ASSERT_EQ(Run("install").code, 0);
    ASSERT_EQ(Run("plugin 'Sample Colour' '" + FindInBuild("plugins/BothSides.dll") + "'").code, 0);   // switches plug-ins on
    // Taken with the plug-in installed, so that the later comparisons differ in the watermark
    // only. The next line makes sure that a watermark does show in this state.
    const std::string empty = Print("");
    EXPECT_FALSE(Print("--watermark OLD") == empty);
    for (const std::string plugIn : {"Clears.dll", "Stamps.dll"}) {
        // Both files are copies of one test module, so the rounds differ in the name under which
        // it is installed.
        fs::copy_file(TEST_MODULE_FOLDER + "/DocumentPlugIn.dll", m_folder / plugIn);
        const Outcome installed = Run("plugin 'Sample Colour' '" + (m_folder / plugIn).string() + "'");
        EXPECT_EQ(installed.code, 0) << installed.errors;
        EXPECT_TRUE(Print("--watermark OLD") == empty) << plugIn;
        // The plug-in is removed again, so that the second round tests the other one alone.
        EXPECT_EQ(Run("plugin 'Sample Colour' --remove " + plugIn).code, 0);
    }
}

// When blank pages are skipped, the driver takes the next tab for a sheet that is said to have one.
TEST_F(Spoolhost, ShowsNoTabOfALaterPageOnTheFirst) {
    ASSERT_EQ(Run("install").code, 0);
    ASSERT_EQ(Run("plugin 'Sample Colour' '" + FindInBuild("plugins/BothSides.dll") + "'").code, 0);   // switches plug-ins on
    fs::copy_file(TEST_MODULE_FOLDER + "/DocumentPlugIn.dll", m_folder / "MarksLater.dll");
    ASSERT_EQ(Run("plugin 'Sample Colour' '" + (m_folder / "MarksLater.dll").string() + "'").code, 0);
    const std::string page = Print("");
    EXPECT_EQ(Run("option 'Sample Colour' 3304=1,0,0,0").code, 0);
    // The first page has no tab before and must not get one when the option for blank pages is
    // switched on.
    EXPECT_TRUE(Print("") == page);
}

TEST_F(Spoolhost, ShowsGreysWhereAJobHasNoColour) {
    ASSERT_EQ(Run("install").code, 0);
    std::set<std::string> inColour, inBlack;
    // With the usual weights pure red has the lightness 0.299 x 255 = 76, the same as the grey
    // beside it. In colour they make two pictures, in black one and the same.
    for (const DWORD text : {RGB(255, 0, 0), RGB(76, 76, 76)}) {   // equally light
        EXPECT_EQ(Run("option 'Sample Colour' 13=Arial,0," + std::to_string(text) + ",10,1,2,0,0.4").code, 0);
        inColour.insert(Print("--tab One"));
        inBlack.insert(Print("--tab One colour=no"));
    }
    EXPECT_EQ(inColour.size(), 2u);
    EXPECT_EQ(inBlack.size(), 1u);
}

// Who chose last, the user or an administrator for everybody.
TEST_F(Spoolhost, TellsWhereJobsGo) {
    ASSERT_EQ(Run("install").code, 0);
    // Each call stores its words, so the calls build on one another and their order matters. An
    // empty string changes nothing and only reads.
    const auto expect = [&](const std::string& words, const std::string& output) {
        const std::string settings = Run("preferences 'Sample Colour' " + words).output;
        EXPECT_NE(settings.find("output       " + output + "\n"), std::string::npos) << settings;
    };
    expect("copies=2", "paper");
    expect("output=pdf", "pdf");
    expect("output=paper", "paper");
    expect("store=private", "paper");   // jobs that become files have no storage
    // The two options make files the choice for everybody. The user's last choice was paper, but
    // the administrator's is newer, so the next line expects pdf.
    ASSERT_EQ(Run("option 'Sample Colour' 3300=7").code, 0);
    ASSERT_EQ(Run("option 'Sample Colour' 3302=7,1,1,0,,,1,0,").code, 0);
    expect("", "pdf");
    // Now the user chooses later than the administrator, and the user's choice counts again.
    expect("output=paper", "paper");
    expect("store=private", "paper");   // also where files are everybody's choice
}

TEST_F(Spoolhost, PrintsJobsThatWaitOrBecomeFiles) {
    ASSERT_EQ(Run("install").code, 0);
    // Each entry has the settings that answer a prompt and a part of the text with which the
    // program reports that prompt. For files the proposed name comes from --document, not from the
    // path.
    const std::pair<std::string, std::string> JOBS[] = {
        {"store=private --code anna2026", "asked: Private print"},
        {"store=job --code anna2026", "asked: Job storage"},
        {"store=box --box 12", "asked: User box"},
        {"store=own-box --box 12", "asked: User box"},
        {"store=fixed-box --box 12", "asked: User box"},   // nobody has named one
        {"store=mailbox --box Sales", "asked: Virtual mailbox"},
        {"output=pdf --file 'C:\\Windows\\a.pdf' --document Letter", "proposing Letter.pdf"},
        {"output=xps --file 'C:\\Windows\\a.xps' --document Letter", "proposing Letter.xps"},
        {"media=Envelope", "asked: Envelopes"}};
    for (const auto& [settings, prompt] : JOBS) {
        const Outcome job = Run("print 'Sample Colour' " + settings);
        EXPECT_EQ(job.code, 0) << job.errors;
        EXPECT_NE(job.output.find(prompt), std::string::npos) << job.output;
    }
    // The words are understood but the answer to the prompt isn't accepted, so the code is 1 and
    // not 2. The errors are searched for the reason only, because these jobs may have printed
    // output before they failed.
    const std::pair<std::string, std::string> REFUSED[] = {
        {"store=mailbox --box Nobody", "there is no 'Nobody'"},
        {"store=private --code ab-cde", "what --code says"},   // without the dash it would
        {"output=pdf --file Letter.pdf", "no whole path"},
        {"output=pdf --file 'C:\\nowhere\\a.pdf'", "can't be written"}};
    for (const auto& [settings, reason] : REFUSED) {
        const Outcome job = Run("print 'Sample Colour' " + settings);
        EXPECT_EQ(job.code, 1);
        EXPECT_NE(job.errors.find(reason), std::string::npos) << job.errors;
    }
    ExpectFailure(Run("print 'Sample Mono' store=box"), 2, "has no 'store'");
}

// Its folder is on a disk of its own, which nothing outside of the one command sees.
TEST_F(Spoolhost, AFullDiskTakesNothingAway) {
    const fs::path disk = m_folder / "disk", given = m_folder / "given";
    fs::create_directory(disk);
    // In namespaces of its own an ordinary user may mount a disk. Inside the quotes "$0" is the
    // folder that is appended behind them. The 8 KB have room for the small old file but not for
    // the 10392 bytes of the new one.
    const std::string onSmallDisk = "unshare --user --map-root-user --mount sh -c 'mount -t tmpfs -o size=8k tmpfs \"$0\" && ";
    // Tries the mount alone first, since some systems don't allow such namespaces; there the test
    // is skipped instead of failing.
    if (std::system((onSmallDisk + "true' " + disk.string() + " 2>/dev/null").c_str()) != 0) GTEST_SKIP() << "no disk can be mounted here";
    ASSERT_EQ(Run("install").code, 0);
    DEVMODEW saved{};
    saved.dmSpecVersion = 0x401;
    saved.dmSize = sizeof saved;
    std::ofstream(given, std::ios::binary).write(reinterpret_cast<char*>(&saved), sizeof saved);

    // Puts an old file in place, runs the program on it, and then sends the folder's list and the
    // file's content to the errors. The disk is gone after the command, so this is the only moment
    // to look; the code is kept aside because ls and cat would replace it.
    const std::string script =
        "echo kept >\"$0\"/out; \"$@\"; code=$?; ls \"$0\" >&2; cat \"$0\"/out >&2; exit $code' " + disk.string() + " ";
    const Outcome outcome = Run("convert 'Sample Colour' " + given.string() + " " + (disk / "out").string(), onSmallDisk + script);
    EXPECT_EQ(outcome.code, 1);
    // The list names `out` alone, so no half-written file is left beside it, and its content is
    // still the old one.
    EXPECT_EQ(outcome.errors, "spoolhost: " + (disk / "out").string() + " can't be written: No space left on device.\nout\nkept\n");
}

TEST_F(Spoolhost, ReadsFromAFullDiskAndSaysWhyItCannotWrite) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string before = Run("preferences 'Sample Colour'").output;
    const fs::path disk = m_folder / "disk";
    fs::create_directory(disk);
    // Copies the root to a disk in memory, shrinks this disk to the kilobytes that du counts, and
    // fills what is left. cat fails once the disk is full, so `true` has to follow, or the &&
    // after the braces would stop.
    const std::string copy = "mount -t tmpfs tmpfs " + disk.string() + " && cp -a " + m_root.string() + "/. " + disk.string() +
                             " && mount -o remount,size=$(du -sk " + disk.string() + " | cut -f1)k " + disk.string() +
                             " && { cat /dev/zero >" + disk.string() + "/rest 2>/dev/null; true; }";
    const std::string onFullDisk = "unshare --user --map-root-user --mount sh -c '" + copy + " && ";
    if (std::system((onFullDisk + "true' 2>/dev/null").c_str()) != 0) GTEST_SKIP() << "no disk can be mounted here";
    // `Run` builds --root from m_root, so the member has to point to the disk for two runs. It is
    // set back before the expectations.
    const fs::path root = std::exchange(m_root, disk);
    // Behind the quotes `Run` puts the program, which becomes "$0", and its arguments, which
    // become "$@". Each run gets its own namespace and its own copy, so the two don't influence
    // each other.
    const Outcome read = Run("preferences 'Sample Colour'", onFullDisk + "\"$0\" \"$@\"' ");
    const Outcome written = Run("preferences 'Sample Colour' copies=2", onFullDisk + "\"$0\" \"$@\"' ");
    m_root = root;
    EXPECT_EQ(read.output, before) << read.errors;
    ExpectFailure(written, 1, "disk is full");
}

TEST_F(Spoolhost, TellsWhyAFileCouldOnlyBeWrittenInPart) {
    // With the signal ignored, which the program inherits, a write beyond the limit fails with an
    // error instead of ending the process. The limit counts blocks of 512 bytes: 64 of them are 32
    // KB.
    const auto withFilesUpTo = [](int blocks) { return "trap '' XFSZ; ulimit -f " + std::to_string(blocks) + "; "; };
    ExpectFailure(Run("install", withFilesUpTo(64)), 1, "File too large");
    // `Run` sends the output to a file, so the limit also holds for what the program prints.
    ExpectFailure(Run("model '" + MODULE_FOLDER + "/SMPC1412.XML'", withFilesUpTo(1)), 1, "File too large");
    ASSERT_EQ(Run("install").code, 0);
    // /dev/full can be opened but refuses each write for lack of space. The link gives it a name
    // that ends in .png.
    fs::create_symlink("/dev/full", m_folder / "page.png");
    const std::string errors = Run("print 'Sample Colour' --page " + (m_folder / "page.png").string()).errors;
    EXPECT_TRUE(errors.ends_with("page.png: No space left on device.\n")) << errors;
}

TEST_F(Spoolhost, TellsTheDriverWhatBecomesOfAPrinter) {
    ASSERT_EQ(Run("install").code, 0);
    EXPECT_EQ(Run("event 'Sample Colour' upgrade").output, "The driver has upgraded \"Sample Colour\"\n");
    EXPECT_EQ(Run("event 'Sample Colour' remove").output, "The driver has removed its data of \"Sample Colour\"\n");
    EXPECT_EQ(Run("event 'Sample Colour' install").output, "The driver is set up for \"Sample Colour\"\n");
    // An unknown event is a wrong word and gives code 2; an unknown printer in the next line gives
    // 1 and a list of those that exist.
    ExpectFailure(Run("event 'Sample Colour' explode"), 2, "install, upgrade or remove");
    ExpectFailure(Run("event Sample install"), 1, "there are 'Sample Colour'");
}

TEST_F(Spoolhost, RemovesWhatKilledInstallationsLeft) {
    const fs::path folder = m_root / "C/Windows/System32/spool/drivers/ARM64/3";
    fs::create_directories(folder);
    // The number is that of this test, which is certainly running, so the file could belong to an
    // installation at work and has to stay.
    const std::string running = "a.dll.new" + std::to_string(getpid());
    // 99999999 is above the highest process number that Linux gives, so nobody can be working on
    // the first file. The last two names carry no number and aren't leftovers of an installation.
    const std::pair<std::string, bool> files[] = {{"a.dll.new99999999", false}, {running, true}, {"a.newest", true}, {"a.new", true}};
    for (const auto& [name, isKept] : files) std::ofstream(folder / name) << "half";
    ASSERT_EQ(Run("install").code, 0);
    for (const auto& [name, isKept] : files) EXPECT_EQ(fs::exists(folder / name), isKept) << name;
}

TEST_F(Spoolhost, NamesAMissingFileOfTheDriver) {
    ASSERT_EQ(Run("install").code, 0);
    const fs::path folder = m_root / "C/Windows/System32/spool/drivers/ARM64/3";
    for (const char* file : {"SMPC1412.XML", "QVFs60_X.dll", "QVBASE2.xml", "QVUU60_X.dll"}) {
        // The file is moved aside for three commands and then back, so that just one file is
        // missing at a time and the message can be tied to it.
        fs::rename(folder / file, m_folder / "aside");
        for (const char* command : {"preferences", "printcaps", "ticket"})
            ExpectFailure(Run(command + std::string(" 'Sample Colour'")), 1, std::string(file) + "; 'spoolhost install'");
        fs::rename(m_folder / "aside", folder / file);
    }
}

TEST_F(Spoolhost, TellsWhatATicketGives) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string file = m_folder / "ticket.xml";
    // The ticket that the program wrote is read back below, and the three settings have to survive
    // the way through the XML.
    std::ofstream(file) << Run("ticket 'Sample Colour' paper=A3 copies=3 orientation=landscape").output;
    const Outcome read = Run("ticket 'Sample Colour' --read '" + file + "'");
    EXPECT_EQ(read.code, 0) << read.errors;
    for (const char* line : {"paper        A3\n", "copies       3\n", "orientation  landscape\n"})
        EXPECT_NE(read.output.find(line), std::string::npos) << line << read.output;
    // A ticket is either made from settings or read; both at once is refused.
    ExpectFailure(Run("ticket 'Sample Colour' copies=2 --read '" + file + "'"), 2, "copies=2");
    const Outcome piped = Run("ticket 'Sample Colour' --read -", "cat '" + file + "' | ");
    EXPECT_EQ(piped.output, read.output) << piped.errors;
    ExpectFailure(Run("ticket 'Sample Colour' --read -", "echo '<html/>' | "), 1, "The standard input is no print ticket.");
    // First XML that breaks off, then XML that is whole but of another kind. Only the second is
    // told that it is no print ticket.
    std::ofstream(file) << "<psf:PrintTicket";
    ExpectFailure(Run("ticket 'Sample Colour' --read '" + file + "'"), 1, file);
    std::ofstream(file) << "<html/>";
    ExpectFailure(Run("ticket 'Sample Colour' --read '" + file + "'"), 1, file + " is no print ticket.");
}

TEST_F(Spoolhost, TellsWhyAFileCantBeRead) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string missing = m_folder / "missing", folder = m_folder;
    for (const std::string command : {"ticket 'Sample Colour' --read ", "plugin 'Sample Colour' ", "model ", "convert 'Sample Colour' "}) {
        // `convert` needs a second path. Without it the command line would be refused, before the
        // missing file is noticed.
        const std::string out = command.starts_with("convert") ? " out" : "";
        ExpectFailure(Run(command + missing + out), 1, missing + " can't be read: No such file or directory.");
        // On Linux a folder can be opened for reading and fails only at the first read, so this
        // reaches another step than the missing file.
        ExpectFailure(Run(command + folder + out), 1, folder + " can't be read: Is a directory.");
    }
}

TEST_F(Spoolhost, ExplainsEveryCommand) {
    std::istringstream help(Run("--help").output);
    int commands = 0;
    // The commands stand indented by two spaces above "Options:". Lines without the indentation,
    // such as headings, are skipped.
    for (std::string line; std::getline(help, line) && line != "Options:";) {
        if (!line.starts_with("  ")) continue;
        // Cuts out the first word: in "  print NAME" the next space is at 7, and 7 - 2 = 5 letters
        // from position 2 give "print".
        const std::string command = line.substr(2, line.find(' ', 2) - 2);
        const Outcome outcome = Run(command + " --help");
        EXPECT_EQ(outcome.code, 0) << command;
        EXPECT_TRUE(outcome.output.starts_with("Usage: spoolhost " + command)) << outcome.output;
        ++commands;
    }
    // Without this the test would pass on a help text in which the loop found no command at all.
    EXPECT_GE(commands, 3);
}

TEST_F(Spoolhost, LearnsFromTheDeviceWhichOptionsItHas) {
    ASSERT_EQ(Run("install").code, 0);
    ExpectFailure(Run("configure 'Sample Colour'"), 1, "leads to no device");
    host::Start(m_root, m_root / "store.db");
    host::AddPort({u"10.0.0.11", u"Standard TCP/IP Port", u"Standard TCP/IP Port"});
    // Gives the printer's name again, now with the port of a device of the sample network. Before
    // this the printer led to no device, as the line above expects.
    host::AddQueue({.name = u"Sample Colour", .driver = u"Sample Colour", .port = u"10.0.0.11", .server = u""});
    host::Stop();

    const fs::path devices = m_root / "C/Windows/System32/spool/drivers/ARM64/3/QvDiscover.txt";
    const std::string all = ReadFile(devices), finisher = "Document Finisher with Punch Unit";
    std::string fewer = all;
    // The finisher's name is replaced in the middle of the table, and the rest of the device's
    // answers stays the same. If the name weren't in there, replace would throw.
    fewer.replace(fewer.find(finisher), finisher.size(), "Outer Tray");
    // The order matters, because each run compares the device with what the run before has stored:
    // memory found, nothing new, finisher gone, finisher back. The empty text of the first run is
    // found in any output, so there only the memory is checked.
    const struct {
        const std::string& devices;
        const char *change, *memory;
    } runs[] = {{all, "", "memory     4096 MB, was 2048 MB\n"},
                {all, "Nothing has changed.\n", "memory     4096 MB\n"},
                {fewer, "gone       Document finisher", "memory     4096 MB\n"},
                {all, "new        Document finisher", "memory     4096 MB\n"}};
    for (const auto& run : runs) {
        std::ofstream(devices) << run.devices;
        const Outcome outcome = Run("configure 'Sample Colour'");
        EXPECT_EQ(outcome.code, 0) << outcome.errors;
        EXPECT_NE(outcome.output.find(run.change), std::string::npos) << outcome.output;
        EXPECT_NE(outcome.output.find(run.memory), std::string::npos) << outcome.output;
    }
    const Outcome json = Run("configure 'Sample Colour' --json");
    EXPECT_NE(json.output.find("\"Hard disk\", \"installed\": true, \"was_installed\": true}"), std::string::npos) << json.output;
}

TEST_F(Spoolhost, ADeviceOfAnotherModelIsComparedByTheNamesOfItsOptions) {
    ASSERT_EQ(Run("install").code, 0);
    const fs::path devices = m_root / "C/Windows/System32/spool/drivers/ARM64/3/QvDiscover.txt";
    const std::string colourPrinter = ReadFile(devices);
    // A small device with two trays takes the place of the colour printer at the same address. The
    // table is put back after the first `configure`, so the second one meets another model.
    std::ofstream(devices) << "10.0.0.11 .1.3.6.1.2.1.25.3.2.1.3.1 DX 4030\n10.0.0.11 .1.3.6.1.4.1.52147.43.5.1.1.1.1 DX 4030\n"
                              "10.0.0.11 .1.3.6.1.2.1.25.3.5.1.1.1 3\n10.0.0.11 .1.3.6.1.2.1.43.8.2.1.13.1.1 Cassette 1\n"
                              "10.0.0.11 .1.3.6.1.2.1.43.8.2.1.13.1.2 Cassette 2\n";
    ASSERT_EQ(Run("configure 'Sample Universal'").code, 0);
    std::ofstream(devices) << colourPrinter;
    const std::string changes = Run("configure 'Sample Universal'").output;
    // The same kind of option appears as new and as gone: the feeder for cassette 2 belongs to the
    // small model, the one for cassettes 3 and 4 to the larger. A comparison by position could
    // take one for the other.
    EXPECT_NE(changes.find("new        Paper feeder (cassettes 3 and 4), Document finisher"), std::string::npos) << changes;
    EXPECT_NE(changes.find("gone       Paper feeder (cassette 2)"), std::string::npos) << changes;
}

TEST_F(Spoolhost, ADeviceThatTheDriverDoesntKnowTakesThePrintersOptionsAway) {
    ASSERT_EQ(Run("install").code, 0);
    const fs::path devices = m_root / "C/Windows/System32/spool/drivers/ARM64/3/QvDiscover.txt";
    const std::string colourPrinter = ReadFile(devices);
    const std::string another = "10.0.0.11 .1.3.6.1.2.1.25.3.2.1.3.1 DX 9999\n10.0.0.11 .1.3.6.1.2.1.25.3.5.1.1.1 3\n";
    for (const char* model : {"", "10.0.0.11 .1.3.6.1.4.1.52147.43.5.1.1.1.1 DX 9999\n"}) {   // only the maker's own devices tell it
        // Each round starts from the known colour printer, so that there are options which the
        // unknown device can take away.
        std::ofstream(devices) << colourPrinter;
        ASSERT_EQ(Run("configure 'Sample Universal'").code, 0);
        std::ofstream(devices) << another << model;
        // The first run reports the loss and the second finds nothing more to change, so the
        // result of the first was stored.
        for (const char* change : {"gone       Paper feeder (cassettes 3 and 4)", "Nothing has changed."}) {
            const Outcome outcome = Run("configure 'Sample Universal'");
            EXPECT_EQ(outcome.code, 0) << model << outcome.errors;
            EXPECT_NE(outcome.output.find(change), std::string::npos) << model << outcome.output;
        }
    }
}

TEST_F(Spoolhost, FindsThePrintersOfTheNetwork) {
    ASSERT_EQ(Run("install").code, 0);
    HurrySlowDevices();
    // Four spellings of one address. The zeros in front must not make the numbers octal, where 022
    // would be 18. A /32 covers just the one address.
    for (const char* place : {"10.0.0.22-10.0.0.22", "010.000.000.022", "010.000.000.022-010.000.000.022", "010.000.000.022/32"})
        EXPECT_EQ(Run(std::string("find --address ") + place).output, "10.0.0.22       dx-4030          mono    DX 4030\n") << place;
    EXPECT_EQ(Run("find --address newer-4030").output, "fd00::25        newer-4030       mono    DX 4030\n");
    const std::string json = "[\n {\"address\": \"10.0.0.22\", \"name\": \"dx-4030\", \"model\": \"DX 4030\", \"colour\": false}\n]\n";
    EXPECT_EQ(Run("find --json --address dx-4030").output, json);
    EXPECT_EQ(Run("find --json --address 10.9.0.0/16").output, "[]\n");
    // A /64 holds 2^64 addresses, far too many to ask one by one, and still the one device in it
    // has to be found.
    for (const char* range : {"fd00::/64", "fd00::20-fd00::2f"})
        EXPECT_EQ(Run(std::string("find --address ") + range).output, "fd00::25        newer-4030       mono    DX 4030\n") << range;
    // A /29 covers eight addresses. The block around 20 goes from 16 to 23, so the device that
    // ends in 24 lies just outside.
    EXPECT_EQ(Run("find --json --address 10.0.0.20/29").output.find("10.0.0.24"), std::string::npos);
    ExpectFailure(Run("find --address nobody"), 1, "nobody");
    // The end lies before the start. The two prefixes after it are one bit longer than the
    // addresses, which have 32 and 128 bits.
    ExpectFailure(Run("find --address 10.0.0.9-10.0.0.1"), 2, "10.0.0.9-10.0.0.1");
    ExpectFailure(Run("find --address 10.0.0.0/33"), 2, "10.0.0.0/33");
    ExpectFailure(Run("find --address fd00::/129"), 2, "fd00::/129");

    // `script` gives the program a terminal, which `Run` doesn't, as its output goes to a file.
    // The word that the search shows meanwhile is expected only here.
    const std::string terminal = "script -qec \"'" + std::string(SPOOLHOST) + "' --root '" + m_root.string() + "' find\" /dev/null >" +
                                 (m_folder / "terminal").string();
    EXPECT_EQ(std::system(terminal.c_str()), 0);
    EXPECT_NE(ReadFile(m_folder / "terminal").find("Searching"), std::string::npos);
}

TEST_F(Spoolhost, EndsASearchWhenItIsInterrupted) {
    ASSERT_EQ(Run("install").code, 0);
    HurrySlowDevices("60000");   // the first printer has been listed, this one never is
    // "$0" is the file to which `Run` sends the output, so the signal is sent as soon as the first
    // printer stands in it. This needs a program that writes out each find at once. The shell
    // starts background commands with the interrupt ignored, so the program also has to set its
    // own handler.
    const std::string interrupt =
        "sh -c '\"$@\" & until grep -q 10.0.0 \"$0\"; do sleep 0.02; done; kill -INT $!; wait $!' " + (m_folder / "output").string() + " ";
    const Outcome outcome = Run("find --json", interrupt);
    EXPECT_EQ(outcome.code, 1);
    // The list is closed properly although the search was cut short, so what was found can still
    // be read as JSON.
    EXPECT_TRUE(outcome.output.ends_with("}\n]\n")) << outcome.output;
    EXPECT_EQ(outcome.errors, "spoolhost: The search was broken off.\n");
}

TEST_F(Spoolhost, AddsPrintersForDevicesOfTheNetwork) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string before = Run("printers").output;
    EXPECT_EQ(Run("setup 10.0.0.21").output, "Added \"Velmora Drun DX 2540c QZ\": DX 2540c at 10.0.0.21\n");
    EXPECT_EQ(Run("setup dx-4030 --name 'My Printer' --json").output,
              "{\"printer\": \"My Printer\", \"model\": \"DX 4030\", \"device\": \"dx-4030\"}\n");
    EXPECT_NE(Run("capabilities 'Velmora Drun DX 2540c QZ'").output.find("print in colour"), std::string::npos);
    for (const char* printer : {"My Printer", "Sample Colour"})   // the preferences open on their first page
        EXPECT_NE(Run("option --json '" + std::string(printer) + "' 3102").output.find("\"value\": \"1\""), std::string::npos) << printer;
    EXPECT_EQ(Run("configure 'My Printer'").output, "memory     512 MB\nNothing has changed.\n") << "it was configured when it was added";

    // In the short form the last number fills the remaining bytes, so 10.22 means the device that
    // ends in 22.
    EXPECT_EQ(Run("setup 10.22 --name Short").code, 0) << "an address in short";

    ExpectFailure(Run("setup 10.0.0.99"), 1, "No printer answers at '10.0.0.99'.");
    ExpectFailure(Run("setup 10.0.0.21 --name 'a,b'"), 2, "characters");
    ExpectFailure(Run("setup 10.0.0.21 --name ' '"), 2, "empty");
    std::string printers = Run("printers").output;
    // Takes the three new printers out of the list, and the rest must be the list from before; the
    // refused ones have left nothing. If a name were missing, find would return npos and erase
    // would throw.
    for (const std::string added : {"My Printer\n", "Short\n", "Velmora Drun DX 2540c QZ\n"})
        printers.erase(printers.find(added), added.size());
    EXPECT_EQ(printers, before);
}

TEST_F(Spoolhost, ASlowDeviceIsAskedMuchAtOnce) {
    ASSERT_EQ(Run("install").code, 0);
    const auto measure = [this](const std::string& delay) {
        HurrySlowDevices(delay);
        const auto start = std::chrono::steady_clock::now();
        EXPECT_EQ(Run("setup 10.0.0.12").code, 0);
        return std::chrono::steady_clock::now() - start;
    };
    // Nine answers that each wait for the one before would take 9 x 500 ms = 4.5 s more than a
    // setup without delay. Staying below this shows that several questions are under way at once.
    const auto oneAfterAnother = measure("0") + std::chrono::milliseconds(9 * 500);
    auto slow = measure("500");
    // Measures again only if the result is too slow, three times at most.
    for (int again = 0; again < 3 && slow >= oneAfterAnother; ++again) slow = measure("500");   // the machine may have been busy
    EXPECT_LT(slow, oneAfterAnother);
}

TEST_F(Spoolhost, ASetupWhoseDeviceFallsSilentLeavesNoPrinter) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string printers = Run("printers").output;
    const SnmpAgent agent(FindInBuild("agent/SampleColour.conf"));
    // The variable leads the program's questions to the small device. A device written into the
    // call lives until the whole expression ends, and so until the program has ended.
    const auto setUp = [this](const SmallDevice& device) { return Run("setup 10.0.0.11", "SPOOLHOST_AGENT=" + device.GetPlace() + " "); };
    constexpr int WHILE_CONFIGURED = 10;   // answers, some of them to the tool
    ExpectFailure(setUp(SmallDevice(agent.GetPlace(), WHILE_CONFIGURED)), 1, "The device didn't tell its options");
    EXPECT_EQ(Run("printers").output, printers);
    // The same setup with a device that doesn't fall silent succeeds and adds a printer, so the
    // failure above comes from the silence.
    EXPECT_EQ(setUp(SmallDevice(agent.GetPlace())).code, 0);
    EXPECT_NE(Run("printers").output, printers);
}

TEST_F(Spoolhost, ASetupThatIsInterruptedLeavesNoPrinter) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string printers = Run("printers").output;
    // When the printer has been added, its device is asked for its options.
    const std::string interrupt = "sh -c '\"$@\" & host=$!; until \"$1\" \"$2\" \"$3\" printers | grep -q Slow; do sleep 0.1; done; kill ";
    for (const char* signal : {"-INT", "-TERM"}) {
        // The word sh behind the quote becomes "$0"; without it the program would take that place
        // and "$1" would be --root. `wait` hands the setup's exit code on.
        const Outcome outcome = Run("setup 10.0.0.12 --name Slow", interrupt + signal + " $host; wait $host' sh ");
        ExpectFailure(outcome, 1, "Interrupted");
        EXPECT_EQ(Run("printers").output, printers) << signal;
    }
}

TEST_F(Spoolhost, APrinterWhoseNameCantBeReadHidesNoOthers) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string printers = Run("printers").output;
    host::Start(m_root, m_root / "store.db");
    // A name of 300 letters can only get in past the program, which itself takes at most 220, as
    // the last line of the test shows.
    host::AddQueue({.name = host::Text(300, u'A'), .driver = u"Sample Colour", .port = u"LPT1:", .server = u""});
    host::Stop();
    const Outcome outcome = Run("printers");
    EXPECT_EQ(outcome.output, printers);
    // The note goes to the errors, so the output stays a clean list of names that can be read line
    // by line.
    EXPECT_EQ(outcome.errors, "Printers whose name can't be read are left out: 1\n");
    EXPECT_EQ(Run("setup 10.0.0.21").code, 0);
    ExpectFailure(Run("setup 10.0.0.21 --name " + std::string(256, 'x')), 2, "220");
}

TEST_F(Spoolhost, RefusesWrongUse) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "command"},
        {"dem", "'dem'"},
        {"demo --rot x", "'--rot'"},
        {"load a b", "'b'"},
        {"demo --root", "'--root'"},
        {"find --address --json", "'--address'"},
        {"demo --help=1", "'--help'"},
        {"-v", "'-v'"},
        {"sheet x --picture x.txt", "'--picture'"},
        {"print x --page page", "'--page'"},
    };
    for (const auto& [arguments, culprit] : cases) ExpectFailure(Run(arguments), 2, culprit);
    // Wrong words are noticed before the root is touched, even by commands that would create it.
    EXPECT_FALSE(fs::exists(m_root));
}

TEST_F(Spoolhost, NamesALibraryThatDoesNotExist) {
    ASSERT_EQ(Run("install").code, 0);
    ExpectFailure(Run("load QVNone60_X.dll"), 1, "QVNone60_X.dll");
}

TEST_F(Spoolhost, AsksToInstallWhereThereAreNoPrinters) {
    // The first time there is no root at all, the second time an empty folder; both lead to the
    // advice to install, and nothing is written.
    ExpectFailure(Run("load"), 1, "spoolhost install");
    fs::create_directory(m_root);
    ExpectFailure(Run("load"), 1, "spoolhost install");
    EXPECT_TRUE(fs::is_empty(m_root)) << "a folder of somebody else was filled";
}

// The administrator may write everywhere, unless that right is taken away.
const std::string AS_OTHERS =
    geteuid() == 0 ? "setpriv --bounding-set=-dac_override,-dac_read_search --inh-caps=-dac_override,-dac_read_search " : "";

TEST_F(Spoolhost, ReportsADamagedStore) {
    ASSERT_EQ(Run("install").code, 0);
    // The content has nothing of a database, not even at its start. `install` must not replace
    // such a file, though it otherwise works on an existing root.
    std::ofstream(m_root / "store.db", std::ios::trunc) << std::string(100000, 'x');
    const std::string damaged = ReadFile(m_root / "store.db");
    ExpectFailure(Run("load"), 1, "store.db");
    ExpectFailure(Run("install"), 1, "store.db");
    EXPECT_EQ(ReadFile(m_root / "store.db"), damaged) << "what may still be rescued was touched";
    // Without the right to write in the folder nothing can be created beside the store. The right
    // is given back right after the run, before the result is judged.
    fs::permissions(m_root, fs::perms::owner_write, fs::perm_options::remove);
    const Outcome readOnly = Run("load", AS_OTHERS);   // on a copy
    fs::permissions(m_root, fs::perms::owner_write, fs::perm_options::add);
    // The message names the store's real path, not that of the copy which was read.
    ExpectFailure(readOnly, 1, (m_root / "store.db").string());
}

TEST_F(Spoolhost, OnlyReadsAFolderThatMayNotBeWritten) {
    ASSERT_EQ(Run("install").code, 0);
    ASSERT_EQ(Run("preferences 'Sample Colour' paper=A3").code, 0);
    const std::string file = m_folder / "ticket.xml";
    std::ofstream(file) << Run("ticket 'Sample Colour'").output;
    const std::string readingCommands[] = {"printers",
                                           "load",
                                           "preferences 'Sample Colour'",
                                           "capabilities 'Sample Colour'",
                                           "printcaps 'Sample Mono'",
                                           "ticket 'Sample Colour' copies=2",
                                           "ticket 'Sample Colour' --read '" + file + "'"};
    std::vector<std::string> answers;
    // The answers from the writable folder are the measure: without write permission the same
    // commands have to print the same.
    for (const std::string& command : readingCommands) answers.push_back(Run(command).output);

    // Changes the right for each entry and then for the root itself, which the iterator doesn't
    // include.
    const auto permit = [this](fs::perm_options options) {
        for (const auto& entry : fs::recursive_directory_iterator(m_root)) fs::permissions(entry, fs::perms::owner_write, options);
        fs::permissions(m_root, fs::perms::owner_write, options);
    };
    permit(fs::perm_options::remove);
    for (std::size_t i = 0; i < answers.size(); ++i) {
        const Outcome outcome = Run(readingCommands[i], AS_OTHERS);
        EXPECT_EQ(outcome.code, 0) << readingCommands[i] << outcome.errors;
        EXPECT_EQ(outcome.output, answers[i]) << readingCommands[i];
    }
    // Now the store can't be read either. In the line after the check the right to read comes
    // back, so that the commands below fail at writing.
    fs::permissions(m_root / "store.db", fs::perms::none);
    ExpectFailure(Run("printers", AS_OTHERS), 1, (m_root / "store.db can't be read: Permission denied.").string());
    fs::permissions(m_root / "store.db", fs::perms::owner_read);
    // Both commands run while the folder is closed, and their results are judged only after it is
    // open again.
    const Outcome writingCommands[] = {Run("install", AS_OTHERS), Run("preferences 'Sample Colour' copies=2", AS_OTHERS)};
    permit(fs::perm_options::add);
    for (const Outcome& outcome : writingCommands) ExpectFailure(outcome, 1, m_root.string());
}

// ---- property sheets ----------------------------------------------------------------------------------------------------------
TEST_F(Spoolhost, SheetChangesSettingsAndShowsThem) {
    ASSERT_EQ(Run("install").code, 0);
    const std::string sheet = "sheet 'Sample Colour' --set 'Paper size=A3' 'Both sides=Turn at the long edge' 'Staples=Two staples' ";
    const std::string before = Run("preferences 'Sample Colour'").output;
    // The first run uses the same changes but cancels, so the settings must be as before; the
    // second shows that the changes would have had an effect.
    ASSERT_EQ(Run(sheet + "--cancel").code, 0);
    EXPECT_EQ(Run("preferences 'Sample Colour'").output, before);
    const fs::path picture = m_folder / "sheet.png";
    EXPECT_EQ(Run(sheet + "--ok --page Output --picture '" + picture.string() + "'").output, picture.string() + "\n");
    EXPECT_TRUE(ReadFile(picture).starts_with("\x89PNG"));
    const std::string after = Run("preferences 'Sample Colour'").output;
    EXPECT_NE(after.find("A3"), std::string::npos);
    EXPECT_NE(after.find("long"), std::string::npos);
    EXPECT_NE(Run("ticket 'Sample Colour'").output.find("StapleDual"), std::string::npos);

    ExpectFailure(Run("sheet 'Sample Colour' --page Nowhere"), 1, "General, Paper");
    ExpectFailure(Run("sheet 'Sample Colour' --set Copies=0 --ok"), 1, "1 to 999");
    ExpectFailure(Run("sheet 'Sample Colour' --set Copies= --ok"), 1, "1 to 999");
    // The wrong number has to be reported although the change that follows it leads to another
    // page.
    ExpectFailure(Run("sheet 'Sample Colour' --set Copies=5000 Staples=Off --ok"), 1, "1 to 999");   // which stands on another page
    ExpectFailure(Run("sheet 'Sample Colour' --set Copies=-4 --ok"), 1, "'-4'");
    // Without --ok, --cancel or --picture the sheet would wait for somebody, and there is no
    // display.
    ExpectFailure(Run("sheet 'Sample Colour'"), 1, "--picture");
}

// Windows, pictures and prompts do; the words that commands take and print stay.
TEST_F(Spoolhost, ShowsWindowsInTheUsersLanguage) {
    ASSERT_EQ(Run("install").code, 0);
    ASSERT_EQ(Run("accounts 'Sample Colour' ask=code").code, 0);
    std::ofstream(GetDeviceTable()) << "";   // devices would be listed in the order in which they answer
    const std::string folder = "'" + m_folder.string();
    const std::pair<std::string, const char*> COMMANDS[] = {
        {"sheet 'Sample Colour' --page Paper --picture " + folder + "/sheet.png'", "sheet.png"},
        {"sheet 'Sample Universal' --properties --device 10.0.0.21 --page Printer --picture " + folder + "/sheet.png'", "sheet-device.png"},
        {"print 'Sample Colour' --code 1234567 --picture " + folder + "'", "prompt1.png"},
    };
    for (const auto& [command, picture] : COMMANDS) {
        const auto run = [&](const std::string& language) {
            const Outcome outcome = Run(command, language);
            EXPECT_EQ(outcome.code, 0) << outcome.errors;
            return std::pair(outcome.output, ReadFile(m_folder / picture));
        };
        run("");   // a device that was chosen once is listed from then on
        const auto [words, english] = run("");
        EXPECT_TRUE(english.starts_with("\x89PNG"));
        // LC_ALL goes before LANG, so German isn't used although LANG asks for it, and the picture
        // is the English one.
        EXPECT_TRUE(run("LC_ALL=xx_XX LANG=de_DE ").second == english) << "nobody speaks it";
        // German is asked for through each of the three variables in turn. The stronger ones have
        // to be emptied for this, because `Run` exports LC_ALL=C.
        for (const char* german :
             {"LC_ALL=de_AT.UTF-8 ", "LC_ALL= LC_MESSAGES=de LANG=C ", "LC_ALL= LC_MESSAGES= LANG=de_DE.UTF-8@euro "}) {
            const auto [germanWords, translated] = run(german);
            // Only the picture may change with the language; scripts that read the output rely on
            // the words.
            EXPECT_EQ(germanWords, words);
            EXPECT_TRUE(translated != english) << german << command;
        }
    }
    for (const char* wrong : {"--page Nowhere", "--set Nothing=1", "--set Staples=Nine"}) {
        const std::string sheet = std::string("sheet 'Sample Colour' ") + wrong;
        EXPECT_EQ(Run(sheet, "LC_ALL=de_DE ").errors, Run(sheet).errors);
    }
    // In a German window the English names of settings still work, and so do the German ones in
    // the line after it.
    ASSERT_EQ(Run("sheet 'Sample Colour' --set 'Output bin=Finisher tray (face up)' 'Both sides=Off' --ok", "LC_ALL=de_DE ").code, 0);
    const Outcome inGerman = Run("sheet 'Sample Colour' --set 'Beide Seiten=An der langen Kante wenden' --ok", "LC_ALL=de_DE ");
    EXPECT_EQ(inGerman.code, 0) << inGerman.errors;
}

TEST_F(Spoolhost, EndsWithItsWindowWhenItIsTold) {
    ASSERT_EQ(Run("install").code, 0);
    // The code of `wait` is 128 plus the signal, so 128 + 15 = 143: the program ended by the
    // signal itself and not with a code of its own.
    const Outcome ended = Run("sheet 'Sample Colour'", OnADisplay("kill -TERM $host; wait $host"));
    EXPECT_EQ(ended.code, 128 + SIGTERM) << ended.errors;
}

TEST_F(Spoolhost, AnInterruptedPasswordLeavesTheTerminalAsItWas) {
    ASSERT_EQ(Run("install").code, 0);
    int terminal = -1;
    const pid_t host = forkpty(&terminal, nullptr, nullptr, nullptr);
    if (host == 0) {
        // The child becomes the program and sees the new terminal as its own. If this fails, _exit
        // leaves at once, without running the test's cleanup in the copied process.
        execl(SPOOLHOST.c_str(), SPOOLHOST.c_str(), "--root", m_root.c_str(), "accounts", "Sample Colour", "add", "login", "berta",
              nullptr);
        _exit(127);
    }
    // Asks through the test's end of the terminal, which shares its settings with the program's
    // end, so the answer is also available after the program has ended.
    const auto isEchoing = [&] {
        termios state = {};
        tcgetattr(terminal, &state);
        return (state.c_lflag & ECHO) != 0;
    };
    // The password is asked for some time after the start. At most 1000 tries of 20 ms, about 20
    // seconds, are spent on waiting for the echo to go off; a key sent earlier would test nothing.
    for (int tries = 0; isEchoing() && tries < 1000; ++tries) usleep(20'000);
    EXPECT_FALSE(isEchoing());
    EXPECT_EQ(write(terminal, "\x03", 1), 1);   // Ctrl-C
    int status = 0;
    waitpid(host, &status, 0);
    // The program must end by the signal and not with a plain exit code, so that a calling shell
    // notices the interruption, and still switch the echo on before.
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGINT);
    EXPECT_TRUE(isEchoing());
    close(terminal);
}

TEST_F(Spoolhost, SheetChoosesAUniversalPrintersDevice) {
    ASSERT_EQ(Run("install").code, 0);
    HurrySlowDevices();
    const std::string sheet = "sheet 'Sample Universal' --page General ", picture = (m_folder / "sheet.png").string();
    // No device has been chosen yet, so the picture is that of the window that asks for one, under
    // a name of its own.
    EXPECT_EQ(Run(sheet + "--cancel --picture '" + picture + "'").output, (m_folder / "sheet-device.png\n").string());
    ExpectFailure(Run(sheet + "--ok"), 1, "--device");
    ExpectFailure(Run(sheet + "--ok --device 10.0.0.99"), 1, "doesn't answer");
    ASSERT_EQ(Run(sheet + "--ok --device 10.0.0.21").code, 0);
    // The chosen device was stored with --ok, so now the sheet itself appears and its picture has
    // the given name.
    EXPECT_EQ(Run(sheet + "--ok --picture '" + picture + "'").output, picture + "\n") << "it is asked again";
}

TEST_F(Spoolhost, ThePictureOfASearchShowsSlowDevicesToo) {
    ASSERT_EQ(Run("install").code, 0);
    const fs::path devices = GetDeviceTable();
    const auto takePicture = [&](const std::string& delay) {
        // The table is replaced by one device whose delay is the only thing that differs between
        // the two pictures.
        std::ofstream(devices) << "10.0.0.12 delay " << delay << "\n10.0.0.12 .1.3.6.1.2.1.25.3.2.1.3.1 Sample Mono\n";
        const std::string picture = m_folder / "sheet.png";
        EXPECT_EQ(Run("sheet 'Sample Universal' --properties --device 10.0.0.12 --page Printer --picture '" + picture + "'").code, 0);
        return ReadFile(m_folder / "sheet-device.png");
    };
    const std::string quick = takePicture("0");
    EXPECT_TRUE(quick.starts_with("\x89PNG"));
    // Equal bytes mean that the picture was taken after the late answer; taken too soon, it would
    // show a list without the device.
    EXPECT_TRUE(takePicture("300") == quick);
}

TEST_F(Spoolhost, WindowsAreAsDenseAsTheDesktopSays) {
    ASSERT_EQ(Run("install").code, 0);
    const fs::path resources = m_folder / "resources";
    const std::string display = OnADisplay(R"(xdotool getwindowgeometry --shell "$window" | sed -n 's/^WIDTH=//p'; kill -TERM $host)");
    const auto measure = [&](const std::string& dpi) {
        std::ofstream(resources) << dpi;
        // The script prints the window's width as a bare number. If no window appears the output
        // is empty, atoi gives 0, and the check for more than 400 fails.
        return std::atoi(Run("sheet 'Sample Colour'", "XENVIRONMENT='" + resources.string() + "' " + display).output.c_str());
    };
    const int usual = measure("");
    EXPECT_GT(usual, 400);
    EXPECT_EQ(measure("Xft.dpi: nonsense"), usual);
    // 144 dpi are one and a half times the usual 96. The limit of 4/3 leaves room for rounding: a
    // window of 600 pixels would grow to about 900 and has to exceed 800.
    EXPECT_GT(measure("Xft.dpi: 144"), usual * 4 / 3);
}

// Else a click beside it hides the box behind a window that takes nothing. The About box opens by the logo.
TEST_F(Spoolhost, ABoxStaysInFrontOfTheWindowThatWaitsForIt) {
    ASSERT_EQ(Run("install").code, 0);
    // Clicks on the logo until the box appears, since a click on a window that is still new can be
    // lost. xprop writes the window's number in hexadecimal and xdotool in decimal, so the shell's
    // arithmetic converts it before the comparison.
    const std::string display = OnADisplay(R"(
until box=$(xdotool search --onlyvisible --name '^About$' 2>/dev/null); do
    kill -0 $host 2>/dev/null || exit 1
    xdotool mousemove --window "$window" 60 522 click 1
    sleep 0.5
done
[ $(($(xprop -id "$box" WM_TRANSIENT_FOR | grep -o '0x.*'))) = "$window" ] && echo "in front of its window"
kill -TERM $host)");
    EXPECT_EQ(Run("sheet 'Sample Colour'", display).output, "in front of its window\n");
}

// The access key of the orientation, the next choice, OK.
TEST_F(Spoolhost, SheetTakesKeysFromARealDisplay) {
    ASSERT_EQ(Run("install").code, 0);
    // What the display's own libraries leave is theirs. And a display may swallow keys while its window is new and the machine busy.
    const std::string display = "ASAN_OPTIONS=detect_leaks=0 " + OnADisplay(R"(
xdotool windowfocus --sync "$window"
sleep 0.5
xdotool key --delay 100 alt+o Down Return
wait $host)");
    const auto isLandscape = [&] { return Run("preferences 'Sample Colour'").output.find("landscape") != std::string::npos; };
    std::string errors;
    // Tries again only while the setting hasn't arrived. The exit code isn't looked at, because
    // the stored preferences tell whether the keys did their work.
    for (int attempt = 0; attempt < 3 && !isLandscape(); ++attempt) errors = Run("sheet 'Sample Colour'", display).errors;
    EXPECT_TRUE(isLandscape()) << errors;
}

}   // namespace
