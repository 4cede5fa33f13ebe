// One colour, for everything that has no effect of its own.

float4x4 ModelViewProjection;
float4 MaterialColour = 1;

float4 PlaceVertex(float3 place : POSITION) : POSITION {
  return mul(float4(place, 1), ModelViewProjection);
}

float4 ShadePixel() : COLOR {
  return MaterialColour;
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
