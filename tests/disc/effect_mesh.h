// Small meshes that are drawn with the effects.
#pragma once

#include "effects/mesh.h"
#include "tests/disc/bytes.h"

Bytes writeEffectMesh(const std::vector<EftMeshModel::Triangle> &triangles,
                      const std::vector<EftMeshModel::Vertex> &vertices);
