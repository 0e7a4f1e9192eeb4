-- Everything is drawn for the left side; side() mirrors it.
local rgba = klw.rgba

local healthBar, kiBar, fullPower, blastStock = 10000, 20000, 30000, 100000

local ink, glass, dark = rgba(6, 10, 24, 230), rgba(10, 16, 36, 170), rgba(40, 46, 66, 230)
local white, pale, lost = rgba(255, 255, 255), rgba(190, 205, 230), rgba(255, 235, 215)
local shadow = rgba(0, 0, 0, 160)

-- Of the health bars that lie over one another, from the lowest: the upper and the lower edge.
local healthColours = {
  { rgba(255, 140, 70), rgba(215, 50, 40) },
  { rgba(255, 225, 90), rgba(235, 150, 30) },
  { rgba(140, 240, 110), rgba(30, 165, 80) },
  { rgba(110, 220, 255), rgba(30, 120, 225) },
  { rgba(215, 165, 255), rgba(125, 70, 215) },
}
local kiColours = { rgba(255, 240, 130), rgba(245, 170, 30) }
local powerColours = { rgba(190, 240, 255), rgba(50, 140, 255) }
local bladeColours = { rgba(255, 170, 150), rgba(225, 50, 70) }
local stats = { { "attack", "ATK" }, { "techniques", "TEC" }, { "defence", "DEF" }, { "speed", "SPD" } }

local remembered = { {}, {} }

local function side(hud, isLeft)
  return function(x) return isLeft and x or hud.w - x end
end

-- A part of the curved health bar, `from` and `to` in shares of its length.
local function drawHealth(hud, at, from, to, upper, lower)
  if to <= from then return end
  local top, bottom, steps = {}, {}, 14
  for i = 0, steps do
    local share = from + (to - from) * i / steps
    local x, y = 74 + 196 * share, 33 - 12 * math.sin(share * math.pi / 2)
    top[i + 1] = { at(x), y }
    bottom[i + 1] = { at(x - 4), y + 15 - 5 * share }
  end
  hud.band(top, bottom, upper, lower)
end

-- Bars lie over one another: what is left of the uppermost covers the one below.
local function drawHealthBars(hud, at, fighter, memory, time)
  local hp = fighter.hp or 0
  if memory.active ~= fighter.active or not memory.hp or memory.hp < hp then memory.hp = hp end
  memory.active = fighter.active
  if memory.hp > hp then
    memory.hp = math.max(hp, memory.hp - 9000 * math.min(time - (memory.time or time), 0.1))
  end
  memory.time = time

  local bar = math.max(math.ceil(memory.hp / healthBar), 1)
  local below = (bar - 1) * healthBar
  local colours = healthColours[math.min(bar, #healthColours)]
  local under = bar > 1 and healthColours[math.min(bar - 1, #healthColours)] or { dark, ink }
  drawHealth(hud, at, -0.012, 1.012, ink, ink)
  drawHealth(hud, at, 0, 1, under[1], under[2])
  drawHealth(hud, at, 0, math.min((memory.hp - below) / healthBar, 1), lost, lost)
  drawHealth(hud, at, 0, math.min((hp - below) / healthBar, 1), colours[1], colours[2])

  local bars = math.ceil((fighter.hp_max or 0) / healthBar)
  for i = 1, bars do
    local x = 262 - (bars - i) * 9
    hud.poly({ at(x), 33, at(x + 7), 33, at(x + 5), 37, at(x - 2), 37 }, hp > (i - 1) * healthBar and white or dark)
  end
end

-- A slanted cell, filled up to a share of its width.
local function drawCell(hud, at, x, y, width, height, share, colours)
  local function part(w, upper, lower)
    hud.band({ at(x + 3), y, at(x + 3 + w), y }, { at(x), y + height, at(x + w), y + height }, upper, lower)
  end
  part(width, dark, ink)
  if share > 0 then part(width * math.min(share, 1), colours[1], colours[2]) end
end

local function drawKi(hud, at, fighter, time)
  local value, bar, colours = fighter.ki, kiBar, kiColours
  if fighter.powered_up then value, bar, colours = fighter.max_power, fullPower / 5, powerColours end
  for i = 0, 4 do drawCell(hud, at, 72 + i * 27, 50, 24, 8, value / bar - i, colours) end
  if fighter.powered_up then
    hud.glow(at(138), 54, 60 + 6 * math.sin(time * 9), rgba(90, 170, 255, 70), rgba(90, 170, 255, 25))
  end
end

local function drawBlades(hud, at, fighter)
  for i = 0, fighter.blast_max // blastStock - 1 do
    local share = math.max(0, math.min(fighter.blast / blastStock - i, 1))
    local x, y, length = 72 + i * 15, 63, 13
    hud.poly({ at(x + 3), y, at(x + length), y + 2, at(x + length - 3), y + 6, at(x), y + 6 }, dark)
    if share > 0 then
      local w = length * share
      hud.band({ at(x + 3), y, at(x + math.max(w, 3.5)), y + 2 }, { at(x), y + 6, at(x + math.max(w - 3, 0.5)), y + 6 },
        share == 1 and bladeColours[1] or pale, share == 1 and bladeColours[2] or dark)
    end
  end
end

local function drawChips(hud, at, fighter)
  local x = 72
  for _, stat in ipairs(stats) do
    local change = fighter.status[stat[1]]
    if change ~= 0 then
      local colour = change > 0 and rgba(30, 150, 85, 230) or rgba(185, 45, 55, 230)
      hud.fill(math.min(at(x), at(x + 32)), 74, 32, 12, colour, 4)
      local middle, way = at(x + 26), change > 0 and -3 or 3
      hud.poly({ middle, 80 + way, middle + 3, 80 - way, middle - 3, 80 - way }, white)
      hud.text(at(x + 12), 75, stat[2], white, 9, "center", { font = "ui" })
      x = x + 35
    end
  end
end

local function drawFace(hud, at, n, fighter, isLeft)
  local left = math.min(at(10), at(66))
  hud.fill(left, 12, 56, 56, ink, 6)
  hud.gradient(left + 2, 14, 52, 52, rgba(70, 100, 170, 120), rgba(70, 100, 170, 120), glass, glass)
  hud.clip(left + 2, 14, 52, 52)
  hud.portrait(n, left + 2, 14, 52, 52, { head = 1.05, flip = not isLeft })
  hud.unclip()
  hud.rect(left, 12, 56, 56, fighter.powered_up and powerColours[1] or pale, 2, 6)
end

-- The whole team's health, and how soon it may change.
local function drawTeam(hud, at, fighter)
  if fighter.count < 2 then return end
  for i, member in ipairs(fighter.members) do
    local x, share = 10 + (i - 1) * 12, member.hp_max > 0 and member.hp / member.hp_max or 0
    drawCell(hud, at, x, 72, 9, 5, share, i == fighter.active and healthColours[3] or healthColours[4])
  end
  hud.fill(math.min(at(10), at(64)), 80, 54, 2, dark)
  local width = 54 * math.min(fighter.switch_gauge / 100000, 1)
  hud.fill(math.min(at(10), at(10 + width)), 80, width, 2, white)
end

local function drawCombo(hud, at, fighter, memory, time, isLeft)
  if fighter.combo_hits > 1 then
    memory.combo = { hits = fighter.combo_hits, damage = fighter.combo_damage, time = time }
  end
  local combo = memory.combo
  local age = combo and time - combo.time or 9
  if age > 1 or age < 0 then return end
  local alpha = math.floor(255 * math.min(1, (1 - age) * 3))
  local colour, bottom = rgba(255, 245, 190, alpha), rgba(255, 150, 40, alpha)
  local near, far = rgba(8, 12, 28, alpha * 0.7), rgba(8, 12, 28, 0)
  local x, top = math.min(at(10), at(150)), 152 -- below the names of techniques
  if not isLeft then near, far = far, near end
  hud.gradient(x, top, 140, 46, near, far, far, near)
  local style = { bottom = bottom, outline = rgba(60, 20, 0, alpha), lean = 0.18 }
  local align = isLeft and "left" or "right"
  if isLeft then
    hud.text(at(18), top - 2, combo.hits, colour, 32, align, style)
    hud.text(5, top + 12, "HITS", colour, 15, align, { bottom = bottom, outline = style.outline, lean = 0.18, after = true })
  else
    hud.text(at(18), top + 12, "HITS", colour, 15, align, style)
    hud.text(5, top - 2, combo.hits, colour, 32, align, { bottom = bottom, outline = style.outline, lean = 0.18, before = true })
  end
  hud.text(at(18), top + 30, combo.damage, rgba(255, 255, 255, alpha), 13, align, { outline = rgba(0, 0, 0, alpha) })
end

local function drawTimer(hud, timer)
  local x = hud.w / 2
  hud.poly({ x - 30, 10, x + 30, 10, x + 22, 46, x - 22, 46 }, ink)
  hud.path({ x - 30, 10, x + 30, 10, x + 22, 46, x - 22, 46 }, pale, 1.5, true)
  if not timer then return end
  if timer.value < 0 then -- no limit
    hud.circle(x - 7, 28, 7, white, 3)
    hud.circle(x + 7, 28, 7, white, 3)
    return
  end
  local isLate = timer.clock and timer.value <= 9
  hud.text(x, 14, timer.value, isLate and rgba(255, 90, 80) or white, 26, "center", { shadow = shadow, fit = 46 })
end

return {
  name = "Modern HUD",
  version = "1.0",
  description = "The fight's gauges, faces, timer and combo counter drawn anew at the screen's resolution: portraits, " ..
    "curved health bars, ki cells, blast blades, status chips and a combo plate.",
  settings = {
    { id = "numbers", label = "Health in numbers", type = "toggle", default = false },
    { id = "combo", label = "Combo plate", type = "toggle", default = true },
  },

  on_hud = function(hud, game)
    if not game.battle then
      remembered = { {}, {} }
      return
    end
    if not game.hud_shown then return end
    hud.hide_game("gauges", "timer", "team")
    if klw.setting("combo") then hud.hide_game("combo") end
    for n, fighter in ipairs(game.fighters) do
      local isLeft, memory = (n == 1) ~= game.swapped, remembered[n]
      local at = side(hud, isLeft)
      drawFace(hud, at, n, fighter, isLeft)
      drawHealthBars(hud, at, fighter, memory, game.time)
      drawKi(hud, at, fighter, game.time)
      drawBlades(hud, at, fighter)
      drawChips(hud, at, fighter)
      drawTeam(hud, at, fighter)
      if klw.setting("numbers") then
        hud.text(at(212), 38, fighter.hp, white, 11, isLeft and "left" or "right", { outline = ink })
      end
      if klw.setting("combo") then drawCombo(hud, at, fighter, memory, game.time, isLeft) end
    end
    drawTimer(hud, game.timer)
  end,
}
