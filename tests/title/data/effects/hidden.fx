// Can't be seen itself, and hides what is drawn later and lies behind it.

float4x4 ModelViewProjection;

float4 PlaceVertex(float3 place : POSITION) : POSITION {
  return mul(float4(place, 1), ModelViewProjection);
}

float4 ShadePixel() : COLOR { return 0; }

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
    ColorWriteEnable = 0;
  }
}
