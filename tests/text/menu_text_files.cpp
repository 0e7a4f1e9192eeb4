/*
 * Sets up a folder with everything the renderer reads and points the environment at it. Tests add
 * labels one by one, each with a line for the list and an entry in both catalogues, and write()
 * then puts all files down together. The textures here supply the hashes by which a label and its
 * picture find each other.
 */
#include "tests/text/menu_text_files.h"

#include "core/fnv_hash.h"
#include "text/pixel_hash.h"

#include <cstdio>
#include <cstdlib>

// The hash stays 0, so a test has to set that of its own texture.
MenuTextLabel plainLabel(const std::string &text)
{
    MenuTextLabel label{};
    label.width = label.row_width = 256;
    label.height = 64;
    label.row_height = 32;
    label.cap_height = 16;
    label.baseline = 24;
    label.margin = 4;
    label.width_milli = 1000;
    label.top = 0xFFFFFF;
    label.bottom = 0x8080FF;
    label.outline = label.outline_bottom = 0x102030;
    label.outline_milli = -1;
    label.text = text;
    return label;
}

// The line carries the id and not the text, which comes from the catalogues under the same id. The
// columns have a fixed order, with the second hash last. A line longer than the buffer would be
// cut and lose its line break.
std::string labelLine(const MenuTextLabel &l, const std::string &id)
{
    char line[1024];
    std::snprintf(line, sizeof(line),
                  "%016lx\t%d\t%d\t%d\t%d\t%d\t%d\t%d\t%d\t%d\t%d\t%d\t%d\t%06x\t%06x\t%06x\t%d\t%06x\t%d\t%d\t%d\t"
                  "%06x\t%d\t%06x\t%d\t%06x\t%06x\t%d\t%d\t%d\t%s\t%016lx\n",
                  l.hash, l.width, l.height, l.y, l.row_height, l.cap_height, l.baseline, l.center, l.margin,
                  l.width_milli, l.x, l.row_width, l.art_width, l.top, l.bottom, l.middle_rgb, l.has_middle, l.outline,
                  l.italic, l.outline_milli, l.outer_milli, l.outer_rgb, l.shadow, l.outline_bottom, l.bevel_milli,
                  l.bevel_light, l.bevel_dark, l.depth_milli, l.mid_gradient, l.font_face, id.c_str(), l.quick);
    return line;
}

TestTexture::TestTexture(i32 w, i32 h, u32 colour) : width(w), height(h), pixels(static_cast<u32>(w * h), colour) {}

u64 TestTexture::hash() const
{
    // Covers the bytes of the pixels only, so textures of different shape with the same pixels in
    // sequence have the same hash.
    return FnvHash_Of(pixels.data(), pixels.size() * sizeof(u32));
}

u64 TestTexture::sampledHash() const
{
    return PixelHash_OfSamples(pixels.data(), width, height);
}

MenuTextFiles::MenuTextFiles()
{
    folder.link(kSansBold, "fonts/sans.ttf");
    folder.link(kSerifBold, "fonts/serif.ttf");
    setenv("KLW_FONTS", (folder / "fonts").c_str(), 1);
    setenv("KLW_MENU_FONT", (folder / "texts").c_str(), 1);
    setenv("KLW_MENU_LANG", "de", 1);
}

void MenuTextFiles::add(const MenuTextLabel &label, const std::string &original, const std::string &text)
{
    // The catalogue grows with each label, so its size gives a new number every time. It starts
    // with the needed labels, so the first number needn't be 0.
    const std::string id = "test" + std::to_string(english.size()) + "/0/0";
    list += labelLine(label, id);
    english[id] = {original};
    translated[id] = {original, text};
}

void MenuTextFiles::write()
{
    folder.write("fonts/fonts.tsv", fonts);
    folder.write("texts/labels.tsv", list);
    folder.write("texts/translations/labels/en.json", writeCatalog("en", english));
    folder.write("texts/translations/labels/de.json", writeCatalog("de", translated));
}
