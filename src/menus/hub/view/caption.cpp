// The text in the message window: what the service has to say, else what is new in the lobby, else the screen's help.
#include "menus/hub/view.h"

#include "menus/screen_texts.h"
#include "menus/text_lines.h"
#include "text/cut.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string_view>
#include <utility>

namespace {

constexpr i32 kLines = 3;

// The last text laid out, kept between frames. The text, generation and page tell whether it still
// holds; the rest is the result. A count of 0 means that nothing has been laid out yet.
struct Caption {
    char text[256];
    i32 generation; // of the fonts
    Real page;      // the picture's width
    Real width;
    char lines[kLines][128];
    i32 count;
    Real scale;
};
Caption sCaption;

// Adds a word to the line; false when there is no room.
bool addWord(char *line, std::string_view word, Real scale)
{
    char longer[sizeof sCaption.lines[0]];
    const size_t used = std::strlen(line), gap = used ? 1 : 0;
    if (used + gap + word.size() >= sizeof longer)
        return false;
    std::memcpy(longer, line, used);
    // On an empty line the word overwrites this space, as gap is 0.
    longer[used] = ' ';
    std::memcpy(longer + used + gap, word.data(), word.size());
    longer[used + gap + word.size()] = 0;
    // The first word of a line is taken even when it is too wide, as a further line would give it
    // no more room.
    if (used && Ps_MsgWidthLiteral(longer, scale) > sCaption.width)
        return false;
    std::strcpy(line, longer);
    return true;
}

// Fills the lines word by word with the width in sCaption, which has to be set before. On false
// the lines keep what went in so far.
bool layOut(std::string_view text, Real scale)
{
    std::memset(sCaption.lines, 0, sizeof sCaption.lines);
    i32 line = 0;
    while (!text.empty()) {
        const size_t length = std::min(text.find(' '), text.size());
        const std::string_view word = text.substr(0, length);
        text.remove_prefix(std::min(length + 1, text.size()));
        if (word.empty() || addWord(sCaption.lines[line], word, scale))
            continue;
        // An empty line refuses a word only when the buffer is too short for it, so a new line
        // wouldn't help either.
        if (!sCaption.lines[line][0] || line == kLines - 1)
            return false;
        if (!addWord(sCaption.lines[++line], word, scale))
            return false;
    }
    sCaption.count = line + 1;
    return true;
}

// Smaller until it fits; the longest texts take the window's whole width.
void prepare(const char *text)
{
    constexpr i32 kLargest = 108, kUsual = 84, kSmallest = 60;
    const Real page = 512.0_r - 2.0_r * Ps_Left();
    const i32 generation = PortQvo_TextGeneration();
    if (sCaption.count && generation == sCaption.generation && page == sCaption.page &&
        std::strcmp(text, sCaption.text) == 0)
        return;
    Text_Copy(sCaption.text, sizeof sCaption.text, text);
    sCaption.generation = generation;
    sCaption.page = page;
    // Should no size fit, the lines of the smallest try are shown as far as they got.
    sCaption.count = kLines;
    for (i32 percent = kLargest; percent >= kSmallest; percent -= 4) {
        sCaption.scale = Real(percent) / 100.0_r;
        // With a page of 512, sizes down to 84 percent get lines of 368.64; from 80 percent on
        // they get 440.32.
        sCaption.width = page * (percent < kUsual ? 0.86_r : 0.72_r);
        if (layOut(sCaption.text, sCaption.scale))
            return;
    }
}

void drawLine(i32 line, const char *text, Real scale)
{
    Ps_MsgLiteral(Ps_Left() + 34.0_r, 344.0_r + 22.0_r * Real(line), text, scale, kOpaque);
}

// Cuts a line of the lobby where its room ends.
void fit(char *text, i32 size)
{
    const Real room = (512.0_r - 2.0_r * Ps_Left()) * 0.72_r;
    if (Ps_MsgWidthLiteral(text, 1.0_r) <= room)
        return;
    // This points into text, so the shortened line is built in cut and copied back at the end.
    std::string_view kept = text;
    char cut[224];
    do {
        kept = Text_Fit(kept, kept.size() - 1);
        std::memcpy(cut, kept.data(), kept.size());
        std::strcpy(cut + kept.size(), "...");
    } while (!kept.empty() && Ps_MsgWidthLiteral(cut, 1.0_r) > room);
    Text_Copy(text, static_cast<size_t>(size), cut);
}

// Needs at least one news entry, as it reads the last; Qv_GetCaption returns null for the news
// just in that case. The finished lines are kept, so they are filled and cut when the news change,
// not in each frame.
void drawNews()
{
    static char lines[kLines][220];
    static i32 shown = -1;
    static char newest[sizeof sQvLv.newsTexts[0]]; // another lobby may have had as many
    // The last three: of 5 entries, those from 2 on.
    const i32 count = std::min(sQvLv.newsCount, kLines), first = sQvLv.newsCount - count;
    const char *last = sQvLv.newsTexts[sQvLv.newsCount - 1];
    const bool isNew = shown != sQvLv.newsTotal || std::strcmp(newest, last) != 0;
    for (i32 i = 0; i < count && isNew; i++) {
        const char *name = sQvLv.newsNames[first + i], *text = sQvLv.newsTexts[first + i];
        if (*name)
            std::snprintf(lines[i], sizeof lines[i], "%s: %s", name, text);
        else
            Qv_LobbyLine(lines[i], sizeof lines[i], text);
        fit(lines[i], sizeof lines[i]);
    }
    shown = sQvLv.newsTotal;
    std::strcpy(newest, last);
    for (i32 i = 0; i < count; i++)
        drawLine(i, lines[i], 1.0_r);
}

} // namespace

const char *Qv_GetCaption()
{
    constexpr i32 kNewsFrames = 600; // then the help comes back: a newcomer can't do without it
    if (sQv->updateFrames > 0)
        return sQv->updateText;
    // A change of the total starts the 600 frames anew, also while another screen is open, since
    // the screen is checked afterwards.
    if (std::exchange(sQv->newsSeen, sQvLv.newsTotal) != sQvLv.newsTotal)
        sQv->newsUntil = sQv->frame + kNewsFrames;
    const bool hasNews = sQv->screen == kHubLobby && sQvLv.state == LobbyView::kOpen && !sQv->lobbyChat &&
                         sQvLv.newsCount > 0 && sQv->frame < sQv->newsUntil;
    return hasNews ? nullptr : PortText_Line(Qv_Help());
}

void Qv_DrawHelpCaption()
{
    const char *text = Qv_GetCaption();
    if (!text)
        return drawNews();
    prepare(text);
    for (i32 line = 0; line < sCaption.count; line++)
        drawLine(line, sCaption.lines[line], sCaption.scale);
}
