/*
 * Carries the picture, sound and font choices between the settings store, the overlay and the
 * variables that the renderer reads. Video_LoadSettings fills those variables from the environment
 * or else from the store. A change comes in through GsGpu_SetSettings, which reads the present
 * state with GsGpu_GetSettings, corrects the wanted one, applies it part by part and saves it. The
 * comparison of the two states decides which calls reach the window, so the present state has to
 * be read before anything is applied.
 */
#include "gs/window/video_settings.h"

#include "audio/adx.h"
#include "audio/volume.h"
#include "core/environment.h"
#include "core/settings.h"
#include "gs/backends/opengl/opengl.h"
#include "gs/draw/records.h"
#include "gs/frame.h"
#include "gs/placement/aspect.h"
#include "gs/texture/packs/packs.h"
#include "gs/window/video.h"
#include "gs/window/window.h"
#include "text/menu_text.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

float gsPendingScale;
float sOnlineQualityScale = -1;

namespace {

constexpr i32 kHudLayouts = 3;

// What performance mode does without.
constexpr i32 kCostlyEffects = kEffectGlow | kEffectDistanceBlur | kEffectMovementBlur | kEffectWeather;
constexpr i32 kCheapGlow = 30;

i32 sPerformanceMode;

// The environment wins over the store whenever the variable is there. Text that doesn't start with
// a number then counts as 0, not as the fallback.
i32 wanted(const char *fromEnvironment, const char *setting, i32 fallback)
{
    return fromEnvironment ? std::atoi(fromEnvironment) : Port_Setting(setting, fallback);
}

// The layouts are 0 to 2. A number from outside that range, say 3 or -1, becomes 0.
i32 knownHudLayout(i32 layout)
{
    return layout >= 0 && layout < kHudLayouts ? layout : 0;
}

// The half makes the cut to an integer round to the nearest: 0.75 becomes 75.5 and then 75.
i32 percentOf(float scale)
{
    return static_cast<i32>(scale * 100 + 0.5F);
}

// Performance mode lowers these five; the player's own values come back after it.
void enterPerformanceMode(const PortVideo &current, PortVideo *next)
{
    // These names are apart from those that save() writes. The lowered values go to "glow",
    // "glare" and so on, and would otherwise replace the player's own.
    Port_SettingSave("quality_scale_percent", percentOf(current.scale));
    Port_SettingSave("quality_fx_off", current.fxOff);
    Port_SettingSave("quality_glow", current.glow);
    Port_SettingSave("quality_glare", current.glare);
    Port_SettingSave("quality_sharp_blur", current.sharpBlur);
    // A scale below 1 stays: 4 becomes 1, but 0.5 remains 0.5. In the same way the OR keeps off
    // what the player had switched off himself.
    next->scale = std::min(current.scale, 1.0F);
    next->fxOff = current.fxOff | kCostlyEffects;
    next->glow = kCheapGlow;
    next->glare = 0;
    next->sharpBlur = 0;
}

// What the caller asked for in these five is dropped in favour of the kept values. The fallbacks
// serve a store without them: 200 percent gives scale 2, the same as Video_NormalScale gives for
// an unusable number.
void leavePerformanceMode(PortVideo *next)
{
    next->scale = static_cast<float>(Port_Setting("quality_scale_percent", 200)) / 100;
    next->fxOff = Port_Setting("quality_fx_off", 0);
    next->glow = Port_Setting("quality_glow", 60);
    next->glare = Port_Setting("quality_glare", 60);
    next->sharpBlur = Port_Setting("quality_sharp_blur", 1);
}

// The order matters for the window. A new aspect comes first, because Window_Resize computes with
// it, and fullscreen is left before the resize, because Window_Resize does nothing while the
// window is fullscreen.
void applyPicture(const PortVideo &current, const PortVideo &next)
{
    if (next.scale != current.scale) {
        gsPendingScale = next.scale;
        // A negative value means that no scale is kept for the online menus. Writing one then
        // would make GsGpu_GetSettings report it from there on in place of the real scale.
        if (sOnlineQualityScale >= 0)
            sOnlineQualityScale = next.scale;
    }
    if (next.aspectMilli != current.aspectMilli) {
        Port_SetAspectMilli(next.aspectMilli);
        GsDraw_WindowShape();
    }
    if (next.fullscreen != current.fullscreen)
        GsDraw_FullscreenSet(next.fullscreen);
    if (next.windowPercent != current.windowPercent)
        Window_Resize(next.windowPercent);
    if (next.frameSkip != current.frameSkip)
        GsDraw_FrameSkipSet(next.frameSkip);
    if (next.vsync != current.vsync) {
        GsGpu_Vsync(next.vsync);
        GsGl_Vsync(next.vsync);
    }
    // Plain variables need no comparison: setting them to the same value again changes nothing.
    gsFxOff = next.fxOff;
    gsGlowPercent = next.glow;
    gsGlarePercent = next.glare;
    gsSharpBlur = next.sharpBlur;
    sHudLayout = next.hudLayout;
    sDisplaySetting = next.display;
    sTexPackOn = next.texturePack;
    sSmooth2d = next.smooth2d;
    sPerformanceMode = next.performanceMode;
}

// One changed volume is enough to store all four and refresh the sound; without a change the
// refresh is spared.
void applySound(const PortVideo &next)
{
    if (gPortMusicPercent == next.music && gPortSePercent == next.effects && gPortVoicePercent == next.voices &&
        gPortStagePercent == next.stageSounds)
        return;
    gPortMusicPercent = next.music;
    gPortSePercent = next.effects;
    gPortVoicePercent = next.voices;
    gPortStagePercent = next.stageSounds;
    Port_AudioRefresh();
}

// Has to run before save(), which asks the text code for the ids of the menu and battle fonts
// instead of taking them from the settings.
void applyFonts(const PortVideo &next)
{
    MenuText_SetFont(next.menuFont);
    MenuText_SetBattleFont(next.battleFont);
    MenuText_SetSharedFont(next.textFont);
}

// The scale is stored twice. "scale_percent" has the exact value and "scale" a whole number
// rounded up, so 0.75 is kept as 75 and as 1.
void save(const PortVideo &video)
{
    const struct {
        const char *name;
        i32 value;
    } settings[] = {
        {"scale_percent", percentOf(video.scale)},
        {"scale", static_cast<i32>(std::ceil(video.scale))},
        {"performance_mode", video.performanceMode},
        {"window_percent", video.windowPercent},
        {"aspect_milli", video.aspectMilli},
        {"fullscreen", video.fullscreen},
        {"fx_off", video.fxOff},
        {"glow", video.glow},
        {"glare", video.glare},
        {"sharp_blur", video.sharpBlur},
        {"music", video.music},
        {"effects", video.effects},
        {"voices", video.voices},
        {"stage_sounds", video.stageSounds},
        {"display", video.display},
        {"texture_pack", video.texturePack},
        {"vsync", video.vsync},
        {"frame_skip", video.frameSkip},
        {"hud_layout", video.hudLayout},
        {"menu_font_id", MenuText_FontIdToSave()},
        {"battle_font_id", MenuText_BattleFontIdToSave()},
        {"text_font_id", MenuText_FontId(video.textFont)},
        {"smooth_2d", video.smooth2d},
    };
    for (const auto &setting : settings)
        Port_SettingSave(setting.name, setting.value);
}

} // namespace

// Not a number, infinite, zero and negative all give 2. Otherwise 0.3 becomes 0.5, 0.6 becomes
// 0.75, 2.9 becomes 2 and 12 becomes 8.
float Video_NormalScale(float scale)
{
    if (!std::isfinite(scale) || scale <= 0)
        return 2;
    if (scale < 1)
        return scale <= 0.5F ? 0.5F : 0.75F;
    return std::floor(std::min(scale, 8.0F));
}

void Video_LoadSettings()
{
    sPerformanceMode = Port_Setting("performance_mode", 0) != 0;
    gsFxOff = wanted(Port_GetEnv("KLW_FX_OFF"), "fx_off", 0) & 0xFF;
    gsGlowPercent = wanted(Port_GetEnv("KLW_GLOW"), "glow", 60);
    // Without a glare of its own, the glare follows the glow, so the glow has to be loaded first.
    gsGlarePercent = wanted(Port_GetEnv("KLW_GLARE"), "glare", gsGlowPercent);
    gsSharpBlur = wanted(Port_GetEnv("KLW_SHARP_BLUR"), "sharp_blur", 1);
    sSmooth2d = wanted(Port_GetEnv("KLW_2D_SMOOTH"), "smooth_2d", 1);
    sHudLayout = knownHudLayout(wanted(Port_GetEnv("KLW_HUD"), "hud_layout", 0));
    sTexPackOn = Port_Setting("texture_pack", 1);
    MenuText_SetFontId(Port_Setting("menu_font_id", 0));
    MenuText_SetBattleFontId(Port_Setting("battle_font_id", 0));
    MenuText_SetSharedFontId(Port_Setting("text_font_id", 0));
    Volume_LoadSettings();
}

// Reads the store each time. Until save() has run, GsGpu_SetSettings therefore still sees the old
// choice as the current one.
bool Video_WaitsForScreen()
{
    return Port_Setting("vsync", 0) != 0;
}

i32 Port_FxOff(i32 effects)
{
    return (gsFxOff & effects) != 0;
}

// A scale that is chosen but not yet taken counts as the current one. After a change from 2 to 4,
// a call before the end of the frame already reports 4, so the overlay doesn't jump back.
void GsGpu_GetSettings(PortVideo *out)
{
    *out = {
        .scale = sOnlineQualityScale >= 0 ? sOnlineQualityScale
                 : gsPendingScale != 0    ? gsPendingScale
                                          : gsScale,
        .performanceMode = sPerformanceMode,
        .windowPercent = Port_Setting("window_percent", 0),
        .aspectMilli = Port_AspectMilli(),
        .fullscreen = sFullscreen,
        .fxOff = gsFxOff,
        .glow = gsGlowPercent,
        .glare = gsGlarePercent,
        .sharpBlur = gsSharpBlur,
        .music = gPortMusicPercent,
        .effects = gPortSePercent,
        .voices = gPortVoicePercent,
        .stageSounds = gPortStagePercent,
        .display = sDisplaySetting,
        .texturePack = sTexPackOn,
        .texturePackCount = TexPack_Count(),
        .vsync = Video_WaitsForScreen(),
        .frameSkip = GsDraw_FrameSkip(),
        .hudLayout = sHudLayout,
        .menuFont = MenuText_GetFont(),
        .battleFont = MenuText_GetBattleFont(),
        .textFont = MenuText_GetSharedFont(),
        .smooth2d = sSmooth2d,
    };
}

// Works on a copy, so the caller's values stay as they were. The two performance steps run at the
// switch alone: while the mode stays on, the player may raise the scale or the glow again, and
// these pass like any other change.
void GsGpu_SetSettings(const PortVideo *in)
{
    PortVideo current, next = *in;
    GsGpu_GetSettings(&current);
    next.performanceMode = in->performanceMode != 0;
    if (next.performanceMode && !current.performanceMode)
        enterPerformanceMode(current, &next);
    else if (!next.performanceMode && current.performanceMode)
        leavePerformanceMode(&next);
    // Comes after the performance steps, since leaving the mode brings in a scale from the store
    // that needs the same correction.
    next.scale = Video_NormalScale(next.scale);
    next.fxOff &= 0xFF;
    next.texturePack = in->texturePack != 0;
    next.hudLayout = knownHudLayout(in->hudLayout);
    const i32 percent = in->windowPercent;
    next.windowPercent = percent == 50 || percent == 75 || percent == 100 ? percent : 0;

    applyPicture(current, next);
    applySound(next);
    applyFonts(next);
    save(next);
}
