// One device of the network while it is asked. Every call waits for it; threads may ask at the same time.
//
// A question that stays without an answer is asked once more if the device has answered anything before. Then the device counts as silent:
// it isn't asked anything else, and what it hasn't told is empty, as if it hadn't got that. Who decides by the answers looks at IsSilent()
// first.
#pragma once
#include <atomic>
#include <initializer_list>
#include <semaphore>
#include "plugin/DeviceObjects.h"
#include "universal/search/DeviceQueries.h"

// The mode is what the discovery module wants to know for each question.
inline constexpr DeviceQuestion ASK_STATUS{OID_STATUS, 2}, ASK_SUPPLY3{OID_SUPPLY3, 2}, ASK_DESCRIPTION{OID_DESCRIPTION, 4},
    ASK_MODEL{OID_MAKER_MODEL, 4};

bool TellsColour(const std::string& supply3);   // the answer to ASK_SUPPLY3

class AskedDevice {
public:
    AskedDevice(const DeviceQueries& queries, std::u16string address) : m_queries(queries), m_address(std::move(address)) {}

    std::string Ask(const DeviceQuestion& question);
    // Side by side, as far as a small device can take it: a slow one takes its time less often.
    std::vector<std::string> AskTogether(std::span<const DeviceQuestion> questions);
    std::vector<std::string> AskTogether(std::initializer_list<DeviceQuestion> questions) { return AskTogether(std::span(questions)); }
    bool IsSilent() const { return m_bSilent; }

    bool IsAnswering() { return !Ask(ASK_STATUS).empty(); }         // every printer has a status
    std::string AskDescription() { return Ask(ASK_DESCRIPTION); }   // every printer has one
    std::string AskModel() { return Ask(ASK_MODEL); }               // only the maker's own devices have one
    std::string AskHostName();
    std::optional<bool> AskColour();          // many black-and-white devices don't tell, either
    int AskStatus();                          // 1 to 5; anything else isn't a printer's
    void AskDetails(NetworkDevice& device);   // host name, contact, location, serial number and type. A colour that is known stays

private:
    static constexpr int MOST_QUESTIONS = 3;   // at a time; a small device loses what it has no room for

    const DeviceQueries& m_queries;
    const std::u16string m_address;
    std::counting_semaphore<MOST_QUESTIONS> m_room{MOST_QUESTIONS};
    std::atomic<bool> m_bSilent = false;
};
