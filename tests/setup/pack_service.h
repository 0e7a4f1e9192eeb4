// The service that offers the sample release's packs. As the real one does, it leads to each by a redirect.
#pragma once

#include "tests/platform/web_server.h"

#include <map>
#include <mutex>

class PackService {
public:
    // One for all tests of a process, since the address of a service counts for a whole run.
    static PackService &start();

    // By which programs find it that a test starts.
    std::map<std::string, std::string> environment() const;

    using Answer = std::function<void(WebClient &client)>;
    void answer(const std::string &pack, Answer answer); // instead of the pack itself

    std::vector<std::string> takeRequests(); // the packs that were asked for

private:
    PackService();
    void serve(WebClient &client);

    TestCertificate certificate_;
    std::mutex lock_; // guards what follows
    std::map<std::string, Answer> answers_;
    std::vector<std::string> requests_;
    WebServer server_;
};
