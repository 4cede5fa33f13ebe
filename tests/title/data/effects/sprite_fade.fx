// A sprite that fades in from dark to light places of a second picture, as its alpha rises.

float4x4 ModelViewProjection;
float4 MaterialColour = 1;
float2 Stage0Offset = 0;
float2 Stage0Scale = 1;

texture Texture0;
sampler2D Picture = sampler_state {
  Texture = <Texture0>;
  MinFilter = Linear;
  MagFilter = Linear;
  MipFilter = Linear;
};
texture Texture1;
sampler2D Order = sampler_state {
  Texture = <Texture1>;
  MinFilter = Linear;
  MagFilter = Linear;
  MipFilter = Linear;
};

struct Vertex {
  float3 place : POSITION;
  float2 uv : TEXCOORD0;
};
struct Pixel {
  float4 place : POSITION;
  float2 uv : TEXCOORD0;
  float2 whole_uv : TEXCOORD1;
};

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  pixel.place = mul(float4(vertex.place, 1), ModelViewProjection);
  pixel.uv = vertex.uv * Stage0Scale + Stage0Offset;
  pixel.whole_uv = vertex.uv;
  return pixel;
}

static const float kSoftness = 0.25;  // share of the fade that one place takes

float4 ShadePixel(Pixel pixel) : COLOR {
  float begin = tex2D(Order, pixel.whole_uv).g * (1 - kSoftness);
  float4 colour = tex2D(Picture, pixel.uv);
  colour.rgb *= MaterialColour.rgb;
  colour.a *= saturate((MaterialColour.a - begin) / kSoftness);
  return colour;
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
