/*
 * Drives the favourites page of the selection dialog through window messages and compares what is
 * stored for the printer afterwards. SetUp stores the same folders and printers before each test.
 * A test then hands its deeds to Use, which opens the dialog and runs them on a Person, and once
 * the dialog has closed it reads the store anew, mostly as one line of text. Functions of the host
 * play the user and the system: they click, type, collect messages and let system calls fail.
 */
#include "host/SelectionPages.h"
#include "tests/universal/UniversalPrinter.h"
#include "universal/dialogs/CUPDSelectDlg.h"
#include "universal/search/DeviceList.h"
#include "universal/setup/DeviceAssignment.h"

namespace {

// Works with the page in the selection dialog.
class Person {
public:
    // The members are set in the order of their declaration, not of this list. The tree is looked
    // up in the page, so m_hwndPage has to stay declared before m_hwndTree.
    explicit Person(HWND hwndDialog)
        : m_hwndDialog(hwndDialog),
          m_hwndPage(OpenPage(hwndDialog, SelectionRow::Favourites)),
          m_hwndTree(GetDlgItem(m_hwndPage, IDC_TREE)) {}

    // ---- what there is to see ----
    HWND GetDialog() const { return m_hwndDialog; }
    HWND GetPage() const { return m_hwndPage; }
    HWND GetTree() const { return m_hwndTree; }
    // A tree view has this edit control only while a label is being edited, and answers null
    // otherwise. So it is asked for anew each time and not kept like the other windows.
    HWND GetLabelEdit() const { return reinterpret_cast<HWND>(SendMessageW(m_hwndTree, TVM_GETEDITCONTROL, 0, 0)); }
    // OK belongs to the dialog, the other buttons to the page inside it.
    bool CanPress(int nControl) const { return IsWindowEnabled(GetDlgItem(nControl == IDOK ? m_hwndDialog : m_hwndPage, nControl)); }
    std::u16string GetSelected() const {
        return GetLabel(reinterpret_cast<HTREEITEM>(SendMessageW(m_hwndTree, TVM_GETNEXTITEM, TVGN_CARET, 0)));
    }
    // Probes the tree from top to bottom at x = 80, every ten pixels: a client area 40 high is
    // tested at y = 5, 15, 25 and 35. Rows that are scrolled away or lie in a folded folder aren't
    // found. Of two rows with the same label the upper one wins.
    std::optional<POINT> FindInSight(const std::u16string& label) const {
        RECT client{};
        GetClientRect(m_hwndTree, &client);
        for (TVHITTESTINFO test{{80, 5}, 0, nullptr}; test.pt.y < client.bottom; test.pt.y += 10) {
            SendMessageW(m_hwndTree, TVM_HITTEST, 0, reinterpret_cast<LPARAM>(&test));
            if (test.hItem && GetLabel(test.hItem) == label) return POINT{test.pt.x, test.pt.y};
        }
        return {};
    }
    bool IsInSight(const std::u16string& label) const { return FindInSight(label).has_value(); }
    // A missing label fails the test but doesn't stop it: the deeds go on at the point (0, 0), so
    // the first "not in sight" is the message to look at.
    POINT FindLabel(const std::u16string& label) const {
        const std::optional<POINT> place = FindInSight(label);
        EXPECT_TRUE(place) << "not in sight: " << Utf8FromUtf16(label);
        return place.value_or(POINT{});
    }

    // ---- deeds ----
    void AddRecentPrinter() const {   // the one that the printer prints to
        // Adding happens on the other page, so this one is opened again afterwards; the deeds that
        // follow need its tree in view.
        host::Click(OpenPage(m_hwndDialog, SelectionRow::Recent), IDC_RECENT_ADD);
        OpenPage(m_hwndDialog, SelectionRow::Favourites);
    }
    void Select(const std::u16string& label) const {
        const POINT place = FindLabel(label);
        host::Point(m_hwndTree, place.x, place.y, 1);
    }
    void Unfold(const std::u16string& label) const {
        Select(label);
        // The right arrow unfolds a folded item. On one that is unfolded already it would move the
        // selection to the first child instead.
        host::Press(m_hwndTree, VK_RIGHT);
    }
    void PickUp(const std::u16string& label) const {
        const POINT place = FindLabel(label);
        // The tree view starts a drag only when the pointer moves some way with the button held,
        // hence the ten pixels aside. Drop has to follow, or the button stays down.
        host::MovePointer(m_hwndTree, place.x, place.y, host::Pointer::LeftDown);
        host::Point(m_hwndTree, place.x + 10, place.y);
    }
    void MoveOver(const std::u16string& label) const {
        const POINT place = FindLabel(label);
        host::Point(m_hwndTree, place.x, place.y);
    }
    // Lets go wherever the pointer is, so MoveOver comes first. The cursor's place is told in
    // screen coordinates and has to be turned into those of the tree.
    void Drop() const {
        POINT place{};
        GetCursorPos(&place);
        ScreenToClient(m_hwndTree, &place);
        host::MovePointer(m_hwndTree, place.x, place.y, host::Pointer::LeftUp);
        host::Point(m_hwndTree, place.x, place.y);
    }
    void Drag(const std::u16string& label, const std::u16string& target) const {
        PickUp(label);
        MoveOver(target);
        Drop();
    }
    // Edits the label of the selected item, so Select comes first. Empty text leaves an empty
    // field, because the old label is deleted before anything is typed. The end key decides
    // whether the text is taken (Return, Tab) or dropped (Escape).
    void TypeLabel(const std::u16string& label, WORD wEndKey = VK_RETURN) const {
        host::Press(m_hwndTree, VK_F2);
        host::Press(GetLabelEdit(), VK_DELETE);   // the whole label is selected
        host::Type(GetLabelEdit(), label);
        host::Press(GetLabelEdit(), wEndKey);
    }

private:
    std::u16string GetLabel(HTREEITEM hItem) const {
        // The buffer starts zeroed, so a request without an item, as when nothing is selected,
        // gives an empty label.
        WCHAR szLabel[300] = {};
        TVITEMW item{};
        item.mask = TVIF_TEXT;
        item.hItem = hItem;
        item.pszText = szLabel;
        item.cchTextMax = std::size(szLabel);
        SendMessageW(m_hwndTree, TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&item));
        return szLabel;
    }

    const HWND m_hwndDialog, m_hwndPage, m_hwndTree;
};

// The serial number and the port are made from the name, the rest is the same for all:
// Printer(u"Cleo") has the port IP_Cleo and the address 10.0.0.1. Tests can thus tell devices
// apart by their ports.
NamedDevice Printer(const std::u16string& name) {
    return {name, {u"10.0.0.1", u"host", u"Model", u"contact", u"location", u"serial " + name, u"type", u"IP_" + name}};
}

class FavoritesPageTest : public UniversalPrinter {
protected:
    void SetUp() override {
        UniversalPrinter::SetUp();
        FavouritePrinters favourites = Load();
        favourites.folders = {{u"Office", {Printer(u"Anna"), Printer(u"Ben")}}, {u"Cellar", {}}};
        favourites.printers = {Printer(u"Cleo"), Printer(u"Dora")};
        ASSERT_TRUE(favourites.Save());
    }
    // The handler runs the deeds on its first call and presses Cancel on a later one, which ends a
    // dialog that the deeds have left open. Changes to the favourites are expected to be stored
    // even then; Cancel only keeps the printer from being set.
    void Use(const std::function<void(const Person&)>& deeds) {
        bool bDone = false;
        host::OnDialog(IDD_SELECTION, [&](HWND hwnd) {
            if (!std::exchange(bDone, true)) return deeds(Person(hwnd));
            host::Click(hwnd, IDCANCEL);
        });
        DeviceContact contact(GetPrinter());
        CUPDSelectDlg(GetPrinter(), GetModule(), contact).Choose();
    }

    // Reads into a new object each time, so that no test compares with what it still holds in
    // memory. As it returns a value, it can use EXPECT but not ASSERT.
    FavouritePrinters Load() {
        FavouritePrinters favourites(GetPrinter());
        EXPECT_TRUE(favourites.Load());
        return favourites;
    }
    // Folders with their printers in brackets, then the printers in none.
    std::string GetStored() {
        const auto list = [](const std::vector<NamedDevice>& printers) {
            std::u16string text;
            for (const NamedDevice& printer : printers) text += (text.empty() ? u"" : u" ") + printer.name;
            return text;
        };
        // SetUp's favourites give "Office[Anna Ben] Cellar[] Cleo Dora". A space follows each
        // folder, so without loose printers the text ends in one.
        std::u16string text;
        const FavouritePrinters favourites = Load();
        for (const FavouriteFolder& folder : favourites.folders) text += folder.name + u"[" + list(folder.printers) + u"] ";
        return Utf8FromUtf16(text + list(favourites.printers));
    }
    static std::vector<std::u16string> TakeMessageTexts() {
        std::vector<std::u16string> texts;
        for (const host::Message& message : host::TakeMessages()) texts.push_back(message.text);
        return texts;
    }
};

const std::u16string NAME_IS_TAKEN = u"This name is already in use. Enter another one.";

TEST_F(FavoritesPageTest, CancelLeavesWhatAnotherProgramHasJustAdded) {
    Use([&](const Person&) {
        // Eva is stored after the page has been opened. If closing wrote back the list that the
        // page had read, she would be lost.
        FavouritePrinters favourites = Load();
        favourites.printers.push_back(Printer(u"Eva"));
        ASSERT_TRUE(favourites.Save());
    });
    EXPECT_EQ(GetStored(), "Office[Anna Ben] Cellar[] Cleo Dora Eva");
}

TEST_F(FavoritesPageTest, PrintersAreDraggedBetweenFolders) {
    Use([&](const Person& person) {
        person.Unfold(u"Office");
        // Cleo goes to Cellar, Dora joins Anna and Ben in Office, and Anna leaves for the top. The
        // last two drags change nothing, neither the folders nor the order of Ben and Dora.
        person.Drag(u"Cleo", u"Cellar");
        EXPECT_EQ(person.GetSelected(), u"Cellar");
        person.Drag(u"Dora", u"Ben");   // into the folder that it lies in
        person.Drag(u"Anna", u"Favourite printers");
        person.Drag(u"Office", u"Cellar");   // folders stay
        person.Drag(u"Ben", u"Dora");        // in the same folder
    });
    EXPECT_EQ(GetStored(), "Office[Ben Dora] Cellar[Cleo] Anna");
    // Compares the whole record, since the name alone wouldn't show that a move had lost the
    // device's data.
    EXPECT_EQ(Load().printers, std::vector{Printer(u"Anna")});
    EXPECT_TRUE(TakeMessageTexts().empty());
}

TEST_F(FavoritesPageTest, LabelsAreTypedAnew) {
    // The rows build on each other within one dialog: Cleo becomes Lab, then LAB, then Ben. Spaces
    // around a name are cut off, names are compared without regard to case, an item may take its
    // own name in other letters, and 70 characters are cut to 64. Folders may not be called like
    // each other or like the top item, which itself can't be renamed.
    const struct {
        std::u16string item, typed;
        WORD wEndKey;
        std::u16string selected, message;
    } cases[] = {
        {u"Cleo", u"  Lab  ", VK_RETURN, u"Lab", u""},
        {u"Lab", u"Gone", VK_ESCAPE, u"Lab", u""},
        {u"Lab", u"", VK_RETURN, u"Lab", u"Enter a name."},
        {u"Lab", u"   ", VK_RETURN, u"Lab", u""},
        {u"Lab", u"dora", VK_RETURN, u"Lab", NAME_IS_TAKEN},
        {u"Lab", u"LAB", VK_TAB, u"LAB", u""},
        {u"LAB", u"Ben", VK_RETURN, u"Ben", u""},   // the other one lies in a folder
        {u"Cellar", u"office", VK_RETURN, u"Cellar", NAME_IS_TAKEN},
        {u"Cellar", u"favourite printers", VK_RETURN, u"Cellar", NAME_IS_TAKEN},
        {u"Cellar", std::u16string(70, u'x'), VK_RETURN, std::u16string(64, u'x'), u""},
        {u"Favourite printers", u"Mine", VK_RETURN, u"Favourite printers", u""},
    };
    Use([&](const Person& person) {
        for (const auto& [item, typed, wEndKey, selected, message] : cases) {
            person.Select(item);
            person.TypeLabel(typed, wEndKey);
            EXPECT_EQ(person.GetSelected(), selected);
            // The messages are taken in each round, so one that a former row had caused can't be
            // counted here.
            EXPECT_EQ(TakeMessageTexts(), message.empty() ? std::vector<std::u16string>() : std::vector{message}) << Utf8FromUtf16(typed);
            EXPECT_TRUE(person.CanPress(IDC_NEW_FOLDER));
            EXPECT_EQ(person.CanPress(IDC_DELETE_ITEM), item != u"Favourite printers");
        }
    });
    EXPECT_EQ(GetStored(), "Office[Anna Ben] " + std::string(64, 'x') + "[] Ben Dora");
}

TEST_F(FavoritesPageTest, FoldersAreMadeAndDeleted) {
    Use([&](const Person& person) {
        host::Click(person.GetPage(), IDC_NEW_FOLDER);
        // While a label is being typed, both buttons are disabled; the proposed name is open for
        // editing right after the click.
        EXPECT_FALSE(person.CanPress(IDC_NEW_FOLDER));
        EXPECT_FALSE(person.CanPress(IDC_DELETE_ITEM));
        host::Press(person.GetLabelEdit(), VK_RETURN);
        host::Press(GetDlgItem(person.GetPage(), IDC_NEW_FOLDER), VK_RETURN);
        // Escape drops only the typing, not the folder: it keeps the proposed name, here "New
        // folder (1)", as "New folder" is taken.
        host::Press(person.GetLabelEdit(), VK_ESCAPE);

        person.Select(u"Office");
        // Anna and Ben go with their folder. The top item, tried last, stays.
        host::Press(person.GetTree(), VK_DELETE);
        person.Select(u"Cleo");
        host::Click(person.GetPage(), IDC_DELETE_ITEM);
        person.Select(u"Favourite printers");
        host::Press(person.GetTree(), VK_DELETE);
    });
    EXPECT_EQ(GetStored(), "Cellar[] New folder[] New folder (1)[] Dora");
}

TEST_F(FavoritesPageTest, OKPrintsToTheSelectedPrinterAndRemembersIt) {
    Use([&](const Person& person) {
        EXPECT_FALSE(person.CanPress(IDOK));
        person.Select(u"Cleo");
        EXPECT_EQ(host::Read(person.GetPage(), IDC_PORT_OR_ADDRESS), u"Port: IP_Cleo");
        person.Select(u"Office");
        // A folder has no device, so OK is disabled again and the port of the printer selected
        // before is cleared.
        EXPECT_FALSE(person.CanPress(IDOK));
        EXPECT_EQ(host::Read(person.GetPage(), IDC_PORT_OR_ADDRESS), u"");
        person.Select(u"Dora");
        host::Click(person.GetDialog(), IDOK);
    });
    EXPECT_FALSE(IsAtOtherPort(*OpenUniversal(), u"IP_Dora"));
    EXPECT_EQ(DeviceList::Load(GetPrinter(), RECENT_DEVICES).Get(), std::vector{Printer(u"Dora").device});
}

TEST_F(FavoritesPageTest, AnExistingPortStaysThePrintersWhereverItLeads) {
    host::AddPort(
        {.name = u"IP_Dora", .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = u"10.0.0.21"});
    Use([&](const Person& person) {
        person.Select(u"Dora");
        host::Click(person.GetDialog(), IDOK);
    });
    EXPECT_FALSE(IsAtOtherPort(*OpenUniversal(), u"IP_Dora"));
    EXPECT_EQ(DeviceList::Load(GetPrinter(), RECENT_DEVICES).Get().at(0).address, u"10.0.0.21");
}

// The search notes a device's address as its port. Only of a device that the printer has had, it is known to be more than that.
TEST_F(FavoritesPageTest, APortThatIsCalledLikeAFoundDeviceIsLeftToAnotherOne) {
    constexpr char16_t ADDRESS[] = u"10.0.0.22", NOW[] = u"10.0.0.21";
    host::AddPort({.name = ADDRESS, .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = NOW});
    NamedDevice found = Printer(u"Dora"), other = Printer(u"Eva");
    found.device.address = found.device.port = other.device.port = ADDRESS;
    found.device.hostName = u"dora";
    FavouritePrinters favourites = Load();
    favourites.printers = {found};
    ASSERT_TRUE(favourites.Save());
    for (const auto& [former, port] : {std::pair{other.device, u"10.0.0.22_1"}, {found.device, ADDRESS}}) {
        DeviceList::Change(GetPrinter(), RECENT_DEVICES, [&, former = former](DeviceList& recent) { recent.Add(former); });
        Use([&](const Person& person) {
            person.Select(u"Dora");
            host::Click(person.GetDialog(), IDOK);
        });
        EXPECT_FALSE(IsAtOtherPort(*OpenUniversal(), port)) << Utf8FromUtf16(port);
    }
}

TEST_F(FavoritesPageTest, PrintersFromOtherPagesGetFreeNames) {
    DeviceList recent = DeviceList::Load(GetPrinter(), RECENT_DEVICES);
    // The new favourite is called after its model. "cleo" collides with Cleo, as case doesn't
    // count, and so becomes "cleo (1)" and the next one "cleo (2)".
    recent.Add({.address = SAMPLE_ADDRESS, .model = u"cleo"});
    recent.Save(GetPrinter());
    Use([&](const Person& person) {
        person.AddRecentPrinter();
        person.AddRecentPrinter();
    });
    EXPECT_EQ(GetStored(), "Office[Anna Ben] Cellar[] Cleo Dora cleo (1) cleo (2)");
}

TEST_F(FavoritesPageTest, ATakenNameStopsAMove) {
    Use([&](const Person& person) {
        person.Select(u"Cleo");
        // Allowed here, because Ben lies in a folder and this printer in none. Only the move into
        // Office brings the two names together.
        person.TypeLabel(u"ben");
        person.Drag(u"ben", u"Office");
        EXPECT_EQ(TakeMessageTexts(), std::vector{NAME_IS_TAKEN});
        EXPECT_EQ(person.GetSelected(), u"ben");
    });
    EXPECT_EQ(GetStored(), "Office[Anna Ben] Cellar[] ben Dora");
}

TEST_F(FavoritesPageTest, TheTreeScrollsUnderADraggedPrinter) {
    FavouritePrinters favourites = Load();
    // With Office and Cellar that makes twelve folders, j being the last. Clearing the loose
    // printers leaves nothing below it.
    for (char16_t c = u'a'; c <= u'j'; ++c) favourites.folders.push_back({{c}, {}});
    favourites.printers.clear();
    ASSERT_TRUE(favourites.Save());
    Use([&](const Person& person) {
        person.Unfold(u"Office");
        person.PickUp(u"Anna");
        RECT tree{};
        GetClientRect(person.GetTree(), &tree);
        host::Point(person.GetTree(), 80, tree.bottom - 10);
        MSG message{};
        // The pointer rests near the lower edge while the page's messages are handed on, which
        // lets the tree scroll without further moves. The limit of 200 messages ends the loop if
        // it doesn't; MoveOver then reports that j is missing.
        for (int nLeft = 200; !person.IsInSight(u"j") && nLeft && GetMessageW(&message, nullptr, 0, 0); --nLeft) DispatchMessageW(&message);
        person.MoveOver(u"j");
        person.Drop();
    });
    EXPECT_EQ(Load().folders.back(), (FavouriteFolder{u"j", {Printer(u"Anna")}}));
}

TEST_F(FavoritesPageTest, ChangesThatCannotBeKeptAreTold) {
    for (const bool bChanged : {false, true}) {
        Use([&](const Person& person) {
            person.Select(u"Cleo");
            if (bChanged) host::Press(person.GetTree(), VK_DELETE);
            // Set only after the deletion, which goes through. The error meets the writing when
            // the dialog closes, and there is a message only if there was something to write.
            host::Fail("RegCreateKeyExW", ERROR_DISK_FULL, 0, 1000);
        });
        // Lifted before the store is read and before the next round opens the dialog.
        host::Fail("RegCreateKeyExW", 0, 0, 0);
        EXPECT_EQ(TakeMessageTexts().size(), bChanged ? 1u : 0u);
        EXPECT_EQ(GetStored(), "Office[Anna Ben] Cellar[] Cleo Dora");
    }
}

}   // namespace
