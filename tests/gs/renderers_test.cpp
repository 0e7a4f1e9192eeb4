// Every renderer draws what the software rasteriser draws.
//
// A scene that differs leaves both pictures beside each other, the expected one on the left, in the folder
// "different". KLEXANE_PICTURES=<folder> keeps those of all scenes there.
#include "gs/backends/backend.h"
#include "tests/gs/scenes.h"
#include "tests/gs/screen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

namespace {

struct Renderer {
    const GsBackend *backend;
    const char *scale;
};

class Renderers : public testing::TestWithParam<Renderer> {};

INSTANTIATE_TEST_SUITE_P(All, Renderers,
                         testing::Values(Renderer{&sVulkanBackend, "1"}, Renderer{&sGlBackend, "1"},
                                         Renderer{&sDirect3D11Backend, "1"}, Renderer{&sVulkanBackend, "2"}),
                         [](const auto &info) {
                             return std::string(info.param.backend->name) + "_" + info.param.scale + "x";
                         });

// Sprites are the same everywhere, but for the rounding of a colour. Otherwise the rasteriser looks at the corner of a
// pixel, while graphics cards look at its middle: the edges of triangles lie up to a pixel apart and colours that
// change across a surface are a little further on.
struct Allowance {
    std::string_view scene;
    double share; // of the pixels may differ in shape
};
constexpr Allowance kSlanted[] =
    {
        {"shapes", 0.0001},    {"triangles", 0.0001}, {"blending", 0.0001},    {"alpha test", 0.0001},
        {"depth", 0.0001},     {"scissor", 0.0001},   {"other frame", 0.0001}, {"vector unit", 0.0001},
        {"glow", 0.01},        // its pixels are four wide by the time they come back to the picture
        {"perspective", 0.01}, // texels at the horizon are smaller than a pixel
};

bool isAlike(const Scene &scene, const Screenshot &picture, const Screenshot &expected)
{
    const auto *allowance = std::ranges::find(kSlanted, scene.name, &Allowance::scene);
    if (allowance == std::end(kSlanted))
        return picture.difference(expected, 1) == 0;
    return picture.differenceInShape(expected, 4) <= allowance->share;
}

void keep(const std::string &name, const Screenshot &expected, const Screenshot &picture, const std::string &folder)
{
    std::filesystem::create_directories(folder);
    expected.savePngBeside(picture, folder + "/" + name + ".png");
}

TEST_P(Renderers, DrawTheScenesAsTheRasteriserDoes)
{
    setenv("KLW_PIPELINES", "/dev/null", 1);
    setenv("KLW_SCALE", GetParam().scale, 1);
    setenv("KLW_GLOW", "100", 1); // players see less of it than the console showed
    setenv("KLW_GLARE", "100", 1);
    std::vector<Screenshot> expected;
    for (const Scene &scene : scenes())
        expected.push_back(drawInSoftware(scene));

    TestScreen_Open();
    setenv("KLW_GPU_API", GetParam().backend->name, 1);
    const char *folder = std::getenv("KLEXANE_PICTURES");
    for (std::size_t i = 0; i < scenes().size(); i++) {
        const Scene &scene = scenes()[i];
        if (scene.onlySoftware)
            continue;
        const Screenshot picture = drawScene(scene);
        const bool alike = isAlike(scene, picture, expected[i]);
        EXPECT_TRUE(alike) << scene.name;
        if (!alike || folder)
            keep(std::string(GetParam().backend->name) + " " + scene.name, expected[i], picture,
                 folder ? folder : "different");
    }
}

} // namespace
