// Switches of the tag-team tests, which only a render test (KLX_RENDER_TEST) may use.
#pragma once

#include "core/environment.h"

// The name is a string literal, as for Port_GetEnv.
inline const char *TestSetting(const char *name)
{
    return Port_GetEnv("KLX_RENDER_TEST") ? Port_GetEnv(name) : nullptr;
}
