/*
 * Loads the faces of the player's first fighter and of a foe in the background. A request marks
 * the pair as loading; the update, polled until the file requests are done, unpacks both pictures
 * together and raises `ready`.
 */
#include "modes/ultimate/portraits.h"

#include "main/progress.h"
#include "sys/files/file.h"
#include "sys/gfx/texture_set.h"

namespace {

TexRecord *unpack(MenuPicture *picture)
{
    return TexSet_Get(MenuPicture_Unpack(picture), 0);
}

} // namespace

void UbPortraits_Init(UbPortraits *portraits)
{
    MenuPicture_Init(&portraits->player, kFaceRoom);
    MenuPicture_Init(&portraits->foe, kFaceRoom);
    portraits->loading = portraits->ready = 0;
}

void UbPortraits_Term(UbPortraits *portraits)
{
    MenuPicture_Term(&portraits->player);
    MenuPicture_Term(&portraits->foe);
}

void UbPortraits_Request(UbPortraits *portraits, i32 foe)
{
    // Takes no record, so it isn't limited to the two faces here.
    File_CancelRequests();
    MenuPicture_Request(&portraits->player, kFirstFace + gProgress->teams[0][0].fighter);
    MenuPicture_Request(&portraits->foe, kFirstFace + foe);
    portraits->loading = 1;
}

void UbPortraits_Update(UbPortraits *portraits, Ref<TexRecord> *player, Ref<TexRecord> *foe)
{
    if (!portraits->loading || !File_UpdateRequests())
        return;
    *player = unpack(&portraits->player);
    *foe = unpack(&portraits->foe);
    // Cleared so that one request is unpacked only once.
    portraits->loading = 0;
    portraits->ready = 1;
}
