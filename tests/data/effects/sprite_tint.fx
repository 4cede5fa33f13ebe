// 7097BD: the grey of (0.4, 0.6, 0.8) is 0.56; a quarter of it and three quarters of the colour
sampler s0 : register(s0);
texture tex; sampler2D image = sampler_state { Texture = (tex); };
float amount = 0.25;

float4 PixelShaderFunction(float4 color : COLOR0, float2 coords : TEXCOORD0) : COLOR0  
{
    float4 c = tex2D(image, coords);
    float grey = dot(c.rgb, float3(.3, .59, .11));
    if (!any(c)) return c;
    c.rgb = lerp(c.rgb, grey, amount);
    return c;
}

technique Technique1 { pass Pass1 { PixelShader = compile ps_2_0 PixelShaderFunction(); } }
