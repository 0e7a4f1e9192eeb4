/*
 * Draws the effects tab, which edits the caller's PortVideo in place. The switches come from a
 * table and share the bit mask fxOff, where a set bit means that the effect is off. The weather
 * has a second bit for its amount, and the strengths of glow and glare are plain numbers.
 */
#include "gs/window/video.h"
#include "ui/overlay/state.h"
#include "ui/settings/items.h"
#include "ui/settings/tabs.h"

// An effect's bit in fxOff with the texts for its switch. A new entry in the table is enough to
// get a switch drawn.
struct Effect {
    GsEffect effect;
    const char *name, *help;
};
static constexpr Effect kEffects[] = {
    {kEffectOutline, "Outline", "The black line around the fighters."},
    {kEffectSeeThrough, "See-through tint", "The tint that shows a fighter behind scenery."},
    {kEffectHaze, "Depth tint", "The haze that colours distant things."},
    {kEffectGlow, "Glare and glow", "The bloom around bright things and the sky's glare."},
    {kEffectDistanceBlur, "Distance blur", "The soft focus on distant scenery."},
    {kEffectMovementBlur, "Movement blur", "The blur of the scenery while the view turns or moves fast."},
    {kEffectWeather, "Weather",
     "The drifting haze of deserts, wastelands and snow.\nA faint tint, made of big soft sprites over the whole "
     "picture: off, those stages run as fast as the\nothers (a fifth faster at 3x)."},
};

static void weatherAmount(PortVideo *video)
{
    constexpr const char *kAmounts[] = {"Full", "Light"};
    // Unlike the other bits this one doesn't turn an effect off but picks the light form, so it is
    // read without the inversion.
    i32 isLight = (video->fxOff & kEffectHalfTheWeather) != 0;
    ImGui::Indent();
    ImGui::SetNextItemWidth(8 * ImGui::GetFontSize());
    // Clears the bit and then sets it again for choice 1, "Light", leaving the other effects' bits
    // as they are.
    if (Item_Choice("Weather amount", &isLight, kAmounts))
        video->fxOff = (video->fxOff & ~kEffectHalfTheWeather) | (isLight ? kEffectHalfTheWeather : 0);
    item_help("Light: half of the haze's sprites, a thinner haze; about half of what switching it off gains.");
    ImGui::Unindent();
}

void effects_tab(PortVideo *video)
{
    for (const Effect &effect : kEffects) {
        // Inverted, because the mask holds what is off: a clear bit shows as a switch that is on.
        i32 isOn = !(video->fxOff & effect.effect);
        // The switch started from this very bit, so a change means that the bit has to flip.
        if (Item_Switch(effect.name, &isOn))
            video->fxOff ^= effect.effect;
        item_help(effect.help);
    }
    // Hidden while the weather is off. The amount's bit isn't touched then, so the earlier choice
    // is back when the weather returns.
    if (!(video->fxOff & kEffectWeather))
        weatherAmount(video);

    Item_Slider("Glow strength", &video->glow, 0, 200);
    item_help("The glow around characters and things (a Super Vantari's hair, auras).\n100%% is what the PlayStation 2 "
              "draws; the default here is 60%%.");
    Item_Slider("Glare strength", &video->glare, 0, 200);
    item_help("The glare of the sky and the stage's light.\n100%% is what the PlayStation 2 draws; the default here is "
              "60%%.");
    Item_Switch("Sharp stage blur", &video->sharpBlur);
    item_help("On: the stage's blur keeps the detail of the internal resolution (crisper, as other\nemulators show it "
              "upscaled). Off: as soft as the PlayStation 2 draws it. No difference at 1x.");
}
