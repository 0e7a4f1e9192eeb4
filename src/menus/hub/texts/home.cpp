/*
 * Writes the home screen: the global top list and the count of fighters online at the right, and
 * the menu's labels at the left. The ranked data is asked for anew on each draw, and when no
 * entries come back a line about the list's state takes their place. While Qv_IsTesting holds, the
 * list and the count come from fixed values instead of the online service, so test pictures don't
 * change with live data.
 */
#include "menus/hub/texts/text.h"

#include "core/environment.h"
#include "online/profile.h"

#include <algorithm>
#include <iterator>
#include <string_view>

namespace {

// The list's full length, and how many leading places get the brighter style.
constexpr i32 kTop = 10, kFirst = 3;

// A list to look at, for tests.
i32 makeTestList(RankedEntry *entries)
{
    constexpr const char *kNames[kTop] = {"Anvil",  "Bramble", "Cinder", "Dapple", "Ember",
                                          "Fennel", "Gravel",  "Hazel",  "Indigo", "Juniper"};
    for (i32 i = 0; i < kTop; i++) {
        // Ratings fall from 1876 to 1453, and the orbs run from 0 to 7 and start over, so the list
        // shows an entry without an orb as well as every orb count.
        entries[i] = {.name = {}, .rating = 1876 - 47 * i, .wins = 0, .losses = 0, .zephraBalls = i % 8};
        std::snprintf(entries[i].name, sizeof entries[i].name, "%s", kNames[i]);
    }
    return kTop;
}

// Fills entries, which must have room for kTop, and returns how many are valid. A test gets the
// made-up list only for the "most-wanted" preview, and otherwise an empty one.
i32 getTopTen(RankedEntry *entries)
{
    const char *preview = Port_GetEnv("KLX_RENDER_QVO");
    if (!Qv_IsTesting())
        return Port_RankedTopTen(entries);
    return preview && std::string_view(preview) == "most-wanted" ? makeTestList(entries) : 0;
}

void drawEntry(const RankedEntry &entry, i32 place, Real left)
{
    // The two formulas meet without a gap: place 2 is at 145, place 3 at 160, and the last at 250.
    const Real middle = place < kFirst ? 115.0_r + 15.0_r * Real(place) : 160.0_r + 15.0_r * Real(place - kFirst);
    const i32 style = place < kFirst ? kTextSelected : kTextValue;
    const Real size = 0.42_r;
    HubLine number;
    std::snprintf(number.text, sizeof number.text, "%02d", place + 1);
    HubText_DrawRaw({.x = left + 12.0_r, .middle = middle, .size = size, .style = style}, number.text);
    if (entry.zephraBalls > 0)
        HubText_DrawOrb(std::min(entry.zephraBalls, 7), left + 36.0_r, middle, 12.0_r);
    HubText_DrawRaw({.x = left + 45.0_r, .middle = middle, .size = size, .room = 62.0_r, .style = style}, entry.name);
    std::snprintf(number.text, sizeof number.text, "%d", entry.rating);
    HubText_DrawRaw({.x = left + 142.0_r, .middle = middle, .size = size, .style = style, .align = kAlignRight},
                    number.text);
}

// Asked only when the list is empty. A state of 0 means still loading, a negative one a failure,
// and a positive one that the board came but has no entries.
const char *getListState()
{
    RankedView ranked;
    Port_RankedView(&ranked);
    if (Qv_IsTesting() || ranked.boardState == 0)
        return "Loading Global Top...";
    return ranked.boardState < 0 ? "Global Top unavailable" : "No ranking published yet.";
}

void drawLeaderboard(Real left)
{
    const TextPlace centre = {.x = left + 77.0_r,
                              .middle = 75.0_r,
                              .size = 0.52_r,
                              .room = 132.0_r,
                              .style = kTextLit,
                              .align = kAlignCentre};
    HubText_Draw(centre, "Most Dangerous Fighters");
    TextPlace place = centre;
    place.middle = 98.0_r;
    place.style = kTextHeading;
    HubText_Draw(place, "Global Top");

    // Not initialised: only the first count entries may be read.
    RankedEntry entries[kTop];
    const i32 count = getTopTen(entries);
    for (i32 i = 0; i < count; i++)
        drawEntry(entries[i], i, left);
    place.middle = 130.0_r;
    place.style = kTextPlain;
    if (count <= 0)
        HubText_Draw(place, getListState());
}

void drawOnlineCount(Real left)
{
    // A negative count means unknown and is written as "...", which is what tests show.
    const i32 count = Qv_IsTesting() ? -1 : Port_OnlinePresence(1);
    char text[64];
    // Ps_Copy's result is where the label ends, and the number is appended there within the
    // remaining room.
    const i32 used = Ps_Copy(text, "Fighters online: ", sizeof text);
    std::snprintf(text + used, sizeof text - static_cast<size_t>(used), count < 0 ? "..." : "%d", count);
    HubText_DrawRaw({.x = left + 77.0_r, .middle = 278.0_r, .size = 0.5_r, .room = 150.0_r, .align = kAlignCentre},
                    text);
}

} // namespace

void HomeTexts_Draw()
{
    // The right column is placed from the screen's right edge: with Ps_Left at 0 it starts at 353.
    const Real slide = Qv_GetSlide(), side = 512.0_r - Ps_Left() - 159.0_r;
    drawLeaderboard(side);
    drawOnlineCount(side);
    for (i32 row = 0; row < i32{std::size(kHomeLabels)}; row++) {
        const bool isSelected = row == sQv->homeRow;
        // The selected label follows homeGlow instead of its own row, so it moves along with the
        // highlight. The others sit 24.5 apart, row 4 at 178, and their room shrinks by 6.5 per
        // row.
        HubText_Draw({.x = slide + 24.0_r,
                      .middle = (isSelected ? sQv->homeGlow : 68.0_r + 24.5_r * Real(row)) + 12.0_r,
                      .size = isSelected ? 1.02_r : 0.94_r,
                      .room = 226.0_r - 6.5_r * Real(row),
                      .style = isSelected ? kTextLit : kTextPlain},
                     kHomeLabels[row]);
    }
}
