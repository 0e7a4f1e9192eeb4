// The pictures that a select screen loads while the player browses: the face of the fighter under each side's cursor,
// and the stage.
//
// There is one queue of files, so only one picture is read at a time. A request that comes while an earlier one is
// still being read takes its place.
//
//     Loaders_Init(&work->loaders, 2, true);
//     FacePicture_Load(&work->loaders, 0, fighter, &work->textures[23]);   // the first ones at once
//     ...
//     FacePicture_Request(&work->loaders, 0, fighter);                     // later ones in the background
//     Loaders_Update(&work->loaders);                                      // in every frame, also while it fades out
//     ...                                                                  // leave when Loaders_AreIdle
//     Loaders_Term(&work->loaders);
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "menus/picture.h"
#include "platform/types.h"

struct FlashPlayer;
struct TexRecord;
struct TexSet;

enum LoaderState : i32 {
    kLoaderRequests = 1,
    kLoaderReads = 2,
    kLoaderUnpacks = 3,
    kLoaderIdle = 4,
    kLoaderRestarts = 5,
    kLoaderBegins = 6,
};

constexpr u32 kPictureWanted = 1;
constexpr u32 kPictureLoaded = 2;

struct FacePicture {
    MenuPicture picture;
    Ref<Ref<TexRecord>> slot; // of the screen's animation
    i32 fighter;              // shown or on his way; negative for nobody
    u32 flags;
    Real alpha;
};

struct StagePicture {
    MenuPicture picture;
    Ref<u8> spare; // the picture's other room: the old one still shows while the new one is unpacked
    i32 stage;
    u32 flags;
    Ref<const TexSet> incoming, outgoing;
    i32 incomingAlpha, outgoingAlpha;
};

struct SelectLoaders {
    i32 faceState, stageState;
    i32 side; // whose face is loading
    i32 faceCount;
    FacePicture faces[2];
    StagePicture stage;
};

// faces: 1 or 2. Screens without stages leave that picture out.
void Loaders_Init(SelectLoaders *loaders, i32 faces, bool stages);
void Loaders_Term(SelectLoaders *loaders);
void Loaders_Update(SelectLoaders *loaders);
bool Loaders_AreIdle(const SelectLoaders *loaders);

void FacePicture_Load(SelectLoaders *loaders, i32 side, i32 fighter, Ref<TexRecord> *slot);
void FacePicture_Request(SelectLoaders *loaders, i32 side, i32 fighter);

// Fades it in on the clip, once it is there.
void FacePicture_Show(FacePicture *face, FlashPlayer *player, const char *clip, Real step = 0.075_r);

void StagePicture_Load(SelectLoaders *loaders, i32 stage);
void StagePicture_Request(SelectLoaders *loaders, i32 stage);
void StagePicture_Draw(StagePicture *stage); // fills the screen
