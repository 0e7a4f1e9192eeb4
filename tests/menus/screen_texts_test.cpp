/*
 * Looks up interface lines by their English text, in the language that the environment names. A
 * counter of raw sections can switch the translation off for a while, and the tests follow it up
 * and down.
 */
#include "menus/screen_texts.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// The language changes several times within one process, so a lookup must not hold on to the first
// one it saw.
void choose(const char *language)
{
    setenv("KLX_RENDER_TEST", "1", 1);
    setenv("KLX_UI_LANGUAGE_TEST", language, 1);
}

TEST(ScreenTexts, AreThereInThreeLanguages)
{
    // The whole text is the key: with a blank at its end, "Back " is unknown and comes back
    // unchanged.
    const struct {
        const char *english, *spanish, *portuguese;
    } cases[] = {
        {"Ranked points: %d", "Puntos de clasificatoria: %d", "Pontos de ranqueada: %d"},
        {"Streak: %d wins (+%d pts)", "Racha: %d victorias (+%d pts)", "Sequência: %d vitórias (+%d pts)"},
        {"Fusion - P%d", "Fusión - J%d", "Fusão - J%d"},
        {"Back", "Volver", "Voltar"},
        {"Back ", "Back ", "Back "},
        {"Searching for a rival...  %d:%02d", "Buscando rival...  %d:%02d", "Buscando rival...  %d:%02d"},
        {"Your rival \"{name}\" from {region} is here! The match begins.",
         "¡Tu rival \"{name}\", de {region}, está aquí! Comienza el combate.",
         "¡Tu rival \"{name}\", de {region}, está aquí! Comienza el combate."},
    };
    for (const auto &c : cases) {
        choose("en");
        // Compares addresses: in English the caller gets its own pointer back.
        EXPECT_EQ(PortOnline_Text(c.english), c.english);
        choose("es");
        EXPECT_STREQ(PortOnline_Text(c.english), c.spanish);
        choose("pt");
        EXPECT_STREQ(PortOnline_Text(c.english), c.portuguese);
    }
    EXPECT_EQ(PortOnline_Text(nullptr), nullptr);
}

TEST(ScreenTexts, StayAsTheyAreWhileRaw)
{
    choose("es");
    // Raw sections nest, and the call returns their new count. One end after two beginnings still
    // leaves the text raw, and an end too many stays at 0.
    EXPECT_EQ(PortOnline_Raw(1), 1);
    EXPECT_EQ(PortOnline_Raw(1), 2);
    EXPECT_EQ(PortOnline_Raw(0), 1);
    EXPECT_STREQ(PortText_Line("Stop"), "Stop");
    EXPECT_EQ(PortOnline_Raw(0), 0);
    EXPECT_EQ(PortOnline_Raw(0), 0);
    EXPECT_STREQ(PortText_Line("Stop"), "Parar");
}

} // namespace
