// The server's end of a connection, with or without TLS. Any thread may read, write and end it.
#pragma once

#include "platform/types.h"
#include "tests/run/folder.h"

#include <mutex>
#include <string>
#include <string_view>

struct ssl_st;
struct ssl_ctx_st;

// A certificate for this machine, made when the test starts.
class TestCertificate {
public:
    explicit TestCertificate(const std::string &address = "127.0.0.1"); // by which others find the machine
    ~TestCertificate();
    TestCertificate(const TestCertificate &) = delete;

    std::string file() const { return folder_ / "certificate.pem"; }
    void trust() const; // also by what this program starts
    ssl_ctx_st *context() const { return context_; }

private:
    TestFolder folder_;
    ssl_ctx_st *context_;
};

class Line {
public:
    Line(int socket, const TestCertificate *certificate); // takes the socket; null: no TLS
    ~Line();
    Line(const Line &) = delete;

    std::string read();                // what comes next; empty once the other side has gone
    bool write(std::string_view text); // false then
    void end();                        // without a goodbye

private:
    // What a call that can't block has moved. Waits a little and says 0 if it has to be tried again, -1 if it's
    // useless.
    template <typename Call>
    int move(Call call);

    const int socket_;
    ssl_st *tls_ = nullptr;
    std::mutex use_, writing_;
};
