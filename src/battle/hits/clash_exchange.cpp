// Two fighters vanish and strike along the stage's paths, up to seven times.
#include "actions/action.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/util.h"
#include "battle/hits/clash.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "cameras/cut_camera.h"
#include "core/math/library.h"
#include "main/progress.h"
#include "stages/path.h"

// These share one number range with the states in clash.cpp, which sends 9 and above here, so
// kStart has to match the state that starts an exchange there.
enum State { kStart = 9, kExchange, kOver };

constexpr i32 kMoves = 6;

// Gives 0 to count - 1. The count must be above zero, and the unsigned shift keeps a negative
// random number from giving a negative result.
static i32 draw(i32 count)
{
    return static_cast<i32>(static_cast<u32>(BtlChar_Rand()) >> 2) % count;
}

static i32 drawPointsLeft()
{
    return draw(10) < 7 ? 2 : 1;
}

// Falls back to point 0 when the path is missing or has no usable points, which also keeps draw
// from dividing by zero.
static i32 drawPoint(i32 path)
{
    const StgPath *found = BtlStage_GetPath(path);
    if (!found || found->pointCount <= found->firstUsable)
        return 0;
    return found->firstUsable + draw(found->pointCount - found->firstUsable);
}

// The k-th of those that are not taken.
static i32 drawOther(i32 first, i32 end, i32 taken)
{
    // Draws from one number fewer and steps over the taken one. With first 1, end 4 and taken 2,
    // the choice is 1 or 2, and the 2 becomes 3. There must be at least two numbers to choose
    // from.
    const i32 choice = first + draw(end - first - 1);
    return choice >= taken ? choice + 1 : choice;
}

static void start(BtlExchange *exchange)
{
    const i32 paths = BtlStage_GetPathCount();
    exchange->count = 0;
    // Path 0 is used only when there are fewer than two; otherwise the draw covers 1 to paths - 1.
    exchange->path = paths < 2 ? 0 : 1 + draw(paths - 1);
    exchange->pointsLeft = drawPointsLeft();
    exchange->point = drawPoint(exchange->path);
    exchange->previousDirection = -1;
    exchange->direction = draw(4);
    exchange->level = Battle_GetMode() == kModeStory ? gProgress->story.difficulty : 2;
}

static void moveOnPath(BtlExchange *exchange)
{
    const StgPath *path = BtlStage_GetPath(exchange->path);
    const bool hasOthers = path && path->pointCount - path->firstUsable > 1;
    exchange->point = hasOthers ? drawOther(path->firstUsable, path->pointCount, exchange->point) : 0;
}

static void changePath(BtlExchange *exchange)
{
    const i32 paths = BtlStage_GetPathCount();
    // With two paths the comparison yields 1, and with fewer it yields 0, so the path changes only
    // when there are three or more.
    exchange->path = paths < 3 ? paths == 2 : drawOther(1, paths, exchange->path);
    exchange->pointsLeft = drawPointsLeft();
    exchange->point = drawPoint(exchange->path);
}

static void setBoth(BtlChar *a, BtlChar *b, i32 flag)
{
    BtlChar_SetFlag(a, flag);
    BtlChar_SetFlag(b, flag);
}

static void move(BtlExchange *exchange, BtlChar *a, BtlChar *b)
{
    // pointsLeft counts the current point too: 2 allows one more point on this path, while 1
    // changes the path at once.
    if (--exchange->pointsLeft > 0)
        moveOnPath(exchange);
    else
        changePath(exchange);
    exchange->previousDirection = exchange->direction;
    exchange->direction = draw(4);
    setBoth(a, b, kFlagNextExchange);
}

// The picture counts the points like hits.
static void award(BtlChar *fighter, bool hasScored)
{
    if (hasScored)
        BtlAct_CountAndMarkOpponent(fighter);
}

static void score(BtlChar *a, BtlChar *b)
{
    const bool byA = a->exchangeAnswer >= 0, byB = b->exchangeAnswer >= 0;
    // The computer scores only when its human opponent fails.
    award(a, byA && !a->aiDriven);
    // When a human faces a computer in second place, exactly one of them scores each round, and
    // the computer's own answer is ignored.
    award(b, b->aiDriven && !a->aiDriven ? !byA : byB);
}

static void finish(BtlChar *a, BtlChar *b)
{
    // A tie flags both as winners, so neither gets kFlagLostExchange.
    if (a->clashCount == b->clashCount) {
        setBoth(a, b, kFlagWonExchange);
        return;
    }
    const bool firstWins = a->clashCount > b->clashCount;
    BtlChar_SetFlag(firstWins ? a : b, kFlagWonExchange);
    BtlChar_SetFlag(firstWins ? b : a, kFlagLostExchange);
}

// From the path's first point.
static void showPath(BtlChar *fighter, i32 number)
{
    const StgPath *path = BtlStage_GetPath(number);
    if (!path || path->pointCount <= path->firstUsable)
        return;
    const Vec4 &position = path->points[0].position, &rotation = path->points[0].rotation;
    BtlCamCut cut{};
    cut.eye = cut.center = position;
    // Looks one unit ahead on the ground plane along rotation.y; a positive rotation.x up to a
    // half turn lowers the view.
    cut.look = {position.x + Port_sinf(rotation.y), position.y - Port_sinf(rotation.x),
                position.z + Port_cosf(rotation.y), 1.0_r};
    cut.eyeNode = cut.eyeEndNode = cut.lookNode = cut.lookEndNode = -1;
    cut.frames = 1;
    cut.flags = kClashCut;
    ChrCam_SetCut(fighter, cut);
}

static bool exchanges(const BtlChar *fighter)
{
    return BtlAct_GetCurrent(fighter) == kActionClashExchange;
}

bool BtlClash_IsVanishing(const BtlChar *fighter)
{
    return exchanges(fighter) || BtlAct_GetCurrent(fighter) == kActionClashVanish;
}

static i32 strike(BtlExchange *exchange, BtlChar *a, BtlChar *b)
{
    if (exchanges(a) && exchanges(b)) {
        showPath(a, exchange->path);
        if (TagBattle_Active())
            showPath(b, exchange->path);
    }
    i32 next = kExchange;
    if (BtlChar_TestFlag(a, kFlagExchangeAnswered) && BtlChar_TestFlag(b, kFlagExchangeAnswered)) {
        score(a, b);
        // The count is compared before it rises, so 0 to 5 move on and 6 finishes: six moves and
        // seven scored rounds.
        if (exchange->count++ < kMoves) {
            move(exchange, a, b);
        } else {
            finish(a, b);
            next = kOver;
        }
    }
    // Tested after scoring, so if either fighter has dropped out, the exchange ends with 0 even
    // when a next state was chosen. One who is still on the way in gets no leave flag.
    if (BtlClash_IsVanishing(a) && BtlClash_IsVanishing(b))
        return next;
    for (BtlChar *fighter : {a, b})
        if (exchanges(fighter))
            BtlChar_SetFlag(fighter, kFlagLeaveExchange);
    return 0;
}

i32 BtlClash_UpdateExchange(i32 state, BtlExchange *exchange, BtlChar *first, BtlChar *second)
{
    switch (state) {
    case kStart:
        start(exchange);
        return kExchange;
    case kExchange:
        return strike(exchange, first, second);
    case kOver:
        // Holds the finished state until one of them has left the action, so that updateTwo
        // doesn't look for a new clash too early.
        return exchanges(first) && exchanges(second) ? kOver : 0;
    default:
        return state;
    }
}
