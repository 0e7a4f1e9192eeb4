// The spare byte of the console's depth word through a table of 256 colours: fog made from depth, or the alpha copy.
layout(location = 0) in vec2 uv;

layout(location = 0) out vec4 outColour;
layout(location = 1) out vec4 outAux;

layout(set = 2, binding = 0) uniform sampler2D depthTex;
layout(set = 2, binding = 1) uniform sampler2D auxTex;
layout(set = 2, binding = 2) uniform sampler2D clutTex;

layout(set = 3, binding = 0) uniform Params {
    vec4 p; // source, depth maximum
} params;

const float kNoFog = 65448.0; // depth from which on pixels are too near for fog

int fogByte()
{
    float z = textureLod(depthTex, uv, 0.0).r * params.p.y;
    return z >= kNoFog ? 0 : clamp(255 - int(z / 256.0), 0, 255);
}

void main()
{
    int index = params.p.x == 0.0 ? fogByte() : int(round(textureLod(auxTex, uv, 0.0).r * 255.0));
    vec4 c = texelFetch(clutTex, ivec2(index, 0), 0);
    outColour = vec4(c.rgb, clamp(c.a * 255.0 / 128.0, 0.0, 1.0));
    outAux = vec4(c.a, 0.0, 0.0, 1.0);
}
