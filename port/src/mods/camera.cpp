// Lets mods replace the battle's cameras. The game itself goes on as if they hadn't.
#include "mods/camera.h"

#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "core/environment.h"
#include "core/pace.h"
#include "mods/lua/fields.h"
#include "mods/lua/script.h"
#include "net/spectator_camera.h"
#include "ui/mods.h"

struct CamVector {
    float x, y, z;
    bool operator==(const CamVector &) const = default;
};

// What a mod gets and gives back. The comparison covers all fields and tells whether the mods
// really changed something.
struct ModCamera {
    i32 view;
    bool isCut; // the game shows something of its own
    CamVector pos, rot, target;
    float zoom = 1;
    bool collide = true; // with the stage's walls
    bool operator==(const ModCamera &) const = default;
};

// What the mods made of a view last. It stays while the battle's time stands still.
struct PausedCamera {
    // Set only when mods changed the view and the game showed no cut.
    bool isValid;
    // The picture counts for this object only; when the view goes over to another, the mods are
    // asked again.
    i32 objectId;
    ModCamera camera;
};

static constexpr i32 kPlainZoom = 1000;

// The last results in thousandths, for the getters below. Port_ModsCamera sets them back before it
// decides anything.
static i32 sZoom[2] = {kPlainZoom, kPlainZoom};
static i32 sCollide[2];
static PausedCamera sPausedCamera[2];

static bool isView(i32 view)
{
    return view == 0 || view == 1;
}

// Zoom and collision stay until the next Port_ModsCamera call, which sets them back itself.
void ModsCamera_Reset()
{
    for (PausedCamera &paused : sPausedCamera)
        paused.isValid = false;
}

i32 Port_ModsCamZoom(i32 view)
{
    return isView(view) ? sZoom[view] : kPlainZoom;
}

i32 Port_ModsCamCollide(i32 view)
{
    return isView(view) ? sCollide[view] : 0;
}

// Leaves the new table on top of the stack. readCamera looks at pos, rot, zoom and collide again;
// side, cut and target only inform the mod.
static void pushCamera(lua_State *state, const ModCamera &camera)
{
    const auto setVector = [=](const char *key, const CamVector &vector) {
        setPlace(state, key, vector.x, vector.y, vector.z);
    };
    lua_newtable(state);
    setInteger(state, "side", camera.view + 1);
    setFlag(state, "cut", camera.isCut);
    setVector("pos", camera.pos);
    setVector("rot", camera.rot);
    setVector("target", camera.target);
    setNumber(state, "zoom", static_cast<double>(camera.zoom));
    setFlag(state, "collide", camera.collide);
}

// A field of the table on top, when it is a number within the limits.
static bool readNumber(lua_State *state, const char *key, float low, float high, float *value)
{
    // The type is checked first because lua_tonumber would also convert strings such as "2". A NaN
    // fails both comparisons. When refused, the caller's value stays as it was.
    bool isGood = lua_getfield(state, -1, key) == LUA_TNUMBER;
    if (isGood) {
        const auto number = static_cast<float>(lua_tonumber(state, -1));
        isGood = number >= low && number <= high;
        if (isGood)
            *value = number;
    }
    lua_pop(state, 1);
    return isGood;
}

static bool readVector(lua_State *state, const char *key, CamVector *vector)
{
    constexpr float kFarthest = 9'999'999;

    // readNumber reads from the table that lua_getfield left on top, so the single pop has to wait
    // until after the three calls. A failure at y or z leaves the vector half written.
    const bool isGood = lua_getfield(state, -1, key) == LUA_TTABLE &&
                        readNumber(state, "x", -kFarthest, kFarthest, &vector->x) &&
                        readNumber(state, "y", -kFarthest, kFarthest, &vector->y) &&
                        readNumber(state, "z", -kFarthest, kFarthest, &vector->z);
    lua_pop(state, 1);
    return isGood;
}

static bool hasField(lua_State *state, const char *key)
{
    const bool isThere = lua_getfield(state, -1, key) != LUA_TNIL;
    lua_pop(state, 1);
    return isThere;
}

// Once until the next reload: the mod is asked for every picture.
static void tellOfLostPlace(lua_State *state)
{
    constexpr const char *kIsTold = "klw_camera_told";
    const bool isTold = lua_getfield(state, LUA_REGISTRYINDEX, kIsTold) != LUA_TNIL;
    lua_pop(state, 1);
    if (isTold)
        return;
    say(Mods_Current(), "on_camera: pos and rot are ignored: both need numbers x, y and z");
    lua_pushboolean(state, true);
    lua_setfield(state, LUA_REGISTRYINDEX, kIsTold);
}

// Returns whether the picture changes.
static bool readCamera(lua_State *state, ModCamera *camera)
{
    // Read into locals, so a half-written vector can't reach the camera. Place and rotation count
    // only together.
    CamVector pos, rot;
    const bool isMoved = readVector(state, "pos", &pos) && readVector(state, "rot", &rot);
    if (isMoved) {
        camera->pos = pos;
        camera->rot = rot;
    } else if (hasField(state, "pos") || hasField(state, "rot")) {
        tellOfLostPlace(state);
    }
    const bool isZoomed = readNumber(state, "zoom", 0.25f, 4, &camera->zoom);
    // Takes a real boolean only. In a returned table, collide alone doesn't count as a change.
    if (lua_getfield(state, -1, "collide") == LUA_TBOOLEAN)
        camera->collide = lua_toboolean(state, -1);
    lua_pop(state, 1);
    return isMoved || isZoomed;
}

// A mod returns a table or changes the one that it is given.
static bool askMod(lua_State *state, ModCamera *camera)
{
    if (!Script_PushCallback(state, "on_camera"))
        return false;
    pushCamera(state, *camera);
    // A second reference to the camera's table goes to the bottom of the stack, below the function
    // and its arguments, where it outlasts the call. If the mod returns no table, cutting the
    // stack to one entry brings it to the top for readCamera.
    lua_pushvalue(state, -1);
    lua_insert(state, 1);
    // The table that the last tick left there; without one the callback gets an empty table rather
    // than nil.
    if (lua_getfield(state, LUA_REGISTRYINDEX, kGameTable) == LUA_TNIL) {
        lua_pop(state, 1);
        lua_newtable(state);
    }
    lua_call(state, 2, 1);
    if (!lua_istable(state, -1))
        lua_settop(state, 1);
    return readCamera(state, camera);
}

// Returns whether a mod has changed the camera. Each sees what those before it made of it.
static bool Mods_Camera(ModCamera *camera)
{
    const ModCamera before = *camera;
    bool isChanged = false;
    for (i32 mod = 0; mod < Mods_Count(); mod++) {
        if (!Script_IsRunning(mod) || !(Mods_Entry(mod).uses & ModInfo::kCamera))
            continue;
        Script_Run(mod, kCallBudget, [&](lua_State *state) {
            // A copy, since an error in the script leaves this function before the assignment: the
            // camera then stays as the mods before left it.
            ModCamera answer = *camera;
            isChanged |= askMod(state, &answer);
            *camera = answer;
        });
    }
    // A mod that leaves its given table untouched still hands back a valid pos and rot, which
    // readCamera reports as moved. Only the comparison shows that nothing changed.
    return isChanged && *camera != before;
}

static CamVector toHost(const Vec4 &vector)
{
    return {static_cast<float>(vector.x), static_cast<float>(vector.y), static_cast<float>(vector.z)};
}

// Leaves the fourth component as the game had it.
static void toGame(const CamVector &vector, Vec4 *out)
{
    out->x = Real(vector.x);
    out->y = Real(vector.y);
    out->z = Real(vector.z);
}

static bool isCut(const BtlChar *fighter)
{
    for (const i32 flag : {kFlagCamFrozen, kFlagCamFixed, kFlagTargetCamFixed, kFlagCamSnaps}) {
        if (BtlChar_TestFlag(fighter, flag))
            return true;
    }
    return ChrCam_IsCutActive(fighter);
}

// Changes eye and rotation in place, and leaves zoom and collision for the getters. A resimulated
// frame returns before anything is reset, so the results of the real one stand.
void Port_ModsCamera(i32 view, i32 objectId, Vec4 *eye, Vec4 *rotation, i32 isTimeStopped)
{
    if (!isView(view) || gPortResim)
        return;
    // Set first, so that each early return below leaves the game's own picture.
    sZoom[view] = kPlainZoom;
    sCollide[view] = 0;
    PausedCamera *paused = &sPausedCamera[view];
    if (Port_GetEnv("KLW_SYNCTEST") || PortSpectator_Mode() || !Mods_WantCamera()) {
        // Otherwise a stopped moment later on could bring back a picture from before.
        paused->isValid = false;
        return;
    }
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter)
        return;
    ModCamera camera{view, isCut(fighter), toHost(*eye), toHost(*rotation), toHost(fighter->camera.lookPoint)};
    // While time stands still the mods aren't asked again. The first stopped picture may find
    // nothing valid; then they are asked, and their answer is kept for the next.
    if (isTimeStopped && !camera.isCut && paused->isValid && paused->objectId == objectId) {
        camera = paused->camera;
    } else {
        // During a cut the mods' camera is still shown, but not kept.
        const bool isChanged = Mods_Camera(&camera);
        *paused = {isChanged && !camera.isCut, objectId, camera};
        if (!isChanged)
            return;
    }
    toGame(camera.pos, eye);
    toGame(camera.rot, rotation);
    // Rounds to the nearest thousandth: 0.7506 becomes 751. This works because readCamera lets no
    // zoom below 0.25 through.
    sZoom[view] = static_cast<i32>(camera.zoom * kPlainZoom + 0.5f);
    sCollide[view] = camera.collide;
}
