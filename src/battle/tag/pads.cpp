/*
 * Decides whose pad drives a fighter: offline one of the two local pads, online what the exchanged
 * records gave. TagFusion_InputActor maps a fighter to the seat that steers him, while the Source
 * functions take his own. Buttons consumed through TagBattle_ConsumeCommand are missing from the
 * records that TagBattle_NetPad hands out afterwards.
 */
#include "battle/tag/pads.h"

#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "battle/tag/lockstep.h"

#include <cstring>

static bool isSeat(i32 seat)
{
    return static_cast<u32>(seat) < kTagSeats;
}

static i32 seatOr0(i32 seat)
{
    return isSeat(seat) ? seat : 0;
}

i32 TagBattle_Network()
{
    return TagBattle_Active() && Port_TagNetwork();
}

static PadState *localPad(i32 actor)
{
    const i32 pad = BattleSide_GetPad(actor);
    // Any value but 1 gives the first pad.
    return &gPad[pad == 1];
}

PadState *TagBattle_CommandPad(i32 actor)
{
    return TagBattle_Network() ? &sTagCommandPads[seatOr0(TagFusion_InputActor(actor))] : localPad(actor);
}

PadState *TagBattle_SourceCommandPad(i32 actor)
{
    return TagBattle_Network() ? &sTagCommandPads[seatOr0(actor)] : localPad(actor);
}

u32 TagBattle_SourcePressed(i32 seat)
{
    return isSeat(seat) ? sTagSourcePressed[seat] : 0;
}

void TagBattle_ConsumeCommand(i32 actor, u32 buttons)
{
    // Of the pad, and what they are among the game's buttons.
    constexpr u32 kButtons[][2] = {
        {kPadSelect, 1 << 23},
        {kPadR3, 1 << 13 | 1 << 15},
        {kPadCross, 1 << 1 | 1 << 28},
    };

    if (!TagBattle_Network() || !isSeat(actor))
        return;
    for (const auto &[pad, game] : kButtons)
        if (buttons & pad)
            TagOnline_Consume(TagFusion_InputActor(actor), game);
}

const TagInputRecord *TagBattle_NetPad(i32 actor)
{
    // One copy per actor, so the pointers for two fighters hold side by side; the next call for
    // the same actor overwrites his.
    static TagInputRecord sampled[kTagSeats];

    const i32 seat = seatOr0(TagFusion_InputActor(actor));
    TagInputRecord *record = &sampled[seatOr0(actor)];
    *record = sTagOnlinePads[seat];
    u32 buttons;
    std::memcpy(&buttons, record->buttons, sizeof buttons);
    buttons &= ~sTagConsumed[seat];
    std::memcpy(record->buttons, &buttons, sizeof buttons);
    return record;
}

i32 TagBattle_NetCameraDistance(i32 seat)
{
    constexpr u8 kIsSet = 0x80;

    const i32 distance = isSeat(seat) ? sTagOnlinePads[seat].cameraDistance - kIsSet : 0;
    // 0x82 gives 2. Without the top bit the difference is negative, and 0x83 gives 3: both fall
    // back to 0.
    return distance >= 0 && distance <= 2 ? distance : 0;
}

i32 TagBattle_NetIntroSkip()
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        if (sTagOnlinePads[actor].special & TagInputRecord::kStart)
            return 1;
    return 0;
}
