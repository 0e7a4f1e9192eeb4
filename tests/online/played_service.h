// The signalling client without its thread: the test itself is the service, and nothing takes time.
//
//     PlayedService service;
//     Port_RankedRefresh(1);
//     service.answer("ranked_status", {{"enabled", true}});
#pragma once

#include "online/signalling/state.h"

#include <gtest/gtest.h>

class PlayedService {
public:
    using json = nlohmann::json;

    PlayedService()
    {
        for (const char *address : {"KLW_ONLINE_WORKER", "KLW_ONLINE_PRIMARY", "KLW_ONLINE_SECONDARY"})
            setenv(address, (std::string("https://") + address).c_str(), 1);
        signalling::state.isRunning = true;
    }

    // The oldest command that waits, taken; null when none of this name does.
    json take(const std::string &command)
    {
        last_ = signalling::takeJob([&](const signalling::Job &job) { return job.command == command; });
        return last_ ? last_->payload : json();
    }

    void answerLast(const json &body, const char *project = KlxSignal_Project())
    {
        signalling::emitReply(last_.value(), project, body);
    }

    void answer(const std::string &command, const json &body)
    {
        ASSERT_FALSE(take(command).is_null()) << command;
        answerLast(body);
    }

private:
    std::optional<signalling::Job> last_;
};
