/*
 * Plays the animations of a stage's moving objects. Binding resolves the offsets in the stage's
 * table for the animations that an object uses and leaves out the damaged ones; the other calls
 * walk the objects and look up their animation by number. The time belongs to the object, so
 * several can share an animation and be at different places in it. With a null table there is
 * nothing to move or draw.
 */
#include "stages/model/animated.h"

#include "battle/work.h"
#include "stages/breakables/breakables.h"
#include "stages/file/binding.h"
#include "stages/file/info.h"
#include "stages/model/environment.h"
#include "sys/files/binder.h"
#include "sys/files/file.h"
#include "sys/gfx/texture_set.h"
#include "sys/gfx/vu1_node.h"
#include "sys/gfx/vu1_packets.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/random.h"

namespace {

// Vu1Node_OrFlags gets these places when an animation is bound, and the upload uses them when it
// is drawn, so both have to agree.
constexpr i32 kImageBlock = 13440, kClutBlock = 14080;

struct Animation {
    Ref<TexSet> textures;
    Ref<u8> model; // null for a damaged animation
    Ref<Vu1NodeTrack> tracks;

    u32 firstNode() const { return *reinterpret_cast<const u32 *>(model.get()) & ~3u; } // its low bits are flags
    Vu1Node *nodes() const { return reinterpret_cast<Vu1Node *>(model + firstNode()); }
};

struct AnimationTable {
    u32 unused[2];
    i32 count; // of offsets, three to an animation
    u32 unused12;
    Animation animations[];
};

Ref<AnimationTable> gStgAnimTable;

bool isPlayed(i32 animation)
{
    for (i32 i = 0; const StgObjDef *object = StgInfo_Get<StgObjDef>(kInfoObjects, i); i++) {
        if (object->animation == animation)
            return true;
    }
    return false;
}

// Walks nodes and tracks side by side: each node needs a track of its own, and a track's keys lie
// between it and the next track.
bool isSound(const Animation &animation)
{
    Binder nodes(animation.model), tracks(animation.tracks);
    for (u64 at = animation.firstNode(), track = 0;;) {
        const auto node = nodes.list<Vu1Node>(at, 1);
        const auto keys = tracks.list<Vu1NodeTrack>(track, 1);
        if (node.empty() || keys.empty() || (node[0].hasMesh && !Vu1Pkt_IsMesh(node[0].mesh)))
            return false;
        track += sizeof keys[0];
        track += tracks.list<Vu1NodeTrack::Key>(track, keys[0].count).size_bytes();
        if (node[0].isLast)
            return tracks.isSound();
        at += static_cast<u32>(node[0].next);
    }
}

void bind(Animation *animation)
{
    Binder file(gStgAnimTable);
    // The order matters: isSound reads through the refs, so they have to be bound first.
    if (file.one(&animation->textures) && file.one(&animation->model) && file.one(&animation->tracks) &&
        isSound(*animation) && TexSet_Bind(animation->textures, animation->textures)) {
        Vu1Node_OrFlags(animation->nodes(), kImageBlock, kClutBlock);
        return;
    }
    File_LeaveOut(gStgAnimTable, "an object that moves");
    // The mark that findAnimation looks for. A bad animation costs the objects that use it, not
    // the others.
    animation->model = nullptr;
}

const Animation *findAnimation(const StgObjDef &object)
{
    // Numbers begin at 1, and 0 or less means none: 6 offsets are two animations, numbers 1 and 2.
    if (!gStgAnimTable || object.animation <= 0 || object.animation > gStgAnimTable->count / 3)
        return nullptr;
    const Animation *animation = &gStgAnimTable->animations[object.animation - 1];
    return animation->model ? animation : nullptr;
}

// The objects that move now, each with its animation.
template <class Action>
void eachAnimated(Action action)
{
    for (i32 i = 0; StgObjDef *object = StgInfo_Get<StgObjDef>(kInfoObjects, i); i++) {
        // A broken object drops out, of the drawing too, unless its flag keeps it moving.
        const bool moves = object->flags & StgObjDef::kMovesWhenBroken || !BtlStage_IsObjBroken(i);
        const Animation *animation = findAnimation(*object);
        if (moves && animation)
            action(object, animation);
    }
}

void drawObject(const StgObjDef &object, const Animation &animation)
{
    const auto angle = [](Real degrees) { return degrees * kPi / 180.0_r; };
    const Vec4 turn = {angle(object.degrees.x), angle(object.degrees.y), angle(object.degrees.z), 0.0_r};
    const Vec4 position = {object.position.x, object.position.y, object.position.z, 1.0_r};
    Mtx placing;
    Mtx_StoreIdentity(&placing);
    Mtx_RotateZXYTranslate(&placing, &placing, &turn, &position);
    // The nodes belong to the animation, not to the object. They are posed for this object right
    // before they are drawn, and the next one poses them anew.
    Vu1Node_Animate(animation.nodes(), animation.tracks, &placing, object.animationTime);
    Vu1Node_Draw(animation.nodes());
}

} // namespace

void StgModel_BindAnims()
{
    constexpr i32 kMember = 9;
    gStgAnimTable = reinterpret_cast<AnimationTable *>(StgFile_GetMember(kMember));
    if (!gStgAnimTable)
        return;
    Binder file(gStgAnimTable);
    i32 number = 0;
    for (Animation &animation : file.list<Animation>(sizeof *gStgAnimTable, gStgAnimTable->count / 3)) {
        if (isPlayed(++number))
            bind(&animation);
    }
    if (!file.isSound()) {
        File_LeaveOut(gStgAnimTable, "its table of objects that move");
        gStgAnimTable = nullptr;
    }
    // Comes last, since it needs the number of frames from the bound tracks.
    StgModel_ResetAnims();
}

void StgModel_ClearAnims()
{
    gStgAnimTable = nullptr;
}

void StgModel_ResetAnims()
{
    eachAnimated([](StgObjDef *object, const Animation *animation) {
        object->animationTime = Rand_FloatRange(0.0_r, 1.0_r) * Real(animation->tracks->frames);
    });
}

void StgModel_UpdateAnims()
{
    constexpr Real kFrames = 2.0_r; // a step of the battle
    if (gBattleWork.flags & BattleWork::kPaused)
        return;
    eachAnimated([](StgObjDef *object, const Animation *animation) {
        object->animationTime += kFrames;
        // With 60 frames, 58 goes to 60 and stays for a step, then 62 becomes 0: what is over is
        // dropped.
        if (object->animationTime > Real(animation->tracks->frames))
            object->animationTime = 0.0_r;
    });
}

void StgModel_DrawAnims()
{
    if (!gStgAnimTable)
        return;
    Vu1Packet *packet = Vu1Pkt_LoadProg8();
    Vu0Screen_StoreMtx(&packet->matrix(10));
    Vu0Clip_StoreMtx(&packet->matrix(14));
    StgModel_SetAnimDrawEnv();
    // By animation first, then by object: every upload goes to the same place, so the objects that
    // share a set of textures have to be drawn before the next set replaces it.
    for (i32 i = 0; i < gStgAnimTable->count / 3; i++) {
        bool isUploaded = false;
        eachAnimated([&](StgObjDef *object, const Animation *animation) {
            if (animation != &gStgAnimTable->animations[i])
                return;
            if (!isUploaded)
                TexFile_UploadPacked(animation->textures, kImageBlock, kClutBlock);
            isUploaded = true;
            drawObject(*object, *animation);
        });
    }
}
