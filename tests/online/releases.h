// Releases as their makers publish them, and the service that offers them:
//
//     ReleaseService service;
//     service.publish({.archive = makeArchive({{"Klexane/Klexane", "#!/bin/sh\n"}})});
#pragma once

#include "tests/platform/web_server.h"

#include <map>
#include <mutex>

// By their names in the archive. Those that begin with #! can be run.
using ReleaseFiles = std::map<std::string, std::string>;
std::string makeArchive(const ReleaseFiles &files);

struct TestRelease {
    std::string tag = "v9.0"; // newer than this program
    std::string notes = "";
    std::string archive = ""; // its bytes
    i64 size = -1;            // as it is listed; -1: its own
    std::string digest = "";
    std::string signature = ""; // empty: there is none
};

class ReleaseService {
public:
    ReleaseService();
    void publish(const TestRelease &release);
    void say(const std::string &document); // in place of a release

    std::string url() const { return server_.url(); }
    std::vector<WebRequest> requests() { return server_.requests(); }

private:
    void answer(WebClient &client);

    std::mutex lock_;
    TestRelease release_;
    std::string document_;
    WebServer server_;
};
