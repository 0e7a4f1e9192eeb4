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

// Three entries for each animation: its textures, its model and how that moves.
static Ref<StgOfsTable> gStgAnimTable;

namespace {

constexpr i32 kImageBlock = 13440, kClutBlock = 14080;

struct Animation {
    TexSet *textures;
    Vu1Node *nodes;
    const Vu1NodeTrack *tracks;
};

i32 getCount()
{
    return gStgAnimTable ? StgOfsTable_GetCount(gStgAnimTable) / 3 : 0;
}

Animation getAnimation(i32 animation)
{
    constexpr u32 kFlags = 3; // in an offset's low bits
    u8 *model = StgOfsTable_Get(gStgAnimTable, animation * 3 + 1);
    return {reinterpret_cast<TexSet *>(StgOfsTable_Get(gStgAnimTable, animation * 3)),
            reinterpret_cast<Vu1Node *>(model + (*reinterpret_cast<const u32 *>(model) & ~kFlags)),
            reinterpret_cast<const Vu1NodeTrack *>(StgOfsTable_Get(gStgAnimTable, animation * 3 + 2))};
}

// Players add stages of their own.
bool isSound(const Animation &animation)
{
    Binder nodes(animation.nodes), tracks(animation.tracks);
    for (u32 node = 0, track = 0;;) {
        const auto found = nodes.list<Vu1Node>(node, 1);
        const auto keys = tracks.list<Vu1NodeTrack>(track, 1);
        if (found.empty() || keys.empty() || found[0].isLast)
            return nodes.isSound() && tracks.isSound();
        node += static_cast<u32>(found[0].next);
        track +=
            sizeof(Vu1NodeTrack) +
            static_cast<u32>(tracks.list<Vu1NodeTrack::Key>(track + sizeof(Vu1NodeTrack), keys[0].count).size_bytes());
    }
}

// The objects that move now, each with its animation.
template <class Action>
void eachAnimated(Action action)
{
    const i32 count = getCount();
    for (i32 i = 0; StgObjDef *object = StgInfo_Get<StgObjDef>(kInfoObjects, i); i++) {
        const bool moves = object->flags & StgObjDef::kMovesWhenBroken || !BtlStage_IsObjBroken(i);
        if (object->animation > 0 && object->animation <= count && moves)
            action(object, object->animation - 1);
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
    Vu1Node_Animate(animation.nodes, animation.tracks, &placing, object.animationTime);
    Vu1Node_Draw(animation.nodes);
}

} // namespace

void StgModel_BindAnims()
{
    constexpr i32 kMember = 9;
    gStgAnimTable = reinterpret_cast<StgOfsTable *>(StgFile_GetMember(kMember));
    if (!gStgAnimTable)
        return;
    StgOfsTable_Relocate(gStgAnimTable);
    for (i32 i = 0; i < getCount(); i++) {
        const Animation animation = getAnimation(i);
        if (!isSound(animation))
            File_Refuse(gStgAnimTable);
        Ref<TexSet> holder;
        Res_RelocateOffsets(&holder, animation.textures, animation.textures);
        Vu1Node_OrFlags(animation.nodes, kImageBlock, kClutBlock);
    }
    StgModel_ResetAnims();
}

void StgModel_ClearAnims()
{
    gStgAnimTable = nullptr;
}

void StgModel_ResetAnims()
{
    eachAnimated([](StgObjDef *object, i32 animation) {
        const i32 frames = getAnimation(animation).tracks->frames;
        object->animationTime = Rand_FloatRange(0.0_r, 1.0_r) * Real(frames);
    });
}

void StgModel_UpdateAnims()
{
    constexpr Real kFrames = 2.0_r; // a step of the battle
    if (gBattleWork.flags & BattleWork::kPaused)
        return;
    eachAnimated([](StgObjDef *object, i32 animation) {
        const i32 frames = getAnimation(animation).tracks->frames;
        object->animationTime += kFrames;
        if (object->animationTime > Real(frames))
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
    for (i32 i = 0; i < getCount(); i++) {
        bool isUploaded = false;
        eachAnimated([&](StgObjDef *object, i32 number) {
            if (number != i)
                return;
            const Animation animation = getAnimation(i);
            if (!isUploaded)
                TexFile_UploadPacked(animation.textures, kImageBlock, kClutBlock);
            isUploaded = true;
            drawObject(*object, animation);
        });
    }
}
