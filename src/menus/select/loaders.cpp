/*
 * Loads faces and the stage picture in the background with two state machines that share one file
 * queue. A request marks its picture as wanted; from idle, a machine begins, requests the file,
 * reads, unpacks and is idle again, at most one state per Loaders_Update. Neither machine requests
 * a file while the other is reading or has yet to unpack. The Load functions skip all this and
 * fill a picture at once, and the drawing functions fade by whether the picture is loaded.
 */
#include "menus/select/loaders.h"

#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "sys/files/file.h"
#include "sys/gfx/sprite.h"
#include "sys/gfx/texture_set.h"
#include "sys/heap.h"
#include "text/stage_art.h"

#include <algorithm>
#include <utility>

namespace {

constexpr i32 kOpaque = 128;

// Unpacking counts as reading, because the data has arrived but is still to be used. The other
// machine has to wait until then before it cancels and requests.
bool isReading(i32 state)
{
    return state == kLoaderReads || state == kLoaderUnpacks;
}

void finishFace(SelectLoaders *loaders, TexRecord *texture)
{
    FacePicture &face = loaders->faces[loaders->side];
    *face.slot = texture;
    face.flags |= kPictureLoaded;
    loaders->faceState = kLoaderIdle;
}

void unpackFace(SelectLoaders *loaders)
{
    finishFace(loaders, TexSet_Get(MenuPicture_Unpack(&loaders->faces[loaders->side].picture), 0));
}

// Takes up a side only if its face is wanted; otherwise side and state stay as they are. With a
// single face, side 1 has no flags after Loaders_Init, so trying it does no harm.
bool turnToSide(SelectLoaders *loaders, i32 side)
{
    if (!(loaders->faces[side].flags & kPictureWanted))
        return false;
    loaders->side = side;
    loaders->faceState = kLoaderBegins;
    return true;
}

void requestFace(SelectLoaders *loaders)
{
    FacePicture &face = loaders->faces[loaders->side];
    // Nobody needs no file: the slot is emptied, the face counts as loaded, and the other side
    // gets its turn.
    if (face.fighter < 0) {
        finishFace(loaders, nullptr);
        turnToSide(loaders, 1 - loaders->side);
        return;
    }
    // Calling off an older request would also call off the stage's.
    if (isReading(loaders->stageState))
        return;
    // After a restart the older face may still be in the queue, so it is called off first.
    File_CancelRequests();
    MenuPicture_Request(&face.picture, kFirstFace + face.fighter);
    loaders->faceState = kLoaderReads;
}

void updateFaces(SelectLoaders *loaders)
{
    switch (loaders->faceState) {
    case kLoaderRequests:
        return requestFace(loaders);
    case kLoaderReads:
        if (File_UpdateRequests())
            loaders->faceState = kLoaderUnpacks;
        return;
    case kLoaderUnpacks:
        unpackFace(loaders);
        turnToSide(loaders, 1 - loaders->side);
        return;
    // A new face waits for the stage to be idle, and side 0 goes first. The slot is emptied before
    // the new face is read, so the old one is no longer shown.
    case kLoaderIdle:
        if (loaders->stageState == kLoaderIdle && (turnToSide(loaders, 0) || turnToSide(loaders, 1)))
            *loaders->faces[loaders->side].slot = nullptr;
        return;
    // If the other side is waiting too, it goes first. The restarted side keeps its wanted flag
    // and follows after the other's unpacking.
    case kLoaderRestarts:
        turnToSide(loaders, 1 - loaders->side);
        loaders->faceState = kLoaderBegins;
        return;
    case kLoaderBegins:
        loaders->faces[loaders->side].flags &= ~kPictureWanted;
        loaders->faceState = kLoaderRequests;
        return;
    }
}

// Added stages without a picture of their own get the first one.
i32 stageFile(i32 stage)
{
    constexpr i32 kFirstAdded = 99;
    return kFirstStagePicture + (stage < kFirstAdded ? stage : 0);
}

// Art from Port_StageArt takes the place of the file's picture, which has been loaded all the
// same.
const TexSet *shownStage(const StagePicture &stage, const TexSet *picture)
{
    const void *art = Port_StageArt(stage.stage, kStagePreview);
    return art ? static_cast<const TexSet *>(art) : picture;
}

void unpackStage(SelectLoaders *loaders)
{
    StagePicture &stage = loaders->stage;
    // The old picture lies in the room used last, and outgoing still points there. Swapping first
    // makes the new one unpack into the other room, so the old one can fade out unharmed.
    std::swap(stage.picture.unpacked, stage.spare);
    stage.incoming = shownStage(stage, MenuPicture_Unpack(&stage.picture));
    stage.flags |= kPictureLoaded;
    loaders->stageState = kLoaderIdle;
}

// The stage leaves idle only while the faces are idle. As Loaders_Update runs the faces first, a
// wanted face comes before a wanted stage.
void updateStage(SelectLoaders *loaders)
{
    StagePicture &stage = loaders->stage;
    switch (loaders->stageState) {
    case kLoaderRequests:
        if (isReading(loaders->faceState))
            return;
        File_CancelRequests();
        MenuPicture_Request(&stage.picture, stageFile(stage.stage));
        loaders->stageState = kLoaderReads;
        return;
    case kLoaderReads:
        if (File_UpdateRequests())
            loaders->stageState = kLoaderUnpacks;
        return;
    case kLoaderUnpacks:
        return unpackStage(loaders);
    case kLoaderIdle:
        if (loaders->faceState == kLoaderIdle && stage.flags & kPictureWanted)
            loaders->stageState = kLoaderBegins;
        return;
    case kLoaderRestarts:
        loaders->stageState = kLoaderBegins;
        return;
    case kLoaderBegins:
        stage.flags &= ~kPictureWanted;
        loaders->stageState = kLoaderRequests;
        return;
    }
}

void drawStage(const TexSet *picture, i32 alpha)
{
    if (picture && alpha > 0)
        Sprite_DrawPicture(picture, 0, 0, alpha);
}

} // namespace

void Loaders_Init(SelectLoaders *loaders, i32 faces, bool stages)
{
    *loaders = {};
    // The zeroed state is none of LoaderState, and the machines would do nothing in it.
    loaders->faceState = loaders->stageState = kLoaderIdle;
    loaders->faceCount = faces;
    for (i32 side = 0; side < faces; side++)
        MenuPicture_Init(&loaders->faces[side].picture, kFaceRoom);
    if (!stages)
        return;
    MenuPicture_Init(&loaders->stage.picture, kStageRoom);
    loaders->stage.spare = static_cast<u8 *>(Heap_Alloc(kStageRoom.textures, 32, 0, kHeapAnyRegion));
}

// The spare room tells whether there is a stage picture. The swaps may have exchanged the two
// rooms, so each is released from wherever it is now.
void Loaders_Term(SelectLoaders *loaders)
{
    for (i32 side = 0; side < loaders->faceCount; side++)
        MenuPicture_Term(&loaders->faces[side].picture);
    if (!loaders->stage.spare)
        return;
    MenuPicture_Term(&loaders->stage.picture);
    Heap_Free(loaders->stage.spare);
}

void Loaders_Update(SelectLoaders *loaders)
{
    updateFaces(loaders);
    updateStage(loaders);
}

// This looks at the states, not at the wanted flags: a request made while idle shows up here only
// after the next Loaders_Update.
bool Loaders_AreIdle(const SelectLoaders *loaders)
{
    return loaders->faceState == kLoaderIdle && loaders->stageState == kLoaderIdle;
}

// Call this for a side before its first FacePicture_Request, because it sets the slot that the
// background loading writes to.
void FacePicture_Load(SelectLoaders *loaders, i32 side, i32 fighter, Ref<TexRecord> *slot)
{
    FacePicture &face = loaders->faces[side];
    face.slot = slot;
    face.fighter = fighter;
    *slot = fighter < 0 ? nullptr : TexSet_Get(MenuPicture_Load(&face.picture, kFirstFace + fighter), 0);
    face.flags = kPictureLoaded;
}

// A loaded face is just marked, and waits for the idle state. If this side is already under way,
// its loading starts over with the new fighter; if the other side is, the flag is enough.
void FacePicture_Request(SelectLoaders *loaders, i32 side, i32 fighter)
{
    FacePicture &face = loaders->faces[side];
    face.fighter = fighter;
    if (face.flags & kPictureLoaded)
        face.flags &= ~kPictureLoaded;
    else if (loaders->side == side)
        loaders->faceState = kLoaderRestarts;
    face.flags |= kPictureWanted;
}

// The alpha drops to 0 as soon as another face is requested. With the default step of 0.075 the
// new one is opaque after 14 calls.
void FacePicture_Show(FacePicture *face, FlashPlayer *player, const char *name, Real step)
{
    const bool isThere = face->flags & kPictureLoaded && face->fighter >= 0;
    face->alpha = isThere ? std::min(face->alpha + step, 1.0_r) : 0.0_r;
    const FlashClipRef clip = Clip_Find(player, nullptr, name);
    Flash_ClipSetAlpha(player, &clip, face->alpha);
}

void StagePicture_Load(SelectLoaders *loaders, i32 number)
{
    StagePicture &stage = loaders->stage;
    stage.stage = number;
    stage.incoming = shownStage(stage, MenuPicture_Load(&stage.picture, stageFile(number)));
    stage.outgoing = stage.incoming;
    stage.incomingAlpha = kOpaque;
    stage.outgoingAlpha = 0;
    stage.flags = kPictureLoaded;
}

// Only a picture that was loaded becomes the outgoing one. On a second request before the new
// stage arrives, outgoing stays at the last picture shown.
void StagePicture_Request(SelectLoaders *loaders, i32 number)
{
    StagePicture &stage = loaders->stage;
    stage.stage = number;
    if (stage.flags & kPictureLoaded) {
        stage.flags &= ~kPictureLoaded;
        stage.outgoing = stage.incoming;
    } else {
        loaders->stageState = kLoaderRestarts;
    }
    stage.flags |= kPictureWanted;
}

// Until the new stage is loaded, the old one shows at full strength. Then both change by 5 a call,
// and after 26 calls the new one is at 128 and the old one at 0 and no longer drawn.
void StagePicture_Draw(StagePicture *stage)
{
    constexpr i32 kStep = 5;
    const bool isThere = stage->flags & kPictureLoaded;
    stage->incomingAlpha = isThere ? std::min(stage->incomingAlpha + kStep, kOpaque) : 0;
    stage->outgoingAlpha = isThere ? std::max(stage->outgoingAlpha - kStep, 0) : kOpaque;
    Port_MenuFill(1);
    drawStage(stage->incoming, stage->incomingAlpha);
    drawStage(stage->outgoing, stage->outgoingAlpha);
    Port_MenuFill(0);
}
