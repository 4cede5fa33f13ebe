// A sprite: a picture that may repeat itself, in the colour of its material.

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

struct Vertex {
  float3 place : POSITION;
  float2 uv : TEXCOORD0;
};
struct Pixel {
  float4 place : POSITION;
  float2 uv : TEXCOORD0;
};

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  pixel.place = mul(float4(vertex.place, 1), ModelViewProjection);
  pixel.uv = vertex.uv * Stage0Scale + Stage0Offset;
  return pixel;
}

struct Output {
  float4 colour : COLOR0;
  float4 glow : COLOR1;  // see filter_source.fx
};

// What is nearly as bright as can be also glows.
Output ShadePixel(Pixel pixel) {
  Output output;
  output.colour = tex2D(Picture, pixel.uv) * MaterialColour;
  float brightest = max(output.colour.r, max(output.colour.g, output.colour.b));
  output.glow = output.colour * float4(saturate(brightest * 3 - 2).xxx * 0.6, 1);
  return output;
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
