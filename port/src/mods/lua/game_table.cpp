/*
 * Copies the state of the battle into two static snapshots and builds Lua tables from them.
 * GameTable_ReadBattle must run first; GameTable_Push then makes a new table on each call, so what
 * one script changes in its table reaches neither the snapshots nor the next table. The setters
 * write into the table on top of the Lua stack and leave it there. Sides, members and actors count
 * from 0 in the snapshots and from 1 in Lua. Tag team, online and clock values are not in the
 * snapshots but are asked for at each push.
 */
#include "mods/lua/game_table.h"

#include "actions/ids.h"
#include "core/pace.h"
#include "mods/lua/fields.h"
#include "mods/views.h"
#include "net/session.h"
#include "peer/tag_lobby.h"
#include "platform/clock.h"
#include "ui/mods.h"
#include "ui/panels.h"

static PortPanelsState sPanels;
static ModsGameState sGame;

void GameTable_ReadBattle()
{
    // Without the reset, a failed read could leave the values of the tick before in place, and
    // scripts would see a battle that is over.
    if (!PortPanels_Read(&sPanels))
        sPanels = {};
    PortMods_Read(&sGame);
}

static void setMember(lua_State *state, const PortPanelsMember &member)
{
    setInteger(state, "chara", member.character);
    setInteger(state, "costume", member.costume);
    setInteger(state, "hp", member.health);
    setInteger(state, "hp_max", member.maxHealth);
}

static void setGauges(lua_State *state, const PortPanelsGauges &gauges)
{
    setInteger(state, "ki", gauges.ki);
    setInteger(state, "ki_max", gauges.maxKi);
    setInteger(state, "blast", gauges.blast);
    setInteger(state, "blast_max", gauges.maxBlast);
    setInteger(state, "max_power", gauges.maxPower);
    setFlag(state, "powered_up", gauges.isPowered);
}

// `fill` makes each of the tables.
template <class Fill>
static void setList(lua_State *state, const char *key, i32 count, Fill fill)
{
    // The count reserves the slots at once. A count of 0 makes an empty table rather than nil, so
    // a script can loop over the list without a test.
    lua_createtable(state, count, 0);
    for (i32 i = 0; i < count; i++) {
        lua_newtable(state);
        // The new element lies on top of the stack here, so fill can use the same setters as any
        // other table. It must leave the stack as high as it was, for the next line takes the top
        // value as the element.
        fill(i);
        lua_rawseti(state, -2, i + 1);
    }
    lua_setfield(state, -2, key);
}

static void setMoves(lua_State *state, const PortPanelsSide &side)
{
    struct Move {
        const char *kind, *button, *direction;
        i32 PortPanelsGauges::*payment;
    };
    // The rows stand in the order of side.skills, and both are read with the same index. The last
    // column picks the gauge that pays for the skill: blast for the first two, ki for the other
    // three.
    static constexpr Move kMoves[kPanelSkills] = {
        {"skill", "circle", "", &PortPanelsGauges::blast},       {"skill", "circle", "up", &PortPanelsGauges::blast},
        {"special", "triangle", "", &PortPanelsGauges::ki},      {"special", "triangle", "up", &PortPanelsGauges::ki},
        {"ultimate", "triangle", "down", &PortPanelsGauges::ki},
    };
    setList(state, "moves", kPanelSkills, [&](i32 i) {
        const Move &move = kMoves[i];
        const PortPanelsSkill &skill = side.skills[i];
        setText(state, "name", skill.name);
        setText(state, "kind", move.kind);
        setText(state, "button", move.button);
        setText(state, "direction", move.direction);
        setInteger(state, "cost", skill.cost);
        // A slot without a name is not usable, even if its cost is 0. With a cost of 300, a gauge
        // of 300 is enough and 299 is not.
        setFlag(state, "usable", skill.name[0] && side.gauges.*move.payment >= skill.cost);
    });
}

static void setShown(lua_State *state, const PortPanelsShown &shown)
{
    setInteger(state, "hud_hits", shown.hits);
    setInteger(state, "hud_damage", shown.damage);
    setInteger(state, "hit_seq", shown.hitChanges);
    setInteger(state, "message", shown.message);
    setInteger(state, "message_seq", shown.messageChanges);

    static constexpr struct {
        const char *name;
        i32 icon;
    } kStats[] = {
        {"attack", 0}, {"techniques", 1}, {"defence", 2}, {"speed", 3}, {"ki", 3}}; // the last two change as one
    lua_newtable(state);
    for (const auto &[name, icon] : kStats) {
        // The icon is a bit number in both masks. With statIcons 0b0101 and betterStats 0b0001,
        // attack gives 1, defence gives -1 and the others 0. A bit in betterStats counts for
        // nothing unless the stat has changed.
        const i32 isChanged = shown.statIcons >> icon & 1, isBetter = shown.betterStats >> icon & 1;
        setInteger(state, name, isChanged ? isBetter ? 1 : -1 : 0);
    }
    lua_setfield(state, -2, "status");
}

static void setFighter(lua_State *state, i32 n)
{
    const PortPanelsSide &side = sPanels.sides[n];
    setInteger(state, "side", n + 1);
    setInteger(state, "active", side.member + 1);
    setInteger(state, "count", side.memberCount);
    // A negative target leaves the key out, so scripts read nil rather than 0.
    if (side.switchTarget >= 0)
        setInteger(state, "next", side.switchTarget + 1);
    // The active member's values go straight into the fighter's table. An index outside the array
    // leaves them nil, while "active" above is set in any case.
    if (side.member >= 0 && side.member < kPanelMembers)
        setMember(state, side.members[side.member]);
    setGauges(state, side.gauges);
    setInteger(state, "combo_hits", side.comboHits);
    setInteger(state, "combo_damage", side.comboDamage);
    setShown(state, side.shown);
    setFlag(state, "charging", side.action == kActionCharge);
    setFlag(state, "charge_held", side.holdsCharge);
    setInteger(state, "switch_gauge", side.switchGauge);
    setFlag(state, "prompt_shown", side.hasPrompt);
    setFlag(state, "cpu", side.isCpu);
    setMoves(state, side);
    const ModsGameState::View &view = sGame.views[n];
    setPlace(state, "pos", view.x, view.y, view.z);
    setNumber(state, "yaw", static_cast<double>(view.yaw));
    // The list is cut to the size of the array, but "count" above gives the number as it was read.
    setList(state, "members", std::min(side.memberCount, kPanelMembers), [&](i32 i) {
        setFlag(state, "present", side.members[i].present);
        setMember(state, side.members[i]);
    });
}

// Gives an actor some of the keys that a fighter has. An actor is one character, so "active" and
// "count" are fixed at 1.
static void setActor(lua_State *state, const PortPanelsActor &actor, i32 n)
{
    setInteger(state, "actor", n + 1);
    setInteger(state, "team", actor.isEnemy);
    setInteger(state, "active", 1);
    setInteger(state, "count", 1);
    setFlag(state, "found", actor.isFilled);
    setFlag(state, "cpu", actor.isCpu);
    setFlag(state, "absorbed", !actor.member.present);
    setMember(state, actor.member);
    setGauges(state, actor.gauges);
}

static void setAlly(lua_State *state, const PortPanelsAlly &ally)
{
    // Dividing by a double keeps the fraction: 50000 becomes 0.5.
    constexpr double kWhole = 100'000;

    setInteger(state, "actor", ally.actor + 1);
    setNumber(state, "x", ally.x / kWhole);
    setNumber(state, "y", ally.y / kWhole);
}

static void setTagTeam(lua_State *state)
{
    // Static, so it keeps old values between calls; they are used only after a read that
    // succeeded. When the read fails, the game table has no "tag_team" at all.
    static PortPanelsTagState tag;
    if (!PortPanels_TagRead(&tag))
        return;
    lua_newtable(state);
    setInteger(state, "view", tag.viewActor + 1);
    setInteger(state, "target", tag.target + 1);
    setInteger(state, "count", tag.actorCount);
    // Two tables are open at once: "views" below and "spectating" above it. With a value pushed on
    // top, -3 is therefore "views" and -2 is "spectating".
    lua_newtable(state);
    lua_newtable(state);
    for (i32 half = 0; half < 2; half++) {
        lua_pushinteger(state, tag.viewActors[half] + 1);
        lua_rawseti(state, -3, half + 1);
        lua_pushboolean(state, tag.spectates[half]);
        lua_rawseti(state, -2, half + 1);
    }
    // Now "spectating" is on top, "views" is at -2 and the team's table at -3. Once this line has
    // taken "spectating" off, the team's table is at -2 for "views".
    lua_setfield(state, -3, "spectating");
    lua_setfield(state, -2, "views");
    lua_newtable(state);
    for (i32 half = 0; half < 2; half++) {
        // Each half gets a list even if it has no allies, so floating_allies has two entries in
        // any case.
        lua_newtable(state);
        for (i32 i = 0; i < tag.allyCounts[half]; i++) {
            lua_newtable(state);
            setAlly(state, tag.allies[half][i]);
            lua_rawseti(state, -2, i + 1);
        }
        lua_rawseti(state, -2, half + 1);
    }
    lua_setfield(state, -2, "floating_allies");
    setList(state, "actors", tag.actorCount, [&](i32 i) { setActor(state, tag.actors[i], i); });
    lua_setfield(state, -2, "tag_team");
}

// A duel goes before a tag battle when both hold. Offline, "me" is left out.
static void setOnline(lua_State *state, bool isSplit)
{
    const bool isTagOnline = Port_TagNetwork() && !Port_TagLocalBattle();
    const bool isDuel = Port_NetSession() || Port_NetActive();
    setFlag(state, "online", isDuel || isTagOnline);
    if (isDuel)
        setInteger(state, "me", isSplit ? 1 : Port_NetMe() + 1);
    else if (isTagOnline)
        setInteger(state, "me", 1);
}

void GameTable_Push(lua_State *state)
{
    // Both snapshots must agree that there is a battle. The split asked for here is the one of the
    // mods; sGame.isSplit is a separate value, and scripts get both under different keys.
    const bool isBattle = sPanels.valid && sGame.inBattle, isSplit = Mods_SplitScreen();
    lua_newtable(state);
    setInteger(state, "frame", gPortVBlanks);
    setNumber(state, "time", static_cast<double>(Clock_Now()) / 1e9);
    setFlag(state, "battle", isBattle);
    setFlag(state, "hud_shown", sPanels.showsGauges);
    setOnline(state, isSplit);
    setFlag(state, "split", sGame.isSplit);
    setFlag(state, "swapped", !isSplit && Port_HudSwap());
    setFlag(state, "presentation_split", isSplit);
    if (sPanels.valid && sPanels.timer.isSet) {
        lua_newtable(state);
        setInteger(state, "value", sPanels.timer.value);
        setFlag(state, "clock", sPanels.timer.isTime);
        lua_setfield(state, -2, "timer");
    }
    // Out of battle the list is empty, so setFighter doesn't run on sides that hold nothing.
    setList(state, "fighters", isBattle ? 2 : 0, [=](i32 n) { setFighter(state, n); });
    setTagTeam(state);
}
