/*
 * Runs one local web server for the process and answers requests for packs with the sample
 * release's files or with what a test has set. A download takes two requests: the release path
 * leads to /files/ by a redirect, and only the second is recorded and answered with content. Tests
 * call start() first, which also clears what earlier ones left.
 */
#include "tests/setup/pack_service.h"

#include "platform/file.h"
#include "tests/places.h"

#include <cstdlib>
#include <utility>

PackService &PackService::start()
{
    static PackService service;
    service.certificate_.trust();
    const std::lock_guard guard(service.lock_);
    service.answers_.clear();
    service.requests_.clear();
    return service;
}

// The server is the last member, so the certificate, the lock and the maps that serve() needs
// exist before it and outlive it. The variable is for installs within this process; other programs
// get environment().
PackService::PackService() : server_([this](WebClient &client) { serve(client); }, &certificate_)
{
    setenv("KLW_DOWNLOADS", server_.url().c_str(), 1);
}

std::map<std::string, std::string> PackService::environment() const
{
    return {{"KLW_DOWNLOADS", server_.url()}, {"CURL_CA_BUNDLE", certificate_.file()}};
}

void PackService::answer(const std::string &pack, Answer answer)
{
    const std::lock_guard guard(lock_);
    answers_[pack] = std::move(answer);
}

std::vector<std::string> PackService::takeRequests()
{
    const std::lock_guard guard(lock_);
    // Leaves the list empty, so the next call tells only of later requests.
    return std::exchange(requests_, {});
}

void PackService::serve(WebClient &client)
{
    static const std::map<std::string, std::string> kTags = {
        {"english-w93rev2.klxlang", "klx-language-packs-w93rev2-v1"},
        {"spanish-w93rev2.klxlang", "klx-language-packs-w93rev2-v1"},
        {"portuguese-w93rev2.klxlang", "klx-language-packs-w93rev2-v1"},
        {"KLX-HD-Light-v1.0.zip.001", "klx-hd-textures-v1.0-light"},
        {"KLX-HD-Light-v1.0.zip.002", "klx-hd-textures-v1.0-light"},
    };
    const std::string &path = client.request().path, pack = path.substr(path.rfind('/') + 1);
    // Anything outside /files/ is redirected if it is exactly the release path of a known pack,
    // with the right tag; otherwise it gets 404.
    if (path != "/files/" + pack) {
        const auto tag = kTags.find(pack);
        const bool isThere =
            tag != kTags.end() && path == "/Quillan/klexane-tag-team/releases/download/" + tag->second + "/" + pack;
        return client.answer(isThere ? 302 : 404, "", "Location: /files/" + pack + "\r\n");
    }
    Answer answer;
    {
        const std::lock_guard guard(lock_);
        requests_.push_back(pack);
        // Where no answer was set, this yields an empty function, and the file itself is sent
        // below. The copy lets the answer run without the lock, so a slow one doesn't hold up
        // takeRequests().
        answer = answers_[pack];
    }
    if (answer)
        answer(client);
    else
        client.answer(200, File_ReadWhole((std::string(kReleaseFolder) + "/" + pack).c_str()).value());
}
