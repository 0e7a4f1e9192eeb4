// Short texts that others post: the notice, the banner and the line of the updater.
#include "menus/screen_texts.h"
#include "online/update.h"
#include "platform/clock.h"
#include "speech/speech.h"
#include "text/cut.h"
#include "ui/frame/pieces.h"
#include "ui/overlay/pictures.h"
#include "ui/overlay/state.h"
#include "ui/overlay/style.h"
#include "ui/windows/tag_menu.h"
#include "ui/windows/updates.h"

#include <mutex>
#include <utility>

namespace {

constexpr i32 kTextSize = 256;

std::mutex sLock; // for both

struct Notice {
    char text[kTextSize];
    u64 shownFor; // from the next picture on; 0 once that has begun
    u64 until;
} sNotice;

struct Banner {
    char text[kTextSize];
    u64 until; // 0: until it is taken away
} sBanner;

char sUpdateLine[kTextSize];

} // namespace

void Notice_Show(const char *text, u64 milliseconds)
{
    std::lock_guard lock(sLock);
    Text_Copy(sNotice.text, sizeof(sNotice.text), text ? text : "");
    sNotice.shownFor = milliseconds;
}

void Port_UiNotice(const char *text)
{
    const char *shown = PortOnline_Text(text ? text : "");
    Notice_Show(shown, 6000);
    if (*shown)
        PortA11y_Say(shown, 0);
}

bool Notice_Due(u64 now)
{
    std::lock_guard lock(sLock);
    if (const u64 time = std::exchange(sNotice.shownFor, 0))
        sNotice.until = now + time;
    return sNotice.text[0] && now < sNotice.until;
}

void Notice_Draw(u64)
{
    const ImVec2 size = ImGui::GetIO().DisplaySize;
    std::lock_guard lock(sLock);
    Passive_Begin("##notice", {size.x * 0.5F, size.y * 0.12F}, {0.5F, 0.5F}, 0.85F);
    ImGui::TextUnformatted(sNotice.text);
    ImGui::End();
}

void Port_UiBanner(const char *text, i32 milliseconds)
{
    const u64 until = milliseconds > 0 ? Clock_Ms() + static_cast<u64>(milliseconds) : 0;
    std::lock_guard lock(sLock);
    if (text)
        Text_Copy(sBanner.text, sizeof(sBanner.text), PortOnline_Text(text));
    else if (!until)
        sBanner.text[0] = 0;
    sBanner.until = until;
}

bool Banner_Due(u64 now)
{
    std::lock_guard lock(sLock);
    if (sBanner.until && now >= sBanner.until)
        sBanner = {};
    return sBanner.text[0] && !TagMenu_Open();
}

void Banner_Draw(u64)
{
    constexpr ImU32 kDim = IM_COL32(0, 0, 0, 150), kBox = IM_COL32(10, 14, 40, 210);
    constexpr ImU32 kLetters = IM_COL32(255, 236, 120, 255), kOutline = IM_COL32(0, 0, 0, 230);

    const ImVec2 display = ImGui::GetIO().DisplaySize;
    // A window may be the way out of a wait.
    const bool hasWindow = gUi.isOpen || gUi.isQuitAsked;
    ImDrawList *list = hasWindow ? ImGui::GetBackgroundDrawList() : ImGui::GetForegroundDrawList();
    ImFont *font = ImGui::GetFont();
    std::lock_guard lock(sLock);
    if (!sBanner.until)
        list->AddRectFilled({0, 0}, display, kDim);

    const float size = ImGui::GetFontSize() * (display.y >= 900 ? 2.0F : 1.6F), wrap = display.x * 0.8F;
    const ImVec2 extent = Ui_TextSize(font, size, sBanner.text, wrap);
    const ImVec2 at((display.x - extent.x) / 2, (display.y - extent.y) / 2);
    list->AddRectFilled({at.x - size, at.y - size * 0.6F}, {at.x + extent.x + size, at.y + extent.y + size * 0.6F},
                        kBox, size * 0.4F);
    Ui_OutlinedText(list, font, size, at, kLetters, kOutline, 2, sBanner.text, wrap);
}

static const char *updateText(const UpdateStatus &status)
{
    constexpr const char *kReady = "New update available. Restart required.";
    if (Update_OnlineRequired())
        return status.state == kUpdateReady ? kReady
                                            : "Online play requires this update. Offline play remains available.";
    switch (status.state) {
    case kUpdateFound:
        return status.isInstallable ? "Update {version} found. Downloading automatically." : nullptr;
    case kUpdateDownloading:
    case kUpdateVerifying:
        return "Downloading update {version}: {percent}%";
    case kUpdateReady:
        return kReady;
    default:
        return nullptr;
    }
}

bool Update_LineDue(u64)
{
    if (gUi.isOpen || gUi.isUpdateAsked || !upd_menu())
        return false;
    UpdateStatus status;
    Update_Status(&status);
    const char *text = updateText(status);
    if (text)
        upd_fill(sUpdateLine, text, status.offered,
                 status.total > 0 ? static_cast<i32>(status.downloaded * 100 / status.total) : 0);
    return text;
}

void Update_LineDraw(u64)
{
    const ImVec2 size = ImGui::GetIO().DisplaySize;
    Passive_Begin("##update", {size.x * 0.5F, size.y * 0.035F}, {0.5F, 0.5F}, 0.8F);
    ImGui::TextColored(kNewsColour, "%s", sUpdateLine);
    ImGui::End();
}
