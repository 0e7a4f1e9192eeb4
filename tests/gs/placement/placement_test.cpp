/*
 * Checks where the parts of a menu are placed on a wide screen, and how the screen's aspect is
 * chosen. Opening pages or parts writes markers into the DMA buffer, and the fixture reads them
 * back from there. Other tests ask directly for the place, movement or scale of a named clip. The
 * page that is open is global state: Port_MenuPage opens one on top of the last, and 0 closes the
 * newest, so the order of the calls matters.
 */
#include "gs/placement/placement.h"

#include "core/settings.h"
#include "gs/placement/aspect.h"
#include "gs/registers.h"
#include "sys/dma.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <string>
#include <vector>

// Only the addresses of these two count: they bound the game's global data, which a restart puts
// back.
extern "C" char gGameDataStart[], gDiscTablesStart[];

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Collects the markers that are sent while it lives.
class Placement : public testing::Test {
protected:
    // Each test starts with an empty buffer, so it sees no markers from the test before.
    Placement() { Dma_InitBuffers(); }

    std::vector<u32> markers()
    {
        constexpr u32 kPacketWords = 6;
        std::vector<u32> codes;
        // Everything up to the write position must be markers of six 64-bit words each. Any other
        // packet in the buffer would fail the checks below.
        for (const u64 *packet = start(); packet < reinterpret_cast<u64 *>(gDmaCur.get()); packet += kPacketWords) {
            EXPECT_EQ(packet[0], 0x10000002u);
            EXPECT_EQ(packet[5], kGsMarker);
            codes.push_back(static_cast<u32>(packet[4]));
        }
        // Rewinds the buffer, so a later call returns only what was sent after this one.
        gDmaCur = gDmaBuf[0];
        return codes;
    }

private:
    static const u64 *start() { return reinterpret_cast<const u64 *>(gDmaBuf[0].get()); }
};

TEST_F(Placement, APartIsSentWhenItChanges)
{
    // The call returns the part that was set before. Seven calls give five markers, because the
    // first one and the repeated middle change nothing.
    EXPECT_EQ(Port_MenuPart(kPartNone), kPartNone);
    EXPECT_EQ(Port_MenuPart(kPartMiddle), kPartNone);
    EXPECT_EQ(Port_MenuPart(kPartMiddle), kPartMiddle);
    Port_MenuPart(kPartHalves);
    Port_MenuPart(kPartPanelShifted);
    Port_MenuPart(kPartFooterOn);
    Port_MenuPart(kPartNone);
    EXPECT_THAT(markers(),
                ElementsAre(kMarkerMiddle, kMarkerHalves, kMarkerPanelShifted, kMarkerFooterOn, kMarkerPartNone));
}

TEST_F(Placement, TheDuelMenuMarksEachOfItsParts)
{
    Port_MenuPage(kPageDuel);
    Port_MenuFill(1);
    Port_MenuFill(0);
    Port_MenuPage(0);
    // The duel menu's own marker follows each marker for an area, so it comes three times before
    // the closing one.
    EXPECT_THAT(markers(), ElementsAre(kMarkerWholePage, kMarkerDuelMenu, kMarkerFullScreen, kMarkerDuelMenu,
                                       kMarkerWholePage, kMarkerDuelMenu, kMarkerPartNone));
}

TEST_F(Placement, PagesWithinPagesComeBack)
{
    Port_MenuPage(kPageMainMenu);
    Port_MenuPage(kPageDialog);
    // Closes only the dialog, so the main menu's part has to be sent again.
    Port_MenuPage(0);
    EXPECT_EQ(Port_MenuPartNow(), kPartLeft);
    EXPECT_EQ(Port_UpdateMenuScreen(), kPageMainMenu);
    Port_MenuPage(0);
    // With no page open the footer has no part to switch to, and it adds no marker to the four
    // below.
    EXPECT_EQ(Port_MenuFooter(1), kPartNone);
    EXPECT_THAT(markers(), ElementsAre(kMarkerLeft, kMarkerPanel, kMarkerLeft, kMarkerPartNone));
}

// An online match starts the game anew in the middle of a menu, which then never says that it is done.
TEST_F(Placement, GoesBackWithTheGame)
{
    // Copied before the hub opens, so the copy knows of no open page.
    const std::string globals(gGameDataStart, gDiscTablesStart);
    Port_MenuPage(kPageHub);
    // Puts the data back while the hub is still open. If the hub were still remembered, closing
    // the title page would return to its part.
    std::copy(globals.begin(), globals.end(), gGameDataStart);
    Port_MenuPage(kPageTitle);
    Port_MenuPage(0);
    EXPECT_EQ(Port_MenuPartNow(), kPartNone);
}

TEST_F(Placement, ClipsGoWhereTheirNamesSay)
{
    // The same name can go elsewhere depending on the page, on x and on whether the clip is at the
    // top level. In the tournament the message text belongs to the left edge up to x = 64 and
    // keeps its part from 65 on.
    const struct {
        i32 screen;
        const char *name;
        i32 x, top;
        i32 part;
    } cases[] = {
        {kPageTournament, "mc_message_text", 64, 1, kPartLeftEdge},
        {kPageTournament, "mc_message_text", 65, 1, kClipKeepsPart},
        {kPageTournament, "mc_yajirusi_l", 0, 0, kPartMiddle},
        {kPageTournament, "mc_yajirusi_up", 0, 1, kPartRightEdge},
        {kPageTitle, "mc_menu_plate_1", 0, 1, kPartPanel},
        {kPageMainMenu, "mc_window_up_02", 0, 0, kClipKeepsPart},
        {kPageMainMenu, "mc_window_up_02", 0, 1, kPartRightEdge},
        {kPageFighters, "mc_plate_l", 0, 0, kPartLeftEdge},
        {kPageFighters, "mc_face_mask_r", 0, 0, kClipKeepsPart},
        {kPageDuel, "mc_anything", 0, 1, kPartWholePage},
        {kPageDuel, "mc_set_time", 0, 1, kPartLeftEdge},
        {kPageTournamentEntry, "mc_title", 0, 0, kClipKeepsPart},
        {kPageTournamentEntry, "mc_title", 0, 1, kPartLeftEdge},
        {kPageStoryReward, "mc_title", 0, 1, kClipKeepsPart},
        {kPageHub, "mc_guide_1", 0, 1, kClipKeepsPart},
        {kPageReferenceDetails, "mc_ch_base_1", 0, 1, kClipIsMeasured},
        {kPageMissionResult, "mc_bg_sky", 0, 0, kPartFullScreen},
        {kPageSimDay, "mc_chara_pt_plate", 0, 1, kPartLeftEdgeRaised},
        {kPageFighters, "mc_dp_total_l_1", 0, 1, kPartLeftEdge},
        {kPageFighters, "mc_dp_total_r_0", 0, 1, kPartRightEdge},
        {kPageUltimateTeam, "mc_dp_total_l_1", 0, 1, kPartLeftEdge},
        {kPageUltimateTeam, "mc_dp_max_l", 0, 1, kPartLeftEdge},
        {kPageStorySagas, "mc_window_up_02", 0, 1, kClipKeepsPart},
        {kPageWishes, "mc_menu_plate_1", 0, 1, kPartLeftEdge},
    };
    for (const auto &c : cases) {
        // Each case opens and closes its page, so no page lies beneath it that could affect the
        // next case.
        Port_MenuPage(c.screen);
        EXPECT_EQ(Port_MenuClipPart(c.name, c.x, c.top, 0), c.part) << c.screen << ' ' << c.name;
        Port_MenuPage(0);
    }
    // With no page open even the sky, which fills the screen on the mission result page, keeps its
    // part.
    EXPECT_EQ(Port_MenuClipPart("mc_bg_sky", 0, 0, 0), kClipKeepsPart);
}

TEST_F(Placement, MeasuredClipsGoToTheNearestPlace)
{
    const struct {
        i32 minX, maxX, part;
    } cases[] = {{0, 511, kClipKeepsPart},  {10, 5, kClipKeepsPart}, {20, 500, kPartRightEdge},
                 {100, 200, kPartLeftEdge}, {200, 300, kPartMiddle}, {10, 400, kPartLeftEdge},
                 {400, 480, kPartRightEdge}};
    for (const auto &c : cases)
        EXPECT_EQ(Port_MenuClipPlace(c.minX, c.maxX), c.part) << c.minX << ' ' << c.maxX;
}

TEST_F(Placement, AClipMovesUntilItHasStoodStillForTwoFrames)
{
    // The first sighting has nothing to compare with and counts as still. The clip reaches 30 in
    // the third frame, still counts as moving in the fourth, and rests in the fifth, after
    // standing still twice.
    const i32 xs[] = {10, 20, 30, 30, 30}, moving[] = {0, 1, 1, 1, 0};
    for (i32 i = 0; i < 5; i++) {
        // The page is opened anew for each frame, so the last position has to outlive the closing
        // of the page.
        Port_MenuPage(kPageMainMenu);
        EXPECT_EQ(Port_MenuClipMoving("mc_plate", xs[i], 1), moving[i]) << i;
        Port_MenuPage(0);
    }
}

TEST_F(Placement, LetteringGrowsOnlyWhereThereIsRoom)
{
    Port_SetAspectMilli(2000);
    EXPECT_EQ(Port_MenuReadableScale(), 1.0_r);
    Port_MenuPage(kPageMainMenu);
    EXPECT_EQ(Port_MenuLabelScale("mc_menu_text_1"), 1.25_r);
    EXPECT_EQ(Port_MenuLabelScale("mc_plate"), 1.0_r);
    Port_MenuPage(kPageTitle);
    EXPECT_EQ(Port_MenuLabelScale("mc_menu_text_1"), 1.25_r);
    // This closes the title page only. The main menu beneath it is still open when the menus are
    // switched to 4:3.
    Port_MenuPage(0);
    Port_Menus43Set(1);
    EXPECT_EQ(Port_MenuReadableScale(), 1.0_r);
}

// Each with an environment of its own.
void expectAspect(std::vector<std::pair<const char *, const char *>> environment, i32 aspect)
{
    // The statement runs in a child process, so its variables never reach the other cases, and the
    // aspect is sent back through stderr. The anchors make the whole output match, so 1500 can't
    // pass for 15000.
    EXPECT_EXIT(
        {
            for (const auto &[name, value] : environment)
                setenv(name, value, 1);
            std::fprintf(stderr, "%d", Port_AspectMilli());
            _exit(0);
        },
        testing::ExitedWithCode(0), "^" + std::to_string(aspect) + "$");
}

TEST(Aspect, ComesFromTheEnvironmentOrTheSettings)
{
    // Saved once for all cases, and used where the environment gives no usable ratio, as with
    // nothing set or with 16:0.
    Port_SettingSave("aspect_milli", 1500);
    expectAspect({}, 1500);
    // The ratio is in thousandths and cut down: 21000 / 9 gives 2333. Results stay from 1333 to
    // 4000, so 1:1 is raised and 9:1 is lowered.
    expectAspect({{"KLW_ASPECT", "21:9"}}, 2333);
    expectAspect({{"KLW_ASPECT", "1:1"}}, 1333);
    expectAspect({{"KLW_ASPECT", "9:1"}}, 4000);
    expectAspect({{"KLW_ASPECT", "16:0"}}, 1500);
    // Switching wide off wins over a ratio that is given as well.
    expectAspect({{"KLW_WIDE", "0"}, {"KLW_ASPECT", "21:9"}}, 1333);
    expectAspect({{"KLW_WIDE", "1"}}, 1778);
    expectAspect({{"KLW_WINDOW", "1500x1000"}}, 1500);
    expectAspect({{"KLW_WINDOW", "1600x1000"}}, 1600);
    expectAspect({{"KLW_ASPECT_AT", "0:2:1"}}, 2000);
}

TEST(Aspect, WideViewsFollowTheConsolesArithmetic)
{
    // Slightly above 4:3, which is 1333, but still not taken as wide, so the factor is exactly 1.
    Port_SetAspectMilli(1340);
    EXPECT_EQ(Port_IsWide(), 0);
    EXPECT_EQ(Port_WideFactor(), 1.0_r);
    Port_SetAspectMilli(1778);
    // Compared exactly, so the steps must be done in Real and in this order. The result is about
    // 1.3335, the aspect divided by 4:3.
    EXPECT_EQ(Port_WideFactor(), Real(1778) * 3.0_r / 4000.0_r);
    Port_MenuScene3D(1);
    Port_MenuScene3D(0); // back in a menu
    EXPECT_EQ(Port_WideFactor(), 1.0_r);
}

} // namespace
