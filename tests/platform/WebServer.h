// A web server on this machine that gives every request the same status. Secure ones have a certificate of their own.
// Status 0 hangs up, SILENT lets the client wait.
#pragma once
#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <unistd.h>
#include <algorithm>
#include <atomic>
#include <csignal>
#include <limits>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

// One thread serves one connection after another, with one request on each, so a SILENT connection
// holds up the next until its client leaves. The counters are atomic and m_texts is behind m_lock,
// because tests use them from their own thread.
class WebServer {
public:
    static constexpr int SILENT = -1;

    // With a file for the certificate the server is secure, and proves to be the one of that name.
    explicit WebServer(int status, const std::string& name = "", const std::string& certificateFile = "")
        : m_status(status), m_tls(nullptr, SSL_CTX_free), m_socket(socket(AF_INET, SOCK_STREAM, 0)) {
        signal(SIGPIPE, SIG_IGN);   // clients may hang up first
        if (!certificateFile.empty()) MakeCertificate(name, certificateFile);
        // The port stays 0, so the system picks a free one, and getsockname reads it back after
        // bind.
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        if (bind(m_socket, reinterpret_cast<sockaddr*>(&address), size) || listen(m_socket, 5) ||
            getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size))
            throw std::runtime_error("no port to listen on");
        m_port = ntohs(address.sin_port);
        m_thread = std::thread([this] { Serve(); });
    }
    ~WebServer() {
        // On the listening socket this makes the blocked accept fail, which ends Serve. The socket
        // is closed after the join, so its number can't pass to another file while the thread
        // still uses it.
        shutdown(m_socket, SHUT_RDWR);
        m_thread.join();
        close(m_socket);
    }
    WebServer(const WebServer&) = delete;

    int GetPort() const { return m_port; }
    int CountRequests() const { return m_requests; }
    // The number counts from the server's start, not from this call. Once m_requests has reached
    // it, connections are closed without an answer or a record.
    void HangUpAfter(int requests) { m_answered = requests; }
    std::vector<std::string> TakeRequests() {   // as they came
        const std::lock_guard guard(m_lock);
        return std::exchange(m_texts, {});
    }

private:
    void Serve() {
        // close is the loop's step, so each continue reaches it. tls is freed before that, at the
        // end of the body.
        for (int connection; (connection = accept(m_socket, nullptr, nullptr)) >= 0; close(connection)) {
            const std::unique_ptr<SSL, void (*)(SSL*)> tls(m_tls ? SSL_new(m_tls.get()) : nullptr, SSL_free);
            if (tls && (SSL_set_fd(tls.get(), connection), SSL_accept(tls.get()) != 1)) continue;
            const std::string request = Receive(tls.get(), connection);
            if (request.empty() || m_status == 0 || m_requests >= m_answered) continue;
            {
                // Recorded before the answer goes out, so a client that has its answer finds its
                // request in TakeRequests.
                const std::lock_guard guard(m_lock);
                m_texts.push_back(request);
            }
            ++m_requests;
            if (m_status == SILENT) {
                Read(tls.get(), connection);   // ends when the client gives up
                continue;
            }
            const std::string answer = "HTTP/1.1 " + std::to_string(m_status) + " Answer\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
            const auto sent = tls ? SSL_write(tls.get(), answer.data(), static_cast<int>(answer.size()))
                                  : write(connection, answer.data(), answer.size());
            if (tls && sent > 0) SSL_shutdown(tls.get());
        }
    }

    static std::string Read(SSL* tls, int connection) {
        char part[4096];
        // The end of the stream and errors both give an empty string, which Receive takes as a
        // lost client.
        const auto size = tls ? SSL_read(tls, part, sizeof part) : read(connection, part, sizeof part);
        return {part, part + std::max<ssize_t>(size, 0)};
    }
    // With its body, which may come later than its headers.
    static std::string Receive(SSL* tls, int connection) {
        constexpr std::string_view LENGTH = "Content-Length: ", END_OF_HEADERS = "\r\n\r\n";
        std::string request;
        while (true) {
            const std::string part = Read(tls, connection);
            if (part.empty()) return {};
            request += part;
            const auto end = request.find(END_OF_HEADERS), length = request.find(LENGTH);
            if (end == request.npos) continue;
            // A length found behind the headers belongs to the body and is ignored, as is npos,
            // which is greater than end. With "Content-Length: 7" and end at 100 the request is
            // whole at 100 + 4 + 7 = 111 bytes, without that header at 104.
            const auto size = length < end ? std::stoul(request.substr(length + LENGTH.size())) : 0;
            if (request.size() >= end + END_OF_HEADERS.size() + size) return request;
        }
    }

    // The certificate is its own issuer and is signed with its own key, so the written file can
    // serve the client as the root to check against. The signature covers the other fields, so
    // X509_sign has to follow the last change to them.
    void MakeCertificate(const std::string& name, const std::string& file) {
        const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
        const std::unique_ptr<X509, void (*)(X509*)> certificate(X509_new(), X509_free);
        X509* const x509 = certificate.get();
        // The value 2 means version 3, which extensions need.
        X509_set_version(x509, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(x509), 1);
        X509_gmtime_adj(X509_getm_notBefore(x509), -3600);
        X509_gmtime_adj(X509_getm_notAfter(x509), 3600);
        X509_set_pubkey(x509, key.get());
        X509_NAME_add_entry_by_txt(X509_get_subject_name(x509), "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>(name.c_str()),
                                   -1, -1, 0);
        X509_set_issuer_name(x509, X509_get_subject_name(x509));
        const std::unique_ptr<X509_EXTENSION, void (*)(X509_EXTENSION*)> names(
            X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, ("DNS:" + name).c_str()), X509_EXTENSION_free);
        X509_add_ext(x509, names.get(), -1);
        X509_sign(x509, key.get(), EVP_sha256());

        const std::unique_ptr<BIO, int (*)(BIO*)> out(BIO_new_file(file.c_str(), "w"), BIO_free);
        PEM_write_bio_X509(out.get(), x509);
        // Serve speaks TLS as soon as m_tls is set. The context takes its own references to the
        // certificate and the key, so the local pointers may free theirs.
        m_tls.reset(SSL_CTX_new(TLS_server_method()));
        SSL_CTX_use_certificate(m_tls.get(), x509);
        SSL_CTX_use_PrivateKey(m_tls.get(), key.get());
    }

    const int m_status;
    std::unique_ptr<SSL_CTX, void (*)(SSL_CTX*)> m_tls;
    const int m_socket;
    int m_port = 0;
    std::atomic<int> m_requests = 0, m_answered = std::numeric_limits<int>::max();
    std::mutex m_lock;
    std::vector<std::string> m_texts;
    std::thread m_thread;
};
