/*
 * Gives an object its eyes and mouth and tells the drawing code which texture, mesh or jaw
 * rotation to show. BtlObj_CreateFace takes a face from a pool if the model has something to
 * change, and BtlObj_UpdateFace then moves the eyes on here and the mouth in mouth.cpp. The
 * getters read the result. An object may go without a face, so they check for it and answer with
 * -1, 0 or null.
 */
#include "objects/face.h"

#include "objects/face/mouth.h"
#include "objects/object.h"
#include "objects/record_pools.h"
#include "sys/gfx/texture_set.h"
#include "sys/math/quaternion.h"
#include "sys/random.h"

#include <algorithm>

namespace {

constexpr i32 kFirstTexturedShape = 5;

// Parts of the picture that glow do so with every expression.
void copyAlphas(const BtlObj *object, Ref<TexSet> *set)
{
    constexpr u32 kColours = 16;
    if (!*set)
        return;
    // Offsets in the set have to be made usable before its count and colours are read. The alphas
    // are then written into the loaded file itself.
    Res_RelocateOffsets(set, *set, *set);
    const auto from = TexSet_GetColours(object->textures, object->model->faceTexture, kColours);
    for (u32 record = 0; record < (*set)->count; record++) {
        const auto to = TexSet_GetColours(*set, record, kColours);
        // The colours are matched by index, up to the shorter of the two lists.
        for (std::size_t i = 0; i < std::min(from.size(), to.size()); i++)
            to[i].a = from[i].a;
    }
}

i32 eyeCount(const BtlObj *object)
{
    return object->files.eyes ? static_cast<i32>(object->files.eyes->count) : 0;
}

bool has(const BtlObj *object, u32 kind)
{
    return object->face && object->face->kinds & kind;
}

void blink(BtlObjFace *face)
{
    // The count is tested before it is lowered, so a countdown of 90 brings the next blink 92
    // updates after the last began. The eyes stay shut for 3 to 5 updates. A new face starts at 0
    // and blinks on its second update.
    if (face->blinkCountdown-- < 0) {
        face->blinkFrames = Rand_IntRange(0, 2) + 3;
        face->blinkCountdown = Rand_IntRange(0, 89) + 90;
    }
    face->eyeFrame = face->blinkFrames > 0;
    face->blinkFrames = std::max(face->blinkFrames - 1, 0);
}

void updateEyes(const BtlObj *object, BtlObjFace *face)
{
    const i32 forced = face->forcedEyeFrame;
    // While a frame is forced the blink counters stand still. A number outside the set shows open
    // eyes.
    if (object->eyesForced)
        face->eyeFrame = forced > 0 && forced <= eyeCount(object) ? forced : 0;
    else
        blink(face);
}

const TexRecord *recordOf(const TexSet *set, i32 index)
{
    return set && index >= 0 && index < static_cast<i32>(set->count) ? &set->records[index] : nullptr;
}

} // namespace

void BtlObj_CreateFace(BtlObj *object)
{
    BtlObjFiles *files = &object->files;
    const bool hasMouth = BtlObjMdl_HasMouth(object);
    if (!files->eyes && !hasMouth)
        return;
    BtlObjFace *face = BtlObjPool_AllocFace();
    // With the pool used up the object simply has no face.
    if (!face)
        return;
    *face = {};
    // This overwrites the pointer, so an earlier face has to be freed before.
    object->face = face;
    if (files->eyes) {
        face->kinds |= BtlObjFace::kEyes;
        copyAlphas(object, &files->eyes);
        copyAlphas(object, &files->dangerEyes);
    }
    if (hasMouth) {
        face->kinds |= BtlObjFace::kMouth;
        BtlObjFace_ResetMouth(face);
        for (Ref<TexSet> &textures : files->mouthTextures)
            copyAlphas(object, &textures);
    }
}

void BtlObj_FreeFace(BtlObj *object)
{
    if (object->face)
        BtlObjPool_FreeFace(object->face);
    // Cleared so that a second call doesn't return the same face to the pool twice.
    object->face = nullptr;
}

void BtlObj_UpdateFace(BtlObj *object)
{
    if (BtlObj_HasEyes(object))
        updateEyes(object, object->face);
    if (BtlObj_HasMouth(object))
        BObjFace_UpdateMouth(object, object->face);
}

void BtlObj_SetEyeFrame(BtlObj *object, i32 frame)
{
    constexpr i32 kFree = 9;
    if (!object->face)
        return;
    // Forcing starts even if the number is too high; the frame forced before then stays. With four
    // pictures, asking for 6 after 2 still shows 2.
    object->eyesForced = frame != kFree;
    if (frame != kFree && frame <= eyeCount(object))
        object->face->forcedEyeFrame = frame;
}

i32 BtlObj_GetEyeFrame(const BtlObj *object)
{
    // The frame last forced, which is kept while the eyes blink freely again.
    return object->face ? object->face->forcedEyeFrame : -1;
}

i32 BtlObj_HasEyes(const BtlObj *object)
{
    return has(object, BtlObjFace::kEyes);
}

i32 BtlObj_HasMouth(const BtlObj *object)
{
    return has(object, BtlObjFace::kMouth);
}

i32 BtlObj_GetMouthMode(const BtlObj *object)
{
    return object->face ? object->face->mouthMode : -1;
}

i32 BtlObj_GetSubState(const BtlObj *object)
{
    const i32 shape = object->face ? object->face->mouthShape : 0;
    // Shape 0 has no set, so a mouth at rest also ends up at -1.
    return BtlObjMdl_HasMouthSet(object, shape) ? shape - 1 : -1;
}

const TexRecord *BtlObj_GetFaceTexture(const BtlObj *object)
{
    const BtlObjFace *face = object->face;
    if (!face)
        return nullptr;
    const i32 shape = face->mouthShape;
    // Without a textured mouth shape the picture comes from the eyes. Open eyes are frame 0, which
    // gives index -1 and so null.
    if (shape < kFirstTexturedShape || !BtlObjMdl_HasMouthSet(object, shape))
        return recordOf(object->files.eyes, face->eyeFrame - 1);
    // A mouth's set holds the normal picture as record 0 and the one for danger as record 1.
    const bool isInDanger = object->textures == object->files.dangerTextures;
    return recordOf(object->files.mouthTextures[shape - 1], isInDanger);
}

i32 BtlObj_IsJawActive(const BtlObj *object)
{
    // Any mode but kMouthFree counts, even a closed mouth.
    return object->face && object->face->mouthMode && BtlObjMdl_HasJaw(object);
}

i32 BtlObj_GetJawRot(const BtlObj *object, Quat *out)
{
    Quat_SetIdentity(out);
    if (!object->face)
        return 0;
    Quat_FromEuler(out, &object->face->jaw);
    return 1;
}

i32 BtlObjMdl_HasLipTrack(const BtlObj *object, i32 number)
{
    return number >= 0 && number < BtlObjFiles::kLips && object->files.lips[number];
}

i32 BtlObjMdl_HasJaw(const BtlObj *object)
{
    return (object->model->flags & ModelHeader::kJaw) != 0;
}

i32 BtlObjMdl_HasMouthSet(const BtlObj *object, i32 number)
{
    if (number < 1 || number > BtlObj::kMouths + BtlObjFiles::kMouths)
        return 0;
    // Numbers run on from the meshes into the textures: the first one above kMouths is texture set
    // 0.
    return number <= BtlObj::kMouths ? object->mouths[number - 1] != nullptr
                                     : object->files.mouthTextures[number - 1 - BtlObj::kMouths] != nullptr;
}

i32 BtlObjMdl_HasMouth(const BtlObj *object)
{
    const auto isThere = [](const auto &entry) { return entry != nullptr; };
    return BtlObjMdl_HasJaw(object) || std::ranges::any_of(object->mouths, isThere) ||
           std::ranges::any_of(object->files.mouthTextures, isThere);
}
