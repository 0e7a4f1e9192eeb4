// The ladder: a hundred places, one of them the player's. Who beats the fighter above himself moves up.
#pragma once

#include "core/ref.h"
#include "menus/text_box.h"
#include "modes/ultimate/foes.h"
#include "modes/ultimate/loop.h"
#include "modes/ultimate/missions/rule.h"
#include "modes/ultimate/portraits.h"
#include "modes/ultimate/screens.h"
#include "platform/types.h"

struct UbRankRule {
    UbRuleRow rule;
    i32 foe; // row of the fighters
};
static_assert(sizeof(UbRankRule) == 28);

enum UbRankPhase : i32 {
    kRankChoosing,
    kRankChallenger, // cuts in
    kRankVersus,
    kRankStart,
    kRankStartWait,
    kRankOutcome, // of the battle before
    kRankMovingUp,
};

struct UbRankWork {
    static constexpr i32 kRows = 5; // that are seen; one more scrolls in
    static constexpr i32 kLastTop = 95;

    static constexpr u32 kVersusDone = 0x20;
    static constexpr u32 kChallengerEnters = 0x40;
    static constexpr u32 kChallengerEntered = 0x80;
    static constexpr u32 kIsBack = 0x100; // from a battle for the place above

    UbScreen screen;
    Ref<const u8> names;
    UbPortraits portraits;
    Ref<const UbRankRule> rules, challengerRules;
    Ref<const UbFoeRow> fighters, challengers;
    Ref<const i32> stages, tracks;
    FlashPlayer versus, start;
    Ref<TexRecord> textures[37];
    Ref<TexRecord> versusTextures[6];
    Ref<TexRecord> startTextures[13];
    Ref<TexRecord> playerName;
    TextBox rows[kRows + 1];
    i32 cursor; // row
    i32 phase;
    i32 scrollPlace; // of the row that scrolls in or out
    i32 top;         // the first place that is seen
    Ref<const UbRankRule> rule;
    Ref<const UbFoeRow> foe;
    i32 won;
    i32 stepsUp;
    i32 startWait;
};
extern Ref<UbRankWork> gUbRank;

void UbRank_Init();
void UbRank_Term();
void UbRank_Update();
void UbRank_UpdateVoice();
void UbRank_UpdateFaceLoad();
void UbRank_Draw();
void UbRank_Input(i32 *result);
void UbRank_SetupBattle();

// The rule of a computer's place: the player has none.
i32 UbRank_PlaceToRule(i32 place);
i32 UbRank_SetFoe(i32 rule, i32 challenger); // returns the latter
i32 UbRank_PickFoe(i32 place);               // 1 for a challenger
i32 UbRank_ScrollUp();                       // 0 at the top

// Who holds the place; the player, too.
i32 UbRank_GetCharacter(i32 place);
