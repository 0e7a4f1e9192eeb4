/*
 * Gives the library's current context its font: the first known system file that exists and loads,
 * or else the built-in one.
 */
#include "ui/overlay/font.h"

#include "platform/file.h"

#include <imgui.h>

void Font_AddMain()
{
    constexpr float kSize = 18;
    // Tried from the top, so the earlier file wins where several are installed; paths of other
    // systems are passed over by the check.
    constexpr const char *kFiles[] = {
        "/usr/share/fonts/TTF/DejaVuSans.ttf",
        "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
        "/usr/share/fonts/noto/NotoSans-Regular.ttf",
        "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf",
        "/usr/share/fonts/liberation/LiberationSans-Regular.ttf",
        "C:\\Windows\\Fonts\\segoeui.ttf",
        "/System/Library/Fonts/Supplemental/Arial.ttf",
        "/System/Library/Fonts/Geneva.ttf",
    };
    ImFontAtlas *fonts = ImGui::GetIO().Fonts;
    for (const char *file : kFiles) {
        // The library ends the program over a missing file.
        if (File_Exists(file) && fonts->AddFontFromFileTTF(file, kSize))
            return;
    }
    fonts->AddFontDefault();
}
