// What the result screens of the ultimate modes share: they count the score line by line and page by page, show the
// rank, let the player turn the pages, and turn the score into money. Then each goes on in its own phases.
//
// A screen's record holds a ResultScreen; its own steps call the functions below.
#pragma once

#include "core/ref.h"
#include "menus/screen.h"
#include "menus/text_box.h"
#include "modes/ultimate/loop.h"
#include "modes/ultimate/scores.h"
#include "platform/types.h"

enum ResultPhase : i32 {
    kResultOpening,
    kResultCounting,
    kResultBrowsing,
    kResultConversion,
    kResultReward,
    kResultLeaving,
    kResultOwn, // the first one of a screen's own
};

constexpr i32 kResultTextures = 47;
extern const ScreenPicture kResultPictures[kResultTextures];

// In what the screens differ.
struct ResultLayout {
    i32 kind;      // UbScoreKind
    i32 animation; // entry of the member
    i32 background;
    i32 icon; // the legend of the buttons
    i32 menuPage;
    const ScreenPicture *pictures;
    i32 pictureCount;
    bool bonusesLeave = false; // they go out with the animation, instead of vanishing
};

struct ResultScreen {
    static constexpr i32 kNoReward = -1;

    UbScreen screen;
    Ref<const ResultLayout> layout;
    Ref<const TextTable> texts, itemNames;
    TextBox bonusBoxes[UbScoreSheet::kPageLines];
    TextBox titleBox;
    TextBox itemBox;
    Ref<TexRecord> textures[kResultTextures];
    i32 phase;
    i32 outcome; // UbOutcome
    i32 sum;     // of the battle's points
    i32 newRecord;
    i32 reward;      // the item, counted from 0
    i32 pages, page; // of bonuses; page 0 shows the fixed lines
    i32 opened;
    i32 counting;
    i32 line;       // that is counted
    i32 conversion; // its step
    UbScoreSheet sheet;
};

// Scores the battle, too: the caller then writes the records.
void ResultScreen_Init(ResultScreen *result, i32 member, const ResultLayout *layout);
void ResultScreen_Term(ResultScreen *result);

// Gives the player the item (UbReward) and remembers to show it.
void ResultScreen_AddReward(ResultScreen *result, i32 reward);

// What the animation signals in `player.triggers`.
enum ResultSignal : u32 {
    kResultOpened = 1 << 0,
    kResultSpecial = 1 << 1, // the screen's own
    kResultPageShown = 1 << 2,
    kResultPartShown = 1 << 3,
};

// Counts down, advances the animation and does what its signals ask for in the shared phases. Returns true when the
// text appears that the battle is won or lost.
bool ResultScreen_Update(ResultScreen *result);

enum ResultEvent : i32 {
    kResultNothing,
    kResultRankShown, // a comment of the guide is due
    kResultBrowsed,   // the conversion follows, unless the screen writes another phase
    kResultConversionBegins,
    kResultConverted, // and confirmed: the screen plays its sound, and writes the next phase or leaves
    kResultOwnTurn,   // the phase is the screen's own
};

// `convertStep`: how many points turn into money in a frame.
ResultEvent ResultScreen_Input(ResultScreen *result, i32 convertStep);
void ResultScreen_Leave(ResultScreen *result);
bool ResultScreen_GoOn(ResultScreen *result); // to the reward; without one it leaves

// Background, texts and numbers. The screen adds its own before the animation is drawn, with the legend of the buttons.
void ResultScreen_Prepare(ResultScreen *result);
void ResultScreen_SetTitle(ResultScreen *result, i32 line);
void ResultScreen_Draw(ResultScreen *result);

// What the guide says: steps for UbTalk. The Sim has its own.
enum ResultTalk : i32 {
    kSayWon = 1,
    kSayNotWon,
    kSayWonAllMissions,
    kSayEnd, // of the three above, which the player hears out or skips
    kSayBestRank = 11,
    kSayRank,
    kSayRankToo,
    kSayConverted,
    kSayReward,
    kSayAllBeaten,
};
extern const UbTalkStep kResultTalk[];
i32 ResultScreen_PickComment(const ResultScreen *result); // on the rank
