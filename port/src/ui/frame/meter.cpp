#include "core/environment.h"
#include "core/pace.h"
#include "core/settings.h"
#include "menus/screen_texts.h"
#include "net/front/view.h"
#include "net/session.h"
#include "peer/tag_lobby.h"
#include "sys/frame_rate.h"
#include "ui/frame/pieces.h"
#include "ui/overlay/state.h"

#include <cstdlib>

static constexpr ImVec4 kWarning(1, 0.8F, 0.3F, 1), kAlarm(1, 0.4F, 0.4F, 1);

static float sPictures, sSpeed; // a second; percent

static void count(u64 now)
{
    constexpr u64 kInterval = 500;
    static u64 start = now;
    static i32 pictures = 0, firstBlank = gPortLiveBlanks;

    pictures++;
    if (now < start + kInterval)
        return;
    const float seconds = static_cast<float>(now - start) / 1000;
    sPictures = static_cast<float>(pictures) / seconds;
    sSpeed = static_cast<float>(gPortLiveBlanks - firstBlank) / seconds / kBlanksPerSecond * 100;
    start = now;
    pictures = 0;
    firstBlank = gPortLiveBlanks;
}

static bool isWished()
{
    const char *wish = Port_GetEnv("KLW_METER");
    return (wish && std::atoi(wish)) || Port_Setting("meter", 0);
}

// A start can only turn it on: the player may turn it off again.
static bool &shown()
{
    static bool isShown = isWished();
    return isShown;
}

bool Meter_IsOn()
{
    return shown();
}

void Meter_Turn(bool on)
{
    shown() = on;
    Port_SettingSave("meter", on);
    Port_SettingsWrite();
}

bool Meter_Due(u64 now)
{
    count(now);
    return shown();
}

static void timingLine()
{
    NetTimingQuality timing;
    if (!Port_NetTimingStats(&timing) || timing.medianPing < 0)
        return;
    ImGui::Text(PortOnline_Text("Setup ping %d-%d ms"), timing.medianPing, timing.highPing);
    if (timing.sent) {
        ImGui::SameLine();
        ImGui::Text("(%d/%d)", timing.sent - timing.missed, timing.sent);
    }
}

static void matchLines(const PortNetStats &stats)
{
    if (stats.ping < 0)
        ImGui::TextUnformatted("ping ...");
    else
        ImGui::Text("ping %d ms%s", stats.ping, Front_Shown().isRelayed ? f1_text(" (relay)") : "");
    if (stats.window < 1)
        ImGui::TextUnformatted(f1_text("rollback off"));
    else
        ImGui::Text(f1_text("rollbacks %d/s, %.1f frames"), stats.rollbacks, stats.rollbackLength / 10.0);
    ImGui::Text(f1_text("waited %d ms/s (%d times)"), stats.waitedMs, stats.waits);
    if (stats.stall == 1)
        ImGui::TextColored(kWarning, "%s", f1_text("  the other player's game is behind"));
    else if (stats.stall == 2)
        ImGui::TextColored(kWarning, "%s", f1_text("  nothing arrived from the other player"));
    ImGui::Text(f1_text("delay %d%s, rollback up to %d"), stats.delay, stats.isDelayAutomatic ? f1_text(" (auto)") : "",
                stats.window);
    timingLine();
    if (stats.desyncAt)
        ImGui::TextColored(kAlarm, f1_text("desync since frame %d"), stats.desyncAt);
}

static void tagLine()
{
    const char *label = PortOnline_Text("server ping");
    const i32 ping = Port_TagPing();
    if (ping < 0)
        ImGui::Text("%s ...", label);
    else
        ImGui::Text("%s %d ms", label, ping);
}

void Meter_Draw(u64)
{
    Passive_Begin("##meter", {8 * gUi.scale, 8 * gUi.scale}, {0, 0}, 0.6F);
    ImGui::Text(f1_text("%.0f fps   speed %.0f%%"), sPictures, sSpeed);
    PortNetStats stats;
    if (Port_NetStats(&stats))
        matchLines(stats);
    else if (Port_TagNetwork() && !Port_TagLocalBattle())
        tagLine();
    ImGui::End();
}
