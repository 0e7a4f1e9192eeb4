/*
 * Draws a three-line caption in the place of a Flash clip. KlxCostume_AttachCaption copies number,
 * count and name into a record of a small static pool and hooks KlxCostume_DrawCaption to the clip
 * with that record as its argument. The callback later works from the record alone, so the
 * caller's name need not outlive the attaching. Each line goes through KlxCostume_Line, which asks
 * for a text picture, fits it to a width and draws the outline before the letters.
 */
#include "menus/costume_caption.h"

#include "core/environment.h"
#include "core/files/profile.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "menus/text_box.h"
#include "menus/text_lines.h"
#include "sys/flash/timeline.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/port_kit.h"
#include "sys/memory.h"
#include "text/unicode.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>

namespace {

constexpr i32 kCaptions = 16;
constexpr i32 kLongestName = 96; // in 16-bit units
// With the terminator this makes 120 bytes, which must stay within kCostumeNameSize, since names
// are copied without a further length check.
constexpr u32 kMostNameBytes = 119;

CostumeCaption sCostumeCaptions[kCaptions];
u32 sCostumeCaptionStamp;

// A box that asks again gets its old record back. Otherwise the lowest stamp loses its place:
// unused records still have stamp 0 and go first, then the one attached longest ago.
CostumeCaption *takeCaption(u32 key)
{
    CostumeCaption *end = sCostumeCaptions + kCaptions;
    CostumeCaption *known = std::find_if(sCostumeCaptions, end, [key](const auto &c) { return c.key == key; });
    if (known != end)
        return known;
    return std::min_element(sCostumeCaptions, end, [](const auto &a, const auto &b) { return a.stamp < b.stamp; });
}

// Table and names come from one file, so a name that lies elsewhere is none.
bool isInTable(const TextTable *table, const char16_t *name, i32 number)
{
    constexpr i64 kLargestTable = 65536;
    // Taken in 64 bits, so that a name below the table gives a negative distance and fails the
    // test instead of wrapping to a large one.
    const i64 distance = i64{Ref(name).address()} - Ref(table).address();
    return table && name && distance >= 4 * number + 4 && distance <= kLargestTable;
}

void reportMissingName(const TextTable *table, const char16_t *name, i32 number, i32 count)
{
    static i32 sReports;
    // The variable is tested first, so only calls made under test use up the 16 reports.
    if (!Port_GetEnv("KLX_RENDER_TEST") || sReports++ >= 16)
        return;
    std::fprintf(stderr, "costume caption fallback: number=%d total=%d offset=%08X header=%08X\n", number, count,
                 Ref(name).address() - Ref(table).address(), table ? Mem_ReadU32(table) : 0);
}

bool isLetter(u32 code)
{
    // Names are converted one unit at a time, so a surrogate pair cannot be joined and both halves
    // are dropped.
    const bool surrogate = Utf16_IsHigh(code) || Utf16_IsLow(code);
    return code >= ' ' && code < 0xFFF0 && code != kByteOrderMark && !surrogate;
}

void copyName(char *out, const char16_t *name)
{
    std::string letters;
    for (i32 i = 0; i < kLongestName && name[i]; i++) {
        std::string letter;
        if (isLetter(name[i]))
            Utf8_Append(&letter, name[i]);
        // Tested before the letter is added, so no letter is cut in its middle: of three-byte
        // letters 39 fit, and the 40th would make 120 bytes.
        if (letters.size() + letter.size() > kMostNameBytes)
            break;
        letters += letter;
    }
    std::strcpy(out, letters.c_str());
}

// A wide picture is narrowed again around the side on which the menu part stands.
void narrowForWidePicture(Real *left, Real *right)
{
    const i32 aspect = Port_PageAspectMilli();
    if (!Port_MenusWide() || aspect < 1334)
        return;
    const i32 part = Port_MenuPartNow();
    Real anchor = 256.0_r;
    if (part == kPartLeft || part == kPartLeftEdge)
        anchor = 0.0_r;
    else if (part == kPartRight || part == kPartRightEdge)
        anchor = 512.0_r;
    // At an aspect of 1778 the factor is about 0.75: with the anchor 0 an edge at 100 moves to 75,
    // with 512 it moves to 203.
    const Real factor = 1333.333_r / Real(aspect);
    *left = anchor + (*left - anchor) * factor;
    *right = anchor + (*right - anchor) * factor;
}

} // namespace

void KlxCostume_AttachCaption(FlashPlayer *player, const FlashClipRef *clip, i32 number, i32 count,
                              const char16_t *name, const TextBox *box)
{
    const u32 key = Ref(box).address();
    CostumeCaption *caption = takeCaption(key);
    *caption = {.key = key, .stamp = ++sCostumeCaptionStamp, .number = number, .count = count, .name = {}};
    if (isInTable(box->table, name, number))
        copyName(caption->name, name);
    else
        reportMissingName(box->table, name, number, count);
    Flash_ClipSetFlags(player, clip, kFlashClipChildrenHidden, 1);
    // The callback gets this very record, not a copy, so it has to outlive the call; the pool is
    // static for that.
    Flash_ClipSetDrawOver(player, clip, KlxCostume_DrawCaption, caption);
}

void KlxCostume_DrawCaption(void *argument, FlashDrawState *clip)
{
    constexpr i32 kOpaque = 128;
    const auto *caption = static_cast<const CostumeCaption *>(argument);
    // Full opacity is 128: a multiplier of 0.5 with nothing added gives 64, and larger sums are
    // capped.
    const i32 alpha = std::min(i32(clip->colour.multiply[3] * 128.0_r) + clip->colour.add[3], kOpaque);
    if (alpha <= 0)
        return;

    const bool english = Port_GameProfileEnglish();
    char number[16], name[kCostumeNameSize], count[48];
    std::snprintf(number, sizeof(number), "%02d", caption->number);
    if (caption->name[0])
        std::strcpy(name, caption->name);
    else
        std::snprintf(name, sizeof(name), english ? "Costume %d" : "Traje %d", caption->number);
    std::snprintf(count, sizeof(count), english ? "COSTUME %d/%d" : "TRAJE %d/%d", caption->number, caption->count);

    const Real x = clip->matrix.tx + 24.0_r, y = clip->matrix.ty;
    constexpr u32 kSoftWhite = Ps_Rgba(248, 255, 255, 0);
    KlxCostume_Line(number, x, y + 18.0_r, 18.0_r, 42.0_r, Ps_Rgba(255, 255, 235, 0), Ps_Rgba(105, 231, 240, 0), alpha);
    KlxCostume_Line(name, x, y + 43.0_r, 10.0_r, 184.0_r, Ps_Rgba(255, 255, 243, 0), Ps_Rgba(225, 249, 248, 0), alpha);
    KlxCostume_Line(count, x, y + 61.0_r, 9.0_r, 150.0_r, kSoftWhite, kSoftWhite, alpha);
    Gfx_AddDefaultEnv();
}

void KlxCostume_Line(const char *text, Real x, Real y, Real size, Real maxWidth, u32 top, u32 bottom, i32 alpha)
{
    constexpr u32 kOutline = Ps_Rgba(10, 35, 49, 0);
    const i32 line = PortQvo_TextId(text, kLineNormal);
    if (line < 0)
        return;
    const auto fact = [line](TextLineFact which) { return Real(PortQvo_TextInfo(line, which)); };

    const Real unit = size / 1000.0_r;
    Real unitX = unit * kPsNarrow;
    Real width = unitX * fact(kLineWidth);
    // Only the width is squeezed: letters 200 wide under a limit of 184 are scaled by 0.92 and
    // keep their height.
    if (width > maxWidth) {
        unitX *= maxWidth / width;
        width = maxWidth;
    }
    // The picture has a margin beside the letters, so it starts that much further left to keep the
    // letters themselves centred.
    Real left = x - width / 2.0_r - unitX * fact(kLineMargin);
    Real right = left + unitX * fact(kLinePictureWidth);
    narrowForWidePicture(&left, &right);

    // The picture holds the letters in its upper half and their outline in the lower.
    const Real y0 = y - unit * fact(kLineBaseline), height = unit * fact(kLinePictureHeight);
    Ps_SpriteScreen(line, {left, y0, right, y0 + height}, {0.0_r, 0.5_r, 1.0_r, 1.0_r}, Ps_Tint(kOutline), alpha);
    // Larger text gets its gradient in three bands, mixed at 1/6, 1/2 and 5/6 of the way; a size
    // of 9 or less gets one even colour, halfway.
    const i32 count = size > 9.0_r ? 3 : 1;
    const Real bands(count);
    for (i32 i = 0; i < count; i++) {
        const Real from = Real(i) / bands, to = Real(i + 1) / bands;
        Ps_SpriteScreen(line, {left, y0 + height * from, right, y0 + height * to},
                        {0.0_r, from * 0.5_r, 1.0_r, to * 0.5_r},
                        Ps_Tint(Ps_Mix(top, bottom, (Real(i) + 0.5_r) / bands)), alpha);
    }
}

void KlxCostume_FixArrows(FlashPlayer *player)
{
    FlashClipRef clip;
    Flash_FindLabel(player, "mc_yajirusi_right", "mc_yajirusi_icon_right", &clip);
    Flash_ClipSetFlags(player, &clip, kFlashClipFlipU, 1);
}
