/* Keeps the changeable globals of the game's logic together, so that its state can be saved as one range.
   The tables that the disc fills (sys/disc_table.h) come first among the zeroed ones, between two marks. */
SECTIONS {
    .porthst : {
        *(.porthst)
    }
    .game.data : ALIGN(4096) {
        gGameDataStart = .;
        *game.dir*(.data .data.*)
        *(.gamestate)
    }
    .game.bss (NOLOAD) : ALIGN(4096) {
        gDiscTablesStart = .;
        *(.bss.disc)
        gDiscTablesEnd = .;
        *game.dir*(.bss .bss.* COMMON)
        . = ALIGN(4096);
        gGameBssEnd = .;
    }
} INSERT AFTER .data;
