// Why this game can't play online.
#include "menus/hub/texts/text.h"

#include "core/files/build_identity.h"
#include "text/cut.h"

#include <algorithm>
#include <string_view>

namespace {

// Centres one line at x 256, and the text goes through PortText_Line first.
void drawLine(Real middle, const char *text, i32 style = kTextPlain)
{
    HubText_DrawRaw(
        {.x = 256.0_r, .middle = middle, .size = 0.56_r, .room = 370.0_r, .style = style, .align = kAlignCentre},
        PortText_Line(text));
}

// Which file differs, when that is known.
HubLine getDataLine()
{
    constexpr std::string_view kModified = "modified:";
    constexpr size_t kMostShown = 90;
    const std::string_view known = Port_DataFingerprintText();
    // Without the marker no files can be named, so the line only tells whether there is a
    // fingerprint text at all.
    const size_t at = known.find(kModified);
    if (at == known.npos)
        return HubText_Fill(known.empty() ? "KLX data verification has not passed."
                                          : "Your data differs from KLX W93 Rev2.");
    HubLine line = HubText_Fill("Changed: ");
    const size_t used = std::string_view(line.text).size();
    // Skips the marker and the one character after it: with "modified: a.bin,b.bin" the list
    // starts at index 10, and the line becomes "Changed: a.bin b.bin". The min keeps substr from
    // throwing when the text ends right at the marker.
    const std::string_view files = known.substr(std::min(at + kModified.size() + 1, known.size()));
    // The room is what "Changed: " has left in the buffer, and at most 91 bytes, which is 90
    // characters and the terminator.
    Text_Copy(line.text + used, std::min(sizeof line.text - used, kMostShown + 1), files);
    std::ranges::replace(line.text, ',', ' ');
    return line;
}

void drawTagReason()
{
    drawLine(124.0_r, "Unable to Connect", kTextHeading);
    drawLine(160.0_r, "Zuv Urav requires matching KLX builds");
    drawLine(180.0_r, "and the same W93 Rev2 data on every computer.");
    drawLine(212.0_r, "Game data verification has not passed.", kTextValue);
    drawLine(244.0_r, "Check your game files, then try again.");
}

void drawReason()
{
    drawLine(124.0_r, "Cannot Go Online", kTextHeading);
    drawLine(156.0_r, "Online matches are only between");
    drawLine(174.0_r, "two matching KLX W93 Rev2 builds.");
    const HubLine data = getDataLine();
    // Raw mode is on just for the line that may hold file names, and must be off again before the
    // fixed lines below.
    PortOnline_Raw(1);
    drawLine(204.0_r, data.text, kTextValue);
    PortOnline_Raw(0);
    drawLine(234.0_r, "Use this KLX build on both computers.");
    drawLine(256.0_r, "(Original KLW and other mods use different data.)", kTextDim);
}

} // namespace

void DataCheckTexts_Draw()
{
    // messageBack tells where the player came from. The join screen serves both kinds of match, so
    // there tagJoin decides as well.
    if (sQv->messageBack == kHubTag || (sQv->messageBack == kHubJoin && sQv->tagJoin))
        drawTagReason();
    else
        drawReason();
    HubText_Draw({.x = 256.0_r, .middle = 294.0_r, .room = 80.0_r, .style = kTextLit, .align = kAlignCentre}, "BACK");
}
