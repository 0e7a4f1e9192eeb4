// Two copies of the game find each other in ranked play, and see what their match was worth.
#include "core/input/pad_record.h"
#include "tests/net/players.h"
#include "tests/net/stun_server.h"
#include "tests/online/online_service.h"
#include "tests/run/folder.h"

#include <gmock/gmock.h>

#include <fstream>

namespace {

using testing::UnorderedElementsAre;

// The service, the STUN server and the bad network belong to the test, so once the copies have
// played, a test can still ask the service what each player sent it. Each copy gets an environment
// that leads it to these.
class RankedMatch : public testing::Test {
protected:
    // Until both have seen their new rating. Returns what they saw.
    std::vector<std::string> playThem()
    {
        // Each player has a session folder of his own. With a shared one both copies would use the
        // same account, and a match needs two different players.
        const auto player = [this](const char *name) {
            return TwoCopies::Environment{
                {"KLW_LOBBY", "ranked"}, {"KLW_NET_NAME", name}, {"KLX_SIGNAL_SESSION_DIR", folder_ / name}};
        };
        const auto [host, joiner] = play({.environment = {{"KLW_STUN_FIRST", stun_.place()},
                                                          {"KLW_STUN_SECOND", stun_.place()},
                                                          {"KLW_STUN_OTHER", stun_.place()},
                                                          {"KLW_ONLINE_WORKER", service_.url()},
                                                          {"SSL_CERT_FILE", service_.certificate()},
                                                          {"KLW_NET_RULES", "0"}, // a minute
                                                          {"KLW_NET_SCRIPT", script_}},
                                          .host = player("Ann"),
                                          .joiner = player("Bob"),
                                          .until = kResult},
                                         network_);
        return {resultOf(host), resultOf(joiner)};
    }

    // From this blank on nobody does anything but this: the first player opens the pause menu and takes its last entry.
    void quitAt(u32 blank) const
    {
        // A step lasts 50 blanks, and its button is held for the first 4 of them. The eight steps
        // overwrite 400 blanks.
        constexpr i32 kApart = 50, kHeld = 4;
        constexpr PadButton kNothing{};
        // Opened for reading too, since with out alone the stream would empty the fight that is
        // already in the file.
        std::fstream file(script_, std::ios::binary | std::ios::in | std::ios::out);
        // A blank has two records, one for each player, so blank 10 begins 20 records into the
        // file.
        file.seekp(blank * 2 * sizeof(PadRecord));
        // The three empty steps come first: from 2460 the pad rests until Start at 2610, and the
        // last Cross falls at 2810.
        for (const PadButton button : {kNothing, kNothing, kNothing, kPadStart, kPadUp, kPadCross, kPadUp, kPadCross}) {
            for (i32 i = 0; i < kApart; i++) {
                PadRecord pads[2] = {kNeutralPad, kNeutralPad};
                // A pressed button is a cleared bit. kNothing has no bits, so its mask leaves the
                // neutral pad as it is.
                if (i < kHeld)
                    pads[0].buttons &= static_cast<u16>(~button);
                file.write(reinterpret_cast<const char *>(pads), sizeof(pads));
            }
        }
    }

    OnlineService service_;

private:
    static constexpr char kResult[] = "ranked result: ";

    static std::string resultOf(const NetCopy &copy)
    {
        // Without a result the test fails with the copy's whole output, and the empty text below
        // keeps substr from throwing.
        const std::size_t place = copy.run.errors.find(kResult);
        EXPECT_NE(place, std::string::npos) << copy.run.errors;
        std::istringstream rest(place == std::string::npos ? "" : copy.run.errors.substr(place + sizeof(kResult) - 1));
        std::string line;
        std::getline(rest, line);
        return line;
    }

    // Members are made in this order, and script_ needs the folder.
    const TestFolder folder_;
    const std::string script_ = writeFight(folder_ / "script");
    BadNetwork network_;
    StunServer stun_;
};

TEST_F(RankedMatch, ChangesBothRatings)
{
    // Who wins isn't said, so the two lines may come in either order. Both begin at 1000, and the
    // stake is 16.
    EXPECT_THAT(playThem(), UnorderedElementsAre("+16 points, total 1016", "-16 points, total 984"));
    const auto reports = service_.asked("ranked_report");
    ASSERT_EQ(reports.size(), 2);
    // Both players report, and they agree on the outcome. Only the first report moves the ratings,
    // otherwise the totals would be 1032 and 968.
    EXPECT_NE(reports[0].player, reports[1].player);
    EXPECT_EQ(reports[0].arguments, reports[1].arguments);
}

TEST_F(RankedMatch, IsLostByWhoeverQuits)
{
    quitAt(2460);
    EXPECT_THAT(playThem(), UnorderedElementsAre("+16 points, total 1016", "-16 points, total 984"));
    EXPECT_LE(service_.asked("ranked_forfeit").size(), 1); // unless his rival says first that he has gone
    EXPECT_TRUE(service_.asked("ranked_report").empty());
}

} // namespace
