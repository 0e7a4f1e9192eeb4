#include "menus/hub/texts/text.h"

#include "sys/frame_rate.h"
#include "text/cut.h"
#include "text/unicode.h"

#include <algorithm>
#include <cstring>

static constexpr size_t kLongestLine = 68; // much longer ones can't be made into pictures

void HubText_Draw(const TextPlace &place, const char *english)
{
    Ps_Align(place.align);
    Ps_Text(place.x, Ps_TextTop(place.middle, place.size), english, place.size, place.room, place.style);
    Ps_Align(kAlignLeft);
}

void HubText_DrawRaw(const TextPlace &place, const char *text)
{
    PortOnline_Raw(1);
    HubText_Draw(place, text);
    PortOnline_Raw(0);
}

// It doesn't move when the caret blinks.
void HubText_DrawTyped(const TextPlace &place, const char *typed)
{
    HubLine line;
    const auto fits = [&](std::string_view end) {
        std::snprintf(line.text, sizeof line.text, "%s_", end.data());
        return std::strlen(line.text) <= kLongestLine &&
               Ps_DrawnWidth(line.text, place.size) * kPsNarrowest <= place.room;
    };
    PortOnline_Raw(1);
    for (std::string_view end = typed; !fits(end) && !end.empty();)
        Utf8_Take(&end);
    line.text[std::strlen(line.text) - 1] = *HubText_GetCaret();
    HubText_Draw(place, line.text);
    PortOnline_Raw(0);
}

void HubText_DrawHeading(Real x, Real middle, const char *english)
{
    const TextPlace place = {.x = x, .middle = middle, .room = 250.0_r, .style = kTextHeading};
    const Real width = std::min(Ps_DrawnWidth(english, place.size), place.room);
    Ps_Pill(kPicSteel, {x - 10.0_r, middle - 10.0_r, x + width + 10.0_r, middle + 10.0_r}, kOpaque);
    HubText_Draw(place, english);
}

void HubText_DrawRow(const RowList &list, i32 row, const char *label, const char *value)
{
    constexpr Real kSize = 0.64_r, kLeft = 38.0_r, kRight = 258.0_r, kRoom = 216.0_r;
    const bool isSelected = row == list.selected;
    const Real middle = list.top + list.pitch * Real(row) + 13.0_r;
    const RowRoom rooms = Qv_ShareRoom(label, value, kSize, kRoom);
    HubText_Draw(
        {.x = kLeft, .middle = middle, .size = kSize, .room = rooms.label, .style = isSelected ? kTextLit : kTextPlain},
        label);
    HubText_DrawRaw({.x = kRight,
                     .middle = middle,
                     .size = kSize,
                     .room = rooms.value,
                     .style = isSelected ? kTextLit : kTextValue,
                     .align = kAlignRight},
                    value);
}

// A word that is too long for a line by itself goes on in the next one.
void HubText_Wrap(WrappedText *out, const char *text, Real size, Real width, i32 most)
{
    PortOnline_Raw(1);
    out->count = 0;
    std::string_view rest = text;
    while (out->count < most && !rest.empty()) {
        char *line = out->lines[out->count++];
        const auto fits = [&](size_t end) {
            Text_Copy(line, sizeof out->lines[0], rest.substr(0, end));
            return end <= kLongestLine && Ps_TextWidth(line, size) <= width;
        };
        const auto nextWord = [&](size_t end) { return std::min(rest.find(' ', end + 1), rest.size()); };
        size_t used = 0;
        while (used < rest.size() && fits(nextWord(used)))
            used = nextWord(used);
        if (!used) {
            size_t letters = 1;
            while (fits(letters + 1))
                letters++;
            used = Text_Fit(rest, letters).size();
        }
        Text_Copy(line, sizeof out->lines[0], rest.substr(0, used));
        rest.remove_prefix(std::min(rest.find_first_not_of(' ', used), rest.size()));
    }
    PortOnline_Raw(0);
}

const char *HubText_GetCaret()
{
    constexpr i32 kFrames = 16;
    return sQv->frame / kFrames % 2 ? " " : "_";
}

HubLine HubText_GetClock(const char *english, i32 frames)
{
    constexpr i32 kMinute = 60 * kBlanksPerSecond;
    return HubText_Fill(english, frames / kMinute, frames / kBlanksPerSecond % 60);
}

void HubText_DrawOrb(i32 stars, Real x, Real y, Real height)
{
    constexpr i32 kOrbs = 544;
    const Real width = height * kPsNarrow;
    Ps_Sprite(kOrbs + stars, {x - width * 0.5_r, y - height * 0.5_r, x + width * 0.5_r, y + height * 0.5_r}, kPsWhole,
              kPsNeutral, kOpaque);
}
