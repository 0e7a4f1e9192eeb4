/*
 * Starts the game, or runs Match_SignTest if KLW_SIGN_TEST is set.
 */
#include "main/game_main.h"
#include "net/session.h"

#include <cstdlib>

int main()
{
    if (std::getenv("KLW_SIGN_TEST"))
        return Match_SignTest();
    Game_Main();
}
