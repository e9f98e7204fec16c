using Player.Missions;

namespace Player.Tests.Missions;

public sealed class WrittenValueTests
{
    [Theory]
    [InlineData("mL", "24.56", "24.56", " 24。56 ", "２４．５６ｍＬ", "24.56 ML", "24.56毫升。", "24.56（mL）", "24.56 cm³", "24.56㎖", "24.62 - 0.06 = 24.56 mL",
        "V 24.56 mL", "V（NaOH） 24.56", "V₁ 24.56", "No. 1: 24.56", "体积为24.56", "第1次用去24.56 mL", "the volume is 24.56 milliliters", "+24.56", "24.56 [mL]", "② 24.56", "24.56 mL NaOH", "24.56 mL H2SO4", "24.56 mL（以CaCO3计）", "24.56 mL (orange)", "24.56mL氢氧化钠", "24.56 mL（两位小数）", "24.56（两位小数）", "（24.56）", "24.56！", "用去24.56毫升氢氧化钠", "24.56 mL，半分钟不褪色", "24. 56毫升")]
    [InlineData("mol/L", "0.09816", ".09816 M", "0.09816mol／L", "0.09816mol、L", "0.09816 mol·L⁻¹", "0.09816 摩尔每升", "9.816×10^-2 mol/L", "9.816e-2", "c（HCl）＝0.09816",
        "0.09816 mol.L-1", "0.09816 mol·L^-1", "0.09816mol•L−1", "0.09816 mol*L^(-1)", "0.09816 mol/dm3", "0.1000*24.54/25.00≈0.09816 mol/L", "9.816×10-2", "9.816*10^(-2)", "9.816×10⁻²", "c1：0.09816", "c = .09816", "0.09816 摩每升", "0.09816 mol per liter", "0.09816 moles/L", "9.816×10⁻² mol·L⁻¹（盐酸）", "9.816 × 10⁻² mol · L⁻¹。")]
    [InlineData("mmHg", "102/64", "102/64mmHg", "102／64 mm Hg", "102、64毫米汞柱", "102 / 64", @"102\64，", "BP：102/64 mmHg", "血压: 102/64", "102mmHg／64mmHg", "102/64 mm/Hg", "102/64mm汞柱")]
    [InlineData("次/分", "104", "104次、分", "104 次/分钟", "104次", "104 /min", "104BPM", "104 beats per minute", "104 beats/minute", "104 times/min", "P：104次/分", "心率104", "104下/分", "104 min⁻¹", "脉搏104，偏快", "104/min，偏快", "104 正常")]
    [InlineData("per minute", "104", "104 bpm", "104 per minute")]
    [InlineData("℃", "-25", "－25°C", "-25 度", "零下25℃", "温度：-25 ℃", "minus 25 °C", "-25 degrees Celsius", "-25 ˚C", "-25 celsius")]
    [InlineData("m³/h", "12.5", "12.5 m3/h", "12.5m³/h")]
    [InlineData("km/h", "36", "36千米每小时", "36 公里/小时", "车速 36 km/h", "36 km·h⁻¹")]
    [InlineData("m/s²", "9.8", "9.8 m·s⁻²", "9.8 m/s^2")]
    [InlineData("g/cm³", "1.2", "1.2 g·cm⁻³", "1.2 g/mL", "1.2克每立方厘米")]
    [InlineData("kJ/mol", "-57.3", "－57.3 kJ·mol⁻¹", "-57.3千焦/摩尔")]
    [InlineData("cm²", "12", "12平方厘米", "12 square centimetres")]
    [InlineData("h", "2", "2个小时")]
    [InlineData("m", "3", "3M", "3 米")]
    [InlineData("V", "220", "220伏", "负载电压：220 V")]
    [InlineData("kg", "50", "负荷50", "负荷 = 50 千克", "不锈钢 50 kg")]
    [InlineData("", "1:3", "稀释比：1:3")]
    [InlineData("", "3", "3:1", "i = 3：1")]
    [InlineData("Ω", "10", "10 欧")]
    [InlineData("kΩ", "4.7", "4.7k", "4.7K", "4.7千欧", "R1=4.7kΩ")]
    [InlineData("MΩ", "500", "500M", "500兆", "500 MΩ")]
    [InlineData("N·m", "110", "110 N m", "110N-m", "110Nm", "110牛米")]
    [InlineData("r/min", "960", "960转", "960 rev/min", "960 revolutions per minute", "960转/分", "960 r/min", "转速960转，正常")]
    [InlineData("r/min", "1450", "1,450 rpm", "n = 1，450 r/min")]
    [InlineData("mm", "0.30", "0.30㎜", "不平衡量 0.30 mm")]
    [InlineData("°", "30", "30度", "30°", "30 degrees")]
    [InlineData("度", "30", "30°", "30 ℃", "30度")]
    [InlineData("J·s", "6.63e-34", "6.63e-34", "6.63E-34 J·s", "6.63×10^-34 J·s")]
    public void ANumberIsReadInAllTheWaysInWhichItIsWritten(string unit, string number, params string[] ways) =>
        Assert.All(ways, way => Assert.Equal(number, WrittenValue.Number(way, new AskedUnits(unit))));

    /// <summary>Authors write as books do, learners as keyboards do.</summary>
    [Theory]
    [InlineData("CO₂", "CO2")]
    [InlineData("Fe³⁺", "Fe3+", "Fe^3+", "Fe^(3+)")]
    [InlineData("SO₄²⁻", "SO42-", "SO4^2-", "SO₄^(2-)")]
    [InlineData("SO4²⁻", "SO42-", "SO4^2-")]
    [InlineData("H⁺", "H+", "H^+")]
    [InlineData("60~100", "60-100", "60～100", "60–100", "60—100")]
    [InlineData("2x² + 1", "2x^2+1")]
    [InlineData("pH＞7", "pH》7", "pH > 7")]
    [InlineData("M8×20", "M8*20", "M8x20", "M8X20")]
    [InlineData("φ25H7/g6", "Φ25H7/g6", "ø25H7/g6")]
    [InlineData("45°12′30″", "45°12'30\"", "45°12’30”")]
    [InlineData("6.02×10²³", "6.02*10^23")]
    [InlineData("434,486,656", "434, 486, 656", "434， 486，656")]
    [InlineData("收缩压102舒张压64", "收缩压：102，舒张压：64。", "收缩压为 102；舒张压为 64")]
    public void FormulasAreTypedWithWhatKeyboardsHave(string printed, params string[] ways) =>
        Assert.All(ways, way => Assert.Equal(WrittenValue.Bare(printed), WrittenValue.Bare(way)));

    /// <summary>Several things are joined as one likes, and what no keyboard has is typed with what it has.</summary>
    [Theory]
    [InlineData("先拧哪几个螺栓？", "2、3、5", "2,3,5 | 2，3，5 | 2 3 5 | 2；3；5。 | 2、3和5", "5、3、2 | 2、35 | 2、3")]
    [InlineData("两种指示剂", "酚酞、甲基橙", "酚酞，甲基橙 | 酚酞 甲基橙 | 酚酞和甲基橙", "酚酞 | 甲基橙")]
    [InlineData("两种药品", "HCl、NaOH", "HCl，NaOH | HCl NaOH", "NaOH")]
    [InlineData("选项", "ABD", "A、B、D | A，B，D | abd", "A、B")]
    [InlineData("步骤", "断电→验电→挂牌", "断电->验电->挂牌 | 断电-验电-挂牌 | 断电、验电、挂牌", "验电→断电→挂牌")]
    [InlineData("先做什么？", "先断电，再验电", "先断电再验电 | 先断电、再验电。", "先验电，再断电")]
    [InlineData("温度范围", "20~25℃", "20℃~25℃ | 20到25度 | 20-25 ℃", "20~25 | 20~25K | 25℃ | 20℃、25℃")]
    [InlineData("温度范围", "20℃~25℃", "20~25℃ | 20℃到25℃", "20~25 | 20℃~26℃")]
    [InlineData("温度范围（℃）", "20~25", "20到25 | 20℃到25℃ | 20到25度 | 20至25℃ | 20-25 ℃", "20~250 | 25~20")]
    [InlineData("冷藏温度（℃）", "-25~-15", "-25到-15 | -25 ~ -15 | -25——-15℃", "-25~15 | 25~15")]
    [InlineData("工件坐标", "5，-3", "5,-3 | 5、-3", "5，3 | -5，-3")]
    [InlineData("先拧哪两个螺栓？", "2、5", "2和5 | 2 5", "2-5 | 2~5 | 2到5")]
    [InlineData("点火顺序", "1-3-4-2", "1、3、4、2 | 1 3 4 2 | 1→3→4→2", "1-3-2-4")]
    [InlineData("齿数", "50", "五十 | 50个", "5万 | 四五十")]
    [InlineData("年产量", "15000", "1.5万 | 一万五 | 一万五千个", "一万零五 | 15万")]
    [InlineData("扭矩的单位", "N·m", "Nm | N.m | N*m", "N/m")]
    [InlineData("角度", "30°", "30度", "30' | 30?")]
    [InlineData("安全距离", "0.5m", "0.5米 | .5 m", "5 | 远")]
    [InlineData("滴定次数", "3次", "3 | 三次 | 3遍", "13次 | 3-4次 | 3次以上")]
    [InlineData("计算结果", "2.5×10⁻³", "0.0025 | 2.5e-3", "2.5×10³ | 0.025")]
    [InlineData("两个温度", "20℃、30℃", "20℃和30℃ | 20℃ 30℃", "20℃~30℃ | 30℃")]
    [InlineData("稀释比", "1:10", "1比10 | 1：10", "10:1 | 10")]
    [InlineData("草酸", "H2C2O4·2H2O", "H2C2O4.2H2O | H₂C₂O₄•2H₂O | H2C2O4*2H2O", "H2C2O4")]
    [InlineData("反应", "HCl+NaOH=NaCl+H2O", "HCl + NaOH → NaCl + H2O | HCl+NaOH==NaCl+H2O | HCl＋NaOH->NaCl＋H₂O", "HCl+NaOH=NaCl")]
    [InlineData("公差", "±0.02", "+-0.02 | +/-0.02 | 正负0.02 | ±.02", "0.02 | -0.02")]
    [InlineData("螺纹", "M8", "m8 | Ｍ８", "M10 | 8")]
    [InlineData("孔的公差带", "H7", "H 7", "h7 | H6")]
    [InlineData("开关", "ON", "on | ＯＮ", "OFF")]
    [InlineData("故障代码", "E03", "e03 | E 03", "e30 | 03")]
    [InlineData("阀门", "V-101", "v-101 | V－101", "v-102")]
    [InlineData("气体", "CO2", "CO₂", "co2")]
    [InlineData("安全等级", "二级", "2级 | 二级。", "三级 | 12级")]
    [InlineData("电压等级", "10kV", "10KV | 10 千伏 | U = 10 kV", "10 | 10V | 110kV")]
    [InlineData("铭牌上的转速", "1450 r/min", "1450转/分 | 1450rpm。 | 1450 R/MIN", "1450 r/s | 145转/分")]
    [InlineData("终点时溶液的颜色", "浅红色", "浅红 | 浅红色。", "红色 | 无色")]
    [InlineData("血型", "AB", "AB型 | ab型", "A型")]
    [InlineData("报警温度（℃）", "≥85", ">=85 | ＞=85℃", "<=85 | 85")]
    [InlineData("有毒的气体", "CO", "C O", "Co | CO2")]
    [InlineData("指令", "X50 Z-20", "X50Z-20 | X50, Z-20", "X50 Z20")]
    [InlineData("读数（mL）", "24.56", "24.56", "24,56 | 24 56 | 24/56")]
    public void AnswersAreTheSameHoweverTheirPartsAreJoined(string title, string answer, string right, string wrong)
    {
        var asked = new AskedUnits("", title);
        bool Counts(string way) => WrittenValue.IsAmong(WrittenValue.Readings(way, asked), asked, answer, answer);
        Assert.All(right.Split(" | "), way => Assert.True(Counts(way), way));
        Assert.All(wrong.Split(" | "), way => Assert.False(Counts(way), way));
    }

    /// <summary>Another value or another unit, a figure more or less.</summary>
    [Theory]
    [InlineData("mL", "24.56", "24.56 L", "24.6 mL", "24.560", "24,56", "0.02456 L", "245.6", "24.56 = ?", "1:24.56",
        "V-24.56", "V > 24.56", "体积不到24.56", "不是24.56", "约为 24.56", "not 24.56", "负24.56", "2 × 24.56", "体积24.50或24.56", "V 24.50 24.56", "24.56 g", "24.56 mol", "24.56 μL", "24.56 L NaOH", "24.56 mL per second", "24.56 mL 25 mL",
        "24.56 mL每秒", "24.56 mL 左右", "24.56mL以上", "24.56 mL，不到", "24.56 mL or more", "24.56 mL 或二十五", "24.56 mL (approx.)", "24.56 mL (per second)", "24.56（升）", "24.56 (L)", "24.56，左右", "24.56（24.54）")]
    [InlineData("个", "2", "有1个或2个", "选1和2", "选 1，2", "from 1 to 2", "it is 1 or 2", "2 or3")]
    [InlineData("mol/L", "0.09816", "0.09816 mmol/L", "0.09816 m", "0.09816 mol", "0.09816 g/L")]
    [InlineData("次/分", "104", "104 分", "104 次/秒", "脉搏98 104", "104 mmHg")]
    [InlineData("g", "500", "质量 2,500", "质量450或500", "负500", "约为500")]
    [InlineData("m/s²", "9.8", "9.8 m/s", "9.8 m·s⁻¹", "9.8 m")]
    [InlineData("kg/m³", "1.2", "1.2 g/cm³", "1.2 kg·m⁻²", "1.2 kg")]
    [InlineData("pH", "4", "pH 3或4", "pH 3 or 4", "pH 3到4")]
    [InlineData("mL", "103", "10^3 mL", "10³ mL", "10×3 mL", "1:103")]
    [InlineData("kΩ", "4.7", "4.7 Ω", "4.7M", "4.7 MΩ", "4.7 kV")]
    [InlineData("r/min", "960", "960转每秒", "960 r/h")]
    [InlineData("N", "5", "5牛米", "5 N·m", "5 kN，向上")]
    [InlineData("h", "2", "2小时半", "2小时多")]
    [InlineData("mm", "0.20", "0.20 cm", "0.20 m", "0.2", "20")]
    public void AnotherNumberStaysAnother(string unit, string number, params string[] ways) =>
        Assert.All(ways, way => Assert.NotEqual(number, WrittenValue.Number(way, new AskedUnits(unit))));

    /// <summary>Authors name a unit in many ways, or in none; another one than theirs is wrong.</summary>
    [Theory]
    [InlineData("体积（单位：mL）", "5 mL, 5毫升", "5 L, 5 g")]
    [InlineData("体积，单位为mL", "5 mL", "5 L")]
    [InlineData("体积【mL】", "5 mL", "5 L")]
    [InlineData("读数（估读到 0.01 mL）", "5 mL", "5 L")]
    [InlineData("V/mL", "5 mL", "5 L")]
    [InlineData("电压为____V", "5V", "5 mV")]
    [InlineData("Volume in mL", "5 ml", "5 L")]
    [InlineData("1 L 溶液用去多少毫升？", "5毫升", "5 L, 5 m")]
    [InlineData("压力（bar）", "5 bar, 5巴", "5 MPa")]
    [InlineData("脉搏（次/分）", "5次", "5 mmHg, 5分")]
    [InlineData("Pulse (per minute)", "5 bpm, 5/min", "5 min")]
    [InlineData("滴定管的读数", "5 mL", "5 mL 左右, 5 mL 以上")]
    [InlineData("浓度是多少摩尔/升？", "5 mol/L, 5摩尔每升", "5 L, 5 mol, 5多")]
    [InlineData("左前轮以 kPa 计的压力", "5 kPa", "5左右, 5 以上")]
    [InlineData("泵的转速是多少？", "5 r/min, 5转/分", "约5转")]
    [InlineData("要等多长时间？", "5 min, 5分钟", "5分半")]
    [InlineData("What is the pressure?", "5 MPa", "5 MPa or more")]
    [InlineData("病人的年龄", "5岁", "5岁半")]
    [InlineData("大齿轮的齿数", "5齿, 5个, 五个, 一共五齿", "5多个, 五个多, 十五个, 五六个")]
    [InlineData("温度（℃）", "五度, 5度", "零下五度, 五十度")]
    [InlineData("放大倍数", "5倍, 5×", "5倍多")]
    [InlineData("用了几支移液管？", "5支", "5支半")]
    [InlineData("天平的读数", "5 g", "5 g 左右")]
    [InlineData("转移的体积", "5 mL", "5 mL 以上")]
    [InlineData("V2 的读数", "5 mL", "约5 mL")]
    [InlineData("质量 m", "5 g", "5 g 以上")]
    [InlineData("The second reading", "5 mL", "5 mL or more")]
    [InlineData("转速r/min", "5 r/min, 5转/分", "5 r/s")]
    [InlineData("电流 = ____ A", "5 A", "5 mA")]
    [InlineData("体积（L）", "5升, 5公升", "5毫升")]
    [InlineData("电容（μF）", "5μF, 5uF, 5微法", "5 pF, 5法")]
    [InlineData("电感（mH）", "5 mH, 5毫亨", "5 H")]
    [InlineData("照度（lx）", "5勒克斯, 5 Lux", "5 lm")]
    [InlineData("声级（dB）", "5分贝", "5分")]
    [InlineData("测得多少？", "5 μF, 5 pF, 5微法, 5 mH, 5 psi, 5 GPa, 5 kVA, 5 rad/s", "约5 μF, 5圈半")]
    [InlineData("照度是多少？", "5 lx", "5 lx 以上")]
    [InlineData("体积（V）", "5 mL", "约5 mL")]
    [InlineData("质量（m）", "5 g", "约5 g")]
    [InlineData("反应时间（t）", "5 min", "约5 min")]
    [InlineData("盐酸的浓度（c）", "5 mol/L", "约5 mol/L")]
    [InlineData("流速（v）", "5 m/s", "约5 m/s")]
    [InlineData("中心距（a）", "5 mm", "约5 mm")]
    [InlineData("拉力（F）", "5 N", "约5 N")]
    [InlineData("Mass (m)", "5 g", "5 g or more")]
    [InlineData("Reaction time (t)", "5 min", "5 min or more")]
    [InlineData("电压（V）", "5 V", "5 mV")]
    [InlineData("长度（m）", "5 m", "5 cm")]
    [InlineData("时间（s）", "5 s, 5秒", "5 min, 5分钟, 5 h")]
    [InlineData("Reaction time (h)", "5 h, 5 hours", "5 min, 5 s")]
    [InlineData("下落高度（h）和时间（t）", "5 m, 5 s", "约5 s")]
    [InlineData("Density (kilograms per cubic metre)", "5 kg/m3", "5 g/m3")]
    [InlineData("质量 m/g", "5 g, 5克", "5 kg")]
    [InlineData("时间 t/min", "5 min, 5分钟", "5 s")]
    [InlineData("消耗体积 V(NaOH)/mL", "5 mL, 5毫升", "5 L")]
    [InlineData("体积（V）", "5 mL, 5 L", "5 mL 以上")]
    [InlineData("盐酸浓度（c）", "5 mol/L", "5 mol/L 左右")]
    [InlineData("电压（V）", "5 V, 5伏", "5 mV, 5 kV")]
    [InlineData("输液的滴速", "5滴/分, 5 滴/min", "5滴多")]
    [InlineData("胰岛素剂量（U）", "5 U, 5单位, 5个单位, 5 IU", "5 mL 左右")]
    [InlineData("胰岛素剂量", "5 U, 5单位", "5单位半")]
    [InlineData("血钠（Na）", "5 mmol/L", "约5 mmol/L")]
    [InlineData("分钟通气量（MV）", "5 L/min", "5 kV")]
    [InlineData("白细胞（×10⁹/L）", "5×10⁹/L, 5*10^9/L, 5×10^9", "约5")]
    [InlineData("齿轮的模数 m", "5 mm", "约5 mm")]
    [InlineData("加热到 80 ℃ 时的体积", "5 mL", "约5 mL")]
    [InlineData("转速为 1450 r/min 时的流量", "5 m³/h", "约5 m³/h")]
    [InlineData("硬度（HB）", "5HB, 5HB。, 5 HB！", "约5 HB")]
    [InlineData("体重（kg）", "5公斤", "5斤")]
    [InlineData("体积（立方米）", "5 m³, 5立方", "5立方厘米, 5 L")]
    [InlineData("每日剂量（mg）", "5 mg, 5mg/d, 5毫克/天, 每天5mg", "5 mg/h, 5 g/d")]
    [InlineData("24小时尿量（ml）", "5ml/24h, 5mL, 5 mL/天", "5 L/24h")]
    [InlineData("每千克体重的用量（mg）", "5mg/kg", "5 g/kg")]
    [InlineData("Daily dose (mg)", "5 mg/day, 5 mg per day", "5 mg/h")]
    [InlineData("氧流量（L/min）", "每分钟5升", "每小时5升, 5 L")]
    [InlineData("布氏硬度", "5HB, 5HBW", "约5HB")]
    [InlineData("内存容量", "5GB", "5GB以上")]
    [InlineData("容量（GB）", "5gb", "约5gb")]
    [InlineData("年产值（万元）", "5万元, 5万, 五万元, 5", "50000元, 约5万")]
    [InlineData("黏度（mPa·s）", "5mPas, 5 mPa s, 5 cP", "5 Pa·s")]
    public void AUnitCountsUnlessTheTitleNamesAnother(string title, string right, string wrong)
    {
        var asked = new AskedUnits("", title);
        Assert.All(right.Split(", "), way => Assert.Equal("5", WrittenValue.Number(way, asked)));
        Assert.All(wrong.Split(", "), way => Assert.NotEqual("5", WrittenValue.Number(way, asked)));
    }

    /// <summary>A key that stays down writes thousands: tried in all ways, they would hold the player for hours.</summary>
    [Fact]
    public void ARowOfBlanksIsReadAsOne() => Assert.Equal("24.56", WrittenValue.Number($"体积{new string(' ', 20_000)}24.56{new string('\t', 20_000)}mL", new AskedUnits("mL")));

    [Theory]
    [InlineData('-')]
    [InlineData(',')]
    [InlineData('=')]
    [InlineData('和')]
    [InlineData('一')]
    public void ARowOfMarksIsNoAnswer(char mark) => Assert.False(WrittenValue.IsAmong(WrittenValue.Readings($"断电{new string(mark, 20_000)}?", new AskedUnits("")), new AskedUnits(""), "断电，验电", "断电，验电"));

    /// <summary>Forms have many lines such as 每分钟 20 滴. Were each taken for what the others made, forty would hold all memory.</summary>
    [Fact]
    public void AFormMayNameItsUnitsOften() => Assert.Equal("5", WrittenValue.Number("5 mL/min", new AskedUnits("mL", Enumerable.Repeat("每分钟 20 滴", 40))));

    /// <summary>An h is an hour or a henry. Twenty of them could be taken in a million ways, and all memory would not hold those of mh.</summary>
    [Fact]
    public void AUnitHasFewParts() => Assert.InRange(UnitOfMeasure.Read(string.Join('·', Enumerable.Repeat("h", 16)), 0).Ways.Length, 1, 100);
}
