/*
 * Plays layered sprite animations for effects, with the state of their layers held in a pool of 32
 * slots. Creating a player binds its pack, takes a free slot and starts each layer; each step then
 * moves the layers on, and testEnd sends them back, fades them or finishes them. A player whose
 * pack is unsound, or that found no slot, has no layers, so stepping it does nothing and it counts
 * as not playing. The pool must be there before a player is created.
 */
#include "effects/sprite_animations.h"

#include "console/console.h"
#include "sys/files/binder.h"
#include "sys/heap.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <span>

static constexpr u32 kSlots = 32;

static Ref<EftSprAnimSlot> gEftSprAnimPool;

void EftSprAnim_InitPool()
{
    gEftSprAnimPool = Heap_New<EftSprAnimSlot>(kSlots);
}

void EftSprAnim_TermPool()
{
    Heap_Free(gEftSprAnimPool);
    gEftSprAnimPool = nullptr;
}

static EftSprAnimSlot *allocSlot()
{
    const std::span slots(gEftSprAnimPool.get(), kSlots);
    const auto slot = std::find_if(slots.begin(), slots.end(), [](const EftSprAnimSlot &s) { return !s.isUsed; });
    if (slot == slots.end())
        return nullptr;
    *slot = {};
    // Clearing comes first, since it wipes the mark of use too.
    slot->isUsed = 1;
    return &*slot;
}

static std::span<EftSprLayerState> layersOf(const EftSprAnim &player)
{
    return {player.slot ? player.slot->layers : nullptr, static_cast<u32>(player.layerCount)};
}

static bool bind(EftSprPack *pack)
{
    if (!pack)
        return false;
    Binder file(pack);
    u32 keys = pack->keys;
    // The keys of all layers lie one behind the other from pack->keys on, in the order of the
    // layers.
    for (EftSprLayer &layer : file.list<EftSprLayer>(sizeof *pack, pack->layerCount)) {
        // A layer without keys loops and spins by those behind it, or by the first ones where the file ends. It is
        // never seen, but the others may wait for it.
        const i32 lastInLoop = layer.flags & EftSprLayer::kLoops ? std::max(layer.loopStart, layer.loopEnd) : 0;
        const bool needsKeys = layer.flags & (EftSprLayer::kLoops | EftSprLayer::kSpins);
        // A layer without keys that loops from key 2 to key 5 needs 6, so that index 5 can be
        // read.
        const i32 count = std::max<i32>(layer.keyCount, needsKeys ? lastInLoop + 1 : 0);
        const bool isLast = !layer.keyCount && needsKeys && std::ssize(file.rest<EftSprKey>(keys)) < count;
        layer.keys = file.list<EftSprKey>(isLast ? pack->keys : keys, count).data();
        // Moves on by the layer's own keys only: what a layer without keys borrows still belongs
        // to those behind it.
        keys += layer.keyCount * sizeof(EftSprKey);
    }
    if (!file.isSound())
        File_LeaveOut(pack, "an animation of an effect");
    return file.isSound();
}

// The angle of a spinning layer stays, and so do the numbers that the frame has drawn.
static void start(const EftSprAnim &player)
{
    const EftSprLayer *layer = player.pack->layers;
    for (EftSprLayerState &state : layersOf(player)) {
        const EftSprLayerState before = state;
        state = {};
        state.angle = before.angle;
        std::ranges::copy(before.random, state.random);
        state.layer = layer;
        // A layer of length 30 ends on frame 29. One that loops ends at the frame of its loopEnd
        // key instead, also when its loops have run out.
        state.end = Real(layer->length - 1);
        state.fadeLeft = Real(layer->fade);
        state.light = 1.0_r;
        if (layer->flags & EftSprLayer::kLoops) {
            state.loopStart = Real(layer->keys[layer->loopStart].frame);
            state.end = Real(layer->keys[layer->loopEnd].frame);
            state.loopsLeft = layer->loops;
        }
        layer++;
    }
}

void EftSprAnim_Create(EftSprAnim *player, EftSprPack *pack, EftTexSet<32> *textures)
{
    *player = {};
    player->pack = pack;
    player->textures = textures;
    player->slot = bind(pack) ? allocSlot() : nullptr;
    // Layers over the most are not played. Zero layers is what keeps the other functions away from
    // a missing slot.
    player->layerCount = player->slot ? std::min(i32{pack->layerCount}, EftSprPack::kMostLayers) : 0;
    player->position.w = 1.0_r;
    player->direction = {0.0_r, 0.0_r, -1.0_r, 1.0_r};
    player->colour = {1.0_r, 1.0_r, 1.0_r, 1.0_r};
    player->scale = 1.0_r;
    start(*player);
}

void EftSprAnim_Destroy(EftSprAnim *player)
{
    // Call this once for a player: its pointer to the slot stays, and the slot may soon be
    // another's.
    if (player->slot)
        player->slot->isUsed = 0;
}

static void spin(EftSprLayerState *state)
{
    constexpr Real kTurn = 360.0_r;

    // The angles are degrees and turn by the first key's rotation in each step. One correction is
    // enough while a step is less than a full turn: 350 and 20 give 10.
    Vec3_Add(&state->angle, &state->angle, &state->layer->keys[0].rotation);
    for (Real *angle : {&state->angle.x, &state->angle.y, &state->angle.z}) {
        if (*angle > kTurn)
            *angle -= kTurn;
        else if (*angle < 0.0_r)
            *angle += kTurn;
    }
}

static void testEnd(EftSprLayerState *state)
{
    constexpr i32 kForEver = -1;

    if (state->frame < state->end)
        return;
    // The loops count the ways back, so 2 of them play the stretch three times.
    if (state->loopsLeft > 0 || state->loopsLeft == kForEver) {
        state->frame = state->loopStart;
        if (state->loopsLeft > 0)
            state->loopsLeft--;
        return;
    }
    state->frame = state->end;
    if (state->fadeLeft > 0.0_r) {
        // With a fade of 4 the light goes 0.75, 0.5, 0.25 and 0, and the layer finishes on the
        // fourth step. With a fade of 0 it finishes as soon as it reaches its end.
        state->fadeLeft -= 1.0_r;
        state->light = state->fadeLeft / Real(state->layer->fade);
    }
    state->isFinished = state->fadeLeft <= 0.0_r;
}

void EftSprAnim_Step(EftSprAnim *player)
{
    for (EftSprLayerState &state : layersOf(*player)) {
        const Real frames = Real(2 * state.layer->rate);
        state.frame += frames;
        state.elapsed += frames;
        for (i32 &random : state.random)
            random = Port_Rand();
        if (state.layer->flags & EftSprLayer::kSpins)
            spin(&state);
        testEnd(&state);
    }
    // Starts over only when the last layer has finished, so shorter ones wait for the longest.
    if (player->slot && player->pack->repeats && !EftSprAnim_IsPlaying(*player))
        start(*player);
}

i32 EftSprAnim_IsPlaying(const EftSprAnim &player)
{
    const auto layers = layersOf(player);
    return std::any_of(layers.begin(), layers.end(), [](const EftSprLayerState &state) { return !state.isFinished; });
}

void EftSprAnim_KeepTextures(const EftSprAnim &player)
{
    EftTexSet<32> *set = player.textures;
    for (const EftSprLayerState &state : layersOf(player)) {
        const u32 index = state.layer->texture % 32;
        // The bit keeps a texture that several layers or players share from being reserved again
        // in the same frame.
        if (!(set->kept & 1u << index))
            set->entries[index].tex0 = EftVram_AddTex(&set->entries[index], 1, 0);
        set->kept |= 1u << index;
    }
}
