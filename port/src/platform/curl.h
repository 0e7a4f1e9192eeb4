// What all that libcurl does for this program has in common.
#pragma once

#include "platform/types.h"

#include <curl/curl.h>
#include <optional>
#include <string>
#include <vector>

// The time that really passes, in milliseconds. A test that moves Clock_Now on must not cut connections whose other
// side had no time to answer.
u64 Connection_Now();

// Keys and names come from outside, and must not become headers of their own.
bool Headers_AreWhole(const std::vector<std::string> &headers);

// A transfer that goes on in short steps on its owner's thread, so that it can end at any moment.
//
// Only HTTP and HTTPS are spoken. Certificates are checked against the system's list or the one that CURL_CA_BUNDLE or
// SSL_CERT_FILE names, as the curl program does.
class CurlTransfer {
public:
    CurlTransfer(const std::string &url, const char *agent, i32 connectMilliseconds);
    ~CurlTransfer();
    CurlTransfer(const CurlTransfer &) = delete;

    // Both before the first step.
    template <typename Value>
    void set(CURLoption option, Value value)
    {
        curl_easy_setopt(handle_, option, value);
    }
    void addHeader(const std::string &header); // "Name: value"

    // Nothing while it isn't over.
    std::optional<CURLcode> step();

    // Until something arrives, or wake is called by any thread. A connection that its owner reads and writes also waits
    // for that.
    void wait(i32 milliseconds, curl_waitfd *connection = nullptr);
    void wake();

    CURL *handle() const { return handle_; }
    i64 figure(CURLINFO what) const;
    const char *error(CURLcode code) const;

private:
    CURL *handle_;
    CURLM *steps_;
    curl_slist *headers_ = nullptr;
    char error_[CURL_ERROR_SIZE] = "";
};
