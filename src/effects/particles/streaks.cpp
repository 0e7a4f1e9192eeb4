/*
 * Runs sheets of parallel bands that slide along their tracks, hung in the world or laid on the
 * screen. The manager loads textures, colours and definitions and holds the free list from which
 * the sheets take their bands, so no sheet can start before it exists. A sheet's update waits out
 * the delay, fills the sheet, moves its bands and fades them once it is stopped. Its draw places
 * the sheet once and sets the visible bands relative to that.
 */
#include "effects/particles/streaks.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "battle/tag.h"
#include "cameras/view.h"
#include "effects/camera.h"
#include "effects/effect_class.h"
#include "effects/managers.h"
#include "effects/particles/life.h"
#include "effects/particles/pieces.h"
#include "effects/particles/streak.h"
#include "effects/particles/strips.h"
#include "effects/textures.h"
#include "objects/nodes.h"
#include "sys/gif.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>

// A band on its track.
struct Streak : ListNode {
    Vec4 colour;
    Real width, height;
    Real place, speed; // along the track
    // Across the sheet, from its middle. fill sets it and begin leaves it alone, so a band that is
    // born again stays on its track.
    Real track;
    Real delay, age, life; // frames
};
static_assert(sizeof(Streak) <= 72);

struct StreakMgr {
    static constexpr i32 kKinds = 10;

    EftTexSet<8> textures;
    Ref<BtlTaskList> sheets;
    Ref<const StreakDef> definitions[kKinds];
    Ref<const Vec4> colours;
    List free;
};

struct StreakSheet {
    static constexpr u32 kStopped = 1 << 1;

    u32 flags;
    Ref<const StreakDef> definition;
    i32 actor;
    i32 colour; // also the palette
    Real angle;
    // fadeLeft stands still until the sheet is stopped, and the sheet is over once it falls below
    // zero.
    Real delay, fadeLeft; // frames
    Real light;
    List streaks;
};
static_assert(sizeof(StreakSheet) <= 128);

struct StreakReq {
    i32 actor, kind, colour;
    Real angle;
};

static Ref<StreakMgr> gEftStreak; // null outside battles

static void initManager(BtlTask *task, void *)
{
    // The sheets share these bands, 120 for each of three if split evenly.
    constexpr u32 kSheets = 3, kStreaks = 360;
    constexpr i32 kTextures = 589, kColours = 590, kDefinitions = 591;

    gEftStreak = EftKind_New<StreakMgr>();
    EftTexSet_Load(&gEftStreak->textures, BtlScene_GetCommonEntry(kTextures));
    gEftStreak->colours = reinterpret_cast<const Vec4 *>(BtlScene_GetCommonEntry(kColours));
    for (i32 i = 0; i < StreakMgr::kKinds; i++)
        gEftStreak->definitions[i] = reinterpret_cast<const StreakDef *>(BtlScene_GetCommonEntry(kDefinitions + i));
    EftPieces_Init<Streak>(&gEftStreak->free, kStreaks);
    gEftStreak->sheets = BtlTask_CreateChildList(task, kSheets, sizeof(StreakSheet));
}

static void updateManager(BtlTask *)
{
    gEftStreak->textures.kept = 0;
}

static void termManager(BtlTask *)
{
    gEftStreak = nullptr;
}

const BtlTaskClass gEftStreakMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

static void init(BtlTask *task, void *argument)
{
    const auto &request = *static_cast<const StreakReq *>(argument);
    StreakSheet *sheet = EftKind_Begin<StreakSheet>(task);
    sheet->definition = gEftStreak->definitions[request.kind];
    sheet->actor = request.actor;
    sheet->colour = request.colour;
    sheet->angle = request.angle;
    sheet->delay = sheet->definition->delay;
    sheet->fadeLeft = sheet->definition->fadeOut;
    sheet->light = 1.0_r;
}

// Serves for the first birth and for later ones, each with a new delay. The colour has its full w
// here, and move replaces it before the band is old enough to be drawn.
static void begin(Streak *streak, const StreakSheet &sheet)
{
    const StreakDef &definition = *sheet.definition;
    const auto pick = [](const StreakDef::Range &range) { return EftPick(range.base, range.extra); };
    streak->colour = gEftStreak->colours[sheet.colour];
    streak->width = pick(definition.width);
    streak->height = pick(definition.height);
    streak->place = pick(definition.start);
    streak->speed = pick(definition.speed);
    streak->life = pick(definition.life) * 30.0_r;
    streak->delay = Rand_FloatRange(0.0_r, definition.longestDelay);
    streak->age = 0.0_r;
}

static void fill(StreakSheet *sheet)
{
    const StreakDef &definition = *sheet->definition;
    while (sheet->streaks.count < definition.count) {
        // Read before the band is taken, since the list's count is also the number of the next
        // track. With a breadth of 100 and a count of 4 the tracks are 50, 25, 0 and -25.
        const i32 index = sheet->streaks.count;
        Streak *streak = EftPieces_Take<Streak>(&gEftStreak->free, &sheet->streaks);
        // The sheet makes do with the bands it has, and a later step goes on from the same index.
        if (!streak)
            return;
        begin(streak, *sheet);
        streak->track = definition.breadth * 0.5_r - definition.breadth / Real(i32{definition.count}) * Real(index);
    }
}

// Up to its full light, and down to nothing.
static Real getLight(const Streak &streak)
{
    constexpr Real kBrightest = 0.4_r;

    // A band brightens over the first 0.4 of its life and dims over the rest: 0.2 gives 0.5, 0.4
    // gives 1 and 0.7 gives 0.5 again.
    const Real lived = streak.age / streak.life;
    return std::clamp(lived < kBrightest ? lived / kBrightest : 1.0_r - (lived - kBrightest) / (1.0_r - kBrightest),
                      0.0_r, 1.0_r);
}

static void move(Streak *streak, const StreakSheet &sheet)
{
    // A waiting band neither moves nor ages. A delay of 2.5 holds it for three steps.
    if (streak->delay > 0.0_r) {
        streak->delay -= 1.0_r;
        return;
    }
    streak->place += streak->speed;
    // Starts from the w of the colour table, not the band's own, which would shrink further with
    // every step.
    streak->colour.w = getLight(*streak) * gEftStreak->colours[sheet.colour].w * sheet.light;
    streak->age += 1.0_r;
    if (streak->life <= streak->age)
        begin(streak, sheet);
}

// An interrupted sheet is over at once, without fading. With kNothing it runs until it is stopped.
static bool isInterrupted(const StreakSheet &sheet)
{
    switch (sheet.definition->endsWith) {
    case StreakDef::kTechnique:
        return BtlCharApi_IsPairInTechnique(sheet.actor);
    case StreakDef::kCamera:
        return EftCam_IsActive();
    default:
        return false;
    }
}

// False when it is over.
static bool step(StreakSheet *sheet)
{
    // Zero still counts, so a delay of 2 waits three steps. A sheet stopped meanwhile waits to the
    // end before it fades.
    if (sheet->delay >= 0.0_r) {
        sheet->delay -= 1.0_r;
        return true;
    }
    if (sheet->flags & StreakSheet::kStopped) {
        // With a fadeOut of 4 the light goes 1, 0.75, 0.5, 0.25 and 0, and the step that reaches 0
        // ends the sheet. Its bands go on moving and being reborn, but no new ones are added.
        sheet->light = std::clamp(sheet->fadeLeft / sheet->definition->fadeOut, 0.0_r, 1.0_r);
        sheet->fadeLeft -= 1.0_r;
    } else {
        fill(sheet);
    }
    EftPieces_ForEach<Streak>(sheet->streaks, [=](Streak *streak) { move(streak, *sheet); });
    return sheet->fadeLeft >= 0.0_r && !isInterrupted(*sheet);
}

static void update(BtlTask *task)
{
    StreakSheet *sheet = static_cast<StreakSheet *>(task->work.get());
    // While the effect is stopped, delay, fading and bands all stand still, but the sheet still
    // asks for its palette.
    if (!BtlScene_IsEffectStopped(sheet->actor, kEftImpact) && !step(sheet)) {
        BtlTask_SetDead(task);
        return;
    }
    // All sheets of a frame have the palette of the first one.
    EftTexSet<8> *textures = &gEftStreak->textures;
    EftTexSet_KeepOne(textures, 0, &textures->entries[0], &textures->entries[sheet->colour]);
}

static constexpr i32 kNearest = 0xFFFFFF;

// A sheet either hangs in the world, turned towards the camera, or on the screen.
struct Placing {
    Mtx matrix;
    i32 depth;
};

// Projects with the current matrix, so draw has to load the view's first. False means that the
// center's depth is negative and nothing should be drawn.
static bool place(const StreakSheet &sheet, Placing *placing)
{
    constexpr Real kNear = 30.0_r;

    const u32 placement = sheet.definition->placement;
    const Vec4 &eye = gBtlCamView->eye;
    const Mtx facing = EftPrim_GetFacing();
    Real distance = kNear;
    if (placement & StreakDef::kAtActor) {
        Vec4 hips;
        BtlCharApi_GetNodePos(sheet.actor, kNodeBody, &hips);
        // The fighter gives just the distance, not the center itself. Half the height is added: a
        // body 200 away with a height of 160 puts the sheet at 280.
        distance = Vec3_Dist(&hips, &eye) + BtlCharApi_GetHeight(sheet.actor) * 0.5_r;
    }
    Vec4 center;
    Vec3_ScaleAdd(&center, &facing.row[2], &eye, distance);
    center.w = 1.0_r;
    IVec4 point;
    Vu0Cur_ProjectPoint(&point, &center);
    placing->depth = placement & StreakDef::kAtActor ? point.z : kNearest;
    placing->matrix = facing;
    if (placement & StreakDef::kOnScreen) {
        Mtx_StoreIdentity(&placing->matrix);
        // The projected point is in sixteenths of a pixel. From here on the sheet is measured in
        // whole pixels, and so are the bands' widths, heights and tracks.
        center = {Real((point.x >> 4) - kScreenLeft), Real((point.y >> 4) - kScreenTop), 0.0_r, 1.0_r};
    }
    Mtx_SetTrans(&placing->matrix, &center);
    return point.z >= 0;
}

static void drawStreak(const StreakSheet &sheet, const Streak &streak, const Placing &placing)
{
    const StreakDef &definition = *sheet.definition;
    const u64 tex0 = gEftStreak->textures.entries[0].tex0;
    // The band is first moved along and across, then turned by the sheet's angle, and last set
    // into the sheet's placing. The order of these calls matters.
    const Vec4 offset = {streak.place, streak.track, 0.0_r, 1.0_r};
    Mtx matrix;
    Mtx_StoreIdentity(&matrix);
    Mtx_SetTrans(&matrix, &offset);
    Mtx_RotateZ(&matrix, &matrix, sheet.angle);
    Mtx_Mul(&matrix, &placing.matrix, &matrix);
    ClipVtx corners[4];
    for (i32 i = 0; i < 4; i++) {
        const Real s = i & 2 ? 1.0_r : 0.0_r, t = i & 1 ? 1.0_r : 0.0_r;
        const Vec4 corner = {(s - 0.5_r) * streak.width, (t - 0.5_r) * streak.height, 0.0_r, 1.0_r};
        Mtx_MulVec4(&corners[i].position, &matrix, &corner);
        corners[i].texture = {s, t, 1.0_r, 0.0_r};
        corners[i].color = streak.colour;
    }
    const bool isAtActor = definition.placement & StreakDef::kAtActor;
    if (!(definition.placement & StreakDef::kOnScreen)) {
        EftStrip_DrawClippedNearer(corners, definition.layer, !isAtActor, tex0);
        return;
    }
    // EftStrip_DrawOnScreen cuts between a corner and the one two further on. In this order such
    // pairs differ in t alone, so the cuts divide the band's height.
    const Vec4 places[4] = {corners[1].position, corners[3].position, corners[0].position, corners[2].position};
    EftStrip_DrawOnScreen(places, streak.colour, definition.layer, placing.depth, isAtActor ? placing.depth >> 8 : 0,
                          tex0);
}

static void draw(BtlTask *task, i32)
{
    const StreakSheet &sheet = *static_cast<const StreakSheet *>(task->work.get());
    if (TagBattle_Active() && !BtlScene_IsCharInView(sheet.actor))
        return;
    const StreakDef &definition = *sheet.definition;
    // A breadth of 100 with a cover of 0.4 gives 20, which hides the tracks between -20 and 20. A
    // cover of 0 hides none, not even the track at 0.
    const Real covered = definition.breadth * std::clamp(definition.cover, 0.0_r, 1.0_r) * 0.5_r; // around its middle
    Placing placing;
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    if (place(sheet, &placing))
        EftPieces_ForEach<Streak>(sheet.streaks, [&](const Streak *streak) {
            const bool isCovered = streak->track > -covered && streak->track < covered;
            // The age keeps out bands that were just begun, whose w is still that of the table.
            if (streak->age > 0.0_r && streak->colour.w > 0.0_r && !isCovered)
                drawStreak(sheet, *streak, placing);
        });
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    StreakSheet *sheet = static_cast<StreakSheet *>(task->work.get());
    sheet->flags = 0;
    // Without the manager there is no free list left to give the bands back to.
    if (gEftStreak)
        EftPieces_GiveAll(&gEftStreak->free, &sheet->streaks);
}

static const BtlTaskClass gEftStreakClass = {update, init, term, nullptr, BtlTask_SetDead, draw};

BtlTask *EftStreak_Start(i32 actor, i32 kind, i32 mode, Real angle)
{
    constexpr i32 kColours[] = {0, 1, 2, 3, 4, 5, 6, 1, 2};
    constexpr i32 kLastMode = 8;

    // A wrong kind is refused, while a wrong mode is clamped: 12 becomes 8, which has colour 2.
    if (!gEftStreak || kind < 0 || kind >= StreakMgr::kKinds)
        return nullptr;
    StreakReq request{actor, kind, kColours[std::clamp(mode, 0, kLastMode)], angle};
    return BtlTaskList_AddTail(gEftStreak->sheets, &gEftStreakClass, &request);
}

void EftStreak_Stop(BtlTask *streak)
{
    // This just marks the sheet, and step does the fading over the following frames.
    if (StreakSheet *sheet = EftKind_Get<StreakSheet>(streak, gEftStreakClass))
        sheet->flags |= StreakSheet::kStopped;
}
