// Slow motion: the light gathers around the cursor. Everything stays in its place, also for the
// cursor, which is drawn later.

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
static const float kInner = 0.1, kOuter = 0.75;  // of the light, in heights of the screen
static const float kStrongest = 0.06;
static const float3 kDusk = float3(0.4, 0.55, 0.85);

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  pixel.place = float4(vertex.place, 1);
  pixel.uv = vertex.uv;
  return pixel;
}

float4 ShadePixel(Pixel pixel) : COLOR {
  float distance = length((pixel.uv - MaterialColour.yz) * float2(kAspect, 1));
  float dark = saturate((distance - kInner) / (kOuter - kInner)) * MaterialColour.x / kStrongest;
  return float4(tex2D(Picture, pixel.uv).rgb * lerp(1, kDusk, dark), 1);
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
