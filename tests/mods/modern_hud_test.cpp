// The mod that draws the battle's display anew, over what the game itself goes on drawing.
#include "platform/file.h"
#include "tests/hud/hud_scene.h"
#include "tests/mods/mods_folder.h"
#include "tests/run/program.h"
#include "ui/panels.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

namespace {

// The folder comes first: the scene's first vertical blank looks into it.
class ModernHud : public ModsFolder, public HudScene {};

TEST_F(ModernHud, CombosLeaveTheNamesOfTechniquesUncovered)
{
    constexpr float kNamesEnd = 150; // those of tag-team battles, which stand lowest
    const std::filesystem::path game = kGame;
    add("modern_hud", *File_ReadWhole((game.parent_path() / "qvo/bundled-mods/modern_hud/mod.lua").c_str()));
    Mods_ReloadAsk();
    PortPanels_SetBattleActive(1);
    gBtlChars->fighters[1].combo.hits = 12;
    PortPanels_GameTick();
    PortMods_GameTick();

    const HudDrawList &list = drawn();
    const HudItem *end = list.items + list.itemCount;
    const HudItem *hits = std::find_if(list.items, end, [&](const HudItem &item) {
        return item.kind == HudItem::kText && std::string_view(list.text + item.start, item.count) == "12";
    });
    ASSERT_NE(hits, end) << find("modern_hud").status;
    EXPECT_GE(hits->y, kNamesEnd);
}

} // namespace
