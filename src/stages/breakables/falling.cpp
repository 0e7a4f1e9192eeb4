// The pieces of broken objects: most fall as bodies, the others as their keys say.
#include "battle/work.h"
#include "effects/ground_dust.h"
#include "stages/breakables/breakables.h"
#include "stages/breakables/debris.h"
#include "stages/file/info.h"
#include "stages/water/reactions.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/trigonometry.h"

namespace {

// The fall time grows by this much each update, so it takes the values 2, 4, 6 and so on, and a
// key on an odd frame is passed between two updates.
constexpr i32 kFrames = 2; // a step of the battle

// One key is a place without a motion, so the rigid bodies move that piece. Pieces with more keys,
// or with none, go through animate().
bool isBody(const StgNode &node)
{
    return node.keyCount == 1;
}

// The lowest of the three bits wins: flags of 6 give 1, not 2. With none of them set the answer is
// 0.
i32 getMaterial(u32 flags)
{
    return flags & 1 ? 0 : flags & 2 ? 1 : flags & 4 ? 2 : 0;
}

Real toAngle(Real degrees)
{
    return Mathf_ToHalfTurns(degrees * kPi / 180.0_r);
}

StgKey mix(const StgKey &from, const StgKey &to, Real part)
{
    constexpr Real kTurns = 3600.0_r; // keeps both angles positive
    const auto mixed = [=](Real a, Real b) { return a + part * (b - a); };
    // The added turns cancel out, so an angle goes straight from one value to the other and not
    // the shorter way round. Halfway from 350 to 10 is 180, while halfway from 350 to 370 is 360.
    const auto turned = [=](Real a, Real b) { return a + part * ((b + kTurns) - (a + kTurns)); };
    StgKey key = from;
    key.position = {mixed(from.position.x, to.position.x), mixed(from.position.y, to.position.y),
                    mixed(from.position.z, to.position.z)};
    key.degrees = {turned(from.degrees.x, to.degrees.x), turned(from.degrees.y, to.degrees.y),
                   turned(from.degrees.z, to.degrees.z)};
    return key;
}

// False between no keys.
bool findKey(const StgNode &node, i32 frame, StgKey *out)
{
    // From the end on, the last key holds. A node with a single key has no pair to search below,
    // so this is its one way to be found.
    if (frame >= node.end && node.keyCount > 0) {
        *out = node.keys[node.keyCount - 1];
        return true;
    }
    for (i32 i = 0; i + 1 < node.keyCount; i++) {
        const StgKey &from = node.keys[i], &to = node.keys[i + 1];
        if (frame < from.frame || frame > to.frame)
            continue;
        // A frame that lies on a key takes that key unmixed. This also keeps two keys on the same
        // frame from causing a division by zero. Between keys at 10 and 20, frame 14 gives a part
        // of 0.4.
        if (frame == from.frame || frame == to.frame)
            *out = frame == from.frame ? from : to;
        else
            *out = mix(from, to, Real(frame - from.frame) / Real(to.frame - from.frame));
        return true;
    }
    return false;
}

void raiseDust(const StgObjState &object, const Vec4 &position)
{
    const Real brightness = object.flags & StgObjDef::kDarkDust ? 0.7_r : 1.0_r;
    EftGndDust_SpawnDebris(&position, 1.0_r, brightness);
}

// The 0 in body would pass for a body's number in end(), so isBody() has to be asked before a
// release.
void animate(StgObjState *object, StgPart *piece)
{
    piece->node->body = 0;
    StgPart_Animate(piece, object->fallTime);
}

void launch(StgObjState *object, StgPart *piece)
{
    StgNode *node = piece->node;
    if (!isBody(*node))
        return animate(object, piece);
    // The pose of frame 0 has to be stored first, because the body is created at the position in
    // its row 3.
    StgPart_Animate(piece, 0);
    const Vec4 position = node->placing.row[3];
    node->body = StgRigid_Create(&position, piece->radius, nullptr);
    // The -1 stays in the node, which makes end() skip the release.
    if (node->body < 0)
        return;
    StgRigid_Launch(node->body, &object->motion, getMaterial(object->flags));
    StgRigid_GetMatrix(&node->placing, node->body);
}

void move(StgObjState *object, StgPart *piece)
{
    constexpr Real kSplash = 3.0_r;

    StgNode *node = piece->node;
    // Both branches below overwrite the placing, so the old position is copied first.
    const Vec4 before = node->placing.row[3];
    if (isBody(*node))
        StgRigid_GetMatrix(&node->placing, node->body);
    else
        animate(object, piece);
    // Heights grow downwards, so going from -0.5 to 0.3 is a fall through the level 0. The splash
    // appears at the last position above it.
    if (object->flags & StgObjDef::kSplashes && before.y < 0.0_r && node->placing.row[3].y > 0.0_r)
        EftWater_AddSplashAt(&before, kSplash);
}

void end(StgObjState *object)
{
    // A time of 0 is what makes fall() launch the pieces again the next time.
    object->fallTime = 0;
    object->state &= ~StgObjState::kFalling;
    for (i32 i = 0; i < object->pieceCount; i++) {
        const StgPart *piece = object->pieces[i];
        if (piece && piece->node && isBody(*piece->node) && piece->node->body >= 0)
            StgRigid_Release(piece->node->body);
    }
}

void fall(StgObjState *object)
{
    constexpr i32 kUsualDuration = 148, kPiecesPerPuff = 4;

    // This has to be read before the time is advanced, or no fall would ever begin.
    const bool begins = object->fallTime == 0;
    object->fallTime += kFrames;
    if (!object->fallDuration)
        object->fallDuration = kUsualDuration;
    // With the usual 148, pieces are launched at 2, moved from 4 to 146, and ended by the 74th
    // update.
    if (object->fallDuration <= object->fallTime)
        return end(object);
    for (i32 i = 0; i < object->pieceCount; i++) {
        StgPart *piece = object->pieces[i];
        if (!piece || !piece->node)
            continue;
        if (!begins) {
            move(object, piece);
            continue;
        }
        launch(object, piece);
        // Pieces 0, 4, 8 and so on raise dust, so ten pieces make three puffs. It comes after the
        // launch, which has just set the placing that is read here.
        if (object->flags & StgObjDef::kMaterials && i % kPiecesPerPuff == 0)
            raiseDust(*object, piece->node->placing.row[3]);
    }
}

} // namespace

void BtlStage_UpdateObjs()
{
    if (gBattleWork.flags & BattleWork::kPaused)
        return;
    for (i32 i = 0; i < gBtlStage->objectCount; i++) {
        if (gBtlStage->objects[i].state & StgObjState::kFalling)
            fall(gBtlStage->objects + i);
    }
}

void StgPart_Animate(StgPart *part, i32 frame)
{
    StgKey key;
    // Without a key for this frame the placing stays as it was.
    if (!findKey(*part->node, frame, &key))
        return;
    const Vec4 position = {key.position.x, key.position.y, key.position.z, 1.0_r};
    // The calls build on one shared current matrix, so their order decides the result. The
    // translation comes last, and row 3 is read back as the position by launch() and move().
    Vu0Cur_LoadIdentity();
    StgVu_RotateX(toAngle(key.degrees.x));
    StgVu_RotateY(toAngle(key.degrees.y));
    StgVu_RotateZ(toAngle(key.degrees.z));
    Vu0Cur_Translate(&position);
    Vu0Cur_StoreMtx(&part->node->placing);
}
