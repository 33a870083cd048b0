/*
 * Opens modal dialogs from the resources of a small module and checks the messages they bring,
 * their keyboard handling and the value they return. A typical test first registers a handler with
 * the host, which plays the person for one template number, then calls Ask, which comes back only
 * when the dialog has ended; the handler runs in between. AskQuestion is a plain function without
 * captures, so it records into the fixture's m_answers through the global g_answers, and the test
 * reads the record afterwards or sets it up beforehand to change how the procedure answers.
 */
#include <algorithm>
#include <cstring>
#include <vector>
#include "platform/controls.h"
#include "platform/windows/DialogTemplate.h"
#include "tests/Folders.h"
#include "tests/HostTest.h"

namespace {

constexpr WORD QUESTION = 20, EXTENDED_QUESTION = 21;
constexpr int NAME = 100, REMEMBER = 101;
constexpr WCHAR PARAMETER[] = u"the parameter";

struct Seen {
    UINT uMessage;
    WPARAM wParam;
    friend bool operator==(const Seen&, const Seen&) = default;
};

// What the dialog's procedure saw, and how it answers.
struct Answers {
    // Nothing empties it during a test, so it holds the messages of nested and repeated dialogs
    // one after another.
    std::vector<Seen> seen;
    // TRUE leaves the first focus to the dialog manager, FALSE says that the procedure has set it.
    INT_PTR initResult = TRUE;
    // Both may stay empty. A set onCancel takes the place of the EndDialog call, so the procedure
    // claims the command as handled and leaves the dialog open.
    std::function<void(HWND)> onInit, onCancel;
    // Filled on IDOK only, and before EndDialog, while the controls still exist.
    host::Text name;
    bool remember = false;
};
// AskQuestion uses it unchecked, so SetUp has to point it at the test's answers before a dialog
// opens.
Answers* g_answers = nullptr;

// Notes each message before looking at it, so unhandled ones are recorded too. It ends the dialog
// with the command plus 100, which gives 101 for IDOK and 102 for IDCANCEL; a bare 2 therefore
// means that somebody else ended it.
INT_PTR AskQuestion(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    g_answers->seen.push_back({uMessage, wParam});
    if (uMessage == WM_INITDIALOG) {
        // Compares addresses, not letters: the parameter has to arrive as the very pointer that
        // Ask passed.
        EXPECT_EQ(reinterpret_cast<const WCHAR*>(lParam), PARAMETER);
        EXPECT_FALSE(IsWindowVisible(hwnd));
        if (g_answers->onInit) g_answers->onInit(hwnd);
        return g_answers->initResult;
    }
    if (uMessage != WM_COMMAND) return FALSE;
    if (wParam == IDCANCEL && g_answers->onCancel) return g_answers->onCancel(hwnd), TRUE;
    if (wParam == IDOK) {
        g_answers->name = host::Read(hwnd, NAME);
        g_answers->remember = IsDlgButtonChecked(hwnd, REMEMBER) == BST_CHECKED;
    }
    // The whole wParam is compared. Notifications carry their code in the upper half, so a
    // button's command passes only with code 0, BN_CLICKED.
    return (wParam == IDOK || wParam == IDCANCEL) && EndDialog(hwnd, static_cast<INT_PTR>(wParam) + 100);
}

class DialogsTest : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        // The module and its resources are two files that must lie side by side. They are copied
        // to where the platform looks for C:\\Notes.dll, which is the name that LoadLibraryW gets.
        const std::string target = PlatformPath(u"C:\\Notes.dll");
        std::filesystem::copy_file(MODULE_FOLDER + "/Notes.dll", target);
        std::filesystem::copy_file(MODULE_FOLDER + "/Notes.dll.res", target + ".res");
        m_module = LoadLibraryW(u"C:\\Notes.dll");
        ASSERT_TRUE(m_module);
        g_answers = &m_answers;
    }
    void TearDown() override {
        // The module goes before the leaks are counted, or it would be one of them.
        FreeLibrary(m_module);
        HostTest::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }

    // Blocks until the dialog ends and returns the value given to EndDialog, or -1 if no dialog
    // could be made.
    INT_PTR Ask(WORD templateId = QUESTION, HWND hwndOwner = nullptr) {
        return DialogBoxParamW(m_module, MakeIntResourceW(templateId), hwndOwner, AskQuestion, reinterpret_cast<LPARAM>(PARAMETER));
    }

    // Only those that the rules speak of, without what painting and pointer bring.
    std::vector<UINT> Order(std::initializer_list<UINT> wanted) const {
        // The wanted list is only a filter: its own order doesn't matter, and repeated messages
        // stay repeated.
        std::vector<UINT> order;
        for (const Seen& seen : m_answers.seen)
            if (std::ranges::find(wanted, seen.uMessage) != wanted.end()) order.push_back(seen.uMessage);
        return order;
    }

    HMODULE m_module = nullptr;
    Answers m_answers;
};

TEST_F(DialogsTest, TheProcedureSeesItsMessagesInTheirOrder) {
    host::OnDialog(QUESTION, [](HWND hwnd) { host::Click(hwnd, IDOK); });
    EXPECT_EQ(Ask(), IDOK + 100);
    ASSERT_FALSE(m_answers.seen.empty());
    EXPECT_EQ(m_answers.seen[0].uMessage, WM_SETFONT);
    EXPECT_EQ(m_answers.seen[1].uMessage, WM_INITDIALOG);
    // The click takes the focus from the name, which says so, then comes the button's own command.
    const std::vector<UINT> expected = {WM_SETFONT, WM_INITDIALOG, WM_SHOWWINDOW, WM_ERASEBKGND, WM_PAINT,
                                        WM_COMMAND, WM_COMMAND,    WM_SHOWWINDOW, WM_DESTROY,    WM_NCDESTROY};
    // The second WM_SHOWWINDOW is the hiding at the end, which comes before the window is
    // destroyed.
    EXPECT_EQ(Order({WM_SETFONT, WM_INITDIALOG, WM_SHOWWINDOW, WM_ERASEBKGND, WM_PAINT, WM_COMMAND, WM_DESTROY, WM_NCDESTROY}), expected);
}

TEST_F(DialogsTest, BothFormsOfATemplateMakeTheSameDialog) {
    // Indexed by id - QUESTION, so the two template numbers have to follow each other: 20 fills
    // places[0], 21 fills places[1].
    std::vector<RECT> places[2];
    for (const WORD id : {QUESTION, EXTENDED_QUESTION}) {
        host::OnDialog(id, [&](HWND hwnd) {
            for (const int control : {NAME, REMEMBER, IDOK, IDCANCEL}) {
                RECT place = {};
                EXPECT_TRUE(GetWindowRect(GetDlgItem(hwnd, control), &place));
                places[id - QUESTION].push_back(place);
            }
            RECT client;
            GetClientRect(hwnd, &client);
            // A unit is a quarter of the font's average width and an eighth of its height. With a
            // font of 6 by 13 pixels that makes 160 * 6 / 4 = 240 and 80 * 13 / 8 = 130.
            EXPECT_EQ(client.right, 240);    // 160 units
            EXPECT_EQ(client.bottom, 130);   // 80 units
            EXPECT_EQ(host::Read(hwnd, REMEMBER), u"&Remember");
            host::Type(GetDlgItem(hwnd, NAME), u"Ada");
            host::Click(hwnd, REMEMBER);
            host::Press(hwnd, VK_RETURN);
        });
        EXPECT_EQ(Ask(id), IDOK + 100);
        EXPECT_EQ(m_answers.name, u"Ada");
        EXPECT_TRUE(m_answers.remember);
    }
    EXPECT_EQ(places[0].size(), places[1].size());
    // RECT has no comparison of its own, but its four LONGs leave no padding, so bytes will do.
    // The places are on the screen, so both dialogs must also open at the same spot.
    EXPECT_EQ(std::memcmp(places[0].data(), places[1].data(), places[0].size() * sizeof(RECT)), 0);
}

TEST_F(DialogsTest, KeysDoWhatAPersonExpects) {
    host::OnDialog(QUESTION, [&](HWND hwnd) {
        EXPECT_EQ(GetFocus(), GetDlgItem(hwnd, NAME));
        host::Press(hwnd, VK_TAB);
        EXPECT_EQ(GetFocus(), GetDlgItem(hwnd, REMEMBER));
        host::Press(hwnd, VK_SPACE);
        EXPECT_EQ(IsDlgButtonChecked(hwnd, REMEMBER), BST_CHECKED);
        // Works without Alt because the check box has the focus and takes no characters; in the
        // name field the letter would be typed.
        host::Press(hwnd, 'N');   // of the label
        EXPECT_EQ(GetFocus(), GetDlgItem(hwnd, NAME));
        host::Press(hwnd, VK_F1);
        host::Press(hwnd, VK_ESCAPE);
    });
    EXPECT_EQ(Ask(), IDCANCEL + 100);
    EXPECT_EQ(Order({WM_HELP}), std::vector<UINT>{WM_HELP});
}

int g_enters = 0;
WNDPROC g_previous = nullptr;

// The dialog's loop asks the control with WM_GETDLGCODE and the key in wParam before it uses a key
// itself. Claiming Return alone brings it here as WM_KEYDOWN instead of pressing the default
// button, while Escape still cancels the dialog.
LRESULT WantEnter(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    if (uMessage == WM_GETDLGCODE && wParam == VK_RETURN) return DLGC_WANTALLKEYS;
    if (uMessage == WM_KEYDOWN && wParam == VK_RETURN) ++g_enters;
    return CallWindowProcW(g_previous, hwnd, uMessage, wParam, lParam);
}

TEST_F(DialogsTest, ASubclassedControlMayWantEnterForItself) {
    g_enters = 0;
    host::OnDialog(QUESTION, [](HWND hwnd) {
        const HWND button = GetDlgItem(hwnd, REMEMBER);
        g_previous = reinterpret_cast<WNDPROC>(SetWindowLongPtrW(button, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(WantEnter)));
        host::Press(button, VK_RETURN);
        EXPECT_EQ(g_enters, 1);
        host::Press(button, VK_ESCAPE);
    });
    EXPECT_EQ(Ask(), IDCANCEL + 100);
}

TEST_F(DialogsTest, AProcedureThatSetsTheFocusKeepsIt) {
    m_answers.initResult = FALSE;
    m_answers.onInit = [](HWND hwnd) { SetFocus(GetDlgItem(hwnd, REMEMBER)); };
    host::OnDialog(QUESTION, [](HWND hwnd) {
        EXPECT_EQ(GetFocus(), GetDlgItem(hwnd, REMEMBER));
        host::Close(hwnd);
    });
    EXPECT_EQ(Ask(), IDCANCEL + 100);
}

TEST_F(DialogsTest, ADialogMayEndBeforeItShows) {
    // No handler is registered, and none is missed: a dialog that ends during WM_INITDIALOG never
    // gets to wait for a person. The 7 comes back as it is, since AskQuestion's own EndDialog
    // isn't reached.
    m_answers.onInit = [](HWND hwnd) { EndDialog(hwnd, 7); };
    EXPECT_EQ(Ask(), 7);
    EXPECT_EQ(Order({WM_SHOWWINDOW}), std::vector<UINT>());
    EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
}

TEST_F(DialogsTest, NobodyThereMeansCancel) {
    // Without a handler the host cancels the dialog itself and notes its number and title.
    EXPECT_EQ(Ask(), IDCANCEL + 100);
    EXPECT_EQ(host::Unanswered(), std::vector<host::Text>{u"20 \"Question\""});
    m_answers.onCancel = [](HWND) {};   // a dialog that doesn't listen ends all the same
    // The procedure has swallowed the cancel, so the result is the bare IDCANCEL of the host,
    // without the 100.
    EXPECT_EQ(Ask(), IDCANCEL);
}

TEST_F(DialogsTest, TheOwnerWaitsAndDialogsNest) {
    // Filled by the outer handler before it asks again, so the inner one can rely on open[0]. The
    // size at the end shows that the nested loop didn't call the outer handler a second time.
    std::vector<HWND> open;
    host::OnDialog(QUESTION, [&](HWND hwnd) {
        open.push_back(hwnd);
        EXPECT_EQ(Ask(EXTENDED_QUESTION, hwnd), IDOK + 100);
        EXPECT_TRUE(IsWindowEnabled(hwnd));
        EXPECT_EQ(GetActiveWindow(), hwnd);
        host::Click(hwnd, IDCANCEL);
    });
    host::OnDialog(EXTENDED_QUESTION, [&](HWND hwnd) {
        EXPECT_EQ(GetParent(hwnd), open[0]);
        EXPECT_FALSE(IsWindowEnabled(open[0]));
        host::Click(open[0], IDCANCEL);   // out of reach
        host::Click(hwnd, IDOK);
    });
    EXPECT_EQ(Ask(), IDCANCEL + 100);
    EXPECT_EQ(open.size(), 1u);
}

TEST_F(DialogsTest, QuitEndsTheLoopAndReachesTheOneAround) {
    // GetMessageW returns 0 for WM_QUIT alone. The dialog's loop takes that message first, so it
    // has to post it again with the same exit code.
    host::OnDialog(QUESTION, [](HWND) { PostQuitMessage(5); });
    Ask();
    MSG message;
    EXPECT_FALSE(GetMessageW(&message, nullptr, 0, 0));
    EXPECT_EQ(message.wParam, 5u);
}

TEST_F(DialogsTest, WithoutTemplateThereIsNoDialog) {
    EXPECT_EQ(Ask(999), -1);
    EXPECT_EQ(GetLastError(), ERROR_RESOURCE_TYPE_NOT_FOUND);
}

TEST_F(DialogsTest, ATemplateInMemoryWillDoToo) {
    const HRSRC resource = FindResourceW(m_module, MakeIntResourceW(EXTENDED_QUESTION), MakeIntResourceW(5));
    const auto* dialog = static_cast<const DLGTEMPLATE*>(LockResource(LoadResource(m_module, resource)));
    // A template given by its address has no resource number, so its handler is registered under
    // 0.
    host::OnDialog(0, [](HWND hwnd) { host::Click(hwnd, IDOK); });
    EXPECT_EQ(DialogBoxIndirectParamW(m_module, dialog, nullptr, AskQuestion, reinterpret_cast<LPARAM>(PARAMETER)), IDOK + 100);
}

TEST_F(DialogsTest, DamagedTemplatesAreRefusedWhereverTheyEnd) {
    for (const WORD id : {QUESTION, EXTENDED_QUESTION}) {
        const HRSRC resource = FindResourceW(m_module, MakeIntResourceW(id), MakeIntResourceW(5));
        const auto* data = static_cast<const BYTE*>(LockResource(LoadResource(m_module, resource)));
        const std::size_t size = SizeofResource(m_module, resource);
        EXPECT_TRUE(platform::DialogTemplate::Read(data, size));
        // Tries each length that lacks at least five bytes: a template of 100 bytes is cut to 0 up
        // to 95. Adding to cut instead of subtracting from size keeps the unsigned sum from
        // wrapping.
        for (std::size_t cut = 0; cut + 4 < size; ++cut) {
            const std::vector<BYTE> part(data, data + cut);   // of its own, so that a read behind the end is noticed
            EXPECT_FALSE(platform::DialogTemplate::Read(part.data(), part.size())) << cut;
        }
    }
}

TEST_F(DialogsTest, APictureShowsTheWholeDialog) {
    const std::string file = m_folder / "dialog.png";
    host::OnDialog(QUESTION, [&](HWND hwnd) {
        const host::Image image = host::Show(hwnd);
        EXPECT_EQ(image.width, 240);
        EXPECT_EQ(image.height, 130);
        ASSERT_EQ(image.pixels.size(), 240u * 130);
        EXPECT_EQ(image.pixels[0], 0xFFF0F0F0);                // the dialog's face
        // Row 20, column 200, which is index 5000.
        EXPECT_EQ(image.pixels[20 * 240 + 200], 0xFFFFFFFF);   // the empty field
        EXPECT_TRUE(host::Picture(hwnd, file));
        host::Press(hwnd, VK_ESCAPE);
    });
    Ask();
    EXPECT_GT(std::filesystem::file_size(file), 500u);
}

TEST_F(DialogsTest, AScreenHandsOnWhatItsPersonDoes) {
    int asked = 0;
    // Called whenever the dialog has nothing to do, with one input per call, so each is handled
    // before the next. The letter lands in the name, which has the first focus; the limit of 10
    // ends a dialog that doesn't react, and exactly 3 calls mean that the button's release closed
    // it.
    host::OnIdle([&](HWND hwnd) {
        RECT button, client;
        GetWindowRect(GetDlgItem(hwnd, IDOK), &button);
        POINT middle = {(button.left + button.right) / 2, (button.top + button.bottom) / 2};
        ScreenToClient(hwnd, &middle);
        GetClientRect(hwnd, &client);
        if (asked == 0) host::MoveKey(hwnd, 'A', true, u'a');
        if (asked == 1) host::MovePointer(hwnd, middle.x, middle.y, host::Pointer::LeftDown);
        if (asked == 2) host::MovePointer(hwnd, middle.x, middle.y, host::Pointer::LeftUp);
        return ++asked <= 10;
    });
    EXPECT_EQ(Ask(), IDOK + 100);
    EXPECT_EQ(m_answers.name, u"a");
    EXPECT_EQ(asked, 3);
}

}   // namespace
