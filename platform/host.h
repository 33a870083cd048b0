// What tests, the print host and the demonstration set and ask. Never included by the driver module.
#pragma once
#include <functional>
#include <map>
#include <span>
#include <string>
#include <vector>
#include "platform/base.h"

namespace host {
using Text = std::u16string;   // platform paths and texts
using Bytes = std::vector<BYTE>;

// ---- life -----------------------------------------------------------------------------------------------------------
enum class Root { Writable, ReadOnly };   // ReadOnly: a folder that was set up before; the store needs a place of its own
void Start(const std::string& rootFolder, const std::string& storeFile = "",   // "" = store in memory, this process only
           Root root = Root::Writable);   // throws std::runtime_error. Without a root folder: root and store of the program
                                          // that started this one
void Stop();                              // unloads modules newest first, drops settings and records
std::vector<std::string> Leaks();         // after Stop: handles, module counts, BSTRs, COM references left

// ---- who and where we are: change members at any time ---------------------------------------------------------------
struct System {
    Text programPath = u"C:\\Windows\\System32\\host.exe";   // GetModuleFileNameW(null)
    Text foregroundProgram;                                  // owner of the foreground window; empty = this program
    Text user = u"user", computer = u"HOST";
    bool administrator = true;    // may write HKEY_LOCAL_MACHINE
    bool currentUserKey = true;   // false: HKEY_CURRENT_USER fails, RegOpenCurrentUser works
    bool domainMember = false, themed = true, serverR2 = false;
    DWORD major = 10, minor = 0, build = 22631, platform = 2;   // GetVersionExW
    BYTE productType = 1;                                       // 1 workstation, 3 server
    Text servicePack;
    WORD processor = 12;   // 12 ARM64, 9 AMD64, 0 x86
    UINT ansiCodePage = 1252;
    LANGID userLanguage = 0x0409, userLocale = 0x0409, systemLanguage = 0x0409;   // IDEFAULTLANGUAGE, ILANGUAGE, system
    Text shortDate = u"M/d/yyyy", timeFormat = u"h:mm:ss tt";
    int dpi = 96, desktopWidth = 1920, desktopHeight = 1080;
    DWORD commonControls = 6, memoryMB = 8192;
    ULONGLONG clock = 0;                // FILETIME; 0 = the real clock
    int zoneMinutes = 0;                // local time less universal time
    double timeScale = 1;               // 0.01: waits and sleeps run a hundred times faster
    DWORD failedLookupMs = 0;           // until a name is given up that no peer has
    std::map<Text, Text> environment;   // beside SystemRoot, PUBLIC, ALLUSERSPROFILE, TEMP
};
System& Settings();
HANDLE UserToken(const Text& user);   // for SetThreadToken, until CloseHandle

// ---- files, modules, fonts -------------------------------------------------------------------------------------------
void SetFileVersion(const Text& path, WORD a, WORD b, WORD c, WORD d);      // wins over the VERSIONINFO resource
void HideExport(const Text& builtInModule, const std::string& name = "");   // "" = the whole module is missing
HANDLE HoldFile(const Text& path);                                          // opened without sharing, until CloseHandle
struct Font {
    Text face;
    std::string file;
    std::vector<BYTE> charsets{0};
    WORD weight = 400;
    bool italic = false, vertical = false;
};
void AddFont(const Font&);   // the first one added is the substitute for unknown faces

// ---- programs: none of the machine's is ever started ---------------------------------------------------------------------
struct Started {
    DWORD id;
    Text file, commandLine, directory, verb;
    UINT flags, show;
    bool lowIntegrity;
};
// A stand-in runs on a thread of its own and answers the exit code. File names with folder mean that file only.
void OnStart(const Text& fileName, std::function<DWORD(const Started&, const std::function<bool()>& stopAsked)>);
void RefuseStart(const Text& fileName, DWORD error);
std::vector<Started> TakeStarted();
DWORD AddProgram(const Text& path);   // "runs already"

// ---- the person at the screen -------------------------------------------------------------------------------------------
struct Message {
    Text text, caption;
    UINT flags;
    HWND owner;
    int answer;
    bool asked;   // false: nobody was there, and the default button answered
};
// Answers IDOK ...; 0 = the default button. With a screen, and on threads with a hook, boxes are windows instead, which
// OnDialog's script for any dialog reaches, too.
void OnMessage(std::function<int(const Message&)> answer);
std::vector<Message> TakeMessages();

// A script runs on the dialog's own thread each time the dialog has nothing left to do, until it has ended.
// A dialog or sheet without a script is cancelled and reported by Unanswered().
void OnDialog(WORD templateId, std::function<void(HWND)> script);   // 0 = any
void OnSheet(std::function<void(HWND sheet)> script);
std::vector<Text> Unanswered();
// Each returns when all that it causes is done, dialogs that it opens included. What is hidden or disabled can't be reached.
void Type(HWND edit, const Text&);                   // key by key; in place of the text when the field gets the focus by it
void Click(HWND parent, int id);                     // button, check box, static
void Choose(HWND list, int row, bool add = false);   // list, combo box, tab
void Press(HWND, WORD key);                          // VK_*
void Point(HWND, int x, int y, int button = 0);      // client coordinates; 0 move, 1 left click, 2 right click
void Close(HWND);                                    // the close box
struct Child {
    HWND window;
    Text windowClass;
};
std::vector<Child> Children(HWND parent);         // its children, in the order of the Tab key
Text Read(HWND parent, int id);                   // the text that a control shows; of a combo box its choice
bool Picture(HWND, const std::string& pngFile);   // what the window and its children show
// What the window's client area shows, with the lists that have dropped down from it.
struct Image {
    int left = 0, top = 0, width = 0, height = 0;   // the corner in client coordinates: below 0 when a list reaches out
    std::vector<DWORD> pixels;                      // 0xFFRRGGBB, from the top
};
Image Show(HWND topWindow);
ULONGLONG CountWork(HWND topWindow);   // what its thread has done so far. As long as that stays the same, so does the image
// A real screen is asked for a person's input whenever a dialog or sheet has nothing left to do. It hands on what came with
// the two functions below, waiting a moment for it at most, since other things may be due.
void OnIdle(std::function<bool(HWND topWindow)> screen);   // false: the window has no screen, its script takes over
enum class Pointer {
    Move,
    LeftDown,
    LeftUp,
    DoubleClick,
    RightDown,
    RightUp,
    WheelUp,
    WheelDown
};                                                                              // a double click takes a second LeftDown's place
void MovePointer(HWND topWindow, int x, int y, Pointer deed = Pointer::Move);   // client coordinates
void MoveKey(HWND topWindow, WORD key, bool isDown, char16_t character = 0);    // VK_*, and what the key types

void OnSaveAs(std::function<Text(const Text& proposed)>);   // "" = Cancel

// The common property sheet UI: asks the driver's module for its pages and shows them. The sheet's result, -1: the module has none.
// Without a size of its own, "out" is as large as "in".
LONG OpenSheet(HMODULE driver, HANDLE printer, const Text& name, const DEVMODEW* in, DEVMODEW* out, DWORD mode, DWORD outSize = 0);
LONG OpenDeviceSheet(HMODULE driver, HANDLE printer, const Text& name, WORD flags = 0);

// ---- the renderer behind ExtEscape ---------------------------------------------------------------------------------------
struct Escape {
    HDC dc;
    int code;
    Bytes in, out;
    int result;
};
void SetRenderer(std::function<int(HDC, int code, std::span<const BYTE> in, std::span<BYTE> out)>);
std::vector<Escape> TakeEscapes();
const DEVMODEW* ResetMode(HDC);   // DEVMODE of the last ResetDCW, null without one

// ---- help --------------------------------------------------------------------------------------------------------------------
struct Help {
    Text file, topic;
    UINT command;
    ULONGLONG data;
};
std::vector<Help> TakeHelp();

// ---- printers --------------------------------------------------------------------------------------------------------
struct Port {
    Text name, monitor, description;
    bool noDescription = false;
    Text address{};   // a TCP/IP port's device
};
struct Driver {
    Text name, driverFile, dataFile, configFile;
    std::vector<Text> dependentFiles;
};   // bare file names
struct Queue {
    Text name, driver, port;
    Text server;   // a connection to that server's queue; empty: a queue of this computer
    DWORD jobs = 0;
    DWORD access = 0xF000C;
};   // most that a user may ask for
void AddPort(const Port&);
void AddDriver(const Driver&);
void AddQueue(const Queue&);                                         // again with the same name: changes it
void SetAccess(const Text& queue, const Text& user, DWORD access);   // PRINTER_ALL_ACCESS, PRINTER_ACCESS_USE, 0

// ---- network: nothing leaves the machine ---------------------------------------------------------------------------------
struct Peer {
    Text name;
    std::vector<std::string> addresses;   // of both kinds
    bool answersEcho = true;
    int delayMs = 0;
    std::string agent{};   // where on this machine its SNMP agent listens: "127.0.0.2:16161", "[::1]:16161"; empty: it has none
};
void AddPeer(const Peer&);   // throws std::invalid_argument for an agent elsewhere
void RemovePeers();          // all of them: computers get other addresses
ULONGLONG TakeWaits();       // milliseconds, unscaled, that names and echoes have been waited for since the question before
struct Adapter {
    std::string description, address;   // IPv4; empty: none
    BYTE mac[6];
    DWORD type = 6;   // ethernet
};
void AddAdapter(const Adapter&);   // of this computer
// Leads requests for a web server to a port of this machine. The CA file (PEM) checks its certificate.
void RouteHttp(const std::string& server, int port, int localPort, const std::string& caFile = "");

// ---- COM classes: what CoCreateInstance finds beside its own ones ----------------------------------------------------
void AddClass(const GUID& classId, std::function<HRESULT(const GUID& interfaceId, void** out)>);

// ---- devices that Function Discovery finds -----------------------------------------------------------------------------
struct Property {
    GUID format;
    DWORD id;                  // with the format: the property's key
    std::vector<Text> texts;   // several: a vector
};
void AddDiscoveredDevice(const std::vector<Property>& inThisOrder);

// ---- faults and the log ------------------------------------------------------------------------------------------------
void Fail(const std::string& function, DWORD error, int skip = 0, int times = 1);   // Fail("SetPrinterDataW", 5); 0 times: never again
// "" is whichever function is called, unless it closes something. Its error must be one for all of them, as E_OUTOFMEMORY.
std::string TakeFailed();   // the last one that failed as planned, since the question before
// "Change::Commit" is every write of registry and spooler: after a program is killed, none comes any more.
std::vector<Text> TakeLog();                                                        // OutputDebugString
}
