// Fonts and texts of menus: letters that a font lacks or that are of another size, long texts and empty ones.
#include "sys/font/glyph.h"
#include "tests/disc/archive.h"
#include "tests/disc/fighters/fighter.h"
#include "tests/disc/other_disc.h"
#include "tests/disc/themes/entries.h"

namespace {

// Changes two fonts, the texts of the menus and the skill lists of about half the sample fighters.
// Fonts are edited in place within the boot file. Menu entries go through changeText(), which
// gives nothing back for those that are no text. Skill lists are written anew, page by page, from
// lines that begin with a mark and a pad.
constexpr i32 kBootFile = 5;

void drawFont(OtherDisc &disc, ThemeDraw &draw, i32 entry)
{
    constexpr i32 kLargest = 31;
    auto *font = disc.record<FontFile>(kBootFile, entry);
    auto *glyphs = reinterpret_cast<FontGlyph *>(reinterpret_cast<u8 *>(font) + font->glyphs.address());
    draw.set(&font->lineHeight, draw.between(8, kLargest));
    for (i32 i = 0; i < font->glyphCount; i++) {
        FontGlyph glyph = glyphs[i];
        // The mask keeps the value within five bits, which hold 0 to 31.
        glyph.width = draw.below(kLargest + 1) & 0x1F;
        glyph.height = draw.below(kLargest + 1) & 0x1F;
        glyph.paletteLow = draw.chance(50);
        glyph.paletteHigh = draw.chance(50);
        // A changed glyph is drawn for each letter but offered for one in five, so the number of
        // draws does not depend on the outcome.
        draw.set(&glyphs[i], draw.chance(20) ? glyph : glyphs[i]);
    }
    i32 count = 0; // of the letters that it has
    for (i32 i = 0; i < font->glyphCount; i++) {
        // Closes the gaps in place: count never passes i, so no letter is overwritten before it is
        // read. If the second of three is dropped, the third takes its place and count ends at 2.
        glyphs[count] = glyphs[i];
        bool isThere = true;
        draw.set(&isThere, !draw.chance(10));
        count += isThere;
    }
    // Set last, as both loops need the old count.
    font->glyphCount = count;
}

void drawLetters(ThemeDraw &draw, Bytes *text)
{
    constexpr u16 kRare[] = {'\n', 0xA0, 0x20AC, 0x3042, '<', '=', '>', '%', 0xFF10};
    constexpr std::u16string_view kTags[] = {u"<pad=X>",        u"<pad=LROTSUD>", u"<seq=X,O,,LR>",
                                             u"<col=80FF4000>", u"<col=end>",     u"<ub0>"};
    constexpr i32 kMost = 120;
    for (i32 left = draw.between(0, kMost); left > 0; left--) {
        // The cast gives both choices one type of two bytes, the size of a letter in these texts.
        text->put(draw.chance(10) ? draw.any(kRare) : static_cast<u16>(draw.between(' ', 'z')));
        if (!draw.chance(5))
            continue;
        for (const char16_t letter : draw.any(kTags))
            text->put(letter);
    }
}

// They begin with a byte order mark.
std::optional<Bytes> changeText(ThemeDraw &draw, std::span<const u8> entry)
{
    // Four bytes are the mark and one more letter, which may be the closing zero.
    if (entry.size() < 4 || entry[0] != 0xFF || entry[1] != 0xFE)
        return {};
    std::size_t end = 2;
    // Looks for a zero letter, not a zero byte: with FF FE 41 00 00 00, end stops at 4. An odd
    // last byte is not read.
    while (end + 1 < entry.size() && (entry[end] || entry[end + 1]))
        end += 2;
    Bytes text = Bytes().add(entry.data(), end);
    Bytes longer = text;
    drawLetters(draw, &longer);
    draw.set(&text, draw.chance(10) ? longer : text);
    draw.set(&text, draw.chance(3) ? Bytes().u8s({0xFF, 0xFE}) : text);
    // The copy stopped before the zero, so it is put back here, whichever text was chosen.
    return text.put(u16{0});
}

// Lines for some pads only, or for those who have a character, and as many of them as there may be.
std::u16string drawSkillPage(ThemeDraw &draw, char16_t number)
{
    constexpr i32 kMostRows = 40, kMostLines = 3;
    static constexpr std::u16string_view kPads = u"12478BDE";
    const auto line = [&draw](std::u16string_view kind) {
        std::u16string text = {u'!', draw.chance(20) ? draw.any(kPads) : u'F'};
        // A few lines get a condition of four letters between the pad and the kind, such as &037.
        if (draw.chance(5))
            text.append(u"&0").append(1, static_cast<char16_t>(draw.between('0', '9'))).append(u"7");
        return text.append(kind);
    };
    const auto letters = [&draw](i32 most) {
        std::u16string text;
        for (i32 left = draw.between(0, most); left > 0; left--)
            text += static_cast<char16_t>(draw.between(' ', 'z'));
        return text + u'\n';
    };
    const auto digit = [&draw](char16_t most) { return static_cast<char16_t>(draw.between('0', most)); };

    constexpr i32 kLongName = 40, kLongLine = 60;
    std::u16string page = line(u"$");
    page.append(1, number).append(letters(kLongName));
    // A page has at most 1 + 40 * (1 + 3) = 161 lines.
    for (i32 rows = draw.between(0, kMostRows); rows > 0; rows--) {
        page.append(line(u"*")).append(1, digit('1')).append(1, digit('5')).append(1, digit('7'));
        page.append(letters(kLongName));
        for (i32 lines = draw.between(0, kMostLines); lines > 0; lines--)
            page.append(draw.chance(80) ? line(u"#") : line(u"%0")).append(letters(kLongLine));
    }
    return page;
}

void drawSkillList(OtherDisc &disc, ThemeDraw &draw, i32 character)
{
    constexpr i32 kSkillLists = 4400;
    constexpr char16_t kLastPage = '8';
    std::u16string list = u"\xFEFF";
    // Any page may be missing, even all eight; the closing line is added regardless.
    for (char16_t page = '1'; page <= kLastPage; page++) {
        if (draw.chance(80))
            list += drawSkillPage(draw, page);
    }
    draw.set(&disc.file(kSkillLists + character), writeText(list + u"!F@\n"));
}

void drawTexts(OtherDisc &disc, ThemeDraw &draw)
{
    for (const i32 font : {1, 2})
        drawFont(disc, draw, font);
    for (const i32 id : menuArchives())
        changeEntries(&disc.file(id), [&draw](std::span<const u8> entry) { return changeText(draw, entry); });
    for (const Fighter &fighter : sampleFighters()) {
        if (draw.chance(50))
            drawSkillList(disc, draw, fighter.character);
    }
}

const DiscTheme texts("texts", drawTexts);

} // namespace
