-- A small example of a camera. Copy this folder, give it another name, and change what you like.

local seen = {} -- where each view's camera was last

-- Moves from a to b, but only a part of the way.
local function mix(a, b, part)
  return { x = a.x + (b.x - a.x) * part, y = a.y + (b.y - a.y) * part, z = a.z + (b.z - a.z) * part }
end

local function distance(a, b)
  return math.sqrt((a.x - b.x) ^ 2 + (a.y - b.y) ^ 2 + (a.z - b.z) ^ 2)
end

return {
  name = "Example: smooth camera",
  version = "1.0",
  description = "The fight camera follows with a little lag, and its distance can be changed.",
  settings = {
    { id = "lag", label = "Lag", type = "slider", min = 0, max = 90, step = 5, default = 60,
      tip = "How slowly the camera follows. 0: at once." },
    { id = "distance", label = "Distance", type = "slider", min = 70, max = 200, step = 5, default = 100,
      tip = "In percent of the game's own." },
  },

  -- Called for every picture of each view. What you change in `cam` is what is shown.
  on_camera = function(cam, game)
    if cam.cut or not game.battle then -- the game films a technique, or the fight has just begun
      seen[cam.side] = nil
      return
    end
    -- Further away from the point that the camera looks at.
    local wanted = mix(cam.target, cam.pos, klw.setting("distance") / 100)
    local last = seen[cam.side]
    if last and distance(last, wanted) < 100 then
      wanted = mix(last, wanted, 1 - klw.setting("lag") / 100)
    end
    seen[cam.side] = wanted
    cam.pos = wanted
  end,
}
