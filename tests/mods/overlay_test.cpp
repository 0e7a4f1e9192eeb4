// The overlay's library ends the program over numbers that it can't draw: these mods try them all.
#include "gs/backends/backend.h"
#include "tests/mods/mods_folder.h"

#include <gtest/gtest.h>
#include <imgui.h>
#include <stb_image_write.h>
#include <vector>

namespace {

// The table holds 32768 numbers, thus 16384 points. Percent signs would do harm if a name were
// taken for a format, and ImGui treats "##" in a label as the start of a hidden id. The many clips
// are never closed in equal number, and the sizes run from negative to far beyond the screen.
constexpr char kExtremes[] = R"(
local many, frames = {}, 0
for i = 1, 2 * 16384 do many[i] = i % 400 end
return { name = "%s %n##", description = "100%s", settings = {
    { id = "steps", min = 0, max = 1e300, step = 1e-300 }, { id = "wide", min = -3e38, max = 3e38 },
    { id = "half", max = 1, step = 0.25 }, { id = "on", type = "toggle", label = "%d" },
    { id = "which", type = "choice", choices = { "", "%s" }, default = 2 } },
  on_hud = function(hud)
    frames = frames + 1
    if frames == 1 then hud.band({ 5, 5, 5, 5 }, { 5, 5, 5, 5 }) else hud.path(many, -1, 8, true) end
    for i = 1, 40 do hud.clip(0, 0, 100, 100) end
    for _, size in ipairs { 0, 0.1, -5, 20000, 1e8, 12 } do
      hud.text(10, 10, "Text", -1, size, "left", { lean = 1, bottom = 5, outline = 255, fit = 1e-8 })
      hud.rect(0, 0, size, size, -1, size, size)
      hud.fill(0, 0, -size, size, -1, size)
      hud.circle(5, 5, size, -1, size)
      hud.disc(5, 5, size)
      hud.glow(5, 5, size)
      hud.clip(size, size, -size, -size)
      hud.unclip()
    end
    hud.text(1, 1, "\xFF\0\xC3", -1, 12)
    hud.image(1, 0, 0, 9, 9)
    hud.portrait(1, 0, 0, 0, 0, { face = true })
    hud.actor_anchor(1, 1, 0, 0)
    hud.unanchor()
  end }
)";

class ModsOverlay : public testing::Test {
protected:
    ModsOverlay()
    {
        ImGui::CreateContext();
        ImGuiIO &io = ImGui::GetIO();
        io.DisplaySize = {1280, 720};
        // Without a file name ImGui neither reads nor writes its window settings on disk.
        io.IniFilename = nullptr;
        // The first flag makes ImGui hand out textures through the list that frame() answers. The
        // second allows more vertices in a draw list than 16-bit indices can reach.
        io.BackendFlags |= ImGuiBackendFlags_RendererHasTextures | ImGuiBackendFlags_RendererHasVtxOffset;
        // The picture is 960 wide in a window of 1280, with 160 left free on either side: it ends
        // at 160 + 960 = 1120.
        gUiPresentX = 160;
        gUiPresentW = 960;
        gUiPresentH = 720;
    }
    ~ModsOverlay() override { ImGui::DestroyContext(); }

    // As a renderer would take it.
    template <class Draw>
    static void frame(Draw draw)
    {
        ImGui::NewFrame();
        draw();
        ImGui::Render();
        // Answers ImGui's requests in place of a graphics card: a texture to be made or updated
        // gets an id and counts as ready, one to be destroyed is reported gone.
        for (ImTextureData *texture : ImGui::GetPlatformIO().Textures) {
            const bool isGone = texture->Status == ImTextureStatus_WantDestroy;
            texture->SetTexID(isGone ? ImTextureID_Invalid : 1);
            texture->SetStatus(isGone ? ImTextureStatus_Destroyed : ImTextureStatus_OK);
        }
    }
};

TEST_F(ModsOverlay, DrawsWhateverModsAskFor)
{
    const ModsFolder mods;
    mods.add("extremes", kExtremes);
    // The script draws its band in the first frame and the long path from the second on, so one
    // round wouldn't show both.
    for (i32 i = 0; i < 3; i++) {
        Mods_Tick();
        ASSERT_STREQ(mods.find("extremes").status, "");
        frame([] {
            ModsUi_Draw();
            ImGui::SetNextWindowSize({600, 700});
            ImGui::Begin("Settings");
            ModsUi_Tab();
            ImGui::End();
        });
    }
    // Proves that the long path was really drawn and not simply left out.
    EXPECT_GT(ImGui::GetDrawData()->TotalVtxCount, 65000);
}

TEST_F(ModsOverlay, LeavesOutWhatWouldHoldUpThePicture)
{
    const ModsFolder mods;
    for (const char *drawing : {
             "for i = 1, 4000 do hud.fill(0, 0, hud.w, hud.h) end",
             "hud.path(many, -1, 100) hud.fill(0, 0, 9, 9)",
             "hud.clip(50, 50, 400, 1) for size = 50, 1200 do hud.text(0, 0, 'BDEH', -1, size) end",
         }) {
        // The id stays the same, so each script replaces the one before it, and the reload below
        // brings it in.
        mods.add("heavy", std::string("local many = {} for i = 1, 20000 do many[i] = i * 7919 % 448 end "
                                      "return { on_hud = function(hud) ") +
                              drawing + " end }");
        Mods_ReloadAsk();
        for (i32 i = 0; i < 3; i++) {
            Mods_Tick();
            frame(ModsUi_Draw);
            // A filled rectangle takes six indices, so the 4000 fills alone would come to 24000.
            EXPECT_LT(ImGui::GetDrawData()->TotalIdxCount, 10000) << drawing;
        }
    }
}

TEST_F(ModsOverlay, TakesNoMorePicturesThanMemoryCanHold)
{
    // 4096 * 4096 pixels make 64 MiB at four bytes each, so four pictures come to 256 MiB. The
    // fourth must still be read and the fifth refused.
    constexpr i32 kSide = 4096;
    const ModsFolder mods;
    mods.add("art", "return { on_hud = function(hud) "
                    "for i = 1, 5 do hud.image(klw.image(i .. '.png'), 0, 0, 9, 9) end end }");
    const std::vector<u8> pixels(kSide * kSide);
    stbi_write_png((mods.folder / "art/1.png").c_str(), kSide, kSide, 1, pixels.data(), kSide);
    // Links save writing the big file five times, while the mod still sees five pictures with
    // names of their own.
    for (const char *name : {"art/2.png", "art/3.png", "art/4.png", "art/5.png"})
        mods.folder.link(mods.folder / "art/1.png", name);
    testing::internal::CaptureStderr();
    Mods_Tick();
    frame(ModsUi_Draw);
    const std::string said = testing::internal::GetCapturedStderr(), why = " cannot be read (no memory is left";
    EXPECT_EQ(said.find("4.png" + why), said.npos);
    EXPECT_NE(said.find("5.png" + why), said.npos);
}

TEST_F(ModsOverlay, PutsUnitsOnThePicture)
{
    const ModsFolder mods;
    mods.add("whole", "return { on_hud = function(hud) hud.fill(0, 0, hud.w, hud.h, 0x11223344) end }");
    Mods_Tick();
    frame(ModsUi_Draw);
    const ImDrawList *list = ImGui::GetBackgroundDrawList();
    ASSERT_GE(list->VtxBuffer.Size, 4);
    // Mods give red in the highest byte, ImGui's vertices keep it in the lowest, so the bytes are
    // turned round.
    EXPECT_EQ(list->VtxBuffer[0].col, 0x44332211u);
    ImVec2 low = list->VtxBuffer[0].pos, high = low;
    // The corners of everything drawn must match the picture's edges, not the window's; one pixel
    // is allowed for softened edges.
    for (const ImDrawVert &vertex : list->VtxBuffer) {
        low = {std::min(low.x, vertex.pos.x), std::min(low.y, vertex.pos.y)};
        high = {std::max(high.x, vertex.pos.x), std::max(high.y, vertex.pos.y)};
    }
    EXPECT_NEAR(low.x, 160, 1);
    EXPECT_NEAR(high.x, 1120, 1);
    EXPECT_NEAR(high.y, 720, 1);
}

} // namespace
