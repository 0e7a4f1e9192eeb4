/*
 * Writes the colour styles and the labels as one JSON text. Single values are turned into text
 * first, then joined to their names, and the members are gathered into blocks from the inside out.
 * Each block is therefore told its depth in advance, and the text put into it must already be
 * indented for that depth. Labels refer to their style by name, so the styles are written in full
 * only once.
 */
#include "text/labels/description.h"

#include "text/unicode.h"

#include <cstdio>

namespace {

using Members = std::vector<std::string>;

std::string quote(std::string_view text)
{
    std::string out = "\"";
    // The output is plain ASCII, as everything else is escaped. The code needs at most 2 + 8
    // characters and a zero, which fits in 12.
    const auto escape = [&out](u32 unit) {
        char code[12];
        std::snprintf(code, sizeof code, "\\u%04x", unit);
        out += code;
    };
    while (!text.empty()) {
        const char first = text.front();
        if (first >= ' ' && first <= '~') {
            if (first == '"' || first == '\\')
                out += '\\';
            out += first;
            text.remove_prefix(1);
            continue;
        }
        // This takes the letter off the text, so a damaged byte is written from `first`, which was
        // kept before.
        const i32 letter = Utf8_TakeLetter(&text);
        if (letter < 0x10000) {
            escape(letter < 0 ? static_cast<u8>(first) : letter); // a line's end, or a damaged byte
        } else {
            // JSON escapes have 16 bits, so larger letters become a surrogate pair. 0xD7C0 is
            // 0xD800 less the 0x40 that 0x10000 contributes: 0x1F600 gives 0xD7C0 + 0x7D = 0xD83D,
            // then 0xDC00 | 0x200 = 0xDE00.
            escape(0xD7C0 + (letter >> 10));
            escape(0xDC00 | (letter & 0x3FF));
        }
    }
    return out + '"';
}

std::string colour(i32 rgb)
{
    // 0xFF8000 becomes [255, 128, 0]. The first part isn't masked, so nothing may be set above the
    // 24 bits.
    return "[" + std::to_string(rgb >> 16) + ", " + std::to_string(rgb >> 8 & 0xFF) + ", " +
           std::to_string(rgb & 0xFF) + "]";
}

std::string pixels(i32 milli)
{
    char number[16];
    // Thousandths become pixels without trailing zeros: 1500 gives 1.5 and 2000 gives 2.
    std::snprintf(number, sizeof number, "%g", milli / 1000.0);
    return number;
}

std::string member(const char *name, const std::string &value)
{
    // The value goes in as it is, so strings must be quoted by the caller.
    return quote(name) + ": " + value;
}

std::string member(const char *name, i32 value)
{
    return member(name, std::to_string(value));
}

// An object or a list, whose members stand deeper than itself.
std::string block(const char *braces, const Members &members, u32 depth)
{
    const std::string indent(2 * depth, ' ');
    std::string out(1, braces[0]);
    // The first member is recognised by its address, not its text, since equal members may occur.
    // At depth 2 members are indented by 6 spaces and the closing brace by 4.
    for (const std::string &text : members)
        out += (&text == &members.front() ? "\n" : ",\n") + indent + "  " + text;
    return out + "\n" + indent + braces[1];
}

std::string describe(const MlColors &style)
{
    static constexpr const char *kShadows[] = {"false", "true", "\"hard\"", "\"translucent-hard\""};
    Members members = {member("top", colour(style.top)), member("bottom", colour(style.bottom))};
    // A negative colour means that the style has no middle, and the member is left out.
    if (style.middle >= 0)
        members.push_back(member("middle", colour(style.middle)));
    members.push_back(member("outline", colour(style.outline)));
    // With a negative width all that follows is left out, the shadow included.
    if (style.outlineMilli >= 0) {
        MenuTextLabel look{};
        // The lower outline and the bevel's colours are taken from what Label_Colour works out,
        // not from the style itself.
        Label_Colour(&look, style);
        members.push_back(member("outline_width", pixels(style.outlineMilli)));
        members.push_back(member("outer_outline", colour(style.outer)));
        members.push_back(member("outer_outline_width", style.outerWidth));
        if (style.bevelWidth) {
            members.push_back(member("outline_bottom", colour(look.outline_bottom)));
            members.push_back(member("bevel_width", style.bevelWidth));
            members.push_back(member("bevel_light", colour(look.bevel_light)));
            members.push_back(member("bevel_dark", colour(look.bevel_dark)));
        }
        if (style.depthMilli || style.midGradient) {
            members.push_back(member("depth", pixels(style.depthMilli)));
            members.push_back(member("mid_gradient", style.midGradient ? "true" : "false"));
        }
        // The shadow is an index from 0 to 3. The first two are written as booleans, the others as
        // strings.
        members.push_back(member("shadow", kShadows[style.shadow]));
    }
    return member(style.name, block("{}", members, 2));
}

std::string describe(const MlLabel &label)
{
    const MenuTextLabel &row = label.row;
    char hash[20];
    // The hash is a string because many JSON readers keep numbers as doubles, which can't hold all
    // 64-bit values exactly.
    std::snprintf(hash, sizeof hash, "\"%016lx\"", row.hash);
    Members members = {member("id", quote(label.id)), member("hash", hash)};
    // A label that covers only part of its texture's width also needs its x and width.
    const bool isPart = label.isCell || row.row_width != row.width;
    if (isPart)
        members.push_back(member("texture_width", row.width));
    members.push_back(member("texture_height", row.height));
    if (isPart)
        members.push_back(member("x", row.x));
    members.push_back(member("y", row.y));
    if (isPart)
        members.push_back(member("width", row.row_width));
    members.push_back(member("original", quote(row.text)));
    members.push_back(member("enabled", "true"));
    members.push_back(member("height", row.row_height));
    members.push_back(member("cap_height", row.cap_height));
    members.push_back(member("baseline", row.baseline));
    members.push_back(member("align", row.center ? "\"center\"" : "\"left\""));
    members.push_back(member("margin", row.margin));
    members.push_back(member("art_width", row.art_width));
    // A part has its texture width already, so it isn't written twice. For a whole row it is given
    // only when it differs from 512.
    if (!isPart && row.width != 512)
        members.push_back(member("texture_width", row.width));
    if (row.font_face)
        members.push_back(member("font_face", "\"battle\""));
    members.push_back(member("color_style", quote(label.style->name)));
    if (row.italic)
        members.push_back(member("italic", "true"));
    return block("{}", members, 2);
}

} // namespace

std::string Description_Read(const std::vector<MlLabel> &labels)
{
    Members styles, list;
    for (const MlColors &style : kMlColors)
        styles.push_back(describe(style));
    for (const MlLabel &label : labels)
        list.push_back(describe(label));
    // The outer object has depth 0 and its two members depth 1, which is why describe uses 2.
    return block("{}", {member("color_styles", block("{}", styles, 1)), member("labels", block("[]", list, 1))}, 0) +
           "\n";
}
