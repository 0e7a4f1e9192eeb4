local white, grey = klw.rgba(255, 255, 255), klw.rgba(175, 180, 195)
local plate, plateEnd = klw.rgba(8, 12, 28, 225), klw.rgba(8, 12, 28, 170)
local buttons = { circle = klw.rgba(255, 110, 110), triangle = klw.rgba(90, 220, 150) }
local kiBar, blastStock = 20000, 100000

local function drawButton(hud, x, y, size, button, colour)
  local r = size / 2
  if button == "circle" then
    hud.circle(x, y, r, colour, size / 7)
  else
    hud.path({ x, y - r, x + r, y + r * 0.8, x - r, y + r * 0.8 }, colour, size / 7, true)
  end
end

local function drawDirection(hud, x, y, size, direction, colour)
  if direction == "" then return end
  local way = direction == "up" and -1 or 1
  local w, h = size * 0.4, size * 0.45 * way
  hud.poly({ x, y + h, x + w, y - h, x - w, y - h }, colour)
end

local function costOf(move)
  if move.kind == "skill" then return string.format("%d", move.cost // blastStock) end
  return string.format("%.3g ki", move.cost / kiBar)
end

local function drawList(hud, fighter, isLeft)
  local size = klw.setting("size")
  local row, width = size * 1.5, size * 17
  local shown = {}
  for _, move in ipairs(fighter.moves) do
    if move.name ~= "" then shown[#shown + 1] = move end
  end
  local x = isLeft and 12 or hud.w - 12 - width
  local y = hud.h - 24 - row * #shown
  for _, move in ipairs(shown) do
    local left, right = plate, plateEnd
    if not isLeft then left, right = right, left end
    hud.gradient(x, y, width, row - 2, left, right, right, left)
    local middle = y + (row - 2) / 2
    local colour = move.usable and buttons[move.button] or grey
    drawDirection(hud, x + size * 0.8, middle, size, move.direction, colour)
    drawButton(hud, x + size * 2, middle, size * 0.8, move.button, colour)
    local text = move.usable and white or grey
    hud.text(x + size * 3, middle - size / 2, move.name, text, size, "left", { font = "ui", fit = width - size * 6.6 })
    hud.text(x + width - size * 0.5, middle - size / 2, costOf(move), text, size, "right", { font = "ui" })
    y = y + row
  end
end

return {
  name = "Skill list",
  version = "1.0",
  description = "While charge is held: your skills and specials with their buttons and costs, at the bottom corner.",
  settings = {
    { id = "size", label = "Text size", type = "slider", min = 10, max = 22, step = 1, default = 14 },
  },

  on_hud = function(hud, game)
    if not game.battle or not game.hud_shown then return end
    for n, fighter in ipairs(game.fighters) do
      local isMine = not fighter.cpu and (not game.online or n == game.me)
      if isMine and fighter.charge_held then drawList(hud, fighter, (n == 1) ~= game.swapped) end
    end
  end,
}
