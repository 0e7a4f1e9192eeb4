// The end of every back end's frame, also of one that it could not draw.
#pragma once

// Empties the frame's lists and counts, so that nothing is drawn a second time.
void GsBackend_EmptyFrame();
