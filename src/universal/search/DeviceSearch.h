// Finds the printers of the network, and asks each one for its name and colour, several at the same time. Its maker hears of them on
// his own thread, between the messages that it dispatches; nothing else keeps it busy.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include "dialogs/WindowSubclass.h"
#include "universal/search/AskingThreads.h"

struct FoundDevice {
    std::string model;   // as the device describes itself
    std::string address;
    std::string hostName;   // when it was asked for
    bool bColour;
};

struct SearchedPlaces {
    std::string onlyHost = {};                                   // asked alone, in place of the whole network
    std::function<bool(const std::string& address)> isIn = {};   // empty: all are
};

class DeviceSearch {
public:
    DeviceSearch(std::function<void(const FoundDevice&)> onDevice, std::function<void()> onEnd)
        : m_onDevice(std::move(onDevice)), m_onEnd(std::move(onEnd)) {}
    ~DeviceSearch() { StopDiscovery(); }
    DeviceSearch(const DeviceSearch&) = delete;
    DeviceSearch& operator=(const DeviceSearch&) = delete;

    enum class HostNames {
        NotAsked,
        Asked,
        Needed,   // to print to: devices whose name doesn't lead back to them are left out
    };
    void StartDiscovery(CPrinterData& printer, HostNames hostNames, SearchedPlaces places = {});   // a search under way is stopped
    void StopDiscovery();                                                                          // soon; nothing is reported any more
    bool IsRunning() const { return m_bRunning; }

private:
    class Run;

    static LRESULT WindowProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam);
    void OnDeviceFound(const char* szAddress, const char* szModel);
    void Report();
    void End();
    void AwaitNews();
    void OnSilence();

    const std::function<void(const FoundDevice&)> m_onDevice;
    const std::function<void()> m_onEnd;
    std::function<bool(const std::string& address)> m_isIn;
    WindowSubclass m_window;   // never seen; the threads tell it what they find
    bool m_bRunning = false;
    std::shared_ptr<Run> m_pRun;   // each of its threads holds it, too
    AskingThreads m_threads;
};
