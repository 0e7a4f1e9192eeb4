#include "platform/graphics/opengl.h"

#include <gtest/gtest.h>

namespace {

TEST(ShaderTranslation, LeavesOnlyTheLocationsThatOpenGlKnows)
{
    struct Case {
        const char *text;
        const char *inVertex;
        const char *inFragment;
    };
    const Case cases[] = {
        {"#version 450\n", "#version 330 core\n", "#version 330 core\n"},
        {"layout(location = 1) in vec4 a;", "layout(location = 1) in vec4 a;", "in vec4 a;"},
        {"layout(location = 1)\t out vec4 a;", "out vec4 a;", "layout(location = 1)\t out vec4 a;"},
        {"layout(location = 1) flat in int a;", "layout(location = 1) flat in int a;",
         "layout(location = 1) flat in int a;"},
        {"layout(set = 2, binding = 0) uniform sampler2D t;", "uniform sampler2D t;", "uniform sampler2D t;"},
        {"layout(std140) uniform;", "layout(std140) uniform;", "layout(std140) uniform;"},
        {"a;\nlayout(depth_less) out float gl_FragDepth;\nb;", "a;\n\nb;", "a;\n\nb;"},
    };
    const std::string main = "\nvoid main() {}";
    for (const Case &c : cases) {
        EXPECT_EQ(translate(c.text, GlslStage::kFragment), c.inFragment);
        EXPECT_EQ(translate(c.text + main, GlslStage::kVertex).find(c.inVertex), 0U) << c.text;
    }
}

TEST(ShaderTranslation, EndsWithTheText)
{
    EXPECT_EQ(translate("layout(location = 0", GlslStage::kFragment), "layout(location = 0");
    EXPECT_EQ(translate("layout(location = 0)", GlslStage::kFragment), "layout(location = 0)");
    EXPECT_EQ(translate("layout(set = 0)", GlslStage::kFragment), "");
    EXPECT_EQ(translate("layout(depth_less) out", GlslStage::kFragment), "");
}

TEST(ShaderTranslation, TurnsPositionsToTheWayRowsRun)
{
    const char *text = "void main() { int i = gl_VertexIndex; }\n";
    const std::string body = "void gs_main() { int i = gl_VertexID; }\n\nvoid main() { gs_main();";
    const std::string depth = " gl_Position.z = 2.0 * gl_Position.z - gl_Position.w; }\n";
    EXPECT_EQ(translate(text, GlslStage::kVertex), body + " gl_Position.y = -gl_Position.y;" + depth);
    EXPECT_EQ(translate(text, GlslStage::kVertexForWindow), body + depth);
}

} // namespace
