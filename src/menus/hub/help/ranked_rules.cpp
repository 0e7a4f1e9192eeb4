/*
 * Builds the ranked rules as three blocks, for the panel and for the narration. getTexts picks the
 * English title and body of a block from the RankedView, so both ways tell the same rules. Drawing
 * goes from the top down: Qv_RankedRuleBlock translates and wraps a body, keeps the result in its
 * slot of sBlocks, and returns the y where the next block starts.
 */
#include "menus/hub/help/ranked_rules.h"

#include "gs/placement/aspect.h"
#include "menus/hub/texts/text.h"
#include "online/profile.h"
#include "text/cut.h"

#include <cstring>

namespace {

constexpr i32 kBlocks = 3;
constexpr Real kBodySize = 0.56_r;

// Measured again only when the text or the picture's shape changes.
struct RuleBlock {
    // The translated text that wrapped was measured from, so a change of language shows as a
    // difference too.
    char body[1024];
    i32 aspect;
    WrappedText wrapped;
};
RuleBlock sBlocks[kBlocks];

struct RuleTexts {
    const char *title, *body;
};

// The service tells by which rules it scores.
const char *getScoring(const RankedView &ranked)
{
    constexpr i32 kHarshPenalty = 100;
    constexpr const char *kTexts[2][2] = {
        {"You start with 1,000 points. Win to gain points and lose to give some back. How much changes depends on your "
         "score and your opponent's.",
         "Wins earn +13, +15, +17... A normal defeat ends your streak and costs 1 to 32 points based on both ratings, "
         "down to zero. At equal ratings you lose 16 points, regardless of your streak. Draws keep points and "
         "streaks."},
        {"Points depend on your score and your opponent's. A confirmed abandonment costs 100 points, down to zero. The "
         "opponent receives the normal win reward. An unclear connection failure does not identify who left.",
         "Wins earn +13, +15, +17... A normal defeat ends your streak and costs 1 to 32 points based on both ratings, "
         "with no percentage penalty. Confirmed abandonment costs 100 points, down to zero. Your opponent receives the "
         "normal win reward. Draws keep points and streaks."},
    };
    // The penalty picks the row and the streak rule the column: a penalty of 100 with streaks
    // gives kTexts[1][1]. Another penalty, 50 say, takes the row that names no cost for
    // abandonment. Comparing streakScoring with 0 keeps its other values inside the table.
    return kTexts[ranked.forfeitPenalty == kHarshPenalty][ranked.streakScoring != 0];
}

RuleTexts getTexts(const RankedView &ranked, i32 block)
{
    static constexpr RuleTexts kSeasons[2] = {
        {"Weekly standings",
         "The weekly leaderboard starts fresh on Sundays at 23:59 in Argentina. You keep your points."},
        {"Monthly reset", "A new month starts on the 1st at 00:00 in Argentina. Points and streaks go back to zero."},
    };
    static constexpr RuleTexts kOthers[2] = {
        {"Fair play",
         "If you leave a match early, your opponent gets the win. If it's unclear who left, neither player "
         "loses points."},
        {"Zephra Balls", "Break rocks in Ranked and Quick Match to look for Zephra Balls. They're very rare, with at "
                         "most one per match. Collect all seven!"},
    };
    if (block == 0)
        return {"Points and streaks", getScoring(ranked)};
    // One flag picks both blocks: the monthly reset comes with the Zephra Balls, the weekly
    // standings with fair play.
    return (block == 1 ? kSeasons : kOthers)[ranked.monthlyReset != 0];
}

} // namespace

// The lines stand close, or the longest rules would run off the panel into the message.
Real Qv_RankedRuleBlock(i32 slot, const char *title, const char *body, Real y)
{
    constexpr Real kLeft = 28.0_r, kRoom = 258.0_r, kWidth = 244.0_r, kTitleHeight = 15.0_r, kPitch = 12.0_r,
                   kGap = 5.0_r;
    RuleBlock *block = &sBlocks[slot];
    const char *translated = PortText_Line(body);
    if (block->aspect != Port_PageAspectMilli() || std::strcmp(block->body, translated) != 0) {
        Text_Copy(block->body, sizeof block->body, translated);
        block->aspect = Port_PageAspectMilli();
        HubText_Wrap(&block->wrapped, block->body, kBodySize, kWidth, WrappedText::kMost);
    }
    Ps_Text(kLeft, y, title, 0.6_r, kRoom, kTextSelected);
    // The wrapped lines are translated already, so they are drawn between PortOnline_Raw(1) and
    // PortOnline_Raw(0). The title goes to Ps_Text before that, as it was given.
    PortOnline_Raw(1);
    for (i32 line = 0; line < block->wrapped.count; line++)
        Ps_Text(kLeft, y + kTitleHeight + kPitch * Real(line), block->wrapped.lines[line], kBodySize, kRoom,
                kTextPlain);
    PortOnline_Raw(0);
    // Four lines take 15 + 4 * 12 + 5 = 68 units, so a longer translation pushes the next block
    // down.
    return y + kTitleHeight + kPitch * Real(block->wrapped.count) + kGap;
}

Real RankedRules_Draw(const RankedView &ranked, Real y)
{
    for (i32 block = 0; block < kBlocks; block++) {
        const RuleTexts texts = getTexts(ranked, block);
        // The block's number is also its slot; with a shared one, the three texts would replace
        // each other and be wrapped again on every draw.
        y = Qv_RankedRuleBlock(block, texts.title, texts.body, y);
    }
    return y;
}

std::string RankedRules_GetText(const RankedView &ranked)
{
    std::string text;
    for (i32 block = 0; block < kBlocks; block++) {
        const RuleTexts texts = getTexts(ranked, block);
        // Gives the title, a full stop and the body, with a space before the second and third
        // blocks. It wraps nothing and leaves sBlocks alone.
        text += std::string(block ? " " : "") + PortText_Line(texts.title) + ". " + PortText_Line(texts.body);
    }
    return text;
}
