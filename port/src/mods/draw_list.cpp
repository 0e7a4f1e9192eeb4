/*
 * Collects what mods draw in a tick and hands it over as a whole. hud_begin empties the list being
 * built, DrawList_Add fills it, and hud_publish copies it to a second one that readers copy in
 * turn, with a sequence to tell them whether their copy is consistent. The mods' other requests
 * are built and published at the same moments, but are read directly.
 */
#include "mods/draw_list.h"

#include "core/environment.h"
#include "gs/backends/backend.h"
#include "watch/panels/published.h"

#include <algorithm>
#include <cmath>
#include <span>

// What holds while no mod asks for anything. hud_begin returns to it, so a request lasts only
// while it is repeated in each tick.
static constexpr ModRequests kNoRequests{{0, 0, 0, 0, 0, 0, 0xFFECD6FF}, 0, 0};

static HudDrawList sBuild, sHud;
static PublishSequence sHudSeq;
static ModRequests sRequestsBuild = kNoRequests, sRequests = kNoRequests;

HudDrawList &DrawList_Build()
{
    return sBuild;
}

ModRequests &DrawList_Requests()
{
    return sRequestsBuild;
}

// A picture of 1920 by 1080 is about 796 units wide. Until the size is known, 4:3 is assumed,
// about 597.
static float measureWidth()
{
    const auto width = static_cast<float>(gUiPresentW), height = static_cast<float>(gUiPresentH);
    return width > 0 && height > 0 ? kHudHeight * width / height : kHudHeight * 4 / 3;
}

void hud_begin()
{
    sBuild.width = measureWidth();
    // Only the counts go back; what lies beyond them isn't read.
    sBuild.itemCount = sBuild.textUsed = sBuild.pointsUsed = sBuild.coloursUsed = 0;
    sRequestsBuild = kNoRequests;
}

// The overlay's library ends the program over some numbers that aren't finite, which larger ones would become.
bool DrawList_Draws(const float *values, u64 count)
{
    constexpr float kFarthest = 1e9f;

    // NaN fails the comparison as well, so it is refused like infinity.
    return std::ranges::all_of(std::span(values, count), [](float value) { return std::fabs(value) < kFarthest; });
}

// Checks the item's own numbers, not the points that it refers to.
bool DrawList_Add(const HudItem &item)
{
    const float numbers[] = {item.x,    item.y,    item.a,       item.b,       item.p[0],    item.p[1],
                             item.p[2], item.p[3], item.fade[0], item.fade[1], item.fade[2], item.fade[3]};
    if (sBuild.itemCount >= HudDrawList::kItems || !DrawList_Draws(numbers, std::size(numbers)))
        return false;
    sBuild.items[sBuild.itemCount++] = item;
    return true;
}

// The counts come first and are checked before they serve as lengths: a reader may catch them in
// the middle of a change. After that only the used parts are copied.
static bool copyList(HudDrawList *to, const HudDrawList *from)
{
    copyShared(reinterpret_cast<u32 *>(to), reinterpret_cast<const u32 *>(from),
               offsetof(HudDrawList, items) / sizeof(u32));
    const auto isSane = [](i32 used, i32 room) { return used >= 0 && used <= room; };
    if (!isSane(to->itemCount, HudDrawList::kItems) || !isSane(to->textUsed, HudDrawList::kText) ||
        !isSane(to->pointsUsed, HudDrawList::kPoints) || !isSane(to->coloursUsed, HudDrawList::kPoints))
        return false;
    copyShared(to->items, from->items, static_cast<u32>(to->itemCount));
    // Rounds up to whole words: 5 characters take 2. As kText is a multiple of 4, this can't pass
    // the end.
    copyShared(reinterpret_cast<u32 *>(to->text), reinterpret_cast<const u32 *>(from->text),
               (static_cast<u32>(to->textUsed) + 3) / sizeof(u32));
    copyShared(to->points, from->points, static_cast<u32>(to->pointsUsed));
    copyShared(to->colours, from->colours, static_cast<u32>(to->coloursUsed));
    return true;
}

void hud_publish()
{
    sHudSeq.publish([] { copyList(&sHud, &sBuild); });
    sRequests = sRequestsBuild;
}

i32 Mods_HudRead(HudDrawList *list)
{
    return sHudSeq.read([list] { return copyList(list, &sHud); }) && list->itemCount > 0;
}

i32 Mods_HudActive()
{
    return sHud.itemCount > 0;
}

const ModsLook *Mods_Look()
{
    return &sRequests.look;
}

u32 Mods_HudHidden()
{
    return sRequests.hidden;
}

// Not in the state check: it draws only the first of two runs, so their pictures would have to differ.
i32 Mods_SplitScreen()
{
    return Port_GetEnv("KLW_SYNCTEST") ? 0 : sRequests.split;
}
