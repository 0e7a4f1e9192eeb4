/*
 * Loads a text or a file over HTTP, first through Http_Ask and, where that fails, with the curl
 * program as a child process. Both public functions fill an HttpRequest and hand it to get, which
 * chooses the way. The size limit and goesOn travel in the request, so they go along to either.
 */
#include "online/fetch.h"

#include "core/environment.h"
#include "platform/http.h"
#include "platform/process.h"

#include <cstdio>
#include <filesystem>

namespace {

HttpRequest requestFor(const std::string &url, i64 limit)
{
    return {.url = url, .connectLimit = 15'000, .silenceLimit = 60'000, .sizeLimit = limit};
}

i64 sizeOf(const std::string &file)
{
    std::error_code error;
    const auto size = std::filesystem::file_size(file, error);
    // A file that isn't there counts as 0, as before curl has created it or when a text is loaded.
    return error ? 0 : static_cast<i64>(size);
}

ProcessSetup programFor(const HttpRequest &request)
{
    // What starts with https may not be redirected to plain http.
    const char *const redirects = request.url.starts_with("https:") ? "=https" : "=http,https";
    // -f makes an error status a failure, -g takes brackets in the address literally, and -y with
    // -Y gives up after 60 seconds below 100 bytes a second.
    ProcessSetup curl = {.arguments = {"curl", "-sfLg", "--proto", "=http,https", "--proto-redir", redirects,
                                       "--connect-timeout", "20", "-y", "60", "-Y", "100", "-A", request.agent}};
    for (const std::string &header : request.headers)
        curl.arguments.insert(curl.arguments.end(), {"-H", header});
    if (!request.file.empty())
        curl.arguments.insert(curl.arguments.end(), {"-o", request.file});
    curl.arguments.push_back(request.url);
    return curl;
}

// For a machine on which the library doesn't get through.
std::optional<std::string> getWithProgram(const HttpRequest &request)
{
    ChildProcess curl;
    std::string body;
    std::optional<i32> exitCode;
    bool isGood = !curl.start(programFor(request));
    while (isGood && !exitCode) {
        exitCode = curl.exitCode(); // before the last reading, so that nothing gets lost
        curl.wait(50, &body);
        // The bytes arrive either in the body or in the file, so the sum fits both cases.
        const i64 received = static_cast<i64>(body.size()) + sizeOf(request.file);
        isGood = received <= request.sizeLimit && (!request.goesOn || request.goesOn(received));
    }
    // If isGood still holds, the loop ended because there is an exit code, so reading it is valid.
    // A failed start never gets that far.
    if (isGood && *exitCode == 0)
        return body;
    std::remove(request.file.c_str());
    return std::nullopt;
}

std::optional<std::string> get(const HttpRequest &request)
{
    if (!Url_IsHttp(request.url))
        return std::nullopt;
    if (!Port_GetEnv("KLW_MATCH_CURL")) {
        HttpAnswer answer = Http_Ask(request);
        if (answer.outcome == HttpAnswer::kComplete && answer.status == kHttpOk)
            return std::move(answer.body);
        if (answer.status && answer.status != kHttpOk)
            std::fprintf(stderr, "klw: update: %s answered %d\n", request.url.c_str(), answer.status);
        // A text that is too long, or a caller who wants to stop, is no reason to try again with
        // curl.
        if (answer.outcome == HttpAnswer::kTooLong || answer.outcome == HttpAnswer::kStopped)
            return std::nullopt;
    }
    return getWithProgram(request);
}

} // namespace

std::optional<std::string> http_get(const std::string &url, i64 limit, const char *accept,
                                    std::function<bool(i64 received)> goesOn)
{
    HttpRequest request = requestFor(url, limit);
    request.goesOn = std::move(goesOn);
    if (accept)
        request.headers = {std::string("Accept: ") + accept};
    return get(request);
}

bool Http_GetFile(const std::string &url, const std::string &path, i64 limit)
{
    HttpRequest request = requestFor(url, limit);
    request.file = path;
    // For a file the body may be empty, so only its presence tells of success.
    return get(request).has_value();
}
