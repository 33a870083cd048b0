#include "universal/search/AskedDevice.h"
#include <algorithm>
#include <cstdlib>
#include <future>
#include "common/TextConvert.h"

namespace {

constexpr DeviceQuestion HOST_NAMES[] = {   // the first answer counts
    {OID_MAKER_HOST_NAME, 2},
    {OID_SECOND_HOST_NAME, 4},
    {OID_SYSTEM_NAME, 4}};

std::string FindFirst(std::span<const std::string> answers) {
    const auto first = std::ranges::find_if(answers, [](const std::string& answer) { return !answer.empty(); });
    return first == answers.end() ? "" : *first;
}

template<class Semaphore>
class Place {
public:
    explicit Place(Semaphore& room) : m_room(room) { m_room.acquire(); }
    ~Place() { m_room.release(); }
    Place(const Place&) = delete;
    Place& operator=(const Place&) = delete;

private:
    Semaphore& m_room;
};

}   // namespace

bool TellsColour(const std::string& supply3) { return IsColourSupply(std::atoi(supply3.c_str())); }

std::string AskedDevice::Ask(const DeviceQuestion& question) {
    const Place place(m_room);
    const auto ask = [&] { return m_bSilent ? std::nullopt : m_queries.Ask(m_address, question); };
    if (const auto answer = AskTwice(NarrowText(m_address, GetTextCodePage()), ask)) return *answer;
    m_bSilent = true;
    return {};
}

std::vector<std::string> AskedDevice::AskTogether(std::span<const DeviceQuestion> questions) {
    std::vector<std::future<std::string>> replies;
    for (const DeviceQuestion& question : questions) replies.push_back(std::async([&] { return Ask(question); }));
    std::vector<std::string> answers;
    for (std::future<std::string>& reply : replies) answers.push_back(reply.get());
    return answers;
}

std::string AskedDevice::AskHostName() { return FindFirst(AskTogether(HOST_NAMES)); }

std::optional<bool> AskedDevice::AskColour() {
    const std::string answer = Ask(ASK_SUPPLY3);
    return answer.empty() ? std::nullopt : std::optional(TellsColour(answer));
}

int AskedDevice::AskStatus() {
    const std::string answer = Ask(ASK_STATUS);
    const int nStatus = std::atoi(answer.c_str());
    return nStatus || answer.empty() ? nStatus : answer[0];   // some answer with one raw byte
}

void AskedDevice::AskDetails(NetworkDevice& device) {
    // Without their first dot, as discovery modules have always been asked for these.
    constexpr DeviceQuestion MEDIA_PATH2{OID_MEDIA_PATH2 + 1, 2}, MEDIA_PATH3{OID_MEDIA_PATH3 + 1, 2};
    std::vector<DeviceQuestion> questions = {{OID_CONTACT, 4}, {OID_LOCATION, 4}, {OID_SERIAL, 4}, {OID_MAKER_SERIAL, 4},
                                             MEDIA_PATH2,      MEDIA_PATH3,       ASK_SUPPLY3};
    enum { CONTACT, LOCATION, SERIAL, MAKER_SERIAL, PATH2, PATH3, SUPPLY3, FIRST_HOST_NAME };
    questions.insert(questions.end(), std::begin(HOST_NAMES), std::end(HOST_NAMES));
    const std::vector<std::string> answers = AskTogether(questions);
    const auto widen = [&](const std::string& text) { return m_queries.WidenDetail(text); };
    if (const std::string name = FindFirst(std::span(answers).subspan(FIRST_HOST_NAME)); !name.empty()) device.hostName = widen(name);
    device.contact = widen(answers[CONTACT]);
    device.location = widen(answers[LOCATION]);
    device.serial = widen(answers[answers[SERIAL].empty() ? MAKER_SERIAL : SERIAL]);
    device.duplex = !answers[PATH2].empty() || !answers[PATH3].empty();
    if (!device.colour) device.colour = TellsColour(answers[SUPPLY3]);
    device.type = m_queries.GetTypeText(*device.duplex, *device.colour);
}
