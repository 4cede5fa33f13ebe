// The faces of cards. The game shrinks those of a high column a little, in a wave, and here they get
// warmer with it. Those of a goal are much smaller, and stand upright.

float4x4 ModelViewProjection;
float4x4 ObjectWorld;
float4 MaterialColour = 1;
float3 LightVectors[2];   // where the light comes from
float4 LightColours1[2];  // on all sides
float4 LightColours2[2];  // on the side that faces it

texture Texture0;
sampler2D Picture = sampler_state {
  Texture = <Texture0>;
  MinFilter = Anisotropic;
  MagFilter = Linear;
  MipFilter = Linear;
  MaxAnisotropy = 4;
};

struct Vertex {
  float3 place : POSITION;
  float3 normal : NORMAL;
};
struct Pixel {
  float4 place : POSITION;
  float2 uv : TEXCOORD0;
  float3 light : TEXCOORD1;
};

// In pixels of a screen 720 high: the picture, both cards in it, and the place of the upright one.
static const float2 kPicture = float2(116, 58), kLying = float2(72, 50), kUpright = float2(43, 58);
static const float2 kUprightPlace = float2(73, 0);
static const float kUprightSize = 76.0 / 43;  // as the game makes it smaller

static const float3 kWarm = float3(1, 0.84, 0.75);

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  float size = length(ObjectWorld[2].xyz);
  bool in_goal = size < 0.8;

  // Corners move as they are, so they stay round.
  float2 card = in_goal ? kUpright * kUprightSize : kLying;
  float3 place = vertex.place;
  place.xy += sign(place.xy) * (card - kLying) / (2 * 720);
  pixel.place = mul(float4(place, 1), ModelViewProjection);

  float2 uv = 0.5 + float2(720, -720) * place.xy / card;
  pixel.uv = (in_goal ? kUprightPlace + uv * kUpright : uv * kLying) / kPicture;

  float3 normal = normalize(mul(vertex.normal, (float3x3)ObjectWorld));
  pixel.light = 0;
  for (int i = 0; i < 2; ++i) {
    float facing = saturate(dot(normal, normalize(LightVectors[i])));
    pixel.light += LightColours1[i].rgb + LightColours2[i].rgb * facing;
  }
  float danger = in_goal ? 0 : saturate((1 - size) * 10);
  pixel.light = saturate(pixel.light) * lerp(1, kWarm, danger);
  return pixel;
}

struct Output {
  float4 colour : COLOR0;
  float4 glow : COLOR1;  // see filter_source.fx
};

Output ShadePixel(Pixel pixel) {
  Output output;
  output.colour = tex2D(Picture, pixel.uv) * MaterialColour;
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
