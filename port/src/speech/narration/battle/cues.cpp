// Tells players by a sound that they can transform, or fire their strongest technique.
#include "actions/decisions.h"
#include "actions/parameters.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/flags.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/member.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <cstdio>

namespace {

struct CueState {
    i32 said;   // what holds
    i32 frames; // since it changed
};

// What is known of one side's fighter. A who of 0 fits nobody, so it makes followSide begin anew.
struct CueSide {
    i32 who;
    CueState cues[2];
};
CueSide sSides[2];

i32 countTransformations(const BtlChar *fighter)
{
    i32 count = 0;
    for (i32 slot = 0; slot < BtlParamBlock::kTransforms; slot++)
        count += BtlAct_CanTransform(fighter, slot, 1, !BtlChar_TestFlag(fighter, kFlagFreeChange)) != 0;
    return count;
}

bool canFireUltimate(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagMaxPower) && !BtlChar_UsesCommonTables(fighter) &&
           BtlMember_HasKi(fighter, BtlSuper_GetKiCost(fighter, BtlSuperBlock::kUltimate));
}

// A new value counts once it has stayed for a while. Returns whether it has risen then.
bool follow(CueState *cue, i32 value)
{
    constexpr i32 kSteady = 15;
    // frames counts the calls in a row whose value differs from said, whichever value that is. If
    // 0 was said and 1 comes, the fifteenth call takes it over and returns true; a fall from 2 to
    // 1 takes as long and returns false.
    if (value == cue->said) {
        cue->frames = 0;
        return false;
    }
    if (++cue->frames < kSteady)
        return false;
    // Has to be compared before the next line overwrites said.
    const bool rises = value > cue->said;
    *cue = {value, 0};
    return rises;
}

void play(i32 side, SpeechCue cue, const char *note)
{
    PortA11y_Note(note);
    PortA11y_Cue(side, cue);
}

void followSide(i32 side, const BtlChar *fighter)
{
    CueSide *known = &sSides[side];
    // Character and active member in one number: character 4 as member 1 gives 5 | 1 << 16 =
    // 65541. The added 1 keeps character 0 with member 0 from looking like nobody.
    const i32 who = (BtlCharApi_GetChara(fighter->objectId) + 1) | BtlCharApi_GetActiveMember(fighter->objectId) << 16;
    // Another fighter starts from zero, so what he can already do is announced once it has held
    // for 15 calls.
    if (known->who != who)
        *known = {.who = who, .cues = {}};

    char note[64];
    CueState *transformations = &known->cues[kCueTransformation];
    // As long as this flag is set the wait starts over, but said is kept, so an unchanged count
    // isn't announced again afterwards.
    if (BtlChar_TestFlag(fighter, kFlagTargetInTechnique)) {
        transformations->frames = 0;
    } else if (follow(transformations, countTransformations(fighter))) {
        std::snprintf(note, sizeof(note), "cue: player %d can take %d transformations", side + 1,
                      transformations->said);
        play(side, kCueTransformation, note);
    }
    if (follow(&known->cues[kCueUltimateBlast], canFireUltimate(fighter))) {
        std::snprintf(note, sizeof(note), "cue: player %d can fire the Ultimate Blast", side + 1);
        play(side, kCueUltimateBlast, note);
    }
}

} // namespace

void narrateCues()
{
    static i32 frame;
    // While the gauges are hidden or a menu is open, the counters stand still and nothing is
    // forgotten.
    if (!areGaugesShown() || btl_menu_shown() || !BtlChar_FindBySide(0))
        return;
    const i32 now = BtlChar_GetFrame();
    if (now < frame) // another battle, or a replay from its start
        sSides[0].who = sSides[1].who = 0;
    frame = now;
    for (i32 side = 0; side < 2; side++) {
        if (const BtlChar *fighter = BtlChar_FindBySide(side))
            followSide(side, fighter);
    }
}
