// Cuts texts between characters: half a character is drawn as rubbish, and makes speech services fall silent.
#pragma once

#include <string_view>

// The beginning that fits into so many bytes.
std::string_view Text_Fit(std::string_view text, std::size_t bytes);

// Fills `out`, up to its end, with what fits; damaged characters are left out.
void Text_Copy(char *out, std::size_t size, std::string_view text);

// Takes off the next piece to speak in one go: up to the end of a sentence, or of a word.
std::string_view Text_TakePiece(std::string_view *text, std::size_t bytes);
