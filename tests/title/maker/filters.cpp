#include <string>

#include "tests/title/maker/file.h"

// The four filters between the glowing things and their light differ only in how far they reach.
namespace tests {
namespace {

constexpr char kText[] = R"(// Spreads the light of a small picture in one direction.

texture Texture0;
sampler2D Light = sampler_state {
  Texture = <Texture0>;
  MinFilter = Linear;
  MagFilter = Linear;
  AddressU = Clamp;
  AddressV = Clamp;
};

struct Vertex {
  float3 place : POSITION;
  float2 uv : TEXCOORD0;
};
struct Pixel {
  float4 place : POSITION;
  float2 uv : TEXCOORD0;
};

static const float2 kStep = STEP;

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  pixel.place = float4(vertex.place, 1);
  pixel.uv = vertex.uv;
  return pixel;
}

// Nine texels of a bell curve; the outer ones come in pairs.
float4 ShadePixel(Pixel pixel) : COLOR {
  float2 near = kStep * 1.3846, far = kStep * 3.2308;
  float3 sum = tex2D(Light, pixel.uv).rgb * 0.2270 +
               (tex2D(Light, pixel.uv + near).rgb + tex2D(Light, pixel.uv - near).rgb) * 0.3162 +
               (tex2D(Light, pixel.uv + far).rgb + tex2D(Light, pixel.uv - far).rgb) * 0.0703;
  return float4(sum, 1);
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
)";

std::string MakeFilter(const std::string& step) {
  std::string text = kText;
  const std::string_view place = "STEP";
  return text.replace(text.find(place), place.size(), step);
}

}  // namespace

TITLE_FILE("data/effects/filter_0.fx", MakeFilter("float2(1.0 / 320, 0)"));
TITLE_FILE("data/effects/filter_1.fx", MakeFilter("float2(0, 1.0 / 180)"));
TITLE_FILE("data/effects/filter_2.fx", MakeFilter("float2(2.5 / 320, 0)"));
TITLE_FILE("data/effects/filter_3.fx", MakeFilter("float2(0, 2.5 / 180)"));

}  // namespace tests
