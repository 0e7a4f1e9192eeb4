/*
 * Runs the question asked before a wish is granted, with plates for grant, cancel and help.
 * Opening copies the wish; updates then turn the pad into an answer, and the caller closes the
 * window once that is not kAnswerNone. Help is dealt with inside and never reaches the caller as
 * an answer. Drawing is a separate call that also advances the animation. All of it works on
 * gQorinCfm, which lives from Init to Term.
 */
#include "modes/wish/confirm.h"

#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"

Ref<QorinCfmWork> gQorinCfm;

namespace {

constexpr const char *kPlateClip = "mc_reconfir_plate_%d";
enum Plate : i32 { kPlateGrant, kPlateCancel, kPlateHelp, kPlates };

constexpr ScreenPicture kPictures[6] = {{2, 0}, {2, 1}, {2, 2}, {3, 0}, {2, 3}, {3, 1}};

FlashPlayer *player()
{
    return &gQorinCfm->player;
}

void sendPlate(const char *label)
{
    Clip_Goto(player(), nullptr, Clip_Number(kPlateClip, gQorinCfm->cursor + 1).text, label);
}

void moveCursor(i32 plate)
{
    sendPlate("fl_off_start");
    gQorinCfm->cursor = plate;
    sendPlate("fl_on_start");
}

// A wish already owned cannot be granted again, and there is help for items alone. A closed plate
// still takes the cursor, but choose() refuses it and it is drawn at half colour.
bool isOpen(i32 plate)
{
    if (plate == kPlateGrant)
        return !Qorin_IsOwned(gQorinCfm->wish);
    return plate == kPlateCancel || gQorinCfm->wish.type == kWishItem;
}

QorinAnswer choose()
{
    sendPlate("fl_ok");
    if (!isOpen(gQorinCfm->cursor)) {
        Screen_PlaySound(kScreenRefused);
        return kAnswerNone;
    }
    Screen_PlaySound(kScreenConfirm);
    // The first two plates have the values of kAnswerGrant and kAnswerCancel, so the cursor itself
    // is the answer; reordering either enum breaks this.
    if (gQorinCfm->cursor != kPlateHelp)
        return static_cast<QorinAnswer>(gQorinCfm->cursor);
    gQorinCfm->showsHelp = 1;
    ItemHelp_Open();
    return kAnswerNone;
}

void closeHelp()
{
    gQorinCfm->showsHelp = 0;
    ItemHelp_Close();
}

} // namespace

void QorinCfm_Init(const void *resource)
{
    gQorinCfm = Heap_New<QorinCfmWork>();
    Screen_BindPictures(resource, kPictures, 6, gQorinCfm->textures);
    Flash_Create(player(), Archive_GetEntry(resource, 1), gQorinCfm->textures);
    Flash_Play(player(), 1);
    ItemHelp_Init(Archive_GetEntry(resource, 4));
}

void QorinCfm_Term()
{
    ItemHelp_Term();
    Flash_Destroy(player());
    Heap_Free(gQorinCfm);
    gQorinCfm = nullptr;
}

void QorinCfm_Open(const QorinWishRow &wish)
{
    gQorinCfm->wish = wish;
    // With the cursor on cancel, a cross pressed at once grants nothing.
    moveCursor(kPlateCancel);
    Flash_GotoLabel(player(), "fl_window_in", 1);
}

QorinAnswer QorinCfm_Update()
{
    const PadState &pad = gPad[0];
    if (gQorinCfm->showsHelp) {
        if (pad.gamePressed & (kGameCross | kGameTriangle))
            closeHelp();
        // The press that closes the help ends here, so the same cross does not also choose a
        // plate.
        return kAnswerNone;
    }
    const i32 step = pad.gameRepeat & kGameUp ? -1 : pad.gameRepeat & kGameDown ? 1 : 0;
    if (step) {
        // Wraps at both ends: up from plate 0 gives (0 - 1 + 3) % 3 = 2.
        moveCursor((gQorinCfm->cursor + step + kPlates) % kPlates);
        Screen_PlaySound(kScreenMove);
    } else if (pad.gamePressed & kGameTriangle) {
        Screen_PlaySound(kScreenCancel);
        return kAnswerCancel;
    } else if (pad.gamePressed & kGameCross) {
        return choose();
    }
    return kAnswerNone;
}

void QorinCfm_Draw()
{
    constexpr i32 kWidth = 256, kHeight = 32;
    Flash_Advance(player());
    for (i32 plate = 0; plate < kPlates; plate++) {
        const ClipName name = Clip_Number(kPlateClip, plate + 1);
        Clip_SetText(player(), name.text, "mc_reconfir_text", {0, plate * kHeight, kWidth, kHeight});
        Clip_SetColor(player(), nullptr, name.text, isOpen(plate) ? 1.0_r : 0.5_r);
    }
    Flash_Draw(player());
    if (gQorinCfm->wish.type == kWishItem)
        ItemHelp_Draw(gQorinCfm->wish.id - 1);
}

void QorinCfm_Close()
{
    Flash_GotoLabel(player(), "fl_window_out", 1);
}
