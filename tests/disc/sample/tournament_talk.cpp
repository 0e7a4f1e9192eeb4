// What the tournaments' screens have in common: signs, numbers, the guides and what they say.
#include "tests/disc/archive.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/sample/tournament.h"

// Makes what several tournament screens share: the table of spoken lines, a round sign, the sheet
// of player numbers, and the guide's pictures with the movie that moves him. The talk starts from
// one row of line numbers for each tournament, which is expanded into pairs of line and text and
// then laid out as one table. The guide's textures and his movie are built apart, so both take
// hasEyes and need the same value to fit together.
const std::u16string_view kTournamentNames[kTournaments] = {u"Harbour Cup", u"Dune Cup", u"Mill Cup", u"Lantern Cup",
                                                            u"Storm Cup"};

namespace {

// The first line of each kind, by tournament.
struct Lines {
    i32 greeting, farewell, opening, firstRound, laterRounds, beforeMatch, beforeChampion, firstRemark, lastRemark,
        winner;
};
constexpr Lines kLines[kTournaments] = {
    {34, 35, 36, 37, 35, 50, 61, 62, 75, 76},           {122, 123, 125, 145, 143, 126, 137, 138, 144, 158},
    {77, 78, 80, 82, 80, 95, 106, 107, 120, 121},       {159, 160, 161, 162, 160, 175, 186, 187, 200, 201},
    {202, 203, 205, 206, 204, 219, 230, 231, 244, 245},
};

constexpr std::u16string_view kRounds[] = {u"", u"The second round!\nEight are left.",
                                           u"The semi-finals!\nOnly four are left.", u"The final!\nWho will win?",
                                           u"And now:\nthe champion himself!"};

} // namespace

// Lines that the list doesn't name keep only the byte order mark that each line starts with. A
// line has to be from 0 to count - 1, as the index isn't checked.
Bytes writeTourLines(i32 count, const std::vector<std::pair<i32, std::u16string_view>> &lines)
{
    std::vector<std::u16string> texts(static_cast<std::size_t>(count), u"\uFEFF");
    for (const auto &[line, text] : lines)
        texts[static_cast<std::size_t>(line)] += text;
    return writeTextTable({texts.begin(), texts.end()});
}

Bytes writeTourTalk()
{
    std::vector<std::pair<i32, std::u16string_view>> lines;
    for (const Lines &first : kLines) {
        lines.insert(lines.end(), {{first.greeting, u"Who will you fight as?"},
                                   {first.farewell, u"Good luck to you all!"},
                                   {first.opening, u"Welcome to the tournament!"},
                                   {first.firstRound, u"Sixteen fighters,\nand only one can win."},
                                   {first.beforeChampion, u"The champion is waiting."},
                                   {first.winner, u"What a fight!\nCongratulations!"}});
        // Three lines for each of the rounds 1 to 4. In the third row, the base 80 fills 83 to 94,
        // right up to beforeMatch at 95.
        for (i32 round = 1; round < 5; round++) {
            const i32 line = first.laterRounds + 3 * round;
            lines.insert(
                lines.end(),
                {{line, kRounds[round]}, {line + 1, u"Ready when you are."}, {line + 2, u"Take your places!"}});
        }
        for (i32 line = first.beforeMatch; line < first.beforeChampion; line++)
            lines.emplace_back(line, u"Here they come!");
        for (i32 line = first.firstRemark; line <= first.lastRemark; line++)
            lines.emplace_back(line, u"This will be a good one.");
    }
    lines.emplace_back(81, u"May the best one win!");
    for (const i32 otherFarewell : {79, 124, 204})
        lines.emplace_back(otherFarewell, u"Show us what you can do!");
    return writeTourLines(kTournamentLines, lines);
}

Canvas drawTourSign(std::u16string_view sign, Colour colour, u32 size)
{
    Canvas art = menuArt(size, size);
    // Measures are hundredths of the art's own height, not of size, so the proportions hold at any
    // size. The discs of 44 and 39 units leave a white ring 5 units wide.
    const float middle = static_cast<float>(art.width()) / 2, unit = static_cast<float>(art.height()) / 100;
    art.disc(middle, 50 * unit, 44 * unit, {255, 255, 255}).disc(middle, 50 * unit, 39 * unit, colour);
    const float letter = 56 * unit;
    art.text(middle - Canvas::textWidth(letter, sign) / 2, 70 * unit, letter, sign, {255, 255, 255});
    return finishArt(art);
}

Canvas drawPlayerNumbers(u32 width, u32 height, i32 columns, i32 cellWidth, i32 cellHeight)
{
    constexpr i32 kPlayers = 8;
    constexpr Colour kColours[] = {{224, 70, 70}, {70, 120, 230}, {60, 170, 90}, {220, 160, 40}};
    Canvas sheet(width, height);
    // Fills the cells row by row with 1P to 8P, then COM. With four columns, i = 5 puts 6P into
    // the second cell of the second row, in the colour of 2P.
    for (i32 i = 0; i <= kPlayers; i++) {
        const char16_t number[] = {static_cast<char16_t>(u'1' + i), u'P', 0};
        const std::u16string_view word = i < kPlayers ? std::u16string_view(number) : u"COM";
        const Colour colour = i < kPlayers ? kColours[i % 4] : Colour{110, 120, 140};
        const i32 x = i % columns * cellWidth, y = i / columns * cellHeight;
        // As y never falls, nothing after the first row that doesn't fit could fit either. A low
        // sheet thus ends without COM.
        if (y + cellHeight > static_cast<i32>(height))
            break;
        constexpr float kSize = 24;
        const float left =
            static_cast<float>(x) + (static_cast<float>(cellWidth) - Canvas::textWidth(kSize, word, true)) / 2;
        sheet.title(left, static_cast<float>(y + cellHeight / 2) + 9, kSize, word, {255, 255, 255}, colour, 3);
    }
    return sheet;
}

Bytes writeTourGuide(bool hasEyes)
{
    constexpr i32 kGuide = 2;
    if (hasEyes)
        return drawGuide(kGuide).write();
    TextureSet set;
    set.addPalette(drawGuideFace(kGuide));
    for (const bool closed : {false, true})
        set.addPalette(drawGuideMouth(kGuide, closed));
    return set.write();
}

Bytes writeTourGuideMovie(bool hasEyes, i32 top)
{
    constexpr i32 kFace = 0, kMouth = 1, kEyes = 2;
    constexpr i32 kLeft = 372;
    MovieClip guide = guideClip(1, kLeft, top, kFace, kEyes, kMouth);
    if (!hasEyes)
        guide.children.erase(guide.children.begin());
    guide.outside = {200, 0};
    return writeMenuMovie(
        {{kFace, kFaceWidth, kFaceHeight}, {kMouth, kPatchWidth, kPatchHeight}, {kEyes, kPatchWidth, kPatchHeight}},
        {guide}, {{.name = "fl_guide_in", .in = {guide.name}}, {.name = "fl_guide_out", .out = {guide.name}}});
}

// The signal comes at index frames, after that many fillers: 3 gives four pairs, 0 the signal
// alone. A negative count would become a huge size.
std::vector<std::pair<std::string, std::string>> signalAfter(i32 frames, const std::string &name,
                                                             const std::string &value)
{
    std::vector<std::pair<std::string, std::string>> signals(static_cast<std::size_t>(frames), {"pad", "false"});
    signals.emplace_back(name, value);
    return signals;
}

// Swaps the two places of a clip: it now rests where it leaves to, and its outside is where it
// was. A clip at x = 100 with away.x = 520 rests at 620, and -520 leads back to 100.
MovieClip leavingClip(MovieClip clip, const MovieShift &away)
{
    clip.x += away.x;
    clip.y += away.y;
    clip.outside = {-away.x, -away.y};
    return clip;
}
