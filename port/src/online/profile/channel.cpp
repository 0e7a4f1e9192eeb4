/*
 * Carries questions to the service and brings each answer back to the request that asked. ask
 * gives a question a serial and a deadline, profilePump calls `take` with the answer or `fail`
 * when the time is up, and profileRoute starts over when the project changes. Only the requests in
 * kRequests are served, and `rankedLock` guards them all.
 */
#include "online/profile/channel.h"

#include "online/signalling/client.h"

#include <algorithm>
#include <iterator>

namespace online {

namespace {

ProfileRequest *const kRequests[] = {&directoryRequest, &nicknameRequest, &rankedStatusRequest, &rankedTopRequest};

const char *profileProject = "";
u32 rankedSerial = 800'000;

void takeMessage(const json &message)
{
    const u32 serial = number(message, "serial");
    const std::string project = text(message, "project");
    const auto body = message.find("body");
    // Serial 0 must be turned away here: idle requests have it too and would match.
    if (!serial || (!project.empty() && project != profileProject) || body == message.end() || !body->is_object())
        return;
    const auto request = std::ranges::find(kRequests, serial, &ProfileRequest::serial);
    if (request == std::end(kRequests))
        return;
    (*request)->serial = 0;
    (*request)->take(*body);
}

} // namespace

bool ProfileRequest::ask(const char *command, const json &question, u64 pause)
{
    constexpr u64 kPatience = 45'000;
    const u32 number = ++rankedSerial;
    const bool isTaken = KlxSignal_Command(kSignalProfile, number, command, compact(question).c_str());
    serial = isTaken ? number : 0;
    deadline = Clock_Ms() + kPatience;
    // The pause counts from the question, not from its answer, and also holds when nobody took it.
    next = Clock_Ms() + pause;
    if (!isTaken)
        fail();
    return isTaken;
}

void profileRoute()
{
    const char *const project = KlxSignal_Project();
    if (std::string_view(project) == profileProject)
        return;
    profileProject = project;
    for (ProfileRequest *request : kRequests) {
        // An answer still to come from the former service now finds no request, and the new one
        // can be asked at once.
        request->serial = 0;
        request->next = 0;
        request->forget();
    }
}

void profilePump()
{
    while (const auto message = nextMessage(kSignalProfile))
        takeMessage(*message);
    for (ProfileRequest *request : kRequests) {
        if (!request->serial || Clock_Ms() < request->deadline)
            continue;
        request->serial = 0;
        request->fail();
    }
}

} // namespace online
