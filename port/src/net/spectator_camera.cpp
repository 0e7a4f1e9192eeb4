/*
 * Keeps the spectator's camera settings within their ranges, clamping both on reading and on
 * saving. Mode and target are written out at once, while the setters for speed and zoom save the
 * value without calling Port_SettingsWrite. A new mode or a camera reset also makes the flight
 * begin anew.
 */
#include "net/spectator_camera.h"

#include "core/settings.h"
#include "net/spectator_flight.h"

#include <algorithm>

namespace {

struct Choice {
    const char *setting;
    i32 least, most, fallback;

    i32 read() const { return std::clamp(Port_Setting(setting, fallback), least, most); }
    void write(i32 value) const { Port_SettingSave(setting, std::clamp(value, least, most)); }
};

constexpr Choice kTarget = {"spectator_target", 0, 9, 0};
constexpr Choice kSpeed = {"spectator_speed", 25, 400, 100};
constexpr Choice kZoom = {"spectator_zoom", 100, 300, 100};

} // namespace

// Older settings only know whether there is a camera.
static Choice mode()
{
    // The fallback is 1 when the older setting is on and 0 when it is off. PortSpectator_SetMode
    // saves both settings, so the two agree.
    return {"spectator_mode", 0, 3, Port_Setting("spectator_camera", 0) != 0};
}

i32 PortSpectator_Mode()
{
    return mode().read();
}

void PortSpectator_SetMode(i32 value)
{
    Port_SettingSave("spectator_camera", value != 0);
    mode().write(value);
    Port_SettingsWrite();
    SpectatorFlight_Reset();
}

i32 PortSpectator_Target()
{
    return kTarget.read();
}

void PortSpectator_SetTarget(i32 target)
{
    kTarget.write(target);
    Port_SettingsWrite();
}

i32 PortSpectator_Speed()
{
    return kSpeed.read();
}

void PortSpectator_SetSpeed(i32 percent)
{
    kSpeed.write(percent);
}

i32 PortSpectator_Zoom()
{
    return kZoom.read();
}

void PortSpectator_SetZoom(i32 percent)
{
    kZoom.write(percent);
}

void PortSpectator_ResetCamera()
{
    kZoom.write(kZoom.fallback);
    Port_SettingsWrite();
    SpectatorFlight_Reset();
}
