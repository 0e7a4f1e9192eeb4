/*
 * Runs a single libcurl transfer through a multi handle, which lets it advance without blocking.
 * The constructor starts the library once per process and sets the common options; the owner adds
 * its own, then alternates step and wait until step yields a result. Other threads may only cut a
 * wait short with wake.
 */
#include "platform/curl.h"

#include "platform/standard_streams.h"

#include <openssl/crypto.h>

#include <algorithm>
#include <cctype>
#include <chrono>
#include <cstdlib>
#include <mutex>

namespace {

// Threads may outlive main, and the library for TLS would take its locks from under them.
[[maybe_unused]] const i32 sKeepsLocks = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

void startLibrary()
{
    static std::once_flag once;
    // Transfers may be created on several threads at once, but the global setup must run once and
    // be over before any handle is made.
    std::call_once(once, [] {
        Stream_OutliveReaders(); // the library for TLS writes to connections that the other side may have closed
        curl_global_init(CURL_GLOBAL_DEFAULT);
    });
}

void setCertificates(CURL *handle)
{
    // This variable wins outright. The two below can both apply, since a folder and a file are
    // separate options.
    if (const char *bundle = std::getenv("CURL_CA_BUNDLE")) {
        curl_easy_setopt(handle, CURLOPT_CAINFO, bundle);
        return;
    }
    if (const char *folder = std::getenv("SSL_CERT_DIR"))
        curl_easy_setopt(handle, CURLOPT_CAPATH, folder);
    if (const char *file = std::getenv("SSL_CERT_FILE"))
        curl_easy_setopt(handle, CURLOPT_CAINFO, file);
}

} // namespace

u64 Connection_Now()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

bool Headers_AreWhole(const std::vector<std::string> &headers)
{
    // iscntrl is undefined for negative values, which a plain char has for bytes above 127. A line
    // break inside a value, as in "a\r\nName: b", would begin another header.
    const auto isControl = [](unsigned char letter) { return std::iscntrl(letter) != 0; };
    return std::ranges::none_of(headers,
                                [&](const std::string &header) { return std::ranges::any_of(header, isControl); });
}

CurlTransfer::CurlTransfer(const std::string &url, const char *agent, i32 connectMilliseconds)
{
    startLibrary();
    handle_ = curl_easy_init();
    steps_ = curl_multi_init();
    // A transfer that began with HTTPS must not be redirected to plain HTTP.
    const bool isSecure = url.starts_with("https:");
    set(CURLOPT_URL, url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, isSecure ? "https" : "http,https");
    set(CURLOPT_USERAGENT, agent);
    set(CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(connectMilliseconds));
    set(CURLOPT_ERRORBUFFER, error_);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L); // else the end of a transfer waits for a name look-up that is still on its way
    setCertificates(handle_);
}

CurlTransfer::~CurlTransfer()
{
    // The easy handle has to leave the multi handle before either is cleaned up. The header list
    // goes last, because libcurl keeps a pointer to it and doesn't copy it.
    curl_multi_remove_handle(steps_, handle_);
    curl_easy_cleanup(handle_);
    curl_multi_cleanup(steps_);
    curl_slist_free_all(headers_);
}

void CurlTransfer::addHeader(const std::string &header)
{
    headers_ = curl_slist_append(headers_, header.c_str());
    set(CURLOPT_HTTPHEADER, headers_);
}

std::optional<CURLcode> CurlTransfer::step()
{
    curl_multi_add_handle(steps_, handle_); // does nothing from the second time on
    int running, waiting;
    curl_multi_perform(steps_, &running);
    // The message is taken out of the queue, so the result comes once; a later step returns
    // nothing again.
    const CURLMsg *message = curl_multi_info_read(steps_, &waiting);
    return message ? std::optional(message->data.result) : std::nullopt;
}

void CurlTransfer::wait(i32 milliseconds, curl_waitfd *connection)
{
    curl_multi_poll(steps_, connection, connection ? 1 : 0, milliseconds, nullptr);
}

void CurlTransfer::wake()
{
    curl_multi_wakeup(steps_);
}

i64 CurlTransfer::figure(CURLINFO what) const
{
    // libcurl writes through this pointer by the kind of figure asked for, so only those of type
    // curl_off_t fit here.
    curl_off_t value = 0;
    curl_easy_getinfo(handle_, what, &value);
    return value;
}

const char *CurlTransfer::error(CURLcode code) const
{
    // libcurl fills the buffer only when it has details; otherwise the general text for the code
    // serves.
    return *error_ ? error_ : curl_easy_strerror(code);
}
