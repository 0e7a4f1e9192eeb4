/*
 * Keeps the state of the player's nickname at the online service and the name itself, both guarded
 * by rankedLock. Answers come in through the take, fail and forget functions of nicknameRequest,
 * which set the state and the time of the next question. Port_OnlineNicknameView is meant to be
 * polled: it pumps the profile requests first, asks again while the state leaves something open,
 * and then hands out name and state.
 */
#include "online/profile.h"

#include "online/profile/channel.h"
#include "online/signalling/client.h"
#include "text/cut.h"

#include <algorithm>
#include <cstring>
#include <iterator>

using namespace online;

namespace {

constexpr std::size_t kNameSize = 20;

NicknameState nicknameState;
char nickname[kNameSize];

NicknameState read(const json &answer)
{
    constexpr struct {
        std::string_view word;
        NicknameState state;
    } kAnswers[] = {
        {"required", kNicknameRequired},    {"optional", kNicknameOptional},        {"disabled", kNicknameDisabled},
        {"NICKNAME_TAKEN", kNicknameTaken}, {"INVALID_NICKNAME", kNicknameInvalid},
    };

    const std::string state = text(answer, "state"), error = text(answer, "error"), name = text(answer, "name");
    // The buffer holds 20 bytes with the ending zero, so a name of 19 still fits. A longer one is
    // an error rather than a name cut short.
    if (state == "ready")
        return !name.empty() && name.size() < kNameSize ? kNicknameReady : kNicknameError;
    // A service that doesn't know nicknames.
    if (error == "BAD_REQUEST" && nicknameState == kNicknameUnknown)
        return kNicknameDisabled;
    const auto *const known =
        std::ranges::find_if(kAnswers, [&](const auto &each) { return each.word == state || each.word == error; });
    return known == std::end(kAnswers) ? kNicknameError : known->state;
}

void take(const json &answer)
{
    constexpr u64 kWhenReady = 300'000, kElse = 30'000;
    // read still looks at the old state to judge BAD_REQUEST, so nothing may overwrite it earlier.
    nicknameState = read(answer);
    if (nicknameState == kNicknameReady)
        Text_Copy(nickname, sizeof(nickname), text(answer, "name"));
    nicknameRequest.next = Clock_Ms() + (nicknameState == kNicknameReady ? kWhenReady : kElse);
}

void fail()
{
    constexpr u64 kPause = 15'000;
    nicknameState = kNicknameError;
    nicknameRequest.next = Clock_Ms() + kPause;
}

void forget()
{
    nicknameState = kNicknameUnknown;
    nickname[0] = 0;
}

bool isServiceNamed()
{
    // Names under .invalid are reserved and resolve nowhere, so there is nobody to ask.
    return !std::strstr(KlxSignal_Project(), ".invalid");
}

bool isOpen(NicknameState state)
{
    return state == kNicknameUnknown || state == kNicknameRequired || state == kNicknameOptional ||
           state == kNicknameError;
}

} // namespace

ProfileRequest online::nicknameRequest = {.take = take, .fail = fail, .forget = forget};

void Port_OnlineNicknameBegin()
{
    const std::lock_guard guard(rankedLock);
    profileRoute();
    // Clearing the serial now would lose the answer to the name just sent.
    if (nicknameState == kNicknameSubmitting)
        return;
    nicknameRequest.serial = 0;
    nicknameRequest.next = 0;
    nicknameState = kNicknameUnknown;
}

i32 Port_OnlineNicknameSubmit(const char *name)
{
    const std::lock_guard guard(rankedLock);
    if (nicknameRequest.serial || !*name)
        return 0;
    // Submitting isn't an open state, so the view sends no nickname_get in between.
    nicknameState = kNicknameSubmitting;
    return nicknameRequest.ask("nickname_set", {{"name", name}});
}

i32 Port_OnlineNicknameView(char *name)
{
    const std::lock_guard guard(rankedLock);
    profileRoute();
    profilePump();
    if (!isServiceNamed())
        nicknameState = kNicknameDisabled;
    else if (nicknameRequest.isDue() && isOpen(nicknameState))
        nicknameRequest.ask("nickname_get", json::object());
    if (name)
        Text_Copy(name, kNameSize, nickname);
    // Without the service players have the names that they give themselves, and can meet by their addresses.
    const bool isServiceAway = nicknameState == kNicknameError && KlxSignal_Status() < 0;
    // The stored state stays kNicknameError, which isOpen accepts, so the view goes on asking and
    // recovers.
    return isServiceAway ? kNicknameDisabled : nicknameState;
}
