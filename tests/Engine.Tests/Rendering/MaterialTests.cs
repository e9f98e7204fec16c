/*
 * Checks how a Material finds its main colour and picture through its shader, and how its settings
 * decide blending and queue. One test changes the shader of a filled material, the other runs a
 * table of changes on new materials and their copies.
 */
using Engine.Rendering;

namespace Engine.Tests.Rendering;

public class MaterialTests
{
    [Fact]
    public void Main_colour_and_picture_go_by_the_names_of_the_shader()
    {
        var picture = new Texture(new Picture(1, 1));
        var material = new Material(Shader.Find("Standard")) { Color = new(1, 0, 0), MainTexture = picture };
        Assert.Equal(new(1, 0, 0), material.GetColor("_Color"));
        Assert.False(material.Has("_BaseMap"));

        // The red was stored under a name that this shader does not use for its main colour, so
        // white comes back.
        material.Shader = Shader.Find("Universal Render Pipeline/Lit")!;
        Assert.Equal(Color.White, material.Color);
        Assert.Same(picture, material.GetTexture("_MainTex"));
        Assert.True(material.Has("_BaseMap"));
        Assert.Null(Shader.Find("Nobody's"));
    }

    [Fact]
    public void What_makes_a_material_transparent()
    {
        (Action<Material> Do, bool Blended, int Queue)[] cases =
        [
            (_ => { }, false, 2000),
            (m => m.Color = new(1, 1, 1, 0.5f), true, 3000),
            (m => m.SetFloat("_Surface", 1), true, 3000),
            (m => m.EnableKeyword("_SURFACE_TYPE_TRANSPARENT"), true, 3000),
            (m => { m.EnableKeyword("_ALPHABLEND_ON"); m.DisableKeyword("_ALPHABLEND_ON"); }, false, 2000),
            (m => { m.SetFloat("_AlphaClip", 1); m.Color = new(1, 1, 1, 0.5f); }, false, 2450),
            (m => { m.Transparent = true; m.RenderQueue = 4500; }, true, 4500),
        ];
        foreach (var (change, blended, queue) in cases)
        {
            var material = new Material();
            // Reading the state first matters: if it is remembered, the change has to renew it, or
            // the old values show up below.
            _ = material.State;
            change(material);
            Assert.Equal((blended, queue), (material.State.Blended, material.State.Queue));
            Assert.Equal((blended, queue), (new Material(material).State.Blended, new Material(material).State.Queue));
        }
    }
}
