// Program 4: the stage, with a colour to each vertex.
#include "vu.glsl"

void main()
{
    place(u.screen * vec4(position.xyz, 1.0));
    colour = wholeColour(normalOrColour);
    stq = vec3(texturing.xy, 1.0);
}
