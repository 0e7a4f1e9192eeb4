-- A small example of drawing. Copy this folder, give it another name, and change what you like.

local white, yellow = klw.rgba(255, 255, 255), klw.rgba(255, 220, 80)
local black = { outline = klw.rgba(0, 0, 0, 200) }

return {
  name = "Example: fight info",
  version = "1.0",
  description = "Ki in bars and the combo being landed, under each side's gauges.",
  settings = {
    { id = "size", label = "Text size", type = "slider", min = 10, max = 24, step = 1, default = 14 },
    { id = "combo", label = "Show the combo", type = "toggle", default = true },
  },

  -- Called 60 times a second. The picture is always hud.h = 448 units high; hud.w depends on its shape.
  on_hud = function(hud, game)
    if not game.battle or not game.hud_shown then return end
    for n, fighter in ipairs(game.fighters) do
      local isLeft = (n == 1) ~= game.swapped
      local x, align = 24, "left"
      if not isLeft then x, align = hud.w - 24, "right" end
      local size = klw.setting("size")
      hud.text(x, 84, string.format("Ki %.1f", fighter.ki / 20000), white, size, align, black)
      if klw.setting("combo") and fighter.combo_hits > 1 then
        local text = fighter.combo_hits .. " hits, " .. fighter.combo_damage
        hud.text(x, 84 + size * 1.2, text, yellow, size, align, black)
      end
    end
  end,
}
