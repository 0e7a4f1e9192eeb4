#include "speech/speech.h"

#include "speech/overlay_items.h"
#include "tests/speech/heard.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <imgui.h>

namespace {

using testing::HasSubstr;

class Speech : public testing::Test, protected SpeechLog {};

TEST_F(Speech, LongTextsAreSpokenWholeAndAgain)
{
    std::string text;
    while (text.size() < 1900)
        text += "Olé, señor, qué día tan largo y qué noche tan corta. ";
    PortA11y_Say(text.c_str(), kSayInterrupts);
    const std::string said = hear();
    const std::size_t cut = said.find("\n+ ");
    ASSERT_NE(cut, said.npos);
    EXPECT_EQ(said.substr(0, cut) + said.substr(cut + 3), text + "\n");
    EXPECT_EQ(said[cut - 1], '.');

    PortA11y_Say("Options", kSayInterrupts);
    PortA11y_Say("Ready!", 0);
    PortA11y_Say("Go", 0);
    hear();
    PortA11y_Repeat();
    EXPECT_THAT(hear(), HasSubstr("Options. Ready! Go"));
}

TEST_F(Speech, DamagedTextsEnd)
{
    PortA11y_Say((std::string(3000, '\x80') + "after all").c_str(), kSayInterrupts);
    EXPECT_THAT(hear(), HasSubstr("after all"));
}

class OverlaySpeech : public Speech {
protected:
    OverlaySpeech()
    {
        ImGui::CreateContext();
        ImGuiIO &io = ImGui::GetIO();
        io.IniFilename = nullptr;
        io.ConfigFlags |= ImGuiConfigFlags_NavEnableKeyboard;
        io.BackendFlags |= ImGuiBackendFlags_RendererHasTextures;
        io.DisplaySize = {800, 600};
        io.DeltaTime = 1.0f / 60;
    }

    ~OverlaySpeech() override { ImGui::DestroyContext(); }

    void draw(bool isOpen = true)
    {
        UiA11y_Frame(isOpen, 1);
        ImGui::NewFrame();
        if (isOpen)
            drawWindow();
        UiA11y_End();
        ImGui::Render();
    }

    std::string press(ImGuiKey key)
    {
        for (const bool isDown : {true, false}) {
            ImGui::GetIO().AddKeyEvent(key, isDown);
            draw();
            draw();
        }
        return hear();
    }

private:
    void drawWindow()
    {
        ImGui::Begin("Settings###settings");
        ImGui::Checkbox("Performance mode", &isFast);
        ImGui::Combo("Aspect ratio", &shape, "4:3\00016:9\000");
        if (ImGui::BeginTable("keys", 3)) {
            ImGui::TableNextColumn();
            ImGui::TextUnformatted("Punch");
            for (const char *key : {"K###k0", "Square###p0"}) {
                ImGui::TableNextColumn();
                ImGui::Button(key);
            }
            ImGui::EndTable();
        }
        ImGui::End();
    }

    bool isFast = false;
    i32 shape = 1;
};

TEST_F(OverlaySpeech, SaysWhatHasTheFocusAndWhatChanges)
{
    draw();
    draw();
    EXPECT_EQ(hear(), "Settings\n+ Performance mode, not checked\n");
    EXPECT_EQ(press(ImGuiKey_DownArrow), "Aspect ratio, 16:9, combo box\n");
    EXPECT_EQ(press(ImGuiKey_UpArrow), "Performance mode, not checked\n");
    EXPECT_EQ(press(ImGuiKey_Space), "checked\n");
    press(ImGuiKey_DownArrow);
    EXPECT_EQ(press(ImGuiKey_DownArrow), "Punch, K, button\n");
    EXPECT_EQ(press(ImGuiKey_RightArrow), "Punch, Square, button\n");
    draw(false);
    EXPECT_EQ(hear(), "Back to the game\n");
}

} // namespace
