// The picture's mean colour, from a small level of its copy.
layout(location = 0) in vec2 uv;

layout(location = 0) out vec4 outColour;

layout(set = 2, binding = 0) uniform sampler2D src;

layout(set = 3, binding = 0) uniform Params {
    vec4 p; // level, the picture's extent in uv
} params;

void main()
{
    vec3 sum = vec3(0.0);
    for (int y = 0; y < 4; y++)
        for (int x = 0; x < 4; x++)
            sum += textureLod(src, (vec2(x, y) + 0.5) / 4.0 * params.p.yz, params.p.x).rgb;
    outColour = vec4(sum / 16.0, 1.0);
}
