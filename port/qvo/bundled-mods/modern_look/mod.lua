local levels = { "shading", "rim", "vivid", "ambient", "energy", "energy_light" }

return {
  name = "Modern look",
  version = "1.0",
  description = "Anime shading, rim light, vivid colours, ambient shadows and glowing energy.",
  settings = {
    { id = "shading", label = "Anime shading", type = "slider", min = 0, max = 100, step = 5, default = 70,
      tip = "Light and shadow on fighters meet at a line." },
    { id = "rim", label = "Rim light", type = "slider", min = 0, max = 100, step = 5, default = 60,
      tip = "A line of light around the fighters." },
    { id = "vivid", label = "Vivid colours", type = "slider", min = 0, max = 100, step = 5, default = 30 },
    { id = "ambient", label = "Ambient shadows", type = "slider", min = 0, max = 100, step = 5, default = 60,
      tip = "It is darker where things are close to each other." },
    { id = "energy", label = "Glowing energy", type = "slider", min = 0, max = 100, step = 5, default = 40 },
    { id = "energy_light", label = "Light from energy", type = "slider", min = 0, max = 100, step = 5, default = 30,
      tip = "Blasts and auras light what is around them." },
  },

  on_frame = function(game)
    if not game.battle then return end
    local look = {}
    for _, level in ipairs(levels) do look[level] = klw.setting(level) end
    klw.look(look)
  end,
}
