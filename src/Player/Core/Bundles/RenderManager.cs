using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Core;

/// <summary>
/// Makes content of older editors look right: its materials, written for the "Standard" shaders, are changed in place for
/// the one that the program draws with.
/// </summary>
[OneInProgram]
public sealed class RenderManager : Component
{
    public static RenderManager? Instance => World.Latest<RenderManager>();

    /// <summary>What waits to be changed.</summary>
    public readonly List<Renderer> nonURPrenderersList = [];

    [NotAuthored] public Shader urpLitShader = Shader.Lit;

    private Routine? updating;

    protected override void OnWake()
    {
        urpLitShader = Shader.Find("Universal Render Pipeline/Lit")!;
    }

    /// <summary>Whether content is made for this program: tells it by the first surface along the line of first children.</summary>
    public static bool IsURPMaterial(SceneObject rootTran)
    {
        while (rootTran.ChildCount > 0)
        {
            rootTran = rootTran.Child(0);
            if (rootTran.Get<Renderer>() is { } renderer && renderer.SharedMaterial.Shader.Name.StartsWith("Universal Render Pipeline", StringComparison.Ordinal)) return true;
        }
        return false;
    }

    /// <summary>Changes the materials of everything below an object within this call.</summary>
    public void UpdateChildrenRendererToURPMaterial(SceneObject rootGObj)
    {
        nonURPrenderersList.AddRange(rootGObj.GetAllBelow<Renderer>(inactiveToo: true));
        updating?.Stop();
        updating = StartRoutine(UpdateNonUrpMat2URPMat());
    }

    public IEnumerator<IWait?> UpdateNonUrpMat2URPMat()
    {
        foreach (var renderer in nonURPrenderersList)
            if (renderer != null) UpdateRendererToUPRMat(renderer);
        nonURPrenderersList.Clear();
        yield return null;
    }

    public void UpdateRendererToUPRMat(Renderer? render)
    {
        for (var i = 0; render != null && i < render.MaterialCount; i++) MaterialUpdatingSwitcherByShader(render, i);
    }

    public void MaterialUpdatingSwitcherByShader(Renderer render, int matNum)
    {
        switch (render.GetSharedMaterial(matNum).Shader.Name)
        {
            case "Standard": UpdateStandardToURPLit(render, matNum, true); break;
            case "Standard (Specular setup)": UpdateStandardSpecToURPLit(render, matNum); break;
            default: Log.Info("暂时未提供该Shader的实时升级方法"); break;
        }
    }

    /// <summary>What was see-through in any way becomes cut out.</summary>
    /// <param name="overrideRenderQueue">Whether a queue that the author chose is given up even if it would do.</param>
    public void UpdateStandardToURPLit(Renderer render, int matNum, bool overrideRenderQueue)
    {
        var material = render.GetSharedMaterial(matNum);
        var (main, emission, color) = (material.GetTexture("_MainTex"), material.GetTexture("_EmissionMap"), material.GetColor("_Color"));
        material.Shader = urpLitShader;
        material.EnableKeyword("_METALLICSPECGLOSSMAP");
        material.EnableKeyword("_METALLICGLOSSMAP");
        var cutOut = material.IsKeywordEnabled("_ALPHABLEND_ON") || material.IsKeywordEnabled("_ALPHAPREMULTIPLY_ON") || material.IsKeywordEnabled("_ALPHATEST_ON");
        if (cutOut) material.SetFloat("_AlphaClip", 1);
        material.SetInt("_SrcBlend", 1);
        material.SetInt("_DstBlend", 0);
        material.SetInt("_ZWrite", 1);
        if (cutOut) material.EnableKeyword("_ALPHATEST_ON");
        else material.DisableKeyword("_ALPHATEST_ON");
        material.DisableKeyword("_ALPHABLEND_ON");
        material.DisableKeyword("_ALPHAPREMULTIPLY_ON");
        material.SetInt("_Blend", 0);
        if (main is not null) material.SetTexture("_BaseMap", main);
        material.SetColor("_BaseColor", color);
        if (emission is not null) material.SetTexture("_EmissionMap", emission);

        var (first, last, usual) = cutOut ? (2450, 2500, 2450) : (-1, 2449, -1);
        if (!overrideRenderQueue && material.RenderQueue >= first && material.RenderQueue <= last) return;
        if (!overrideRenderQueue) Log.Info($"Render queue value outside of the allowed range ({first} - {last}) for selected Blend mode, resetting render queue to default");
        material.RenderQueue = usual;
    }

    public void UpdateStandardSpecToURPLit(Renderer render, int matNum)
    {
        var material = render.GetSharedMaterial(matNum);
        var (main, gloss, emission, color) = (material.GetTexture("_MainTex"), material.GetTexture("_SpecGlossMap"), material.GetTexture("_EmissionMap"), material.GetColor("_Color"));
        material.Shader = urpLitShader;
        material.EnableKeyword("_SPECULAR_SETUP");
        var (mode, property) = material.IsKeywordEnabled("_ALPHABLEND_ON") ? ("Fade", "_Surface")
            : material.IsKeywordEnabled("_ALPHAPREMULTIPLY_ON") ? ("Transparent", "_Surface")
            : material.IsKeywordEnabled("_ALPHATEST_ON") ? ("Cutoff", "_AlphaClip") : ("Opaque", "");
        Log.Info("我的渲染模式是" + mode);
        if (property != "") material.SetFloat(property, 1);
        if (main is not null) material.SetTexture("_BaseMap", main);
        if (gloss is not null) material.SetTexture("_SpecGlossMap", gloss);
        if (emission is not null) material.SetTexture("_EmissionMap", emission);
        material.SetColor("_BaseColor", color);
    }

    /// <summary>Lets the lines below an object grow with it.</summary>
    public void InitializeLineRenderInfo(SceneObject gObj)
    {
        // A second keeper would take the width that the first one has set for the original one.
        foreach (var line in gObj.GetAllBelow<LineRenderer>(inactiveToo: true))
            if (line.Owner.Get<LineRendererScaler>() is null) line.Owner.Add<LineRendererScaler>();
    }
}
