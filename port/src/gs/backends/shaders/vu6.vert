// Program 6: stage triangles under a fighter, textured with its silhouette as the shadow camera saw it.
#include "vu.glsl"

void main()
{
    vec4 p = vec4(position.xyz, 1.0);
    place(u.screen * p);
    colour = wholeColour(normalOrColour);
    vec2 st = ((u.boneA * p).xy * u.pivotA.x + 1.0) * 0.5;
    stq = vec3(st * u.pivotB.xy, 1.0);
}
