/*
 * Plays a fighter's voices by slot, from the table in gBtlChars->voices, and moves his face to
 * match. For each slot he keeps the last sound and a cooldown in frames: BtlChar_PlayVoice checks
 * and sets them, and BtlChar_TickVoiceTimers, due once a frame, lets the cooldowns run out.
 */
#include "battle/fighter/voices.h"

#include "actions/units.h"
#include "audio/tag_sound.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/script/story.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "objects/face.h"
#include "sound/stream.h"

constexpr i32 kFirstLine = 15; // the slots before it are shouts

// Tests only for the table; the slot must lie within it.
const BtlVoiceRow *BtlChar_GetVoiceEntry(i32 slot)
{
    const BtlVoiceRow *voices = gBtlChars->voices;
    return voices ? voices + slot : nullptr;
}

// The story's script speaks for them.
static bool isSilentInStory(i32 slot)
{
    return slot == 14 || slot == 15 || slot == 16 || slot == 34;
}

// Never what he said the last time.
static i32 chooseVariant(const BtlVoiceRow *row, i32 last)
{
    if (row->variants < 2)
        return row->first;
    // Chooses among one variant fewer and steps over the last one. With first 100, three variants
    // and last 101, even frames give 100 and odd ones 102. The frame count serves as chance, so no
    // shared random number is used up.
    const i32 sound = row->first + BtlChar_GetFrame() % (row->variants - 1);
    return sound >= last ? sound + 1 : sound;
}

void BtlChar_PlayVoice(BtlChar *fighter, i32 slot)
{
    enum { kMouthTalks = 2, kMouthShouts = 4 };

    const BtlVoiceRow *row = BtlChar_GetVoiceEntry(slot);
    if (!row || BtlChar_IsDead(fighter) || fighter->voiceCooldowns[slot] > 0)
        return;
    if (Battle_GetMode() == kModeStory && isSilentInStory(slot))
        return;

    const i32 sound = chooseVariant(row, fighter->voiceVariants[slot]);
    if (slot >= kFirstLine) {
        BtlCharSnd_PlayVoice(fighter, sound);
        BtlObj_SetSubState(BtlChar_GetObj(fighter), kMouthTalks, sound);
    } else {
        BtlCharSnd_PlayOwn(fighter, sound);
        BtlObj_SetSubState(BtlChar_GetObj(fighter), kMouthShouts, 0);
    }
    // Kept as the sound's number, not its place in the row, since chooseVariant compares it that
    // way.
    fighter->voiceVariants[slot] = sound;
    fighter->voiceCooldowns[slot] = Unit_Frames(row->cooldown);
}

void BtlChar_PlayVoiceSingle(BtlChar *fighter, i32 slot)
{
    const BtlVoiceRow *row = BtlChar_GetVoiceEntry(slot);
    // With more variants, row->first needn't be the one that is playing.
    if (row && row->variants <= 1)
        BtlCharSnd_StopOwn(fighter, row->first);
}

void BtlChar_StopVoiceOnFlag(BtlChar *fighter)
{
    if (!BtlChar_TestFlag(fighter, kFlagStopVoice) || (Battle_GetMode() == kModeStory && BtlScript_IsTextShown()))
        return;
    // In a tag-team battle the sound is stopped by actor; otherwise the actor's lowest bit picks
    // one of two streams.
    if (TagBattle_Active()) {
        Port_ActorAdxStop(fighter->actor, 1);
        return;
    }
    const i32 voice = fighter->actor & 1;
    if (!Voice_IsStopped(voice))
        Voice_Stop(voice);
}

void BtlChar_TickVoiceTimers(BtlChar *fighter)
{
    for (i32 &cooldown : fighter->voiceCooldowns) {
        if (cooldown > 0)
            cooldown--;
    }
}
