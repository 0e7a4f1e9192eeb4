#include "sys/game_main.h"

int main()
{
    Game_Main();
}
