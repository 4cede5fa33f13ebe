// Particles that are models: a picture in their colour, as bright from all sides.

float4x4 ModelViewProjection;
float4 MaterialColour = 1;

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
  pixel.uv = vertex.uv;
  return pixel;
}

float4 ShadePixel(Pixel pixel) : COLOR {
  return tex2D(Picture, pixel.uv) * MaterialColour;
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
