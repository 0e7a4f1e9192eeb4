/*
 * Keeps what the battle's display reports while it draws, in two globals from which the panels can
 * be filled. Values are overwritten by the latest report, while the counters of changes only rise.
 */
#include "watch/panels/feeds.h"

#include "core/pace.h"

PanelFeeds gPanelFeeds;
PanelAllies gPanelAllies[2];

// The counters and the last message stay, so a reset does not look like news.
void PanelFeeds_Reset()
{
    gPanelFeeds.timer.isSet = 0;
    for (PortPanelsShown &side : gPanelFeeds.sides) {
        side.statIcons = side.hits = 0;
        side.damage = -1;
    }
}

void Port_HudFeed(u32 kind, u32 side, i32 a, i32 b)
{
    constexpr i32 kStats = 0xF;

    // Frames that are simulated again would otherwise raise the counters twice. The side is
    // checked for the timer too, though that has only one place.
    if (side >= 2 || gPortResim)
        return;
    PortPanelsShown *shown = &gPanelFeeds.sides[side];
    switch (kind) {
    case kFeedTimer:
        gPanelFeeds.timer = {a, b, 1};
        break;
    case kFeedStatIcons:
        shown->statIcons = a & kStats;
        shown->betterStats = b & kStats;
        break;
    case kFeedHits:
        // Must compare before the new value is stored; the same number of hits again is no change.
        shown->hitChanges += shown->hits != a;
        shown->hits = a;
        break;
    case kFeedDamage:
        shown->damage = a;
        break;
    case kFeedMessage:
        shown->message = a;
        // Rises for a repeated message as well, which the number alone would not show.
        shown->messageChanges++;
        break;
    default:
        break;
    }
}

void Port_TagAllyHudReset()
{
    for (PanelAllies &allies : gPanelAllies)
        allies = {};
}

void Port_TagAllyHudFeed(u32 half, i32 viewer, u32 ally, u32 x, u32 y)
{
    constexpr u32 kWhole = 100000;

    // Negative coordinates arrive as huge unsigned numbers and are dropped here. The half is
    // checked before it is used as an index, and a full list ignores further allies until
    // Port_TagAllyHudReset.
    if (x > kWhole || y > kWhole || ally >= kPanelActors || half >= 2 || gPanelAllies[half].count >= kPanelAllies)
        return;
    PanelAllies *allies = &gPanelAllies[half];
    allies->viewer = viewer;
    allies->places[allies->count++] = {static_cast<i32>(ally), static_cast<i32>(x), static_cast<i32>(y)};
}
