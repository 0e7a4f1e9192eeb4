/*
 * Carries out command bits on the emitter task behind a record. Rays go their own way through
 * applyToRays; other types are made through a table of creators, from a request put together out
 * of the record, the bind and the placement. The caller's reference is the state between calls:
 * null means that there is no emitter, so a start may make one.
 */
#include "effects/shots/emitters/emitters.h"

#include "effects/particles/emitters.h"
#include "effects/rays.h"
#include "effects/shots/manager.h"
#include "sys/files/file.h"
#include "sys/frame_rate.h"

#include <algorithm>

using Create = BtlTask *(*)(const EftEmitterReq *request);

// Indexed by type, so the order has to match the type values. For a null entry EftEmitter_Apply
// does nothing; rays are dealt with before it looks here.
static constexpr Create kCreate[kEmitTypes] = {
    nullptr,        nullptr,        EftRays_Create,   nullptr,         nullptr,
    EftPtcl_Create, nullptr,        nullptr,          nullptr,         EftQuad_Create,
    EftRing_Create, nullptr,        EftZap_Create,    nullptr,         EftAnimPart_Create,
    EftLink_Create, EftBill_Create, EftRibbon_Create, EftChain_Create,
};

struct TextureSet {
    Ref<void> textures; // null for one that the pack lacks
    i32 room;
};

template <u32 kMost>
static TextureSet getTextures(EftTexSet<kMost> *set)
{
    // The room is the capacity of the array, not the number of textures loaded; a count of 0 is
    // passed on as null, which makes create leave the part out.
    return {set->count ? set : nullptr, kMost};
}

static TextureSet getTextures(const EftEmitBind &bind, i32 type, i32 index)
{
    switch (type) {
    case kEmitLightRays:
        return getTextures(&bind.textures4[index]);
    case kEmitQuads:
        return getTextures(&bind.textures8[index]);
    case kEmitSprites:
        return getTextures(&bind.textures32[index]);
    default:
        return getTextures(&bind.textures16[index]);
    }
}

static Real getLife(const EftEmitRun &run, const EftEmitRec &record)
{
    // The last run gives its emitters a life of a single frame, whatever the record says.
    return run.isLast ? kSecondsPerFrame : record.life;
}

static EftEmitterReq makeRequest(const EftEmitRun &run, i32 type, i32 index, const EftEmitPlacement &placement)
{
    const EftEmitBind::Part &part = run.bind->parts[type];
    const EftEmitRec &record = part.records[index];
    // Too high a number falls back to the part's last set: 5 becomes 2 where there are 3. With no
    // sets this would give -1, so create turns such parts away first.
    const i32 textureSet = std::min<i32>(record.textureSet, part.part->textureSets - 1);
    const auto [textures, room] = getTextures(*run.bind, type, part.firstTextureSet + textureSet);
    EftEmitterReq request{};
    request.position = placement.position;
    request.direction = placement.direction;
    request.end = placement.end;
    request.actor = run.actor;
    request.effectClass = run.effectClass;
    // Kept within the capacity of the type's sets: for quads, which have room for 8, texture 20
    // becomes 7.
    request.texture = std::min<i32>(record.texture, room - 1);
    request.palette = type == kEmitLinks ? 0 : request.texture;
    request.delay = record.delay;
    request.hold = record.hold;
    request.fade = record.fade;
    request.inFront = record.flags & EftEmitRec::kSwitch && type != kEmitLinks;
    request.staysAtOrigin = (record.conditions & EftEmitRec::kOption) != 0;
    // Otherwise the count stays 0 from the request's initialisation, and a ribbon gets no limit
    // from its record.
    if (type != kEmitRibbons || record.conditions & EftEmitRec::kLimitsNodes)
        request.count = record.count;
    request.view = record.variant;
    request.life = getLife(run, record);
    request.size = placement.size;
    request.textures = textures;
    // Definition and colours come in pairs, one for each record of the part, so they go by the
    // record's index and not by its texture set.
    request.definition = run.bind->definitions[part.firstPair + index];
    request.colours = run.bind->colours[part.firstPair + index];
    return request;
}

// Rays have no data of their own, but two looks: around a point of the world, or over the whole screen.
static BtlTask *createRays(const EftEmitRun &run, const EftEmitRec &record, const EftEmitPlacement &placement)
{
    enum Look : u8 { kInWorld, kOnScreen };

    if (record.variant > kOnScreen)
        return nullptr;
    const bool isOnScreen = record.variant == kOnScreen;
    EftRayCreateRec rays{};
    rays.center = placement.node;
    rays.colour[0] = rays.colour[1] = rays.colour[2] = isOnScreen ? 128 : 192;
    rays.alpha = isOnScreen ? 128 : 112;
    rays.life = getLife(run, record);
    // Both lengths grow with the run's scale: at 0.5 they are 400 on the screen and 50 in the
    // world.
    rays.length = (isOnScreen ? 800.0_r : 100.0_r) * run.scale;
    rays.width = isOnScreen ? 2.0_r : 0.0_r;
    rays.offset = record.offset * run.scale;
    rays.offsetSpread = record.offset2 * run.scale;
    rays.mode = isOnScreen ? EftRayCreateRec::kEndsWithCamera : EftRayCreateRec::kShrinks;
    rays.rays = record.count;
    rays.actor = run.actor;
    rays.layer = 1;
    rays.isOnScreen = isOnScreen;
    rays.delay = record.delay;
    rays.fadeOut = record.hold;
    rays.endsWhenFaded = 1; // its effect may be over by then
    return EftRay_Create(&rays);
}

// Rays know fewer commands than the other emitters: bits for size, turning, warping or a new
// beginning have no effect here. A stop sets the position one last time and then lets go of the
// task just as a kill does, so the record has no emitter afterwards.
static void applyToRays(const EftEmitRun &run, const EftEmitRec &record, u32 command, const EftEmitPlacement &placement,
                        Ref<BtlTask> *emitter)
{
    if (command & kEmitStart)
        *emitter = createRays(run, record, placement);
    if (command & (kEmitFollow | kEmitStop))
        EftRay_SetPos(*emitter, &placement.node);
    if (command & (kEmitKill | kEmitStop)) {
        EftRay_Kill(*emitter);
        *emitter = nullptr;
    }
}

static void create(const EftEmitRun &run, i32 type, i32 record, const EftEmitPlacement &placement,
                   Ref<BtlTask> *emitter)
{
    if (!run.bind->parts[type].part->textureSets)
        return;
    const EftEmitterReq request = makeRequest(run, type, record, placement);
    // Data that the pack lacks costs this one part and not the whole effect: it is reported and
    // the emitter isn't made.
    if (!request.definition || !request.textures) {
        File_LeaveOut(run.bind->set, "a part of an effect");
        return;
    }
    *emitter = kCreate[type](&request);
    // Tagged with the actor unless the effect's class is one that outlives a reset.
    if (*emitter && !EftEmit_OutlivesReset(run.effectClass))
        EftShot_TagTask(*emitter, run.actor);
}

static void follow(i32 type, BtlTask *emitter, bool warps, const EftEmitPlacement &placement)
{
    if (!warps) {
        EftEmitter_SetPos(emitter, &placement.position);
        EftEmitter_SetEnd(emitter, &placement.end);
        return;
    }
    // Links stay where they are, and a ribbon's beginning does.
    if (type == kEmitRibbons)
        EftEmitter_SetEnd(emitter, &placement.end);
    else if (type != kEmitLinks)
        EftEmitter_SetPos(emitter, &placement.position);
    // Comes after the new position is set, and is called for links too, though nothing of theirs
    // was moved.
    EftEmitter_Warp(emitter);
}

static void stop(i32 type, BtlTask *emitter, bool now)
{
    if (now && type != kEmitLightRays && type != kEmitRibbons) // these always hold
        EftEmitter_SetHold(emitter, 0);
    EftEmitter_Stop(emitter);
}

// The order of the steps matters, as one command may hold several bits. Making comes first, so
// that a ribbon told to restart and stop is made anew and then stopped in the same call. Killing
// comes last and clears the reference, while a stop keeps it, so that later commands still reach
// an emitter that is fading.
void EftEmitter_Apply(const EftEmitRun &run, i32 type, i32 record, u32 command, const EftEmitPlacement &placement,
                      Ref<BtlTask> *emitter)
{
    if (type == kEmitRay) {
        applyToRays(run, run.bind->parts[type].records[record], command, placement, emitter);
        return;
    }
    if (!kCreate[type])
        return;
    if (command & kEmitRestart && *emitter) {
        EftEmitter_Kill(*emitter);
        create(run, type, record, placement, emitter);
    }
    // A start for a record that already has an emitter is ignored, so repeating it makes no second
    // one.
    if (command & kEmitStart && !*emitter)
        create(run, type, record, placement, emitter);
    // Also reached when create has made nothing; the steps below need a task.
    if (!*emitter)
        return;
    // Light rays are placed once more as they stop, even if the command doesn't ask them to
    // follow.
    if (command & kEmitFollow || (type == kEmitLightRays && command & kEmitStop))
        follow(type, *emitter, command & kEmitWarp, placement);
    if (command & kEmitMoveEnd)
        EftEmitter_SetEnd(*emitter, &placement.end);
    if (command & kEmitResize)
        EftEmitter_SetSize(*emitter, placement.size);
    if (command & kEmitTurn)
        EftEmitter_SetDir(*emitter, &placement.direction);
    if (command & kEmitStop)
        stop(type, *emitter, command & kEmitStopNow);
    if (command & kEmitKill) {
        EftEmitter_Kill(*emitter);
        *emitter = nullptr;
    }
}

void EftEmitter_Kill(i32 type, BtlTask *emitter)
{
    // Ray tasks have calls of their own, so the type given has to be the one with which the
    // emitter was made.
    if (type == kEmitRay)
        EftRay_Kill(emitter);
    else
        EftEmitter_Kill(emitter);
}

i32 EftEmitter_IsAlive(i32 type, BtlTask *emitter)
{
    return type == kEmitRay ? EftRay_IsAlive(emitter) : EftEmitter_IsAlive(emitter);
}
