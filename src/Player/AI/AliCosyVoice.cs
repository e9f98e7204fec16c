/*
 * Lists the voices and tells which model speaks each of them. TranVoiceToV3 turns an old voice
 * into a new one and returns a new one unchanged, so GetModelViaVoice gives NewModel for its
 * results.
 */
namespace Player.AI;

/// <summary>The voices of the speech service.</summary>
public enum AliCosyVoice
{
    /// <summary>
    /// The order counts: GetModelViaVoice compares positions, and all up to longtong belong to the
    /// old model. longanyang has no _v3 in its name, yet gets NewModel because it stands behind
    /// longtong.
    /// </summary>
    longxiaochun, loongstella, longxiaocheng, longcheng, longshuo, longjielidou, longtong,
    longjielidou_v3, longshanshan_v3, longniuniu_v3, longhuhu_v3, longanyang, longanhuan, longfei_v3, longxiaochun_v3, longxiaoxia_v3, longyumi_v3,
    longanyun_v3, longanlang_v3, longanwen_v3, loongbella_v3, longtian_v3, longcheng_v3, longshuo_v3,
}

public static class AliCosyVoices
{
    public const string NewModel = "cosyvoice-v3-flash";

    /// <summary>The model that speaks with a voice.</summary>
    public static string GetModelViaVoice(AliCosyVoice voice) => voice > AliCosyVoice.longtong ? NewModel : "cosyvoice-v1";

    /// <summary>The new model's voice that comes nearest to an old one.</summary>
    public static AliCosyVoice TranVoiceToV3(AliCosyVoice voice) => voice switch
    {
        AliCosyVoice.longxiaochun => AliCosyVoice.longxiaochun_v3,
        AliCosyVoice.loongstella => AliCosyVoice.loongbella_v3,
        AliCosyVoice.longxiaocheng => AliCosyVoice.longtian_v3,
        AliCosyVoice.longcheng => AliCosyVoice.longcheng_v3,
        AliCosyVoice.longshuo => AliCosyVoice.longshuo_v3,
        AliCosyVoice.longjielidou => AliCosyVoice.longjielidou_v3,
        AliCosyVoice.longtong => AliCosyVoice.longniuniu_v3,
        _ => voice,
    };
}
