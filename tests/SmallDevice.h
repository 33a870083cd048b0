// A small printer in front of a real agent: it answers one question at a time, in 100 ms, and has room for 8; what comes then is lost.
// After so many answers it is silent.
//
//     const SnmpAgent agent(FindInBuild("agent/SampleColour.conf"));
//     const SmallDevice device(agent.GetPlace());
//     host::AddPeer({.name = u"small", .addresses = {"10.0.0.31"}, .agent = device.GetPlace()});
#pragma once
#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#include <atomic>
#include <chrono>
#include <deque>
#include <limits>
#include <string>
#include <thread>
#include <vector>

// Relays datagrams between whoever asks and a real agent, slowly and with losses, on one worker
// thread. Work fills the queue from m_socket, waits out the time for one answer, then passes the
// oldest question on through m_agent and the reply back to its sender. The queue and m_answersLeft
// belong to that thread once it runs; a test reaches in through the atomics m_time and m_toLose.
class SmallDevice {
public:
    explicit SmallDevice(const std::string& agentPlace, int answers = std::numeric_limits<int>::max()) : m_answersLeft(answers) {
        const std::size_t colon = agentPlace.find(':');
        const sockaddr_in agent = MakeAddress(agentPlace.substr(0, colon).c_str(), std::stoi(agentPlace.substr(colon + 1)));
        // On a datagram socket this sends nothing. It fixes the peer, so send needs no address and
        // datagrams from elsewhere aren't received.
        connect(m_agent, reinterpret_cast<const sockaddr*>(&agent), sizeof agent);
        // Port 0 lets the system pick a free one, and getsockname then tells which.
        sockaddr_in own = MakeAddress("127.0.0.1", 0);
        socklen_t size = sizeof own;
        bind(m_socket, reinterpret_cast<sockaddr*>(&own), size);
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&own), &size);
        m_place = "127.0.0.1:" + std::to_string(ntohs(own.sin_port));
        m_thread = std::jthread([this](const std::stop_token& ending) { Work(ending); });
    }
    ~SmallDevice() {
        // Assigning an empty jthread asks the old one to stop and joins it, so the sockets are
        // closed when the worker no longer uses them.
        m_thread = {};
        close(m_socket);
        close(m_agent);
    }
    SmallDevice(const SmallDevice&) = delete;

    const std::string& GetPlace() const { return m_place; }
    void TakeTime(std::chrono::milliseconds time) { m_time = time; }   // for each answer
    void LoseNext(int answers) { m_toLose = answers; }

private:
    struct Question {
        std::vector<char> text;
        sockaddr_in from;
    };

    static sockaddr_in MakeAddress(const char* address, int port) {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_port = htons(static_cast<std::uint16_t>(port));
        inet_pton(AF_INET, address, &place.sin_addr);
        return place;
    }
    static bool HasInput(int socket, int milliseconds) {
        pollfd input{socket, POLLIN, 0};
        return poll(&input, 1, milliseconds) == 1;
    }

    void Work(const std::stop_token& ending) {
        while (!ending.stop_requested()) {
            TakeQuestions();
            if (m_questions.empty()) continue;
            std::this_thread::sleep_for(m_time.load());
            AnswerFirst();
        }
    }
    void TakeQuestions() {
        constexpr std::size_t ROOM = 8;
        // With an empty queue it waits up to 10 ms, so that a request to stop is soon noticed;
        // otherwise it takes just what has already come. Of ten questions that wait together on an
        // empty queue, eight are kept and two are read and dropped.
        while (HasInput(m_socket, m_questions.empty() ? 10 : 0)) {
            Question question{std::vector<char>(1500), {}};
            socklen_t size = sizeof question.from;
            const ssize_t length =
                recvfrom(m_socket, question.text.data(), question.text.size(), 0, reinterpret_cast<sockaddr*>(&question.from), &size);
            question.text.resize(length > 0 ? static_cast<std::size_t>(length) : 0);
            if (length > 0 && m_questions.size() < ROOM) m_questions.push_back(std::move(question));
        }
    }
    void AnswerFirst() {
        constexpr int LONGEST_WAIT = 5000;
        const Question question = std::move(m_questions.front());
        m_questions.pop_front();
        char answer[1500];
        send(m_agent, question.text.data(), question.text.size(), 0);
        const ssize_t length = HasInput(m_agent, LONGEST_WAIT) ? recv(m_agent, answer, sizeof answer, 0) : 0;
        // The order counts: a lost answer doesn't use up m_answersLeft. After LoseNext(2) the
        // counter is seen as 2 and 1, which drops two answers, then as 0, which lets the third
        // pass.
        if (length > 0 && m_toLose-- <= 0 && m_answersLeft-- > 0)
            sendto(m_socket, answer, static_cast<std::size_t>(length), 0, reinterpret_cast<const sockaddr*>(&question.from),
                   sizeof question.from);
    }

    const int m_socket = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0), m_agent = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    std::atomic<std::chrono::milliseconds> m_time = std::chrono::milliseconds(100);
    std::atomic<int> m_toLose = 0;
    int m_answersLeft;
    std::string m_place;
    std::deque<Question> m_questions;
    std::jthread m_thread;
};
