// Models: a picture on a surface that two lights shine on.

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
  float2 uv : TEXCOORD0;
};
struct Pixel {
  float4 place : POSITION;
  float2 uv : TEXCOORD0;
  float3 light : TEXCOORD1;
};

static const float3 kLeastLight = 0.5;  // before a screen sets its lights

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  pixel.place = mul(float4(vertex.place, 1), ModelViewProjection);
  pixel.uv = vertex.uv;

  float3 normal = normalize(mul(vertex.normal, (float3x3)ObjectWorld));
  pixel.light = kLeastLight;
  for (int i = 0; i < 2; ++i) {
    float facing = saturate(dot(normal, normalize(LightVectors[i])));
    pixel.light += LightColours1[i].rgb + LightColours2[i].rgb * facing;
  }
  return pixel;
}

struct Output {
  float4 colour : COLOR0;
  float4 glow : COLOR1;  // see filter_source.fx
};

// Nothing that glows behind a model shines through it.
Output ShadePixel(Pixel pixel) {
  Output output;
  output.colour = tex2D(Picture, pixel.uv) * MaterialColour;
  output.colour.rgb *= saturate(pixel.light);
  output.glow = float4(0, 0, 0, output.colour.a);
  return output;
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
