// Masters who offer a hard training or a game.
#include "main/progress.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "modes/sim/events/outings.h"

namespace {

// The first master's trainings turn out in three ways.
constexpr SimStep kNotTrained[] = {say(149), go(kFatigue)};
// After a yes the script hands over to the ending that the handler passed as own; until then the
// three events look alike.
constexpr SimStep kMaster[] = {ask(148), unless(kNotTrained), say(150), say(151), kOwnSteps};
constexpr SimStep kTreated[] = {say(152), say(153), say(157, change<kSimScore, 500>), go(kFatigue)};
// Costs half his health and the usual fatigue for the same 500 points that kTreated gives without
// the loss of health.
constexpr SimStep kExhausted[] = {
    say(154),
    say(157,
        [](SimDayWork *) {
            loseHealth(1, 2);
            SimDay_AddChange(kSimScore, 500);
        }),
    go(kFatigue),
};
// The only one of the three endings without kFatigue, so the 15 points of attack and defence
// aren't reduced again on the same day.
constexpr SimStep kMastered[] = {
    say(155),
    say(156,
        [](SimDayWork *) {
            changeBoth(15, 15);
            loseHealth(1, 2);
            SimDay_AddChange(kSimScore, 700);
        }),
    say(157),
    kEnd,
};

// The script is static because work->script still points into it on later calls. own isn't stored
// in work, so the handler has to pass the same one on each call.
i32 meetMaster(SimDayWork *work, const SimStep *own)
{
    static constexpr SimStep kInvitation[] = {say(147), go(kMaster)};
    return SimOuting_Run(work, {1, 1, 146, kInvitation, own});
}

} // namespace

i32 SimEv_MasterTreats(SimDayWork *work)
{
    return meetMaster(work, kTreated);
}

i32 SimEv_MasterExhausts(SimDayWork *work)
{
    return meetMaster(work, kExhausted);
}

i32 SimEv_MasterTeaches(SimDayWork *work)
{
    return meetMaster(work, kMastered);
}

// The games: a refusal ends them, and so do both outcomes.
namespace {

// Makes one array for each text number, so that every game can refuse with its own text and share
// the rest.
template <i32 text>
constexpr SimStep kNoGame[] = {say(text), go(kFatigue)};

void rewardCards(SimDayWork *work)
{
    const SimGameRow &row = gSimCardRanks[work->ranks[0]];
    SimDay_AddChange(kSimScore, row.score);
    SimDay_AddChange(kSimAttack, row.win);
}

// Entered by the jump of a lost game, which doesn't come back, so it needs its own closing text
// and kEnd. The loss is added as it stands in the table; its sign decides whether attack falls.
constexpr SimStep kCardsLost[] = {
    say(163, [](SimDayWork *work) { SimDay_AddChange(kSimAttack, gSimCardRanks[work->ranks[0]].loss); }), say(157),
    kEnd};
// A won game simply goes on to the next step, the reward. Only a refusal leads to fatigue.
constexpr SimStep kCards[] = {
    ask(158), unless(kNoGame<159>), say(160), play(SimCards_Play, kCardsLost), say(162, rewardCards), say(157), kEnd};

void rewardRocks(SimDayWork *work)
{
    const SimGameRow &row = gSimRockRanks[work->ranks[1]];
    SimDay_AddChange(kSimAttack, row.win);
    SimDay_AddChange(kSimScore, row.score);
}

constexpr SimStep kRocksLost[] = {
    say(192, [](SimDayWork *work) { SimDay_AddChange(kSimAttack, gSimRockRanks[work->ranks[1]].loss); }), say(191),
    kEnd};
constexpr SimStep kRocks[] = {
    say(185), ask(186), unless(kNoGame<187>), say(188), play(SimRocks_Play, kRocksLost), say(190, rewardRocks),
    say(191), kEnd};

// This game changes defence, where the cards and the rocks change attack. Each game has its own
// place in ranks: 0 for the cards, 1 for the rocks, 2 here.
void rewardShuffle(SimDayWork *work)
{
    const SimGameRow &row = gSimTiboRanks[work->ranks[2]];
    SimDay_AddChange(kSimDefence, row.win);
    SimDay_AddChange(kSimScore, row.score);
}

constexpr SimStep kShuffleLost[] = {
    say(205, [](SimDayWork *work) { SimDay_AddChange(kSimDefence, gSimTiboRanks[work->ranks[2]].loss); }), kEnd};
constexpr SimStep kShuffle[] = {
    ask(199), unless(kNoGame<200>), say(201), play(SimTibo_Play, kShuffleLost), say(203, rewardShuffle), say(204),
    kEnd};

} // namespace

i32 SimEv_Cards(SimDayWork *work)
{
    return SimOuting_Run(work, {1, 1, 146, kCards});
}

i32 SimEv_Rocks(SimDayWork *work)
{
    return SimOuting_Run(work, {2, 0, 184, kRocks});
}

i32 SimEv_Shuffle(SimDayWork *work)
{
    return SimOuting_Run(work, {5, 4, 193, kShuffle});
}

// Places where time passes differently.
namespace {

void leapAhead(SimDayWork *work)
{
    changeBoth(15, 15);
    work->screen.flags |= SimDayWork::kLeap;
}

// At the last level nothing is shown and the script goes on with the next call. Otherwise
// kTextWaits is set by hand, because a perform step, unlike say, doesn't set it.
void raiseLevel(SimDayWork *work)
{
    if (gProgress->sim.simLevel == kSimLastLevel)
        return;
    SimDay_Cmd(kSimLevelUp);
    work->screen.flags |= SimDayWork::kTextWaits;
}

constexpr SimStep kNoJourney[] = {say(168), go(kFatigue)};
constexpr SimStep kJourney[] = {
    say(165),
    say(166),
    ask(167),
    unless(kNoJourney),
    say(169),
    say(170),
    say(171),
    say(152),
    say(152),
    say(172),
    say(173, leapAhead),
    perform(raiseLevel),
    say(174),
    kEnd,
};

// An action receives nothing but work, so the scene and the visitor are template arguments.
template <i32 scene, i32 visitor>
void travel(SimDayWork *work)
{
    work->scene = scene;
    work->visitor = visitor;
    SimDay_Cmd(kSimMonitorOff);
}

// The loss is three tenths of his present health: 80 loses 24.
void trainOutsideTime(SimDayWork *work)
{
    changeBoth(10, 10);
    loseHealth(3, 10);
    work->screen.flags |= SimDayWork::kSameDay;
}

constexpr SimStep kNoChamber[] = {say(195), go(kFatigue)};
// The second travel returns to the scene and visitor with which SimEv_Chamber began. The visitor
// is then called in by a step of its own, as travel only sets who it is.
constexpr SimStep kChamber[] = {
    ask(194),
    unless(kNoChamber),
    say(196),
    perform(travel<9, 4>),
    say(197, trainOutsideTime),
    perform(travel<5, 4>),
    perform(letVisitorIn),
    say(198),
    kEnd,
};

} // namespace

i32 SimEv_Journey(SimDayWork *work)
{
    return SimOuting_Run(work, {8, 9, 164, kJourney});
}

i32 SimEv_Chamber(SimDayWork *work)
{
    return SimOuting_Run(work, {5, 4, 193, kChamber});
}
