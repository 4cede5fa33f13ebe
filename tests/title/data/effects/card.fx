// The faces of cards. The game shrinks the cards of a high column a little, in a wave: there they get
// warmer, too. Those of a goal are much smaller, and stand upright.

float4x4 ModelViewProjection;
float4x4 ObjectWorld;
float4 MaterialColour = 1;
float3 LightVectors[2];   // where the light comes from
float4 LightColours1[2];  // on all sides
float4 LightColours2[2];  // on the side that faces it

texture Texture0;
sampler2D Lying = sampler_state {
  Texture = <Texture0>;
  MinFilter = Anisotropic;
  MagFilter = Linear;
  MipFilter = Linear;
  MaxAnisotropy = 4;
};
texture Texture1;
sampler2D Upright = sampler_state {
  Texture = <Texture1>;
  MinFilter = Linear;
  MagFilter = Linear;
  MipFilter = Linear;
};

struct Vertex {
  float3 place : POSITION;
  float3 normal : NORMAL;
};
struct Pixel {
  float4 place : POSITION;
  float2 uv : TEXCOORD0;
  float3 light : TEXCOORD1;
  float upright : TEXCOORD2;
};

// Half of a card, in screen heights.
static const float2 kLying = float2(36, 25) / 720, kUpright = float2(38, 51.5) / 720;

static const float3 kWarm = float3(1, 0.86, 0.78);

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  float size = length(ObjectWorld[2].xyz);
  pixel.upright = size < 0.8 ? 1 : 0;

  // Corners move as they are, so they stay round.
  float2 half_size = pixel.upright > 0 ? kUpright : kLying;
  float3 place = vertex.place;
  place.xy += sign(place.xy) * (half_size - kLying);
  pixel.place = mul(float4(place, 1), ModelViewProjection);
  pixel.uv = 0.5 + float2(0.5, -0.5) * place.xy / half_size;

  float3 normal = normalize(mul(vertex.normal, (float3x3)ObjectWorld));
  pixel.light = 0;
  for (int i = 0; i < 2; ++i) {
    float facing = saturate(dot(normal, normalize(LightVectors[i])));
    pixel.light += LightColours1[i].rgb + LightColours2[i].rgb * facing;
  }
  float danger = pixel.upright > 0 ? 0 : saturate((1 - size) * 10);
  pixel.light = saturate(pixel.light) * lerp(1, kWarm, danger);
  return pixel;
}

struct Output {
  float4 colour : COLOR0;
  float4 glow : COLOR1;  // see filter_source.fx
};

Output ShadePixel(Pixel pixel) {
  Output output;
  output.colour = pixel.upright > 0.5 ? tex2D(Upright, pixel.uv) : tex2D(Lying, pixel.uv);
  output.colour *= MaterialColour;
  output.colour.rgb *= pixel.light;
  output.glow = float4(0, 0, 0, output.colour.a);
  return output;
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
