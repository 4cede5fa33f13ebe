// 660000: what was written for the first cards, in capitals: the texture in the colour of the vertices
STRING XFile = "tiger.x";
INT    BCLR = 0xff202080;
VECTOR DiffuseColor = { 1.0f, 0.0f, 0.0f, 1.0f };
MATRIX mWorldViewProj : WORLDVIEWPROJECTION;
TEXTURE Tex0 < STRING name = "tiger.bmp"; >;

struct VS_OUT { VECTOR Pos : POSITION; VECTOR Diff : COLOR0; FLOAT Fog : FOG; FLOAT2 Tex : TEXCOORD0; };
VS_OUT VS( VECTOR Pos : POSITION, FLOAT2 Tex : TEXCOORD0 )
{
    VS_OUT Out = (VS_OUT)0;
    Out.Pos = mul(Pos, mWorldViewProj);
    Out.Diff = DiffuseColor;
    Out.Tex = Tex;
    return Out;
}
Technique T0
{
    Pass P0
    {
        Texture[0] = <Tex0>;
        MinFilter[0] = Linear;
        ColorOp[0] = Modulate;
        ColorArg1[0] = Texture;
        Lighting = FALSE;
        ZEnable = TRUE;
        AlphaTestEnable = true; AlphaRef = 0x08; AlphaFunc = GREATEREQUAL;
        VertexShader = COMPILE vs_1_1 VS();
        PixelShader = NULL;
    }
}
