/*
 * Runs the built program with --pack-update on a small player folder made for the test. That
 * folder gets a copy of Start.xml with the number under test, and a PEM file with either the
 * private key or its public half. 13.0.1 with a private key must end in exit code 0 and an update
 * folder; 13.1, or a public key, in exit code 1 and no such folder.
 */
using System.IO.Compression;
using System.Security.Cryptography;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Desktop.Tests;

/// <summary>What a school puts on its server for its players.</summary>
public sealed class UpdatePackageTests
{
    /// <summary>Under any other number players would not be offered it, or again and again.</summary>
    [Theory]
    [InlineData("13.0.1", true, true)]
    [InlineData("13.1", true, false)]
    [InlineData("13.0.1", false, false)]
    public void AnUpdateHasTheNumberOfThePlayerInIt(string number, bool isPrivate, bool isMade)
    {
        var folder = Directory.CreateTempSubdirectory("update").FullName;
        try
        {
            var resources = Path.Combine(folder, "windows", "program", "resources");
            foreach (var name in (string[])["scenes", "SystemSetting"]) Directory.CreateDirectory(Path.Combine(resources, name));
            var start = File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "resources", "scenes", "Start.xml"));
            File.WriteAllText(Path.Combine(resources, "scenes", "Start.xml"), Regex.Replace(start, "(?<=curVersionID=\")[^\"]*", number));
            using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
            File.WriteAllText(Path.Combine(folder, "school.pem"), isPrivate ? key.ExportECPrivateKeyPem() : key.ExportSubjectPublicKeyInfoPem());
            // The folder exists by now, so StartUnseen notes it as the author's own before the
            // program starts.
            using (var program = VirtualDisplay.StartUnseen("--pack-update", Path.Combine(folder, "school.pem"), folder))
            {
                program.WaitForExit();
                Assert.Equal(isMade ? 0 : 1, program.ExitCode);
            }
            Assert.Equal(isMade, Directory.Exists(Path.Combine(folder, "update")));
            if (!isMade) return;
            var entry = XDocument.Load(Path.Combine(folder, "update", "version.xml")).Root!;
            using var package = ZipFile.OpenRead(Path.Combine(folder, (string)entry.Attribute("url")!));
            var packed = XDocument.Load(package.GetEntry("program/resources/scenes/Start.xml")!.Open());
            // The number offered in version.xml must equal the one inside the zip; Single also
            // fails if the packed file held it twice.
            Assert.Equal(packed.Descendants("SystemSetting").Attributes("curVersionID").Single().Value, (string)entry.Attribute("id")!);
        }
        finally { Directory.Delete(folder, recursive: true); }
    }
}
