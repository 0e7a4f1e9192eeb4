// The signalling client against the services' stand-in.
#pragma once

#include "core/timing.h"
#include "online/signalling/client.h"
#include "online/signalling/state.h"
#include "platform/http.h"
#include "tests/hostile/outside.h"
#include "tests/online/online_service.h"
#include "tests/platform/threads.h"

#include <gtest/gtest.h>

// Each test gets a service of its own and drives the client through the KlxSignal calls. A command
// goes out with a consumer and a serial, next() waits for that consumer's oldest message, and
// answerTo() reads on until the serial fits. The client's state is global, so the destructor ends
// it while service_ still exists.
class Signalling : public testing::Test {
protected:
    ~Signalling() override { restart(); }

    // As after a new start of the program.
    static void restart()
    {
        // False says that no next copy has taken over, so the client accepts commands again; after
        // true it refuses them.
        unlockIdentities([] { return false; });
    }

    static bool send(i32 consumer, u32 serial, const char *command,
                     const nlohmann::json &arguments = nlohmann::json::object())
    {
        return KlxSignal_Command(consumer, serial, command, arguments.dump().c_str());
    }

    static nlohmann::json next(i32 consumer)
    {
        char message[kSignalMessageSize];
        const bool came = comesTrue([&] { return KlxSignal_Read(consumer, message, sizeof(message)) == 1; });
        // A wait that runs out gives a made-up event, so a caller's comparison fails and nobody
        // waits forever.
        return came ? nlohmann::json::parse(message) : nlohmann::json{{"event", "nothing came"}};
    }

    // The answer to the command with this serial. What was pushed before it is skipped.
    static nlohmann::json answerTo(i32 consumer, u32 serial)
    {
        // A message without a serial counts as serial 0, so no test may wait for an answer with
        // that number.
        nlohmann::json message;
        do
            message = next(consumer);
        while (message["event"] != "nothing came" && message.value("serial", 0u) != serial);
        return message["body"];
    }

    static nlohmann::json ask(i32 consumer, const char *command,
                              const nlohmann::json &arguments = nlohmann::json::object())
    {
        // The first serial here is 101, above those the tests choose themselves, so answers cannot
        // be mixed up.
        static u32 serial = 100;
        return send(consumer, ++serial, command, arguments) ? answerTo(consumer, serial) : nlohmann::json("refused");
    }

    bool isConnected()
    {
        // Listening comes first, because klx.ready is read from this consumer's inbox. The message
        // is used up here, so the next read gives what follows it.
        KlxSignal_Listen(kSignalRooms, 1);
        return KlxSignal_Open() && next(kSignalRooms)["event"] == "klx.ready";
    }

    std::vector<std::string> names()
    {
        std::vector<std::string> list;
        for (const OnlineQuestion &question : service_.asked())
            list.push_back(question.name);
        return list;
    }

    std::vector<std::string> signIns()
    {
        std::vector<std::string> list = names();
        std::erase_if(list, [](const std::string &name) { return !name.starts_with("/"); });
        return list;
    }

    bool isAsked(const char *command, std::size_t times = 1)
    {
        return comesTrue([&] { return service_.asked(command).size() >= times; });
    }

    // The service connection has failed, and the client has noticed.
    static bool isCut()
    {
        return comesTrue([] { return KlxSignal_Status() == 0; });
    }

    // The client goes on, whatever the service says.
    void hearNonsense()
    {
        using json = nlohmann::json;
        const json room = {{"room", "t1"}, {"generation", "g"}, {"state", "waiting"}}, call = {{"channel", "duel"}};
        // The same news in two wrappings: with the body at the top, or inside a broadcast's
        // payload.
        const json messages[] = {
            {{"event", "reply"}, {"consumer", kSignalRooms}, {"serial", 1}, {"body", room}},
            {{"event", "klx.room"}, {"body", room}},
            {{"event", "klx.signal"}, {"body", call}},
            {{"event", "phx_reply"}, {"ref", "1"}, {"payload", {{"status", "ok"}}}},
            {{"event", "broadcast"}, {"payload", {{"event", "klx.room"}, {"payload", room}}}},
            {{"event", "broadcast"}, {"payload", {{"event", "klx.signal"}, {"payload", call}}}},
        };
        Outside outside;
        ASSERT_TRUE(isConnected());
        tryHostile(200, [&] {
            service_.sendAll(outside.change(outside.any(messages)));
            if (outside.below(10))
                return;
            service_.answerWith("queue", {outside.change(room)});
            send(kSignalRooms, 1, "queue");
            char message[kSignalMessageSize];
            // Emptied in each round that gets here, as an unread inbox fills up and the
            // connection's status turns to -1.
            while (KlxSignal_Read(kSignalRooms, message, sizeof(message)) == 1)
                continue;
        });
        KlxSignal_Listen(kSignalRooms, 0); // drops what still waits
        EXPECT_TRUE(comesTrue([] {
            const bool isAnswered = ask(kSignalProfile, "public_rooms") == json{{"rooms", json::array()}};
            if (!isAnswered) // it may be taking a pause from the service
                Clock_Forward(40'000 * kNsPerMs);
            return isAnswered;
        }));
    }

    // Another player, who only sends single requests. Returns his token.
    std::string otherPlayer() const { return post("/v5/auth/start", nlohmann::json::object(), "")["access_token"]; }
    nlohmann::json askAs(const std::string &token, const char *command, const nlohmann::json &arguments) const
    {
        return post("/v5/api", {{"op", command}, {"args", arguments}}, token);
    }
    nlohmann::json post(const std::string &path, const nlohmann::json &body, const std::string &token,
                        const std::string &project = "") const
    {
        // Goes straight to the service, past the client, so it can act for a second player.
        const HttpRequest request = {.url = service_.url() + path,
                                     .headers = {"Authorization: Bearer " + token, "apikey: " + project},
                                     .body = body.dump()};
        return nlohmann::json::parse(Http_Ask(request).body);
    }

    // Commands stay in the client's queue.
    void holdCommands()
    {
        // The sign-in never gets its answer, so nothing behind it is sent. Waiting until it was
        // asked shows that the client hangs there; the presence command stays first in the queue.
        service_.ignore("/v5/auth/start");
        KlxSignal_Open();
        send(kSignalPresence, 0, "presence");
        ASSERT_TRUE(comesTrue([&] { return !names().empty(); }));
    }

    static std::vector<std::string> waiting()
    {
        // The client's own thread changes the jobs, too.
        const std::lock_guard guard(signalling::state.lock);
        std::vector<std::string> list;
        for (const signalling::Job &job : signalling::state.jobs)
            list.push_back(std::to_string(job.consumer) + " " + job.command);
        return list;
    }

    // Must stand before folder_, which is bound to what its accounts() returns.
    OnlineService service_;
    const TestFolder &folder_ = service_.accounts();
};
