// The card of a ranked match, and the notice that somebody found a Zephra Ball.
#include "core/environment.h"
#include "gs/placement/aspect.h"
#include "menus/screen_texts.h"
#include "platform/clock.h"
#include "speech/speech.h"
#include "text/cut.h"
#include "ui/frame/pieces.h"
#include "ui/overlay/pictures.h"
#include "ui/overlay/state.h"
#include "ui/windows/tag_menu.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <numbers>
#include <string>

namespace {

// In milliseconds, for the card and the notice alike.
constexpr u64 kShownFor = 4200;
constexpr float kPi = std::numbers::pi_v<float>;

std::mutex sLock; // for both

struct Settlement {
    u64 time;
    i32 total, change;
    // Needed because 0 is a valid total and a valid change. It stays set; only the time ends the
    // card.
    bool isPosted;
} sSettlement;

struct BallNotice {
    char name[20];
    i32 stars; // 0: none was found yet
    // sBall is what was reported last and needs the lock. sShownBall is the copy that is drawn.
    u64 time;
} sBall, sShownBall;

struct Box {
    ImDrawList *list;
    float x, y, unit; // its corner, and what one pixel of the design is

    ImVec2 at(float dx, float dy) const { return {x + dx * unit, y + dy * unit}; }
    void text(float dx, float dy, float size, ImU32 colour, const char *text) const
    {
        Ui_Text(list, ImGui::GetFont(), size * unit, at(dx, dy), colour, text);
    }
};

constexpr char kHeading[] = "Ranked result", kChange[] = "%+d points", kTotal[] = "Total: %d points";

// The English format is also the key for its translation, which must take one integer just as it
// does. A line longer than 79 bytes is cut.
std::string fill(const char *format, i32 points)
{
    char line[80];
    std::snprintf(line, sizeof(line), PortOnline_Text(format), points);
    return line;
}

ImU32 faded(i32 red, i32 green, i32 blue, float alpha)
{
    // Only the alpha is clamped; the colours must already be from 0 to 255.
    return IM_COL32(red, green, blue, std::clamp(static_cast<i32>(alpha), 0, 255));
}

ImVec2 around(ImVec2 centre, float angle, float radius)
{
    // As y grows downwards, angles run clockwise on the screen and -kPi / 2 points up.
    return {centre.x + std::cos(angle) * radius, centre.y + std::sin(angle) * radius};
}

void zephra_ball_star(ImDrawList *list, ImVec2 centre, float radius, ImU32 colour)
{
    const float inner = radius * 0.44F;
    for (i32 i = 0; i < 5; i++) {
        // The first tip points up and the others follow at 72 degrees. Each quad spans from the
        // centre over one tip and the inner corners 36 degrees to either side, so five of them
        // close the star.
        const float angle = kPi * (-0.5F + 0.4F * static_cast<float>(i));
        list->AddQuadFilled(around(centre, angle - kPi * 0.2F, inner), around(centre, angle, radius),
                            around(centre, angle + kPi * 0.2F, inner), centre, colour);
    }
}

// One star stands in the middle and two to six stand on a ring; seven are a ring of six and one in
// the middle. From five on they are smaller so that they fit. With 0 the loop doesn't run, so
// nothing is divided by it.
void drawStars(const Box &box, ImVec2 centre, float radius, i32 count, ImU32 colour)
{
    if (count == 1)
        return zephra_ball_star(box.list, centre, 4.8F * box.unit, colour);
    const i32 ring = std::min(count, 6);
    const float size = (count < 5 ? 4.8F : 3.6F) * box.unit;
    for (i32 i = 0; i < ring; i++) {
        const float angle = kPi * (-0.5F + 2 * static_cast<float>(i) / static_cast<float>(ring));
        zephra_ball_star(box.list, around(centre, angle, radius * 0.54F), size, colour);
    }
    if (count == 7)
        zephra_ball_star(box.list, centre, size, colour);
}

void drawBall(const Box &box, float age, float entry, float alpha)
{
    const ImVec2 centre = box.at(36, 32);
    // The ball swells once while it comes in: the radius goes from 20 to 22 halfway and back to
    // 20.
    const float swing = std::sin(kPi * entry), radius = (20 + 2 * swing) * box.unit, opaque = 255 * alpha;
    box.list->AddCircleFilled(centre, radius + (6 + 3 * swing) * box.unit, faded(255, 145, 34, 55 * alpha));
    box.list->AddCircleFilled(centre, radius, faded(202, 80, 19, opaque));
    // Twelve discs, each smaller, lighter and further to the upper left than the one before, make
    // the flat circle look round. They must be drawn in this order, as each covers part of the
    // last.
    for (i32 i = 1; i <= 12; i++) {
        const float part = static_cast<float>(i) / 12;
        box.list->AddCircleFilled(
            {centre.x - 0.3F * part * radius, centre.y - 0.31F * part * radius}, (1 - 0.8F * part) * radius,
            faded(255, static_cast<i32>(133 + 110 * part), static_cast<i32>(30 + 100 * part), opaque));
    }
    box.list->AddCircle(centre, radius, faded(255, 220, 122, opaque), 0, box.unit);
    drawStars(box, centre, radius, sShownBall.stars, faded(158, 32, 20, opaque));

    constexpr float kSparkleTime = 1050;
    const float sparkle = age / kSparkleTime;
    for (i32 i = 0; i < 7 && sparkle < 1; i++) {
        // The step is a seventh of a full turn. The sparkles fly from 5 to 30 units outside the
        // ball while they shrink and fade.
        const float angle = static_cast<float>(i) * 0.897598F - 0.73F;
        zephra_ball_star(box.list, around(centre, angle, radius + (5 + 25 * sparkle) * box.unit),
                         (3.8F - 2.4F * sparkle) * box.unit, faded(255, 228, 143, (1 - sparkle) * 225 * alpha));
    }
}

} // namespace

// The text is built and spoken before the lock is taken, so the lock is held just to store the
// card. A newer result replaces one still on show.
void Port_UiRankedSettlement(i32 total, i32 change)
{
    const std::string spoken =
        std::string(PortOnline_Text(kHeading)) + ": " + fill(kChange, change) + ". " + fill(kTotal, total);
    PortA11y_Say(spoken.c_str(), 0);
    std::lock_guard lock(sLock);
    sSettlement = {Clock_Ms(), total, change, true};
}

bool Ranked_Due(u64 now)
{
    std::lock_guard lock(sLock);
    return sSettlement.isPosted && now < sSettlement.time + kShownFor && !gUi.isOpen && !TagMenu_Open();
}

void Ranked_Draw(u64 now)
{
    // Copies the card and lets go of the lock, so that a new result needn't wait for the drawing.
    sLock.lock();
    const Settlement card = sSettlement;
    sLock.unlock();

    const ImVec2 display = ImGui::GetIO().DisplaySize;
    // A card posted after `now` was read has a later time. Without the minimum the unsigned
    // difference would wrap to a huge age.
    const float age = static_cast<float>(now - std::min(now, card.time));
    const float unit = std::min(display.x / 730, display.y / 610);
    // Falls from 1 to 0 in the first 220 ms and rises again from 3830 ms to reach 1 at 4200, when
    // the card ends. At 1 the card's left side is 8 units beyond the screen's right edge; at 110
    // ms it is 0.5, squared 0.25, so 78.75 units from its resting place.
    const float slide = std::max({1 - age / 220, (age - 3830) / 370, 0.0F});
    const Box box{ImGui::GetForegroundDrawList(), display.x - 307 * unit + 315 * unit * slide * slide,
                  display.y * 0.59F, unit};
    constexpr float kWidth = 283, kHeight = 99;
    constexpr ImU32 kGold = IM_COL32(239, 186, 58, 255), kPlain = IM_COL32(240, 245, 237, 255);
    constexpr ImU32 kGain = IM_COL32(161, 232, 142, 255), kLoss = IM_COL32(255, 173, 154, 255);
    box.list->AddRectFilled(box.at(0, 0), box.at(kWidth, kHeight), IM_COL32(17, 51, 57, 244), 6 * unit);
    box.list->AddRect(box.at(0, 0), box.at(kWidth, kHeight), kGold, 6 * unit, 0, 1.4F * unit);
    box.list->AddLine(box.at(14, 31), box.at(kWidth - 14, 31), kGold, unit);

    const ImU32 colour = card.change > 0 ? kGain : card.change < 0 ? kLoss : kPlain;
    box.text(14, 9, 16, kPlain, PortOnline_Text(kHeading));
    box.text(14, 36, 25, colour, fill(kChange, card.change).c_str());
    box.text(14, 74, 15, kPlain, fill(kTotal, card.total).c_str());
}

void Port_UiZephraBallFound(const char *name, i32 stars)
{
    std::lock_guard lock(sLock);
    Text_Copy(sBall.name, sizeof(sBall.name), name);
    sBall.stars = stars;
    sBall.time = Clock_Ms();
}

// Must run before Ball_Draw, which draws from the copy taken here and doesn't lock.
bool Ball_Due(u64 now)
{
    if (gPortMenuMode || !Overlay_GamePicture())
        return false;
    if (const char *age = Port_GetTestEnv("KLX_ZEPHRA_BALL_NOTICE_TEST")) {
        // The variable's value is the age in milliseconds. The time moves along with `now`, so the
        // notice stands still at that point of its animation.
        sShownBall = {"Quillan", 4, now - static_cast<u64>(std::atoi(age))};
    } else {
        std::lock_guard lock(sLock);
        sShownBall = sBall;
    }
    // Notices with no stars are never due, which also covers the time before the first one.
    return sShownBall.stars && now < sShownBall.time + kShownFor && !gUi.isOpen;
}

void Ball_Draw(u64 now)
{
    constexpr float kMove = 480, kHeight = 64, kTextX = 83;
    const float age = static_cast<float>(now - std::min(now, sShownBall.time)), left = kShownFor - age;
    // Fast at first, then slowing: halfway through the 480 ms, eased is already 0.875.
    const float entry = std::min(age / kMove, 1.0F), eased = 1 - (1 - entry) * (1 - entry) * (1 - entry);
    // Counts down over the last 480 ms, smoothed at both ends. Ball_Due, asked with the same
    // `now`, has made sure that some time is left.
    const float exit = std::min(left / kMove, 1.0F), alpha = eased * exit * exit * (3 - 2 * exit);

    const GamePicture game = Overlay_GamePicture();
    const float unit = std::clamp(std::min(game.height / 720, game.width / 940), 0.45F, 2.5F);
    const char *title = PortOnline_Text("Zephra Ball found");
    // Measured at the size it is drawn in, then divided by the unit, since the box is laid out in
    // design pixels.
    const float titleWidth = Ui_TextSize(ImGui::GetFont(), 17 * unit, title).x / unit;
    const float nameWidth = Ui_TextSize(ImGui::GetFont(), 24 * unit, sShownBall.name).x / unit;
    // The 108 are the 83 in front of the text and 25 behind it.
    const float width = std::max(std::max(titleWidth, nameWidth) + 108, 226.0F);
    // Centred on the game's picture, not the window, and sinking 22 units into place as it comes
    // in.
    const Box box{ImGui::GetForegroundDrawList(), game.x + (game.width - width * unit) / 2,
                  game.y + 0.224F * game.height - (1 - eased) * 22 * unit, unit};

    box.list->AddRectFilled(box.at(1, 4), box.at(width + 1, kHeight + 4), faded(2, 7, 16, 134 * alpha), 14 * unit);
    box.list->AddRectFilled(box.at(0, 0), box.at(width, kHeight), faded(11, 28, 38, 243 * alpha), 14 * unit);
    box.list->AddRect(box.at(0, 0), box.at(width, kHeight), faded(244, 178, 69, 190 * alpha), 14 * unit);
    box.list->AddLine(box.at(70, 9), box.at(70, 55), faded(224, 167, 69, 100 * alpha));
    drawBall(box, age, entry, alpha);
    box.text(kTextX, 9, 17, faded(255, 207, 99, 255 * alpha), title);
    box.text(kTextX, 29, 24, faded(255, 249, 227, 255 * alpha), sShownBall.name);
    // The line shows the time left. In a box 226 wide it ends at 213 at first and at 148 after
    // half the time.
    const float end = kTextX + (width - 13 - kTextX) * left / kShownFor;
    box.list->AddLine(box.at(kTextX, kHeight - 7), box.at(end, kHeight - 7), faded(247, 165, 49, 155 * alpha), unit);
}
