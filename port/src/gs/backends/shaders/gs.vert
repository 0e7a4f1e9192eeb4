// GS vertices: positions are GS pixels, and a target is 1024 of them wide and high.
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 vertexColour;
layout(location = 2) in vec3 texturing;

layout(location = 0) out vec4 colour;
layout(location = 1) out vec3 stq;

void main()
{
    gl_Position = vec4(position.x / 512.0 - 1.0, 1.0 - position.y / 512.0, position.z, 1.0);
    gl_PointSize = 1.0;
    colour = vertexColour;
    stq = texturing;
}
