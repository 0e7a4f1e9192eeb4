// Lines around models: each has written its number into the alpha byte, and a line runs where a larger value of the
// game's table meets a smaller one. The line is subtracted from the picture.
layout(location = 0) in vec2 uv;

layout(location = 0) out vec4 outColour;

layout(set = 2, binding = 0) uniform sampler2D aux;

layout(set = 3, binding = 0) uniform Params {
    vec4 step; // line width across, one console pixel down, darkness, debug view
} params;

int number(vec2 at)
{
    return int(round(textureLod(aux, at, 0.0).r * 255.0));
}

int table(vec2 at)
{
    int id = number(at);
    if (id == 255) // the sky and the stage
        return 0;
    int value = id * 8 & 0xFF;
    return value == 0 ? 0x80 : value;
}

void main()
{
    bool debugView = params.step.w != 0.0;
    int here = table(uv);
    // Most of the picture ends here.
    if (here == 0 && !debugView)
        discard;

    float texel = 1.0 / float(textureSize(aux, 0).x);
    float width = params.step.x / texel;
    vec2 down = vec2(0.0, params.step.y);
    float amount = here > table(uv + down) || here > table(uv - down) ? 1.0 : 0.0;
    // Wide pictures keep the line's thickness, with a lighter last texel for a fraction.
    for (int k = 1; k <= 8 && float(k) < width + 1.0; k++) {
        vec2 across = vec2(float(k) * texel, 0.0);
        if (here > table(uv + across) || here > table(uv - across)) {
            amount = max(amount, clamp(width - float(k) + 1.0, 0.0, 1.0));
            break;
        }
    }

    if (debugView) {
        int id = number(uv);
        outColour = id == 255 ? vec4(0.0) : vec4(0.3 + float(id) / 16.0, id == 0 ? 0.6 : 0.0, 0.0, 0.0);
        return;
    }
    if (amount == 0.0)
        discard;
    outColour = vec4(vec3(params.step.z * amount), 0.0);
}
