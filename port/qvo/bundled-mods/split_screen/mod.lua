local seconds = { "target", "ally" }

return {
  name = "Split screen",
  version = "1.0",
  description = "Two local views in online and offline battles. Your opponent keeps their own display settings.",
  settings = {
    { id = "second", label = "Second view", type = "choice", choices = { "Current target", "Teammate" }, default = 1,
      tip = "Teammates fight in tag-team battles." },
  },

  on_frame = function(game)
    -- A battle of two players on this machine has two views already.
    if game.battle and (game.presentation_split or not game.split) then
      klw.split_screen(true, seconds[klw.setting("second")])
    end
  end,
}
