// The list of wishes, and all that is drawn over the scene.
#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/wish/confirm.h"
#include "modes/wish/scene.h"
#include "modes/wish/wish.h"

namespace {

constexpr const char *kPlateClip = "mc_menu_plate_%d";

i32 wrap(i32 place)
{
    // The count is added because a remainder keeps its sign in C++: of 4 wishes, place -1 gives 3
    // and place 5 gives 1.
    const i32 count = Qorin_GetKind().wishes;
    return (place + count) % count;
}

void scroll(i32 step)
{
    gQorin->first = wrap(gQorin->first + step);
    // The wish that has just lost its plate, counted from the new first. Of 7 wishes with first at
    // 2, a step down makes first 3 and outgoing 2; a step up makes first 1 and outgoing 5, which
    // was on the fourth plate.
    gQorin->outgoing = step > 0 ? wrap(gQorin->first - 1) : wrap(gQorin->first + QorinWork::kPlates);
    Flash_GotoLabel(&gQorin->player, step > 0 ? "fl_list_up" : "fl_list_down", 1);
}

// The plates that come and go stay between the list's edges.
constexpr ClipWindow kList = {0, 512, 106, 286};

void drawPlate(i32 plate, i32 place)
{
    FlashPlayer *player = &gQorin->player;
    const QorinWishRow &wish = Qorin_GetWish(place);
    const ClipName name = Clip_Number(kPlateClip, plate + 1);
    Clip_SetCell(player, name.text, "mc_icon_play", Qorin_GetIcon(wish, gQorin->items));
    const FlashClipRef icon = Clip_Find(player, name.text, "mc_icon_play");
    Clip_SetWindow(player, &icon, &kList);
    const FlashClipRef clip = Clip_Find(player, nullptr, name.text);
    Clip_SetWindow(player, &clip, &kList);
    Flash_ClipSetColor(player, &clip, Qorin_IsOwned(wish) ? 0.5_r : 1.0_r);
    // The text rows run on through all kinds, so the kind's first wish is added, after the place
    // has been wrapped within the kind.
    Clip_SetLine(player, name.text, "mc_menu_text_off", Qorin_GetKind().firstWish + wrap(place), &gQorin->boxes[plate]);
}

void drawList()
{
    Clip_SetCell(&gQorin->player, "mc_yajirusi_up", "mc_yajirusi_icon_up", {0, 32, 32, 32});
    Clip_SetCell(&gQorin->player, "mc_yajirusi_down", "mc_yajirusi_icon_down", {32, 32, 32, 32});
    for (i32 plate = 0; plate < QorinWork::kPlates; plate++)
        drawPlate(plate, gQorin->first + plate);
    drawPlate(QorinWork::kPlates, gQorin->outgoing);
}

void openWindows()
{
    // Drawing begins before the scene is ready, so this is asked every frame; the flag lets the
    // windows open once.
    if (gQorin->flags & QorinWork::kWindowsOpened || QorinScene_GetState() != kSceneReady)
        return;
    gQorin->flags |= QorinWork::kWindowsOpened;
    IconWin_Open();
    MsgWin_Open();
}

} // namespace

const QorinWishRow &Qorin_GetWish(i32 place)
{
    return gQorin->wishes[wrap(place)];
}

void Qorin_SendPlate(const char *label)
{
    Clip_Goto(&gQorin->player, nullptr, Clip_Number(kPlateClip, gQorin->cursor + 1).text, label);
}

void Qorin_MoveCursor(i32 step)
{
    // Labels go to the plate under the cursor, so the old plate must go dark before the cursor
    // moves. At an edge the cursor stays and the list scrolls: plate 3 with step 1 would be 4.
    Qorin_SendPlate("fl_off_start");
    const i32 cursor = gQorin->cursor + step;
    if (0 <= cursor && cursor < QorinWork::kPlates)
        gQorin->cursor = cursor;
    else
        scroll(step);
    Qorin_SendPlate("fl_on_start");
    Screen_PlaySound(kScreenMove);
}

void Qorin_Draw()
{
    openWindows();
    drawList();
    // This moves the scene on as well as drawing it, so it belongs here once a frame, and before
    // the menu that lies over it.
    QorinScene_Update();
    Port_MenuPage(kPageWishes);
    Flash_Draw(&gQorin->player);
    IconWin_Draw();
    GetWin_Draw();
    MsgWin_Draw(gQorin->line);
    QorinCfm_Draw();
    Port_MenuPage(0);
}
