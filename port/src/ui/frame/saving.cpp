// The floppy disk that shows while the game saves.
#include "speech/speech.h"
#include "ui/frame/pieces.h"
#include "ui/overlay.h"
#include "ui/overlay/pictures.h"

#include <algorithm>
#include <cmath>

// In the unit of `now`: a finished save shows the mark for at least kLeast, then it fades over
// kFade.
static constexpr u64 kLeast = 1000, kFade = 400, kLongest = 15000;

static std::atomic<i32> sSaving; // as Port_UiSaving has it
static u64 sFrom, sEnd;          // of the mark; 0: it doesn't show, it hasn't ended

void Port_UiSaving(i32 state)
{
    sSaving = state;
}

bool Saving_Runs()
{
    return sSaving >= 1;
}

// A save that never ends keeps the mark, which begins anew from time to time.
static void followSaving(u64 now)
{
    if (Saving_Runs()) {
        // The second half brings a fading mark back when another save begins. It also restarts one
        // that ran past kLongest: that branch sets sEnd, and the next call finds it set.
        if (!sFrom || sEnd) {
            sFrom = now;
            sEnd = 0;
        } else if (now - sFrom > kLongest) {
            sEnd = now;
        }
    } else if (sFrom && !sEnd) {
        const bool isDone = sSaving == 0;
        // Begun at 5000 and done at 5200, the mark stays until 6000 and is gone at 6400. Any other
        // state below 1 starts the fade at once and says nothing.
        sEnd = isDone ? std::max(sFrom + kLeast, now) : now;
        if (isDone)
            PortA11y_Say(PortA11y_Label("Saved"), 0);
    }
}

// Call it before Saving_Draw in each picture, because it moves sFrom and sEnd, from which the
// other draws.
bool Saving_Due(u64 now)
{
    followSaving(now);
    if (sEnd && now >= sEnd + kFade)
        sFrom = sEnd = 0;
    return sFrom && Overlay_GamePicture();
}

void Saving_Draw(u64 now)
{
    // Pulses between 0.4 and 1, starting at 1. Past sEnd it falls evenly, to 0.75 after 100.
    // Without the test for `now`, an end still ahead would make the unsigned difference wrap.
    const float alpha = sEnd && now >= sEnd ? 1 - static_cast<float>(now - sEnd) / kFade
                                            : 0.7F + 0.3F * std::cos(static_cast<float>(now - sFrom) * 0.006F);
    const auto colour = [&](i32 red, i32 green, i32 blue, float strength) {
        return IM_COL32(red, green, blue, static_cast<i32>(std::max(alpha, 0.0F) * strength));
    };
    const GamePicture game = Overlay_GamePicture();
    const float height = 0.055F * game.height, width = 0.78F * height, corner = 0.28F * width;
    const float right = game.right() - 0.6F * height, left = right - width;
    const float bottom = game.bottom() - 0.6F * height, top = bottom - height;

    ImDrawList *list = ImGui::GetForegroundDrawList();
    const ImVec2 outline[] = {
        {left, top}, {right - corner, top}, {right, top + corner}, {right, bottom}, {left, bottom}};
    list->AddConvexPolyFilled(outline, std::size(outline), colour(20, 24, 40, 210));
    list->AddPolyline(outline, std::size(outline), colour(255, 255, 255, 235), ImDrawFlags_Closed,
                      std::max(0.06F * height, 1.5F));
    // The strips start at 0.17, 0.36 and 0.55 of the width; the last ends at 0.65, before the cut
    // corner at 0.72.
    for (i32 i = 0; i < 3; i++) {
        const float x = left + (0.17F + 0.19F * static_cast<float>(i)) * width;
        list->AddRectFilled({x, top + 0.1F * height}, {x + 0.1F * width, top + 0.3F * height},
                            colour(255, 255, 255, 220));
    }
    list->AddRectFilled({left + 0.18F * width, top + 0.48F * height}, {right - 0.18F * width, bottom - 0.14F * height},
                        colour(245, 140, 35, 235), 0.05F * height);
}
