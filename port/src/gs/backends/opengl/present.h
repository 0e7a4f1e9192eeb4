// The end of the frame: the displayed target in the window, the overlay over it, and the pictures that were asked for.
#pragma once

namespace opengl {

void present();

} // namespace opengl
