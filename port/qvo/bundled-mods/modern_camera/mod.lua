local views = {} -- what each view's camera remembers

local function mix(a, b, part)
  return { x = a.x + (b.x - a.x) * part, y = a.y + (b.y - a.y) * part, z = a.z + (b.z - a.z) * part }
end

local function distance(a, b)
  return math.sqrt((a.x - b.x) ^ 2 + (a.y - b.y) ^ 2 + (a.z - b.z) ^ 2)
end

-- The shorter way from one angle to another.
local function turn(from, to)
  return (to - from + math.pi) % (2 * math.pi) - math.pi
end

-- Starts a shake whenever somebody lands a hit.
local function noticeHits(view, game)
  local hits = 0
  for _, fighter in ipairs(game.fighters or {}) do hits = hits + fighter.hit_seq end
  if view.hits and hits > view.hits then view.shakes = game.time end
  view.hits = hits
end

local function shake(view, game)
  local length, age = 0.25, (game.time or 0) - (view.shakes or 0)
  if age < 0 or age >= length then return 0, 0 end
  local strength = (1 - age / length) ^ 2 * klw.setting("shake") / 100 * 0.012
  return math.sin(age * 95) * strength, math.cos(age * 120) * strength
end

return {
  name = "Modern camera",
  version = "1.0",
  description = "Inertia, a tilt into turns, a shake when a hit lands, and your own distance and height. " ..
    "Technique cuts and fixed cameras stay the game's.",
  settings = {
    { id = "inertia", label = "Inertia", type = "slider", min = 0, max = 100, step = 5, default = 50,
      tip = "How heavy the camera is." },
    { id = "tilt", label = "Tilt", type = "slider", min = 0, max = 100, step = 5, default = 40,
      tip = "How far it leans into turns." },
    { id = "shake", label = "Shake", type = "slider", min = 0, max = 100, step = 5, default = 40 },
    { id = "distance", label = "Distance", type = "slider", min = 60, max = 200, step = 5, default = 110,
      tip = "In percent of the game's own." },
    { id = "height", label = "Height", type = "slider", min = -20, max = 40, step = 1, default = 0 },
  },

  on_camera = function(cam, game)
    if cam.cut then
      views[cam.side] = nil
      return
    end
    local view = views[cam.side] or {}
    views[cam.side] = view

    local wanted = mix(cam.target, cam.pos, klw.setting("distance") / 100)
    wanted.y = wanted.y - klw.setting("height") -- up is negative
    local follow = 1 - klw.setting("inertia") / 100 * 0.85
    if view.pos and distance(view.pos, wanted) < 120 then wanted = mix(view.pos, wanted, follow) end

    -- It leans as fast as it turns, and gets up slowly.
    local turned = view.yaw and turn(view.yaw, cam.rot.y) or 0
    local lean = math.max(-0.12, math.min(0.12, turned * 2)) * klw.setting("tilt") / 100
    view.lean = (view.lean or 0) + (lean - (view.lean or 0)) * 0.08
    view.pos, view.yaw = wanted, cam.rot.y

    noticeHits(view, game)
    local pitch, yaw = shake(view, game)
    cam.pos = wanted
    cam.rot = { x = cam.rot.x + pitch, y = cam.rot.y + yaw, z = cam.rot.z + view.lean }
  end,
}
