// A sprite: a picture or a part of it, in the colour of its material.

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
  AddressU = Clamp;
  AddressV = Clamp;
};

struct Vertex {
  float3 place : POSITION;
  float2 uv : TEXCOORD0;
};
struct Pixel {
  float4 place : POSITION;
  float4 colour : COLOR;
  float2 uv : TEXCOORD0;
};

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  pixel.place = mul(float4(vertex.place, 1), ModelViewProjection);
  pixel.uv = vertex.uv * Stage0Scale + Stage0Offset;
  pixel.colour = MaterialColour;
  return pixel;
}

float4 ShadePixel(Pixel pixel) : COLOR { return tex2D(Picture, pixel.uv) * pixel.colour; }

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
