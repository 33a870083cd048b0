/*
 * Questions one device on a thread and hands the answer over through a future; a posted message
 * says when Take() is worth a call. A new question gives up the former one first, but doesn't wait
 * for its thread.
 */
#include "universal/search/DeviceInquiry.h"
#include <algorithm>
#include "universal/search/AskedDevice.h"

namespace {

// Setting bit 0x20 turns K (0x4B) into k (0x6B), so one range serves both cases. An empty text
// passes.
bool IsSerialNumber(const std::u16string& text) {
    return std::ranges::all_of(text, [](WCHAR ch) {
        const WCHAR chLower = ch | 0x20;
        return (u'0' <= ch && ch <= u'9') || (u'a' <= chLower && chLower <= u'z');
    });
}

DeviceAnswer Ask(const DeviceQueries& queries, const NetworkDevice& device) {
    constexpr int FIRST_STATUS = 1, LAST_STATUS = 5;
    AskedDevice asked(queries, device.address);
    const int nStatus = asked.AskStatus();
    if (nStatus < FIRST_STATUS || nStatus > LAST_STATUS) return {{}, device};
    NetworkDevice detailed = device;
    asked.AskDetails(detailed);
    // A device that fell silent midway leaves details empty that it may well have, so the caller
    // gets its own device back unchanged.
    if (asked.IsSilent()) return {{}, device};
    if (!IsSerialNumber(detailed.serial)) detailed.serial.clear();
    return {queries.GetStatusText(nStatus), std::move(detailed)};
}

}   // namespace

void DeviceInquiry::Start(std::shared_ptr<const DeviceQueries> pQueries, NetworkDevice device, HWND hwnd, UINT uMessage) {
    // Giving up can't be taken back: each start needs a DeviceQueries that no former question was
    // given up with.
    Forget();
    m_pQueries = pQueries;
    // A std::function has to be copyable and a packaged_task isn't, hence the shared pointer.
    const auto pQuestion = std::make_shared<std::packaged_task<DeviceAnswer()>>([=] { return Ask(*pQueries, device); });
    const bool bStarted = m_threads.Start([=] {
        (*pQuestion)();
        PostMessageW(hwnd, uMessage, 0, 0);
    });
    if (bStarted) m_answer = pQuestion->get_future();
}

std::optional<DeviceAnswer> DeviceInquiry::Take(std::chrono::milliseconds longestWait) {
    // get() uses up the future, so a second call finds it invalid. A late message of a forgotten
    // question finds the new answer not ready, and nothing is taken.
    if (!m_answer.valid() || m_answer.wait_for(longestWait) != std::future_status::ready) return {};
    return m_answer.get();
}

void DeviceInquiry::Forget() {
    if (m_pQueries) m_pQueries->GiveUp();
    m_answer = {};
}

void DeviceInquiry::Stop() {
    Forget();
    if (m_pQueries) m_threads.End(*m_pQueries);
}
