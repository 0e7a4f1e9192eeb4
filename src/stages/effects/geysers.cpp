/*
 * Runs one task per geyser of the stage, each made by a manager task that also holds their shared
 * textures. A geyser waits once, then goes round through beginning, erupting, sinking and resting.
 * The update moves this clock and the texture; the drawing only reads the foot and the phase and
 * builds a column from them. Steam blows only while a geyser erupts, while its smoke is started
 * and stopped with the task.
 */
#include "stages/effects/geysers.h"

#include "battle/scene.h"
#include "console/console.h"
#include "core/math/library.h"
#include "effects/random.h"
#include "stages/effects/drawing.h"
#include "stages/effects/kinds.h"
#include "stages/effects/smoke.h"
#include "stages/effects/steam.h"
#include "stages/effects/vents.h"
#include "stages/stage.h"
#include "sys/math/clip.h"
#include "sys/math/colour.h"
#include "sys/math/vector.h"

#include <algorithm>

namespace {

constexpr i32 kTexture = 1;

// kWaits comes once. After kRests the round goes on with kBegins.
enum Stage : u8 { kWaits, kBegins, kErupts, kSinks, kRests };

struct Geyser {
    Ref<const StgGeyserPlace> place;
    Ref<BtlTask> smoke, steam; // null for none
    i32 wait;                  // before the first eruption
    i32 hold, rest;
    // Climbs from 0 to the alpha of the place's colour and back. Nothing is drawn from it; it
    // decides how long the sinking takes.
    Real height; // only times the column
    Real foot;
    Real phase; // of the texture
};

Ref<EftVentMgr> gEftGeyserMgr;

constexpr Real kUsualLength = 150.0_r;

Vec4 getPosition(const StgGeyserPlace &place)
{
    return {place.position.x, place.position.y, place.position.z, 1.0_r};
}

// Of the kind and the colours that the stage's own smoke has.
BtlTask *startSmoke(const StgGeyserPlace &place)
{
    const auto *own = reinterpret_cast<const StgSmokePlace *>(BtlStage_GetSmokePlaces());
    if (!own)
        return nullptr;
    // A length of 150 gives 1, one of 300 gives 2. It is added to the lives and speeds below, not
    // multiplied, so long geysers differ only a little.
    const Real scale = place.length / kUsualLength;
    EftSmokeReq request{};
    request.position = getPosition(place);
    request.colour = Colour_FromBytes(own->colour);
    request.light = Colour_FromBytes(own->light);
    request.size = place.halfWidth * 2.0_r / 10.0_r;
    request.alpha = 64.0_r;
    request.drag = 0.985_r;
    request.life = static_cast<i32>(scale + 90.0_r);
    request.rarity = Port_Rand() % 2 + 2;
    // The random part can outweigh the scale, and the absolute value keeps the speed from turning
    // negative: 1 + 0.5 - 2.5 = -1 becomes 1.
    request.speed = Port_fabsf(scale + EftRand_Fraction() * 5.0_r - 2.5_r);
    return EftSmoke_Create(&request);
}

BtlTask *startSteam(const StgGeyserPlace &place)
{
    const auto *own = reinterpret_cast<const StgSteamPlace *>(BtlStage_GetSteamPlaces());
    if (!own)
        return nullptr;
    const Real scale = place.length / kUsualLength;
    const EftSteamReq request = {getPosition(place),
                                 Colour_FromBytes(own->colour),
                                 scale + 8.0_r,
                                 Real::fromBits(0x3EA740D9), // 0.3266666
                                 place.halfWidth / 10.0_r * 4.8_r,
                                 static_cast<i32>(scale + 25.0_r),
                                 2.0_r,
                                 15.0_r,
                                 0.5_r};
    BtlTask *steam = EftSteam_Create(&request);
    // Stays quiet through the first wait; restart lets it blow when the eruption begins.
    EftSteam_SetPaused(steam, 1);
    return steam;
}

void restart(Geyser *geyser)
{
    const StgGeyserPlace &place = *geyser->place;
    geyser->hold = place.holdFrames;
    geyser->rest = place.restFrames;
    geyser->height = 0.0_r;
    geyser->foot = place.position.y;
    EftSteam_SetPaused(geyser->steam, 0);
}

void init(BtlTask *task, void *place)
{
    auto *geyser = static_cast<Geyser *>(task->work.get());
    *geyser = {};
    geyser->place = static_cast<const StgGeyserPlace *>(place);
    geyser->wait = Port_Rand() % 180;
    // Comes before startSteam, as it resumes the steam. The other way round, steam would blow
    // during the whole wait.
    restart(geyser);
    // Y grows downwards. The column is three quarters of the length high, so its top then lies a
    // quarter of the length under the place.
    geyser->foot += geyser->place->length; // below the ground until it erupts
    geyser->smoke = startSmoke(*geyser->place);
    geyser->steam = startSteam(*geyser->place);
}

void term(BtlTask *task)
{
    const auto *geyser = static_cast<Geyser *>(task->work.get());
    EftSteam_Stop(geyser->steam);
    EftSmoke_Stop(geyser->smoke);
}

// Returns the stage that follows.
u8 step(Geyser *geyser, u8 stage)
{
    constexpr Real kSinkSpeed = 2.0_r;

    const Real most = Real(i32{geyser->place->colour[3]});
    // The same speed serves for rising and sinking. Alpha 96 with 12 rise frames gives 8 a frame,
    // so sinking from the full height takes 12 frames and lowers the foot by 24. A rise of 0
    // frames counts as 1.
    const Real speed = most / Real(std::max<i32>(geyser->place->riseFrames, 1));
    switch (stage) {
    case kWaits:
        // Waits of 0 and 1 both end at the first step, and a wait of 5 at the fifth.
        return geyser->wait-- < 2 ? kBegins : kWaits;
    case kBegins:
        restart(geyser);
        return kErupts;
    case kErupts:
        geyser->height = std::min(geyser->height + speed, most);
        // The hold includes the rise. If it is shorter, the height stops below its most and the
        // sinking is shorter too: 6 frames at 8 reach 48, which is gone after 6 more.
        if (geyser->hold-- > 1)
            return kErupts;
        EftSteam_SetPaused(geyser->steam, 1);
        return kSinks;
    case kSinks:
        geyser->height -= speed;
        geyser->foot += kSinkSpeed;
        return geyser->height > 0.0_r ? kSinks : kRests;
    default:
        // The foot stays where the sinking left it until kBegins puts it back.
        return geyser->rest-- > 1 ? kRests : kBegins;
    }
}

void update(BtlTask *task)
{
    if (BtlScene_IsTimeStopped())
        return;
    auto *geyser = static_cast<Geyser *>(task->work.get());
    task->stage = step(geyser, task->stage);
    // One step back into 0 to 1 is enough while the scroll is no more than 1 a frame. From 0.05, a
    // scroll of 0.1 leads to -0.05 and so to 0.95.
    geyser->phase -= geyser->place->scroll;
    if (geyser->phase > 1.0_r)
        geyser->phase -= 1.0_r;
    else if (geyser->phase < 0.0_r)
        geyser->phase += 1.0_r;
}

void drawSegment(const ClipVtx corners[4])
{
    EftScreenVtx points[4];
    EftPrim_Project(points, corners, 4);
    // The mean depth of the four corners divided by 256: four times 4096 gives 16. The texture
    // setting and the strip must use the same row to stay together.
    const i32 row = (points[0].xyz.z + points[1].xyz.z + points[2].xyz.z + points[3].xyz.z) >> 10;
    EftPrim_RepeatTexture(0, row);
    EftPrim_DrawStrip(points, 0, 0, row, gEftGeyserMgr->textures.entries[kTexture].tex0);
}

// The column's left and right side at a height, seen from the camera.
void placeEdge(ClipVtx edge[2], const Vec4 &middle, const Vec4 &side, const ClipVtx &look)
{
    for (i32 i = 0; i < 2; i++) {
        edge[i] = look;
        edge[i].texture.x = Real(i);
        Vec3_ScaleAdd(&edge[i].position, &side, &middle, i ? -1.0_r : 1.0_r);
    }
}

// From its foot to its top, where it fades.
void drawColumn(const Geyser &geyser)
{
    constexpr i32 kSegments = 3;

    const StgGeyserPlace &place = *geyser.place;
    // A quarter of the length for each of three segments, negative because up is -y.
    const Vec4 up = {0.0_r, place.length * -0.25_r, 0.0_r, 0.0_r};
    ClipVtx look = {{}, {0.0_r, geyser.phase, 1.0_r, 0.0_r}, EftStage_Tint(Colour_FromBytes(place.colour))};
    Vec4 middle = getPosition(place);
    middle.y = geyser.foot;
    ClipVtx corners[4];
    for (i32 segment = 0; segment < kSegments; segment++) {
        Vec4 side;
        // At right angles to both the column and the line from the eye, so the column turns about
        // its upright axis to show the camera its full width.
        Vec3_Sub(&side, &middle, &gBtlCamView->eye);
        Vec3_Cross(&side, &up, &side);
        Vec3_Normalize(&side, &side);
        Vec3_Scale(&side, &side, place.halfWidth);
        if (segment == 0)
            placeEdge(corners, middle, side, look);
        Vec3_Add(&middle, &middle, &up);
        // One whole texture spans the three segments. With a phase of 0.9 the top is at 1.9, which
        // is why drawSegment has it repeat.
        look.texture.y = geyser.phase + Real(segment + 1) / Real(kSegments);
        // Set after the lower edge is placed, so the fade runs over the last segment only.
        if (segment == kSegments - 1)
            look.color.w = 0.0_r;
        placeEdge(corners + 2, middle, side, look);
        drawSegment(corners);
        // The upper edge becomes the next lower one, which leaves no gap between segments that
        // turn differently.
        std::copy_n(corners + 2, 2, corners);
    }
}

void draw(BtlTask *task, i32)
{
    if (EftStage_IsSeen())
        EftStage_DrawInView([=] { drawColumn(*static_cast<const Geyser *>(task->work.get())); });
}

const BtlTaskClass gEftGeyserClass = {update, init, term, nullptr, nullptr, draw};

void initManager(BtlTask *task, void *)
{
    const i32 count = BtlStage_CountGeysers();
    gEftGeyserMgr = EftVents_Create<Geyser>(task, count, 0);
    const auto *places = reinterpret_cast<const StgGeyserPlace *>(BtlStage_GetGeyserPlaces());
    // Each geyser gets a pointer into the stage's table and keeps it, so the table must outlive
    // the tasks.
    for (i32 i = 0; i < count; i++)
        BtlTaskList_AddTail(gEftGeyserMgr->vents, &gEftGeyserClass, const_cast<StgGeyserPlace *>(places + i));
}

void updateManager(BtlTask *)
{
    EftVents_Keep(gEftGeyserMgr, kTexture);
}

} // namespace

const BtlTaskClass gEftGeyserMgrClass = {updateManager, initManager, nullptr, nullptr, nullptr, nullptr};

u64 EftGeysers_GetWantedMemory()
{
    // Must use the same type and count as initManager, whose memory this asks for.
    return EftVents_GetSize<Geyser>(BtlStage_CountGeysers());
}
