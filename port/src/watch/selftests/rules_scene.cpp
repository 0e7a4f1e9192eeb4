// KLX_TAG_BATTLE_RULE_TEST: a battle follows the rules that the player has set, and strong techniques destroy the stage
// only if they may. KLX_TAG_NET_RULE_TEST: the same online, by the room's rules.
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/scene.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/lockstep.h"
#include "core/settings.h"
#include "core/start/exit.h"
#include "effects/hits.h"
#include "effects/shots/slot.h"
#include "stages/stage.h"
#include "sys/tasks/task.h"
#include "watch/selftests/checks.h"
#include "watch/selftests/scene_tools.h"
#include "watch/selftests/tag_scenes.h"

#include <cstdio>

namespace {

// Compares the running battle with the rules it was started under, and then lets a stage-changing
// technique meet the victim to see whether the stage goes. The offline scene checks at tick 10,
// hits at ticks 30 and 400 and ends at 430. The online one takes its rules from one word and goes
// by the lockstep frame: rules and hit at 600, the end at 960. Both share hit, sHasPassed and
// sSelectedStage, and both leave the process with 0 or 3.
constexpr i32 kPrepare = 10, kFirstHit = 30, kSecondHit = 400, kLast = 430;
constexpr i32 kVictim = 1;

// Starts out true and is only and-ed, so one failure decides the result.
bool sHasPassed = true;
// The stage before the first hit, against which later ones are compared.
i32 sSelectedStage;

// Only a setting of 1 permits it; a missing one counts as 0. The result is 0 or 1, to be compared
// directly with what the battle says.
i32 mayDestroyStage()
{
    return Port_Setting("tag_off_destroy_stage", 0) == 1;
}

void checkSetup()
{
    constexpr i32 kUsualReferee = 4;

    const i32 referee = Port_Setting("tag_off_referee", kUsualReferee);
    sSelectedStage = Battle_GetStage();
    std::fprintf(stderr, "tag rules setup: referee=%d expected=%d destruction=%d expected=%d stage=%d\n",
                 Battle_GetAnnouncer(), referee, Battle_AllowsStageChange(), mayDestroyStage(), sSelectedStage);
    sHasPassed &= Battle_GetAnnouncer() == referee && Battle_AllowsStageChange() == mayDestroyStage();
}

void checkActor(i32 actor)
{
    const char *setting = TagBattle_Team(actor) ? "tag_off_cpu_forms_2" : "tag_off_cpu_forms_1";
    // A human may transform whatever is set. For the computer the setting of his team decides, and
    // it permits forms when it is missing.
    const i32 expected = !BattleSide_IsCpu(actor) || Port_Setting(setting, 1),
              may = TagBattle_AllowsTransformation(actor);
    std::fprintf(stderr, "tag rules actor: actor=%d team=%d cpu=%d transforms=%d expected=%d\n", actor,
                 TagBattle_Team(actor), BattleSide_IsCpu(actor), may, expected);
    sHasPassed &= may == expected;
}

void prepare()
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        Scene_Fill(actor, kSceneHealth);
        checkActor(actor);
    }
    checkSetup();
    TagBattle_SetTarget(0, kVictim);
}

// What such a technique does when it meets somebody who has lost most of his health. Returns whether the stage goes.
bool hit()
{
    // Static because the hit record keeps their addresses, and those stay in it after this
    // function has returned.
    static EftShotParam parameters;
    static EftShotSlot technique;
    static BtlTask contact;

    Scene_Gauge(kVictim)->health = kSceneHealth / 4;
    parameters.flags = EftShotParam::kChangesStage;
    technique.parameters = &parameters;
    technique.request.actor = BtlChar_Get(0)->objectId;
    contact.tag = kContactFighter;
    EftHitRec *record = EftHit_GetNew();
    record->technique = &technique;
    record->task = &contact;
    EftHit_Add(record);
    // The stage is noted just before the check, which is called directly instead of waiting for
    // the battle to do it.
    const i32 stage = Battle_GetStage();
    BtlScene_CheckStageChange();
    // Takes the made-up hit off the list again, so the battle doesn't meet it a second time. This
    // works only while it is the last entry.
    EftHit_GetList()->count--;
    return Battle_GetStage() != stage;
}

// Online, the value is the room's rules as one word.
void checkNetRules(i32 rules)
{
    constexpr i32 kReferee = 7, kMayDestroy = 8, kFormsDisabled = 4; // the last one: the first team's bit

    // The lowest three bits hold the referee plus one, so 0 becomes -1 and leaves him open. A word
    // of 29 is 16 + 8 + 5: referee 4, the stage may be destroyed, and the first team's computer
    // fighters may not transform.
    const i32 referee = (rules & kReferee) - 1, mayDestroy = (rules & kMayDestroy) != 0;
    sSelectedStage = Battle_GetStage();
    std::fprintf(stderr, "tag net rules setup: rules=%d referee=%d destruction=%d stage=%d\n", rules,
                 Battle_GetAnnouncer(), Battle_AllowsStageChange(), sSelectedStage);
    sHasPassed &= static_cast<i32>(Port_TagBattleRules()) == rules && Battle_AllowsStageChange() == mayDestroy &&
                  (referee < 0 || Battle_GetAnnouncer() == referee);
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        // Shifted by the team: bit 4 forbids forms to the first, bit 5 to the second. Humans are
        // exempt here too.
        const i32 may = TagBattle_AllowsTransformation(actor),
                  expected = !BattleSide_IsCpu(actor) || !(rules >> (kFormsDisabled + TagBattle_Team(actor)) & 1);
        std::fprintf(stderr, "tag net rules actor: actor=%d transforms=%d expected=%d\n", actor, may, expected);
        sHasPassed &= may == expected;
    }
}

void watchNet(i32 rules, i32)
{
    constexpr u32 kCheck = 600, kFollow = 960;
    constexpr i32 kFailure = 3;

    // The tick is ignored; the lockstep frame sets the time for both steps.
    const u32 frame = TagOnline_GetFrame();
    if (frame == kCheck) {
        checkNetRules(rules);
        for (i32 actor = 0; actor < TagBattle_Count(); actor++)
            Scene_Fill(actor, kSceneHealth);
        const bool isAccepted = hit();
        std::fprintf(stderr, "tag net rules hit: accepted=%d\n", isAccepted);
        // The hit must be accepted exactly when the rules permit it.
        sHasPassed &= isAccepted == (Battle_AllowsStageChange() != 0);
    }
    if (frame < kFollow)
        return;
    std::fprintf(stderr, "tag net rules stage: selected=%d stage=%d asset=%d\n", sSelectedStage, Battle_GetStage(),
                 BtlStage_GetId());
    // Asked again 360 frames later: a permitted change must have lasted, and a forbidden one must
    // not have come about since.
    sHasPassed &= (Battle_GetStage() != sSelectedStage) == (Battle_AllowsStageChange() != 0);
    std::fprintf(stderr, "tag net rules result: %s seat=%d\n", verdictOf(sHasPassed), Port_TagSeat());
    Port_Exit(sHasPassed ? 0 : kFailure);
}

void watch(i32, i32 tick)
{
    constexpr i32 kFailure = 3;

    if (tick == kFirstHit) {
        const bool isAccepted = hit();
        std::fprintf(stderr, "tag rules: qualifying hit accepted=%d\n", isAccepted);
        sHasPassed &= isAccepted == mayDestroyStage();
    } else if (tick == kSecondHit) {
        // All of this is read before the second hit, which may itself change the stage. The order
        // of these declarations matters for that reason.
        const i32 stage = Battle_GetStage(), asset = BtlStage_GetId(), next = BtlStage_GetChangeTarget();
        // Another change is due only if the present stage names a target that is neither itself
        // nor the asset now loaded. A target of -1 leads nowhere, so the hit must then be refused
        // even where destruction is permitted.
        const bool leadsOn = next >= 0 && next != stage && next != asset, isAccepted = hit();
        std::fprintf(stderr, "tag rules repeated destruction: stage=%d stage-asset=%d next=%d accepted=%d\n", stage,
                     asset, next, isAccepted);
        // The first half looks back at the hit of tick 30: the stage must have changed by now if
        // that is permitted, and otherwise still be the selected one.
        sHasPassed &= (stage != sSelectedStage) == mayDestroyStage() && isAccepted == (mayDestroyStage() && leadsOn);
    }
    if (tick < kLast)
        return;
    std::fprintf(stderr, "tag rules result: %s selected-stage=%d stage-asset=%d actors=%d\n", verdictOf(sHasPassed),
                 sSelectedStage, BtlStage_GetId(), TagBattle_Count());
    Port_Exit(sHasPassed ? 0 : kFailure);
}

} // namespace

const TagScene kRulesScene = {"KLX_TAG_BATTLE_RULE_TEST", true,
                              [](i32, i32 tick) {
                                  if (tick == kPrepare)
                                      prepare();
                              },
                              watch};
// There is nothing to set up by tick, as watchNet does its own preparation once the frame is
// reached.
const TagScene kNetRulesScene = {"KLX_TAG_NET_RULE_TEST", true, [](i32, i32) {}, watchNet};
