// The drawing environment of the battle's display, and the passes that cut one sprite by the shape of another.
#pragma once

struct HudSprite;
struct TexSet;

void HudGfx_SetEnv();
void HudGfx_ClearAlpha(); // of the whole frame

inline void HudGfx_CallBegin(void (*begin)())
{
    begin();
}
inline void HudGfx_CallEnd(void (*end)())
{
    end();
}

// Paints only where nothing was stamped. The frame's alpha must be clear; what is painted with alpha 128 also stamps.
void HudGauge_GsBeginMask();
void HudGauge_GsEndMask();
inline void HudTeam_GsBeginMask()
{
    HudGauge_GsBeginMask();
}
inline void HudTeam_GsEndMask()
{
    HudGauge_GsEndMask();
}

// The contexts change their tasks: context 0 stamps shapes of alpha 127 and more, context 1 adds light inside them.
void HudGauge_GsBeginGlow();
void HudGauge_GsEndGlow();

// A gauge: the picture shows only where the cover doesn't lie on it.
void HudGfx_DrawCovered(const HudSprite *picture, const HudSprite *cover, const TexSet *set);

// Context 0 stamps, and context 1 paints only there.
void HudNotice_GsBeginMask();
void HudNotice_GsEndMask();

// Context 0 stamps the shapes of letters, and context 1 adds light to them.
void HudNotice_GsBeginAddAlpha();
void HudNotice_GsEndAddAlpha();
