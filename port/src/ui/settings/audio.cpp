/*
 * Draws the audio tab: voice chat first, then the game's volumes and two music switches. The
 * sliders write straight into the caller's PortVideo, while the switches go through named
 * settings.
 */
#include "audio/adx.h"
#include "core/files/profile.h"
#include "gs/window/video.h"
#include "ui/overlay/state.h"
#include "ui/settings/items.h"
#include "ui/settings/tabs.h"

static void soundtrackSwitch()
{
    // Drawn for the English profile alone, as it offers the Spanish soundtrack under English text
    // and voices.
    if (Port_GameProfileLanguage() != kEnglish)
        return;
    // Without the Spanish profile the switch stays visible but greyed out, and the help says what
    // to install.
    const bool hasSpanish = Port_GameProfileAvailable(kSpanish);
    ImGui::BeginDisabled(!hasSpanish);
    Setting_Switch("Anime soundtrack", "anime_music", 0);
    ImGui::EndDisabled();
    item_help(hasSpanish ? "Applies from the next music track."
                         : "Install the Spanish game profile to use its soundtrack with English text and voices.");
}

static void musicSpeedSwitch()
{
    // Zero and negative values both show as off. The global and the saved setting change together,
    // and not before the switch is used.
    i32 follows = gPortMusicFollows > 0;
    if (Item_Switch("Music follows game speed", &follows)) {
        gPortMusicFollows = follows;
        Setting_Save("music_follows_speed", follows);
    }
    item_help(
        "When the game runs at another speed than 100%% (an online match, the Cheats tab):\noff, the music plays "
        "as it is; on, it is sped up or slowed down with the game,\nat its own pitch, as an emulator does. Spoken "
        "lines always follow the game.");
}

void Tabs_Audio(PortVideo *video)
{
    ImGui::SeparatorText(f1_text("Voice Chat"));
    voice_settings_draw();

    constexpr i32 kLoudest = 200;
    ImGui::SeparatorText(f1_text("Game Audio"));
    Item_Slider("Music", &video->music, 0, kLoudest);
    soundtrackSwitch();
    Item_Slider("Sound effects", &video->effects, 0, kLoudest);
    item_help("Hits, blasts, menu sounds. Takes effect with the next sound that starts.");
    Item_Slider("Voices", &video->voices, 0, kLoudest);
    item_help("The fighters' voices in a fight and the spoken lines outside one.");
    Item_Slider("Stage sounds", &video->stageSounds, 0, kLoudest);
    item_help("A stage's background sound (wind, water) and its own effects.");
    musicSpeedSwitch();
}
