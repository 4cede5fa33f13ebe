// Slow motion: the picture bulges around the cursor.

float4 MaterialColour = 0;  // how strongly, and the place from 0 to 1 across the screen

texture Texture0;
sampler2D Picture = sampler_state {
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

static const float kAspect = 16.0 / 9;
static const float kRadius = 0.5;  // of the bulge, in heights of the screen

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  pixel.place = float4(vertex.place, 1);
  pixel.uv = vertex.uv;
  return pixel;
}

float4 ShadePixel(Pixel pixel) : COLOR {
  float2 way = pixel.uv - MaterialColour.yz;
  float rest = saturate(1 - length(way * float2(kAspect, 1)) / kRadius);
  float2 uv = pixel.uv - way * (MaterialColour.x * 5 * rest * rest);
  return float4(tex2D(Picture, uv).rgb, 1);
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
