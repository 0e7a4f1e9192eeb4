/*
 * Carries out one request on the caller's thread, from its checks to the finished answer. Exchange
 * goes through prepare, transfer and finish in that order, and a refusal in prepare skips the
 * other two. While transfer polls, libcurl hands the body to put, which adds it to the answer or
 * to the file. A request that is ended early leaves its reason in answer_.error, and finish keeps
 * that one over libcurl's own.
 */
#include "platform/http.h"

#include "platform/curl.h"
#include "platform/file.h"

#include <cstdio>

namespace {

class Exchange {
public:
    // Keeps a reference, so the request must outlive the exchange. It serves once, since run moves
    // the answer out.
    explicit Exchange(const HttpRequest &request)
        : request_(request), transfer_(request.url, request.agent, request.connectLimit)
    {
    }

    HttpAnswer run()
    {
        if (prepare())
            finish(transfer());
        return std::move(answer_);
    }

private:
    bool prepare();
    std::optional<CURLcode> transfer();
    void finish(std::optional<CURLcode> code);
    bool put(const char *bytes, std::size_t count);
    bool isSilent();
    bool stop(HttpAnswer::Outcome outcome, const char *reason);

    const HttpRequest &request_;
    CurlTransfer transfer_;
    HttpAnswer answer_;
    std::FILE *file_ = nullptr;
    i64 received_ = 0;
    i64 moved_ = 0; // bytes in both directions
    u64 movedAt_ = Connection_Now();
};

// Returns false.
bool Exchange::stop(HttpAnswer::Outcome outcome, const char *reason)
{
    answer_.outcome = outcome;
    answer_.error = reason;
    return false;
}

bool Exchange::prepare()
{
    if (!Url_IsHttp(request_.url))
        return stop(HttpAnswer::kFailed, "not a web address");
    if (!Headers_AreWhole(request_.headers))
        return stop(HttpAnswer::kFailed, "a header of several lines");
    for (const std::string &header : request_.headers)
        transfer_.addHeader(header);
    if (request_.body) {
        transfer_.set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request_.body->size()));
        // libcurl does not copy these bytes but reads them from the request as it sends. The size
        // is given apart, so a body may hold zero bytes or be empty.
        transfer_.set(CURLOPT_POSTFIELDS, request_.body->data());
        transfer_.addHeader("Expect:"); // or longer bodies wait a second for a leave that few servers give
    } else {
        transfer_.set(CURLOPT_FOLLOWLOCATION, 1L);
        transfer_.set(CURLOPT_MAXREDIRS, 8L);
    }
    transfer_.set(CURLOPT_TIMEOUT_MS, static_cast<long>(request_.totalLimit));
    transfer_.set(CURLOPT_WRITEDATA, this);
    transfer_.set(
        CURLOPT_WRITEFUNCTION, +[](char *bytes, std::size_t, std::size_t count, void *exchange) {
            // Any number but `count` makes libcurl give up; count + 1 differs even when count is
            // 0.
            return static_cast<Exchange *>(exchange)->put(bytes, count) ? count : count + 1;
        });
    // Opened last, so that a request refused above leaves a file that was there before as it is.
    if (!request_.file.empty() && !(file_ = File_Open(request_.file.c_str(), "wb")))
        return stop(HttpAnswer::kFailed, "the file can't be written");
    return true;
}

bool Exchange::put(const char *bytes, std::size_t count)
{
    if (file_ && transfer_.figure(CURLINFO_RESPONSE_CODE) != kHttpOk)
        return stop(HttpAnswer::kFailed, "no file came");
    // With a limit of 1000, 900 received and 200 coming, room is 100: those are kept, received_
    // becomes 1000 and the answer is too long. A body of exactly 1000 is complete.
    const std::size_t room = request_.sizeLimit - received_, taken = std::min(count, room);
    if (!file_)
        answer_.body.append(bytes, taken);
    else if (std::fwrite(bytes, 1, taken, file_) != taken)
        return stop(HttpAnswer::kFailed, "the file can't be written");
    received_ += taken;
    return taken == count || stop(HttpAnswer::kTooLong, "the answer is too long");
}

// Also a server that has stopped listening to a request counts as silent.
bool Exchange::isSilent()
{
    const i64 moved = transfer_.figure(CURLINFO_SIZE_DOWNLOAD_T) + transfer_.figure(CURLINFO_SIZE_UPLOAD_T);
    const u64 now = Connection_Now();
    // Until the connection stands, the clock starts anew at each call, so connecting does not
    // count as silence.
    if (moved != moved_ || !transfer_.figure(CURLINFO_PRETRANSFER_TIME_T)) {
        moved_ = moved;
        movedAt_ = now;
    }
    return request_.silenceLimit && now - movedAt_ > static_cast<u64>(request_.silenceLimit);
}

// Nothing when it was stopped here.
std::optional<CURLcode> Exchange::transfer()
{
    constexpr i32 kPatience = 50;
    for (;; transfer_.wait(kPatience)) {
        if (const std::optional<CURLcode> code = transfer_.step())
            return code;
        if (request_.goesOn && !request_.goesOn(received_)) {
            stop(HttpAnswer::kStopped, "stopped");
            return std::nullopt;
        }
        if (isSilent()) {
            stop(HttpAnswer::kFailed, "no answer in time");
            return std::nullopt;
        }
    }
}

void Exchange::finish(std::optional<CURLcode> code)
{
    answer_.status = static_cast<i32>(transfer_.figure(CURLINFO_RESPONSE_CODE));
    answer_.wasSent = transfer_.figure(CURLINFO_PRETRANSFER_TIME_T) > 0;
    // `code` is empty when transfer stopped the request, but then an error is already set and
    // `code` is not read.
    if (code == CURLE_OK)
        answer_.outcome = HttpAnswer::kComplete;
    else if (answer_.error.empty())
        answer_.error = transfer_.error(*code);
    if (!file_)
        return;
    // Buffered bytes may fail to reach the disk only now, so closing counts as a write. The status
    // is looked at again because an answer without a body never comes through put.
    const bool isWritten = !std::fclose(file_);
    if (answer_.outcome == HttpAnswer::kComplete && (answer_.status != kHttpOk || !isWritten))
        stop(HttpAnswer::kFailed, isWritten ? "no file came" : "the file can't be written");
    if (answer_.outcome != HttpAnswer::kComplete)
        std::remove(request_.file.c_str());
}

} // namespace

HttpAnswer Http_Ask(const HttpRequest &request)
{
    return Exchange(request).run();
}

bool Url_IsHttp(const std::string &url)
{
    return url.starts_with("http://") || url.starts_with("https://");
}
