/*
 * Turns the bonuses of a character's items into visible marks and words in a menu animation.
 * DcStatus_Calc fills a DcStatus and DcStatus_Draw passes it on to the animation, so the first has
 * to run before the second. DcStatus_DrawMarks needs no more than the bonuses.
 */
#include "modes/data_center/status.h"

#include "menus/clips.h"

namespace {

constexpr const char *kValue = "mc_status_ability_base1_%d", *kCapacity = "mc_status_ability_base2_1";
constexpr i32 kValues = 4;

void drawMarks(FlashPlayer *player, const char *value, const char *mark, i32 marks, i32 shown)
{
    // With 4 marks and 2 shown, marks 1 and 2 appear and 3 and 4 are hidden; zero or less hides
    // them all.
    for (i32 i = 1; i <= marks; i++)
        Clip_Show(player, value, Clip_Number(mark, i).text, i <= shown);
}

void drawWord(FlashPlayer *player, const char *value, i32 row)
{
    constexpr i32 kWidth = 128, kHeight = 20;
    Clip_SetCell(player, value, "mc_text_ability_1", {0, row * kHeight, kWidth, kHeight});
}

} // namespace

void DcStatus_Calc(DcStatus *status, const ItemSet *set, i32 character, const ItemTblEntry *items)
{
    ItemSet_GetBonus(set, items, &status->bonus);
    // The negation gives exactly 0 or 1.
    status->attribute = !(ChrTbl_Get(character)->kind & ChrTblEntry::kItemClass);
}

void DcStatus_Draw(const DcStatus *status, FlashPlayer *player)
{
    constexpr i32 kCapacityRow = 7;
    DcStatus_DrawMarks(&status->bonus, player);
    for (i32 i = 1; i <= kValues; i++)
        drawWord(player, Clip_Number(kValue, i).text, i);
    drawWord(player, kCapacity, kCapacityRow);
    Clip_SetTex(player, nullptr, "mc_status_attribute", status->attribute);
}

void DcStatus_DrawMarks(const ItemBonus *bonus, FlashPlayer *player)
{
    constexpr const char *kMore = "mc_status_ability_plus_%d", *kLess = "mc_status_ability_minus_%d";
    constexpr i32 kMarks = 4, kCapacityMarks = 10, kAlwaysShown = 3;
    // Three marks are lit without a bonus, so a bonus of 2 lights five of the ten.
    drawMarks(player, kCapacity, kMore, kCapacityMarks, kAlwaysShown + bonus->capacity);
    for (i32 i = 0; i < kValues; i++) {
        const ClipName value = Clip_Number(kValue, i + 1);
        drawMarks(player, value.text, kMore, kMarks, bonus->stats[i]);
        // A bonus of -2 hides the plus marks and shows two minus marks; 0 hides both kinds.
        drawMarks(player, value.text, kLess, kMarks, -bonus->stats[i]);
    }
}
