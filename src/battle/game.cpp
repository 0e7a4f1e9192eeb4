/*
 * Drives what lies over the battle's world, and keeps the input of a replay. The BtlGame calls
 * pass each stage of a battle on to display, pause menu and sequence, and the sequence decides
 * when the battle is over. Input goes through gBattleReplay, with one side each for actors 0 and
 * 1: recording appends at frameCount, playing reads on at position, and rewinding starts both over
 * as needed. During a replay, pad 0 picks the display mode and the side to follow.
 */
#include "battle/game.h"

#include "battle/battle.h"
#include "battle/fighter/record.h"
#include "battle/replay.h"
#include "battle/script/story.h"
#include "battle/sequence.h"
#include "gs/placement/placement.h"
#include "hud/hud.h"
#include "hud/menu/battle_menu.h"
#include "hud/menu/pause_menu.h"
#include "sys/pads/pad.h"

static i32 gBtlGameReplayActive;
static i32 gBtlReplayHudMode; // 0 to 2; stays from battle to battle

void BtlGame_Init()
{
    Hud_Init();
    PauseMenu_Init();
    BtlPause_Init(Battle_IsSplitScreen() ? 2 : 1);
    BtlSeq_Init();
}

void BtlGame_Term()
{
    Hud_Term();
    PauseMenu_Term();
    BtlPause_Term();
    BtlSeq_Term();
}

void BtlGame_Reset()
{
    PauseMenu_Reset();
    BtlPause_Reset();
    Hud_Reset();
    BtlSeq_Reset();
    // Taken once per reset, so BtlGame_IsReplay gives the same answer until the next one.
    gBtlGameReplayActive = BattleReplay_IsActive() != 0;
}

void BtlGame_PreUpdate()
{
    Hud_PreUpdate();
    BtlSeq_PreUpdate();
}

i32 BtlGame_Update()
{
    return BtlSeq_Update();
}

void BtlGame_Draw()
{
    Port_GsMarker(kMarkerHudBegin);
    Hud_Draw();
    Port_GsMarker(kMarkerPartNone);
    BtlScript_UpdateView();
    Port_GsMarker(kMarkerHudEnd);
    // Comes last, and after the end marker, so it lies over the display without counting as part
    // of it.
    PauseMenu_Draw();
}

i32 BtlGame_IsFighting()
{
    return BtlSeq_IsFighting();
}

i32 BtlGame_IsReplay()
{
    return gBtlGameReplayActive;
}

static BattleReplaySide *replayOf(const BtlChar *fighter)
{
    // Recording and rewinding pass over later actors. BtlReplay_Play makes no such test and must
    // be called for actors 0 and 1 only.
    return fighter->actor < 2 ? &gBattleReplay.sides[fighter->actor] : nullptr;
}

void BtlReplay_Rewind(BtlChar *fighter)
{
    BattleReplaySide *side = replayOf(fighter);
    if (!side)
        return;
    side->position = 0;
    // In a replay the count says how much there is to play and has to survive; otherwise recording
    // starts from nothing.
    if (!BattleReplay_IsActive())
        side->frameCount = 0;
}

void BtlReplay_Record(const BtlChar *fighter, u32 buttons, const u8 sticks[2])
{
    BattleReplaySide *side = replayOf(fighter);
    if (!side)
        return;
    if (side->frameCount >= BattleReplaySide::kFrames) {
        // A full side keeps what it has, and later frames are dropped.
        gBattleReplay.dataFlags |= BattleReplayData::kInputEnded;
        return;
    }
    side->sticks[side->frameCount][0] = sticks[0];
    side->sticks[side->frameCount][1] = sticks[1];
    // Sticks and buttons share one index, so the count may only go up after all three are stored.
    side->buttons[side->frameCount++] = buttons;
}

void BtlReplay_Play(const BtlChar *fighter, u32 *buttons, u8 sticks[2])
{
    constexpr u8 kCentre = 0x7F;

    BattleReplaySide *side = replayOf(fighter);
    if (side->position >= side->frameCount) {
        // Past the end he gets no buttons and centred sticks, instead of holding his last input.
        gBattleReplay.dataFlags |= BattleReplayData::kInputEnded;
        *buttons = 0;
        sticks[0] = sticks[1] = kCentre;
        return;
    }
    sticks[0] = side->sticks[side->position][0];
    sticks[1] = side->sticks[side->position][1];
    *buttons = side->buttons[side->position++];
}

void BtlReplay_ResetViewer()
{
    if (gBtlChars)
        gBtlChars->replaySide = 0;
}

static i32 chosen(i32 value, u32 less, u32 more, i32 count)
{
    const u32 pressed = gPad[0].gamePressed;
    if (pressed & less)
        value--;
    if (pressed & more)
        value++;
    // Adding count keeps the remainder from going negative: with three choices, one less than 0
    // gives 2, and one more than 2 gives 0.
    return (value + count) % count;
}

void BtlReplay_UpdateViewer()
{
    if (!gBtlChars || !BattleReplay_IsActive() || BattleReplay_TestDataFlag())
        return;
    // Up and down belong to the menus while one is open or the battle is paused. The side can
    // still be changed then.
    if (!(gBattleWork.flags & BattleWork::kPaused) && !BtlMenu_IsActive()) {
        gBtlReplayHudMode = chosen(gBtlReplayHudMode, kGameUp, kGameDown, 3);
        Hud_SetReplayMode(gBtlReplayHudMode);
    }
    gBtlChars->replaySide = chosen(gBtlChars->replaySide, kGameLeft, kGameRight, 2);
}

i32 BtlReplay_GetViewSide()
{
    return gBtlChars ? gBtlChars->replaySide : 0;
}
