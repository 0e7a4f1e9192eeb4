/*
 * Loads small scripts from a temporary folder and checks what the host makes of them: the status
 * it reports, the settings it keeps, the things they draw. A script written with add() is picked
 * up by the next Mods_Tick, or after Mods_ReloadAsk if mods are loaded already. Results are then
 * read through find(), Mods_Info() and drawn(). Many scripts are faulty or slow on purpose, and a
 * sound one beside them shows that the rest goes on.
 */
#include "core/pace.h"
#include "tests/mods/mods_folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::HasSubstr;

// The id is also the name of the mod's folder. The status is only a part of the expected message.
struct Fault {
    const char *id, *script, *status;
};

// Each of them ended or froze the game, or could.
const Fault kFaults[] = {
    {"syntax", "return {", "unexpected symbol"},
    {"binary", "\x1bLua", "binary chunk"},
    {"nothing", "local x = 1", "mod.lua must end with `return { ... }` (the mod's table)"},
    {"number", "error(42)", "42"},
    {"table", "error({})", "error"},
    {"manifest", "return setmetatable({}, { __index = function() error('no such field') end })", "no such field"},
    {"early", "klw.setting('size') return {}", "no setting \"size\""},
    {"finalizer", "setmetatable({}, { __gc = function() while true do end end }) return {}", "__gc"},
    {"greedy", "local t = {} while true do t[#t + 1] = {} end", "not enough memory"},
    {"stubborn", "return { on_frame = function() while true do pcall(function() while true do end end) end end }",
     "the script took too long (an endless loop?)"},
    {"sleeper", "return { on_frame = coroutine.wrap(function() while true do pcall(string.rep, 'x', -1) end end) }",
     "the script took too long (an endless loop?)"},
    {"full",
     "local keep = {} pcall(function() while true do keep[#keep + 1] = ('x'):rep(1 << 20) end end) "
     "return { on_frame = function() while pcall(function() keep = { keep } end) do end end }",
     "not enough memory"},
    {"caller", "local function wait()\n while true do end end\n return { on_frame = function()\n wait()\n end }",
     "caller/mod.lua:2: the script took too long"},
    {"outside", "require('../other')", "a module name is letters, digits"},
    {"picture", "klw.image('../other.png')", "a path in the mod's folder"},
};

TEST(Mods, ThatFailSayWhyAndHarmNothing)
{
    const ModsFolder mods;
    for (const Fault &fault : kFaults)
        mods.add(fault.id, fault.script);
    mods.add("zebra", "return { on_hud = function(hud) hud.fill(1, 2, 3, 4) end }");
    // Some scripts load well and fail only in on_frame, so loading alone wouldn't bring out their
    // faults.
    for (i32 i = 0; i < 3; i++)
        Mods_Tick();
    for (const Fault &fault : kFaults)
        EXPECT_THAT(mods.find(fault.id).status, HasSubstr(fault.status)) << fault.id;
    EXPECT_STREQ(mods.find("zebra").status, "");
    // The one fill of the sound mod: the others neither stopped it nor left anything in the list.
    EXPECT_EQ(mods.drawn().itemCount, 1);
}

// Each would hold up every tick, most of them within a single call of Lua's library.
constexpr const char *kSlowWork[] = {
    "while true do big:upper() end",
    "big:find(('.-'):rep(20) .. 'b')",
    "pcall(string.rep, '', 1e18)",
    "table.sort(many, function(a, b) return a .. '' < b end)",
    "coroutine.wrap(function() table.move({}, 1, 1e18, 2) end)()",
    "for i = 1, 1e7 do end",
};

TEST(Mods, ThatAreSlowAreSwitchedOff)
{
    const ModsFolder mods;
    // Lua shares strings by reference, so the hundred thousand entries are one and the same text
    // of a million letters and take little memory.
    const std::string prepare = "local big, many = ('a'):rep(1e6), {} for i = 1, 1e5 do many[i] = big end ";
    // The index serves as the id, and the checks below rely on Mods_Info(i) being the mod with
    // kSlowWork[i].
    for (std::size_t i = 0; i < std::size(kSlowWork); i++)
        mods.add(std::to_string(i), prepare + "return { on_hud = function() " + kSlowWork[i] + " end }");
    mods.add("quick", "return { on_hud = function(hud) hud.fill(1, 2, 3, 4) end }");
    for (i32 i = 0; i < 200; i++)
        Mods_Tick();
    EXPECT_EQ(mods.drawn().itemCount, 1);
    for (i32 i = 0; i < i32{std::size(kSlowWork)}; i++)
        EXPECT_THAT(Mods_Info(i)->status, HasSubstr("the script took too long")) << kSlowWork[i];

    // Being switched off has to outlast a reload, or the same scripts would hold up the game
    // again.
    Mods_ReloadAsk();
    Mods_Tick();
    for (i32 i = 0; i < i32{std::size(kSlowWork)}; i++)
        EXPECT_FALSE(Mods_Info(i)->enabled) << kSlowWork[i];
}

TEST(Mods, ThatAreSlowToLoadWaitUntilThePlayerTriesAgain)
{
    const ModsFolder mods;
    mods.add("slow", "string.rep('', 1e18)");
    Mods_Tick();
    // The script is mended at once, but the first round leaves the mod off and must still find the
    // old name, which is the folder's. Only switching it on lets the new file be read.
    mods.folder.write("slow/mod.lua", "return { name = 'Better' }");
    for (const bool isTriedAgain : {false, true}) {
        Mods_Info(0)->enabled = isTriedAgain;
        Mods_SettingChanged();
        Mods_ReloadAsk();
        Mods_Tick();
        EXPECT_STREQ(Mods_Info(0)->name, isTriedAgain ? "Better" : "slow");
        EXPECT_EQ(Mods_Info(0)->enabled, isTriedAgain);
    }
}

// The script checks itself: a failed assert ends up in the mod's status, which the test wants
// empty. Colours are clamped and cut to whole numbers: 300, -5 and 127.9 become FF, 00 and 7F, and
// the missing alpha is FF.
constexpr char kTour[] = R"(
local half = require("util").half
local dot, width = klw.image("dot.png")
local missing, why = klw.image("util.lua")
assert(dot == 1 and width == 7 and klw.image("dot.png") == 1 and not missing and why:find("not a PNG file"))
assert(klw.rgba(300, -5, 127.9) == 0xFF007FFF and klw.rgba() == 255 and not load and not os)
return { name = "Tour", version = 2, settings = {
    { id = "split", type = "toggle", default = true },
    { id = "size", min = 10, max = 30, step = 5, default = 20 },
    { id = "size" }, {},
    { id = "upside", min = 10, max = 5, default = 0/0 },
    { id = "side", type = "choice", choices = { "Left", 7, true }, default = 2 } },
  on_frame = function(game)
    klw.look { rim = 30, vivid = 150, energy = 49.5, rim_color = 5 }
    klw.look { rim = 80 }
    klw.split_screen(klw.setting("split"), "ally")
  end,
  on_hud = function(hud, game)
    assert(not game.battle and #game.fighters == 0 and klw.setting("side") == 2)
    hud.hide_game("gauges", "team", "weather")
    hud.text(half(hud.w), 260, "no fight", -1, klw.setting("size"), "center", { outline = 255 })
    hud.clip(0/0, 100, 130, 200)
    hud.fill(1e30, 0, 1, 1)
    hud.poly({ 0, 0, 1/0, 0, 5, 5 })
    hud.poly({ 1, 2, 3 })
    hud.path({ { 1, 2 }, { 3, 4 } }, 5, 2, true)
    hud.band({ 0, 0, 9, 0 }, { 0, 5, 9, 5 }, { 1, 2 })
    hud.portrait(3, 0, 0, 9, 9)
    for i = 1, 5000 do hud.disc(i, 0, 1) end
  end }
)";

TEST(Mods, DrawAndAskForALook)
{
    const ModsFolder mods;
    const std::string mark = "\xEF\xBB\xBF"; // as some editors begin every text
    mods.add("tour", mark + kTour);
    mods.folder.write("tour/util.lua", mark + "return { half = function(v) return v / 2 end }");
    // The length is given because the text holds zero bytes. These 24 are the signature and the
    // header's start with width 7 and height 5; the script gets its width without any pixels.
    mods.folder.write("tour/dot.png", {"\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0\7\0\0\0\5", 24});
    Mods_Tick();
    const ModInfo &info = mods.find("tour");
    ASSERT_STREQ(info.status, "");
    EXPECT_STREQ(info.version, "2");
    // Six are declared, but the second "size" and the empty one are dropped, which makes "upside"
    // number 2 and "side" number 3.
    ASSERT_EQ(info.settingCount, 4);
    // A maximum below the minimum is raised to it, so 10 to 5 becomes 10 to 10, and the default
    // that is no number becomes 10 too.
    EXPECT_EQ(info.settings[2].max, 10);
    EXPECT_EQ(info.settings[2].value, 10);
    EXPECT_STREQ(info.settings[3].choices[2], "?");

    const ModsLook look = *Mods_Look();
    // The second call replaces only the rim it names; the other values stay from the first. Of
    // those, 150 is cut to 100 and 49.5 is rounded to 50.
    EXPECT_EQ(look.rim, 80);
    EXPECT_EQ(look.vivid, 100);
    EXPECT_EQ(look.energy, 50);
    EXPECT_EQ(look.rimColour, 5u);
    // 17 has two bits set although the script gives three names: one that isn't known adds
    // nothing.
    EXPECT_EQ(Mods_HudHidden(), 17u);
    EXPECT_EQ(Mods_SplitScreen(), 2);

    const HudDrawList &list = mods.drawn();
    // The script asks for 5000 discs, so the list is filled to its end and the rest are dropped.
    ASSERT_EQ(list.itemCount, HudDrawList::kItems);
    const HudItem &text = list.items[0];
    EXPECT_EQ(std::string(list.text + text.start, text.count), "no fight");
    EXPECT_FLOAT_EQ(text.x, 448.0f * 4 / 3 / 2);
    EXPECT_EQ(text.a, 20);
    // Path, band and disc follow the text directly, so the fill at 1e30, both polygons and the
    // portrait took no place in the list.
    EXPECT_EQ(list.items[1].kind, HudItem::kPath);
    EXPECT_EQ(list.points[list.items[1].start + 1].y, 4);
    EXPECT_EQ(list.items[2].kind, HudItem::kBand);
    EXPECT_EQ(list.colours[3], 2u);
    EXPECT_EQ(list.items[3].kind, HudItem::kDisc);

    Mods_Info(0)->enabled = 0;
    Mods_Tick();
    EXPECT_FALSE(Mods_HudActive());
    EXPECT_EQ(Mods_Look()->rim, 0);
}

TEST(Mods, ThatAreLeftOutAreNamed)
{
    const ModsFolder mods;
    const auto load = [] {
        testing::internal::CaptureStderr();
        Mods_ReloadAsk();
        Mods_Tick();
        return testing::internal::GetCapturedStderr();
    };
    mods.folder.write("shouted/Mod.lua", "return {}");
    mods.folder.write("notes.txt", "");
    const std::string errors = load();
    EXPECT_THAT(errors, HasSubstr("shouted is left out: it has no \"mod.lua\""));
    EXPECT_EQ(errors.find("notes"), errors.npos);
    // Together with "shouted" that is one folder more than the limit.
    for (i32 i = 0; i < kMaxMods; i++)
        mods.add("mod" + std::to_string(i), "return {}");
    EXPECT_THAT(load(), HasSubstr("is left out: there are more than 32"));
}

TEST(Mods, KeepTheirSettings)
{
    // The dot in "v.2" and the ids "hud.v2" and "hud=3" make the keys ambiguous: cut at the first
    // dot or equals sign, a line would go to the wrong mod.
    constexpr char kScript[] = "return { settings = { { id = 'size', min = 10, max = 30 }, { id = 'v.2' } } }";
    const ModsFolder mods;
    mods.add("hud", kScript, "hud.size=nan\nhud.v.2=500\n# mine\ngone.size=3\n");
    mods.add("hud.v2", kScript, "hud.v2.size=20\n");
    mods.add("hud=3", kScript, "hud=3.size=15\n");
    Mods_Tick();
    EXPECT_TRUE(mods.find("hud").enabled);
    EXPECT_EQ(mods.find("hud=3").settings[0].value, 15);
    // "nan" is refused and leaves the minimum of 10. Below, 500 is cut to 100, the maximum of a
    // setting that names none.
    EXPECT_EQ(mods.find("hud").settings[0].value, 10);
    EXPECT_EQ(mods.find("hud").settings[1].value, 100);
    EXPECT_TRUE(mods.find("hud.v2").enabled);
    EXPECT_EQ(mods.find("hud.v2").settings[0].value, 20);

    mods.find("hud").settings[0].value = 12.5;
    Mods_SettingChanged();
    Mods_ReloadAsk();
    Mods_Tick();
    EXPECT_EQ(mods.find("hud").settings[0].value, 12.5);
    // Lines that belong to no loaded mod are kept and stand first; the mods' own lines are written
    // anew with the corrected values.
    EXPECT_EQ(mods.folder.read(".settings"), "# mine\ngone.size=3\nhud=1\nhud.size=12.5\nhud.v.2=100\n"
                                             "hud.v2=1\nhud.v2.size=20\nhud.v2.v.2=0\n"
                                             "hud=3=1\nhud=3.size=15\nhud=3.v.2=0\n");
}

TEST(Mods, HaveTextsOfWholeCharacters)
{
    const ModsFolder mods;
    // One byte and 600 letters of two bytes are too long for all three places. Whole letters give
    // odd lengths: 63 = 1 + 31 * 2, 255 = 1 + 127 * 2, 1023 = 1 + 511 * 2. Level 0 keeps error()
    // from putting the script's place in front.
    mods.add("long", "local text = 'x' .. string.rep('\xC3\xA4', 600) "
                     "return { name = text, on_hud = function(hud) hud.text(0, 0, text) error(text, 0) end }");
    Mods_Tick();
    const ModInfo &info = mods.find("long");
    EXPECT_EQ(std::strlen(info.name), 63u);
    EXPECT_EQ(std::strlen(info.status), 255u);
    EXPECT_EQ(mods.drawn().items[0].count, 1023u);
}

TEST(Mods, RestWhileThePastIsCorrected)
{
    const ModsFolder mods;
    mods.add("counter", "local n = 0 return { on_hud = function(hud) n = n + 1 hud.fill(n, 0, 1, 1) end }");
    PortMods_GameTick();
    gPortResim = 1;
    PortMods_GameTick();
    gPortResim = 0;
    PortMods_GameTick();
    // Three ticks, but the one during the correction must not reach the script: n is 2, not 3.
    EXPECT_EQ(mods.drawn().items[0].x, 2);
}

} // namespace
