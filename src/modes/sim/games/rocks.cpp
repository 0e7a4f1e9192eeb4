// Rocks fly past, and the player has to shoot each one as it crosses his sight.
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "modes/sim/games/games.h"
#include "sys/pads/pad.h"

// X is the rock's offset from where it starts, and falls below 0 as it flies. Left counts the
// rocks still to come, with the present one.
i32 gSimRockX, gSimRockSpeed, gSimRockLeft, gSimRockHits;

namespace {

// Offsets of the rock. It can be hit from -342 down to -412, and is gone at -701.
constexpr i32 kPassed = -701, kSightLeft = -412, kSightRight = -342;
constexpr i32 kSoundShot = 33, kSoundHit = 34;

// Allows one shot at a time: set on firing, cleared by a hit, a miss or a new game.
bool sShotFlies;

enum Phase : i32 {
    kBegin,
    kEnter,
    kFly,
    kBurst,
    kEnd,
    kOutcome,
    kLeave,
};

enum Trigger : u32 {
    kEntered = 1 << 0,
    kToldOutcome = 1 << 1,
    kBurstOver = 1 << 2,
    kGone = 1 << 3,
    kShotArrives = 1 << 4,
    kShotMissed = 1 << 5,
};

bool hasWon(const SimDayWork &work)
{
    // A single rock missed loses the game.
    return gSimRockHits == gSimRockRanks[work.ranks[1]].size;
}

void begin(const SimGameRow &row)
{
    gSimRockLeft = row.size;
    // Gives 3, 6 or 9 pixels a frame. At 9 a rock is within the sight for 8 frames, from -342 to
    // -405, and has passed after 78.
    gSimRockSpeed = 3 * row.speed + 3;
    gSimRockHits = gSimRockX = 0;
    sShotFlies = false;
    SimGame_Begin(kSimTextShoot, kSimRocksPlay);
}

// Returns true when it was the last one.
bool takeNextRock()
{
    // The next rock starts from the same place. Both a hit and a missed rock are counted here,
    // once each.
    gSimRockX = 0;
    return --gSimRockLeft <= 0;
}

Phase fly(u32 triggers)
{
    // Handled first, so that the player can fire again in the very frame in which a miss is
    // reported.
    if (triggers & kShotMissed)
        sShotFlies = false;
    // What counts is where the rock is when the shot arrives, not when it was fired, so the player
    // has to aim ahead.
    if (sShotFlies && triggers & kShotArrives && kSightLeft <= gSimRockX && gSimRockX <= kSightRight) {
        SimDay_Cmd(kSimShotHits);
        Screen_PlayEffect(kSoundHit);
        gSimRockHits++;
        sShotFlies = false;
        // Leaves before the rock is moved, so it bursts where it was hit.
        return kBurst;
    }
    if (gPad[0].gamePressed & kGameCross && !sShotFlies) {
        SimDay_Cmd(kSimShoot);
        Screen_PlayEffect(kSoundShot);
        sShotFlies = true;
    }
    gSimRockX -= gSimRockSpeed;
    // A rock is used up only once it has passed, because the right side of the && isn't run before
    // that.
    return gSimRockX <= kPassed && takeNextRock() ? kEnd : kFly;
}

Phase burst(u32 triggers)
{
    // The hit rock is counted when its burst is over. Until then X stays as it is and the pad
    // isn't read.
    if (!(triggers & kBurstOver))
        return kBurst;
    if (takeNextRock())
        return kEnd;
    // Sent only when another rock is to come; after the last one the game goes straight to its
    // outcome.
    SimDay_Cmd(kSimRockBack);
    return kFly;
}

void playSounds(const FlashPlayer &player)
{
    constexpr i32 kSoundFlight = 59, kSoundLeaving = 60;
    if (player.sounds & 1)
        Screen_PlayEffect(kSoundFlight);
    if (player.sounds & 2)
        Screen_PlayEffect(kSoundLeaving);
}

} // namespace

// Moves on by at most one phase a frame, and expects phase to be kBegin when the game starts.
SimGameTurn SimRocks_Play(SimDayWork *work)
{
    FlashPlayer *player = SimDay_GetPlayer(kSimRocks);
    const u32 triggers = player->triggers;
    switch (work->phase) {
    case kBegin:
        begin(gSimRockRanks[work->ranks[1]]);
        work->phase = kEnter;
        break;
    case kEnter:
        if (triggers & kEntered)
            work->phase = kFly;
        break;
    case kFly:
        work->phase = fly(triggers);
        break;
    case kBurst:
        work->phase = burst(triggers);
        break;
    case kEnd:
        SimGame_ShowOutcome(kSimRocksWon, hasWon(*work));
        work->phase = kOutcome;
        break;
    case kOutcome:
        if (!(triggers & kToldOutcome))
            break;
        // Unlike SimGame_End, this leaves the applause on; the music returns when the animation is
        // gone.
        SimDay_Cmd(kSimRocksWon + 2);
        work->phase = kLeave;
        break;
    case kLeave:
        if (!(triggers & kGone))
            break;
        SimGame_RestoreMusic();
        SimDay_Cmd(kSimRocksWon + 3);
        return hasWon(*work) ? kSimWon : kSimLost;
    default:
        break;
    }
    playSounds(*player);
    return kSimPlaying;
}

void SimRocks_Draw()
{
    constexpr i32 kCell = 128;
    FlashPlayer *player = SimDay_GetPlayer(kSimRocks);
    const FlashClipRef rock = Clip_Find(player, nullptr, "mc_rock00");
    Flash_ClipSetOffset(player, &rock, gSimRockX, 0);
    Clip_SetCell(player, nullptr, "mc_lose_text", {0, kCell, 4 * kCell, kCell});
    Clip_SetCell(player, nullptr, "mc_count_num00", {2 * kCell, 0, kCell, kCell});
    Clip_SetCell(player, nullptr, "mc_count_num01", {kCell, 0, kCell, kCell});
}

void SimRocks_Burst()
{
    FlashPlayer *player = SimDay_GetPlayer(kSimRocks);
    Clip_Goto(player, nullptr, "mc_shot", "fl_shot_hit");
    Clip_Goto(player, nullptr, "mc_rock00", "fl_bom_start");
}

void SimRocks_Renew()
{
    FlashPlayer *player = SimDay_GetPlayer(kSimRocks);
    Clip_Goto(player, nullptr, "mc_shot", "fl_off");
    Clip_Goto(player, nullptr, "mc_rock00", "fl_off");
}
