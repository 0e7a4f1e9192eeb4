/*
 * Builds release archives and plays the web service that offers them. publish describes a release
 * as JSON and keeps its bytes, and answer serves both under lock_. say replaces only the document,
 * so the files stay those of the last release. Until there is a document, the question for the
 * latest release gets a 404.
 */
#include "tests/online/releases.h"

#include "tests/run/folder.h"

#include <nlohmann/json.hpp>
#include <zip.h>

std::string makeArchive(const ReleaseFiles &files)
{
    constexpr u32 kProgramMode = 0100755, kFileMode = 0100644;
    const TestFolder folder;
    zip_t *const archive = zip_open((folder / "archive").c_str(), ZIP_CREATE, nullptr);
    for (const auto &[name, content] : files) {
        // The source doesn't copy the content. libzip reads it in zip_close, so files must stay
        // unchanged until then.
        const zip_int64_t index =
            zip_file_add(archive, name.c_str(), zip_source_buffer(archive, content.data(), content.size(), 0), 0);
        const u32 mode = content.starts_with("#!") ? kProgramMode : kFileMode;
        // The upper 16 bits hold the Unix mode, where unpacking programs look for the right to
        // execute.
        zip_file_set_external_attributes(archive, index, 0, ZIP_OPSYS_UNIX, mode << 16);
    }
    zip_close(archive);
    return folder.read("archive");
}

// server_ is the last member, so the lock and the document exist before the first request and
// outlive the server.
ReleaseService::ReleaseService() : server_([this](WebClient &client) { answer(client); }) {}

void ReleaseService::publish(const TestRelease &release)
{
    const auto asset = [this](const std::string &name, i64 size, const std::string &digest) {
        return nlohmann::json{
            {"name", name}, {"size", size}, {"browser_download_url", url() + "/" + name}, {"digest", digest}};
    };
    // answer has this name in its paths, so both have to change together.
    const std::string archive = "Klexane-linux-x64.zip";
    nlohmann::json assets = {
        asset(archive, release.size < 0 ? static_cast<i64>(release.archive.size()) : release.size, release.digest)};
    // A signature has 64 bytes, which makes 128 hexadecimal digits.
    if (!release.signature.empty())
        assets.push_back(asset(archive + ".sig", 128, ""));
    // say takes the lock itself, and a std::mutex can't be taken twice by one thread. That is why
    // the guard comes after it.
    say(nlohmann::json{{"tag_name", release.tag}, {"body", release.notes}, {"assets", assets}}.dump());
    const std::scoped_lock guard(lock_);
    release_ = release;
}

void ReleaseService::say(const std::string &document)
{
    const std::scoped_lock guard(lock_);
    document_ = document;
}

void ReleaseService::answer(WebClient &client)
{
    // The archive is behind a redirect, so a client gets it only if it follows the Location.
    const std::string &path = client.request().path;
    const std::scoped_lock guard(lock_);
    if (path == "/repos/Quillan/klexane-tag-team/releases/latest" && !document_.empty())
        client.answer(200, document_);
    else if (path == "/Klexane-linux-x64.zip")
        client.answer(302, "", "Location: /files/1\r\n");
    else if (path == "/files/1")
        client.answer(200, release_.archive);
    else if (path == "/Klexane-linux-x64.zip.sig")
        client.answer(200, release_.signature + "\n");
    else
        client.answer(404, "{}");
}
