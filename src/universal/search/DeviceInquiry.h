// Asks one device for its status and details while the dialog that shows them goes on.
#pragma once
#include <chrono>
#include <future>
#include <memory>
#include <optional>
#include "universal/search/AskingThreads.h"

struct DeviceAnswer {
    std::u16string status;   // empty: the device doesn't answer, and nothing is known of its details
    NetworkDevice device;
};

class DeviceInquiry {
public:
    DeviceInquiry() = default;
    ~DeviceInquiry() { Stop(); }
    DeviceInquiry(const DeviceInquiry&) = delete;
    DeviceInquiry& operator=(const DeviceInquiry&) = delete;

    // In place of the former question. The window gets the message when there is something to take.
    void Start(std::shared_ptr<const DeviceQueries> pQueries, NetworkDevice device, HWND hwnd, UINT uMessage);
    std::optional<DeviceAnswer> Take(std::chrono::milliseconds longestWait = {});   // only once
    void Forget();                                                                  // the answer isn't wanted any more
    void Stop();                                                                    // soon; also what was asked before

private:
    std::shared_ptr<const DeviceQueries> m_pQueries;
    std::future<DeviceAnswer> m_answer;
    AskingThreads m_threads;
};
