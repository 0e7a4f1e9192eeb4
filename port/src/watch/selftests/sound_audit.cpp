// Every fighter of a tag-team battle is heard for himself.
#include "audio/tag_sound.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/sound_queue.h"
#include "sound/sound.h"
#include "watch/selftests/checks.h"
#include "watch/selftests/roster.h"

#include <algorithm>

namespace {

// The same sound for everybody.
void request(i32 sound)
{
    constexpr Vec4 kCentre = {};
    constexpr Real kNear = 10.0_r, kFar = 160.0_r;

    // Emptied first, so that the list holds exactly one request for each actor, which
    // checkRequests counts on.
    BtlCharSnd_ClearRequests();
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        BtlCharSnd_Request(&kCentre, actor, kSoundCommon, kNear, kFar, sound);
}

// The request list isn't emptied here, which lets checkLoops play the same requests a second time
// after a KO.
void play()
{
    BtlCharSnd_PlayRequests();
    Snd_Update();
}

// An entry counts while its handle isn't negative. Kind and number must match too, or another loop
// of the same fighter would pass for this one.
bool loops(i32 actor, i32 sound)
{
    return std::ranges::any_of(gBtlChars->loops[actor].entries, [=](const BtlCharSndRing::Entry &entry) {
        return entry.handle >= 0 && entry.kind == kSoundCommon && entry.sound == sound;
    });
}

// Gives the lowest looping number from 0 to 99 in the common bank, or -1 if there is none.
i32 findLoop()
{
    constexpr i32 kSounds = 100, kNone = -1;

    for (i32 sound = 0; sound < kSounds; sound++)
        if (Snd_IsLoopSe(BtlCharSnd_GetBankMask(kSoundCommon), sound))
            return sound;
    return kNone;
}

// Looks at the list alone and plays nothing. The roster must have five or more, since with four a
// list capped at four would look complete.
void checkRequests(Checks *checks)
{
    constexpr i32 kMoreThanFour = 5;

    request(0);
    const auto requests = BtlCharSnd_GetRequests();
    checks->expect("roster_requests_not_limited_to_four",
                   gBtlChars->count >= kMoreThanFour && static_cast<i32>(requests.size()) == gBtlChars->count);
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        checks->expect("each_actor_request_keeps_its_owner",
                       std::ranges::any_of(requests, [=](const BtlCharSndRequest &asked) {
                           return asked.fighter == actor && asked.sound == 0 && asked.kind == kSoundCommon;
                       }));
}

void checkLoops(Checks *checks, i32 sound)
{
    request(sound);
    play();
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        checks->expect("each_actor_starts_own_loop", loops(actor, sound));

    // His request from the first pass is still in the list, so only the empty gauge can be what
    // stops his loop. The reference writes to the real health, which is put back for the next
    // step.
    i32 &health = Roster_Health(2);
    const i32 before = health;
    health = 0;
    play();
    checks->expect("KO_stops_actor_two_despite_stale_request", !loops(2, sound));
    checks->expect("KO_does_not_stop_other_actor", loops(0, sound));
    health = before;

    // Everyone has health again, so now the missing request alone must end the loops.
    BtlCharSnd_ClearRequests();
    play();
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        checks->expect("unrequested_loop_stops_for_entire_roster", !loops(actor, sound));
}

} // namespace

// The loop part needs more than two fighters because it beats actor 2. If no loop is found, that
// counts as a failed check and the part is left out.
i32 BtlCharSnd_RunAudit()
{
    constexpr i32 kVoice = 1, kEffect = 0;

    Checks checks("tag audio audit");
    checkRequests(&checks);
    const i32 loop = findLoop();
    checks.expect("charge_loop_fixture_available", loop >= 0);
    if (loop >= 0 && gBtlChars->count > 2)
        checkLoops(&checks, loop);
    checks.expect("independent_streams_for_actor_zero_and_two", Port_ActorAdx(0, kVoice) != Port_ActorAdx(2, kVoice));
    checks.expect("voice_and_effect_streams_are_distinct", Port_ActorAdx(2, kVoice) != Port_ActorAdx(2, kEffect));
    return checks.finish("tag audio audit");
}
