/*
 * Storage for the picture settings, with the values they start from.
 */
#include "gs/draw/settings.h"

const GsBackend *sBackend;

std::atomic<i32> gsFxOff;
i32 gsGlowPercent = 60;
i32 gsGlarePercent = 60;
i32 gsSharpBlur = 1;
i32 sSmooth2d = 1;
std::atomic<i32> sHudLayout;
i32 sTexPackOn = 1;
