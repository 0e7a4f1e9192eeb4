// Large pictures that menus load while the player browses: faces of fighters, stages, backgrounds.
//
// Each has a buffer for the file and one for its unpacked textures. Players replace disc files, so both are compared
// with the buffers first: a picture that doesn't fit isn't shown.
//
//     MenuPicture_Init(&work->face, kFaceRoom);
//     work->faceTexture = MenuPicture_Load(&work->face, kFirstFace + fighter);      // at once
//
//     MenuPicture_Request(&work->face, kFirstFace + fighter);                       // or in the background
//     if (File_UpdateRequests())
//         work->faceTexture = MenuPicture_Unpack(&work->face);
//
//     MenuPicture_Term(&work->face);
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct TexSet;

struct MenuPictureRoom {
    i32 file, textures; // in bytes
};
constexpr MenuPictureRoom kFaceRoom = {92160, 133120};
constexpr MenuPictureRoom kStageRoom = {243712, 274432};

constexpr i32 kFirstFace = 1820; // the disc files, by fighter
constexpr i32 kFirstStagePicture = 1721;

struct MenuPicture {
    Ref<u8> packed;
    Ref<u8> unpacked;
    MenuPictureRoom room;
    i32 file; // that was asked for last; 0 when it doesn't fit
};

void MenuPicture_Init(MenuPicture *picture, const MenuPictureRoom &room);

// Whatever is still being read for it is called off.
void MenuPicture_Term(MenuPicture *picture);

// These return null, and say so, when the file is missing, damaged or too large.
TexSet *MenuPicture_Load(MenuPicture *picture, i32 file);
TexSet *MenuPicture_Unpack(MenuPicture *picture);

// Joins the queue of files. Call File_CancelRequests first when it takes the place of an earlier request.
void MenuPicture_Request(MenuPicture *picture, i32 file);
