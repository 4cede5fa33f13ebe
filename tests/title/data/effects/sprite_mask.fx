// A sprite that shows only where two more pictures are opaque.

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
sampler2D Mask = sampler_state {
  Texture = <Texture1>;
  MinFilter = Linear;
  MagFilter = Linear;
  MipFilter = Linear;
};
texture Texture2;
sampler2D SecondMask = sampler_state {
  Texture = <Texture2>;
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

float4 ShadePixel(Pixel pixel) : COLOR {
  float4 colour = tex2D(Picture, pixel.uv) * MaterialColour;
  colour.a *= tex2D(Mask, pixel.whole_uv).a * tex2D(SecondMask, pixel.whole_uv).a;
  return colour;
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
