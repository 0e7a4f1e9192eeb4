/*
 * Sets up what the battle's display reads, without a running battle: setup, sequence, two fighters
 * with a reserve each, and the pictures. The constructor ends by starting the menu and the
 * display, which need these records. After that, tests change the records, and run(), drawAlone()
 * or look() carries the changes to the screen.
 */
#include "tests/hud/hud_scene.h"

#include "battle/load/jobs.h"
#include "battle/sequence.h"
#include "battle/work.h"
#include "hud/hud.h"
#include "hud/menu/battle_menu.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/heap.h"
#include "tests/battle/battle_setup.h"
#include "tests/sys/drawn.h"
#include "tests/sys/game_picture.h"

HudScene::HudScene(bool onCard) : ObjectScene(onCard)
{
    constexpr i32 kBattleMenu = 6, kFirstFace = 3400;

    Battle_ClearWork();
    gCommonRes->battleMenu = static_cast<u8 *>(File_LoadSync(kBattleMenu, nullptr));
    BattleSetup_SetRule(0, kModeFree, 0, 0, 4, 1, 0);
    gBtlSeq = Heap_New<BtlSeqWork>();
    gBtlChars = Heap_New<BtlCharTable>();
    gBtlChars->fighters = Heap_New<BtlChar>(2);
    gBtlChars->count = 2;
    for (i32 side = 0; side < 2; side++) {
        // The teams are each other's reverse: whoever leads on one side is the reserve on the
        // other.
        const i32 character = side ? kCook : kSailor, other = side ? kSailor : kCook;
        setUpTeam(side, BattleSide::kHuman, {character, other});
        BattleSetupMember *reserve = BattleSide_GetMember(side, 1);
        // Faces come in pairs, one for each side, hence two files per character.
        reserve->facePicture = static_cast<u8 *>(File_LoadSync(kFirstFace + 2 * other + side, nullptr));
        BtlLoad_BindFace(reserve->facePicture);

        BtlChar &fighter = gBtlChars->fighters[side];
        fighter.actor = fighter.side = side;
        fighter.objectId = create(side, character)->id;
        fighter.memberCount = 2;
        for (i32 i = 0; i < 2; i++) {
            fighter.members[i].present = 1;
            fighter.members[i].gauge.health = fighter.members[i].gauge.maxHealth = 40000;
            fighter.members[i].gauge.maxBlast = 5 * BtlGauge::kBlastStock;
        }
    }
    BtlMenu_Init();
    Hud_Init();
    Hud_Reset();
    Hud_ShowAll(1);
}

void HudScene::setSecondsLeft(i32 seconds)
{
    constexpr i32 kOneMinute = 1; // a row of the time limits
    Battle_GetSetup()->timeLimit = kOneMinute;
    gBtlSeq->clock.secondsLeft = seconds;
}

void HudScene::run(i32 frames)
{
    // Frames are drawn even though nobody looks, because parts of the display move on only while
    // drawn.
    for (i32 i = 0; i < frames; i++) {
        Hud_PreUpdate();
        drawnBy(Hud_Draw);
    }
}

std::vector<u64> HudScene::drawAlone(u8 group)
{
    gHud->showFlags = group;
    return drawnBy(Hud_Draw);
}

Screenshot HudScene::look()
{
    // Its colours add up to 240, below the 400 that the gauge tests count as lit.
    constexpr u32 kGround = 0x80506040;
    Hud_PreUpdate();
    return drawGameFrame([] {
        Gfx_ClearScreen(0, kGround);
        Hud_Draw();
    });
}
