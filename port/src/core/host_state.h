// What an online rollback does with the host's globals.
//
// It restores the globals of src/ as one range and leaves those of port/src/ alone. These marks name the exceptions.
#pragma once

// State of the host that must stay as it is, wherever it is defined: clocks, open files, the player's choices.
#define PORT_HOST_STATE __attribute__((section(".porthst")))

// State that the host keeps for the game: a rollback restores it with the game's own.
#define PORT_GAME_STATE __attribute__((section(".gamestate")))
