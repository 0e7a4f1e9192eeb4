// Lines of text as pictures, for the port's own screens. A line's number is that of its texture, from 256 on.
//
// The game's thread asks for lines, the renderer's for their pixels.
#pragma once

#include "platform/types.h"

inline constexpr i32 kFirstTextLine = 256, kTextLineCount = 128;

enum TextLineKind : i32 { kLineNormal, kLineSmall, kLineHeading };

// What PortQvo_TextInfo knows of a line.
enum TextLineFact : i32 { kLineWidth, kLinePictureWidth, kLinePictureHeight, kLineBaseline, kLineMargin };

// The line's number, or -1 when it can't be shown. The literal forms take the text as it is, the others translate it.
i32 PortQvo_TextId(const char *text, i32 kind);
i32 PortQvo_TextIdLiteral(const char *text, i32 kind);

// The width in thousandths of the line's size; 0 for headings.
i32 PortQvo_TextMeasure(const char *text, i32 kind);
i32 PortQvo_TextMeasureLiteral(const char *text, i32 kind);

// In thousandths of the line's size.
i32 PortQvo_TextInfo(i32 line, i32 fact);

// Grows when the player changes a font: what was measured before is out of date then.
i32 PortQvo_TextGeneration();

// The version changes with the line's text and fonts. The pixels are white, the letters in their alpha; below them
// stands their outline. The caller frees them.
u32 QvoText_Version(i32 line);
u8 *QvoText_Pixels(i32 line, u32 *version, i32 *width, i32 *height);
