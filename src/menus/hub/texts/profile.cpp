#include "menus/hub/texts/text.h"

#include "net/session.h"
#include "online/profile.h"

void ProfileTexts_Draw()
{
    constexpr i32 kOrbs = 7;
    RankedView ranked;
    Port_RankedView(&ranked);
    HubText_DrawHeading(24.0_r, 84.0_r, "PLAYER CARD");
    HubText_DrawRow({sQv->profileRow, 110.0_r, 34.0_r}, 0, "Name", Port_NetNameGet());
    HubText_Draw({.x = 28.0_r, .middle = 178.0_r, .room = 130.0_r, .style = kTextHeading}, "Zephra Balls");
    if (ranked.state != 1) {
        return HubText_Draw({.x = 157.0_r, .middle = 226.0_r, .size = 0.54_r, .room = 250.0_r, .align = kAlignCentre},
                            ranked.state < 0 ? "Ranked service unavailable" : "Loading Ranked status...");
    }
    HubText_DrawRaw({.x = 286.0_r, .middle = 178.0_r, .room = 120.0_r, .style = kTextValue, .align = kAlignRight},
                    HubText_Fill("Collection: %d/7", ranked.zephraBalls).text);
    for (i32 i = 0; i < kOrbs; i++)
        HubText_DrawOrb(i < ranked.zephraBalls ? i + 1 : 0, 46.0_r + 37.0_r * Real(i), 220.0_r, 34.0_r);
    HubText_Draw({.x = 157.0_r, .middle = 266.0_r, .size = 0.5_r, .room = 260.0_r, .align = kAlignCentre},
                 "Find them in Ranked and Quick Match.");
}

void NameTexts_Draw()
{
    ProfileTexts_Draw();
    Ps_Panel(kPicPanel, {78.0_r, 56.0_r, 434.0_r, 344.0_r}, kOpaque);
    HubText_Draw({.x = 256.0_r, .middle = 74.0_r, .room = 320.0_r, .style = kTextHeading, .align = kAlignCentre},
                 "TYPE YOUR NAME");
    HubText_DrawTyped({.x = 256.0_r,
                       .middle = 106.0_r,
                       .size = 1.22_r,
                       .room = 320.0_r,
                       .style = kTextSelected,
                       .align = kAlignCentre},
                      sQv->name);
    Qv_Keypad(94.0_r, 134.0_r, kNameKeypads[sQv->keyPage], 34.0_r);
}
