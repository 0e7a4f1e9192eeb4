#include "net/session.h"
#include "sys/game_main.h"

#include <cstdlib>

int main()
{
    if (std::getenv("KLW_SIGN_TEST"))
        return Match_SignTest();
    Game_Main();
}
