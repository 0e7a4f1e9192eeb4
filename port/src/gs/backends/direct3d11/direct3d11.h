// What others ask of the Direct3D 11 back end besides its GsBackend table.
#pragma once

#include "platform/types.h"

class ID3D11ShaderResourceView;

// A picture of the overlay: R, G, B, A bytes. Null when it cannot be made.
ID3D11ShaderResourceView *GsDx11_StripTexture(const void *pixels, i32 width, i32 height);
void GsDx11_StripTextureFree(ID3D11ShaderResourceView *view);
