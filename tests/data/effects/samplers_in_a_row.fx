// 6699CC: the picture that a number chooses
texture maps_a, maps_b;
sampler2D maps[2] = { sampler_state { Texture = <maps_a>; }, sampler_state { Texture = <maps_b>; MinFilter = Linear; } };
float which = 1;
float4 Pick(float2 uv, int n) { if (n == 0) return 0; return tex2D(maps[1], uv); }
float4 PS(float2 uv : TEXCOORD0) : COLOR { float4 c = 0; for (int i = 0; i < 2; i++) c += tex2D(maps[i], uv) / 2; return which > 0 ? (Pick(uv, which) + c) / 2 : 0; }
technique10 Newer { pass P0 { SetVertexShader(CompileShader(vs_4_0, VS())); SetGeometryShader(NULL); } }
technique T { pass P { PixelShader = compile ps_3_0 PS(); } }
