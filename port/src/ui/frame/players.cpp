// Who plays and who watches an online match.
#include "gs/draw/primitives.h"
#include "gs/placement/aspect.h"
#include "net/session.h"
#include "text/cut.h"
#include "ui/frame/pieces.h"
#include "ui/name_strips.h"
#include "ui/overlay/pictures.h"
#include "ui/overlay/state.h"
#include "ui/panels.h"

#include <cstdio>
#include <string>

static bool isBattle()
{
    PortPanelsState state;
    return PortPanels_Read(&state) && state.valid;
}

bool Plates_Due(u64)
{
    return Port_NetActive() && (Port_NetName(0)[0] || Port_NetName(1)[0]) && GsDraw_HudShown() &&
           Overlay_GamePicture() && isBattle();
}

// From the picture's edge, in the game's pixels.
static float plateInset()
{
    constexpr float kInset = 106, kMiddle = 256, kFromMiddle = 150;
    const float narrowing = Port_IsWide() ? 1333.333F / static_cast<float>(Port_AspectMilli()) : 1;
    return Port_HudLayout() == 2 ? kMiddle - kFromMiddle * narrowing : kInset * narrowing;
}

void Plates_Draw(u64)
{
    const GamePicture game = Overlay_GamePicture();
    const float down = game.height / 448, size = 15 * down, inset = plateInset() * game.width / 512;
    for (i32 side = 0; side < 2; side++) {
        const char *name = Port_NetName(side ^ Port_HudSwap());
        const float width = Ui_TextSize(ImGui::GetFont(), size, name).x;
        const float x = side ? game.right() - inset - width : game.x + inset;
        Ui_OutlinedText(ImGui::GetBackgroundDrawList(), ImGui::GetFont(), size, {x, game.y + 56 * down}, IM_COL32_WHITE,
                        IM_COL32(0, 0, 0, 220), 1.5F, name);
    }
}

bool Watchers_Due(u64)
{
    return Port_NetWatchers() > 0 && !gUi.isOpen && !(gPortMenuMode && gUiStageChoice);
}

void Watchers_Draw(u64)
{
    char line[200];
    const i32 count = Port_NetWatchers();
    std::snprintf(line, sizeof(line), f1_text("%d watching: "), count);
    std::string names = line;
    for (i32 i = 0; i < count && names.size() < sizeof(line); i++)
        names.append(i ? ", " : "").append(Port_NetWatcher(i));
    Text_Copy(line, sizeof(line), names.c_str());

    const float margin = 6 * gUi.scale;
    Passive_Begin("##watchers", {ImGui::GetIO().DisplaySize.x - margin, margin}, {1, 0}, 0.35F);
    ImGui::PushFont(nullptr, ImGui::GetStyle().FontSizeBase * 0.85F);
    ImGui::TextDisabled("%s", line);
    ImGui::PopFont();
    ImGui::End();
}
