#include "effects/shots/emitters/emitters.h"

#include "effects/particles/emitters.h"
#include "effects/rays.h"
#include "effects/shots/manager.h"

#include <algorithm>

struct Kind {
    BtlTask *(*create)(const EftEmitterReq *request);
    i32 (*isAlive)(const BtlTask *emitter);
    void (*stop)(BtlTask *emitter);
    void (*kill)(BtlTask *emitter);
    // Null for what a kind can't do.
    void (*setPosition)(BtlTask *emitter, const Vec4 *position);
    void (*warp)(BtlTask *emitter, const Vec4 *position);
    void (*setSize)(BtlTask *emitter, Real size);
    void (*setDirection)(BtlTask *emitter, const Vec4 *direction);
    void (*setHold)(BtlTask *emitter, i32 frames);
};

static const Kind *getKind(i32 type)
{
    static constexpr Kind kLightRays = {EftRays_Create, EftRays_IsAlive, EftRays_Stop, EftRays_Kill, EftRays_SetPos,
                                        EftRays_SetPos, EftRays_SetSize, nullptr,      nullptr};
    static constexpr Kind kParticles = {EftPtcl_Create,  EftPtcl_IsAlive, EftPtcl_Stop,
                                        EftPtcl_Kill,    EftPtcl_SetPos,  EftPtcl_Warp,
                                        EftPtcl_SetSize, EftPtcl_SetDir,  EftPtcl_SetStopDelay};
    static constexpr Kind kQuads = {EftQuad_Create,  EftQuad_IsAlive, EftQuad_Stop,
                                    EftQuad_Kill,    EftQuad_SetPos,  EftQuad_Warp,
                                    EftQuad_SetSize, EftQuad_SetDir,  EftQuad_SetStopDelay};
    static constexpr Kind kRings = {EftRing_Create, EftRing_IsAlive, EftRing_Stop,   EftRing_Kill,   EftRing_SetPos,
                                    EftRing_Warp,   EftRing_SetSize, EftRing_SetDir, EftRing_SetHold};
    static constexpr Kind kLightning = {EftZap_Create, EftZap_IsAlive, EftZap_Stop,   EftZap_Kill,        EftZap_SetPos,
                                        EftZap_SetPos, EftZap_SetSize, EftZap_SetDir, EftZap_SetFadeDelay};
    static constexpr Kind kSprites = {EftAnimPart_Create,  EftAnimPart_IsAlive, EftAnimPart_Stop,
                                      EftAnimPart_Kill,    EftAnimPart_SetPos,  EftAnimPart_SetPos,
                                      EftAnimPart_SetSize, EftAnimPart_SetDir,  EftAnimPart_SetHold};
    static constexpr Kind kLinks = {EftLink_Create, EftLink_IsAlive, EftLink_Stop, EftLink_Kill,        EftLink_SetPos,
                                    nullptr,        EftLink_SetSize, nullptr,      EftLink_SetStopDelay};
    static constexpr Kind kBillboards = {EftBill_Create,  EftBill_IsAlive, EftBill_Stop,
                                         EftBill_Kill,    EftBill_SetPos,  EftBill_SetPos,
                                         EftBill_SetSize, EftBill_SetDir,  EftBill_SetEndDelay};
    static constexpr Kind kRibbons = {EftRibbon_Create,  EftRibbon_IsAlive, EftRibbon_Stop,
                                      EftRibbon_Kill,    EftRibbon_SetPos,  nullptr,
                                      EftRibbon_SetSize, nullptr,           nullptr};
    static constexpr Kind kChains = {EftChain_Create,  EftChain_IsAlive, EftChain_Stop,
                                     EftChain_Kill,    EftChain_SetPos,  EftChain_Warp,
                                     EftChain_SetSize, EftChain_SetDir,  EftChain_SetHold};
    static constexpr const Kind *kKinds[kEmitTypes] = {
        nullptr, nullptr, &kLightRays, nullptr, nullptr,   &kParticles, nullptr,      nullptr,   nullptr,  &kQuads,
        &kRings, nullptr, &kLightning, nullptr, &kSprites, &kLinks,     &kBillboards, &kRibbons, &kChains,
    };

    return kKinds[type];
}

struct TextureSet {
    Ref<void> textures;
    i32 room;
};

static TextureSet getTextures(const EftEmitBind &bind, i32 type, i32 index)
{
    switch (type) {
    case kEmitLightRays:
        return {&bind.textures4[index], 4};
    case kEmitQuads:
        return {&bind.textures8[index], 8};
    case kEmitSprites:
        return {&bind.textures32[index], 32};
    default:
        return {&bind.textures16[index], 16};
    }
}

static EftEmitterReq makeRequest(const EftEmitRun &run, i32 type, i32 index, const EftEmitPlacement &placement)
{
    const EftEmitBind::Part &part = run.bind->parts[type];
    const EftEmitRec &record = part.records[index];
    const i32 textureSet = std::min<i32>(record.textureSet, part.part->textureSets - 1);
    const auto [textures, room] = getTextures(*run.bind, type, part.firstTextureSet + textureSet);
    EftEmitterReq request{};
    request.position = placement.position;
    request.direction = placement.direction;
    request.end = placement.end;
    request.actor = run.actor;
    request.effectClass = run.effectClass;
    request.texture = std::min<i32>(record.texture, room - 1);
    request.palette = type == kEmitLinks ? 0 : request.texture;
    request.delay = record.delay;
    request.hold = record.hold;
    request.fade = record.fade;
    request.inFront = record.flags & EftEmitRec::kSwitch && type != kEmitLinks;
    request.staysAtOrigin = (record.conditions & EftEmitRec::kOption) != 0;
    if (type != kEmitRibbons || record.conditions & EftEmitRec::kLimitsNodes)
        request.count = record.count;
    request.view = record.variant;
    request.life = record.life;
    request.size = placement.size;
    request.textures = textures;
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
    rays.life = record.life;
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
    rays.endsWhenFaded = record.startPhase == kAtEnd; // nobody looks after it then
    return EftRay_Create(&rays);
}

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
    *emitter = getKind(type)->create(&request);
    if (*emitter && !EftEmit_OutlivesReset(run.effectClass))
        EftShot_TagTask(*emitter, run.actor);
}

static void follow(i32 type, BtlTask *emitter, u32 command, const EftEmitPlacement &placement)
{
    const Kind &kind = *getKind(type);
    const bool warps = command & kEmitWarp;
    if (type == kEmitRibbons && warps)
        EftRibbon_SetEnd(emitter, &placement.end, 1);
    if (const auto move = warps ? kind.warp : kind.setPosition)
        move(emitter, &placement.position);
}

static void moveEnd(i32 type, BtlTask *emitter, const Vec4 *end)
{
    if (type == kEmitRibbons)
        EftRibbon_SetEnd(emitter, end, 0);
    if (type == kEmitLinks)
        EftLink_SetEnd(emitter, end);
}

static void stop(const Kind &kind, BtlTask *emitter, bool now)
{
    if (now && kind.setHold)
        kind.setHold(emitter, 0);
    kind.stop(emitter);
}

void EftEmitter_Apply(const EftEmitRun &run, i32 type, i32 record, u32 command, const EftEmitPlacement &placement,
                      Ref<BtlTask> *emitter)
{
    if (type == kEmitRay) {
        applyToRays(run, run.bind->parts[type].records[record], command, placement, emitter);
        return;
    }
    const Kind *kind = getKind(type);
    if (!kind)
        return;
    if (command & kEmitRestart && *emitter) {
        kind->kill(*emitter);
        create(run, type, record, placement, emitter);
    }
    if (command & kEmitStart && !*emitter)
        create(run, type, record, placement, emitter);
    if (!*emitter)
        return;
    if (command & kEmitFollow || (type == kEmitLightRays && command & kEmitStop))
        follow(type, *emitter, command, placement);
    if (command & kEmitMoveEnd || (command & kEmitFollow && !(command & kEmitWarp)))
        moveEnd(type, *emitter, &placement.end);
    if (command & kEmitResize)
        kind->setSize(*emitter, placement.size);
    if (command & kEmitTurn && kind->setDirection)
        kind->setDirection(*emitter, &placement.direction);
    if (command & kEmitStop)
        stop(*kind, *emitter, command & kEmitStopNow);
    if (command & kEmitKill) {
        kind->kill(*emitter);
        *emitter = nullptr;
    }
}

void EftEmitter_Kill(i32 type, BtlTask *emitter)
{
    if (type == kEmitRay)
        EftRay_Kill(emitter);
    else
        getKind(type)->kill(emitter);
}

i32 EftEmitter_IsAlive(i32 type, BtlTask *emitter)
{
    return type == kEmitRay ? EftRay_IsAlive(emitter) : getKind(type)->isAlive(emitter);
}
