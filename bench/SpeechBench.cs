/*
 * Measures speech in both directions against servers within this program. The first two parts have
 * a speaker read text aloud through a model service whose Speak is replaced, and look at the
 * filling of a sound block and at the delay until something is heard. The last sends a recorded
 * minute to a sample platform and looks for the longest frame. Speaker makes the component and
 * gives it the address and key it needs before any text is sent.
 */
using System.Diagnostics;
using Engine.Audio;
using Engine.Scenes;
using LocalServer;
using Player.AI;
using Player.Core;
using Voice = LocalServer.Voice;

namespace Bench;

/// <summary>Answers that are read aloud, and voices that are sent for judging.</summary>
internal static class SpeechBench
{
    public static void Run()
    {
        using var service = new ModelService { Pause = () => Task.CompletedTask };
        Measure.InEngine(() =>
        {
            // Two bytes a sample make one second of silence for each character, so 65 characters
            // give 65 s.
            service.Speak = text => Task.FromResult(new byte[text.Length * Voice.Rate * 2]);
            var speaker = Speaker(service);
            speaker.StartTransData(new('一', 65));
            speaker.EndText();
            while (speaker.playingAudioSource!.Clip is null) Frame();
            // Nobody listens meanwhile, so that all of it waits.
            Thread.Sleep(2000);
            Measure.Frame();
            var block = new float[1024];
            Measure.Report("filling a block of sound while 60 s wait", Measure.Time(() => speaker.OnAudioRead(block), 100), 1, "ms");
        });
        Measure.InEngine(() =>
        {
            var sent = 0L;
            service.Speak = text =>
            {
                // The clock starts when the service makes the sound, so connecting and sending the
                // text are left out.
                sent = Stopwatch.GetTimestamp();
                return Task.FromResult(Voice.InTones(text));
            };
            using var output = new SoundRecorder();
            // EndText is not called here, so the sound has to begin while the text is still open.
            Speaker(service).StartTransData(new('一', 20));
            while (output.Peak == 0) Frame();
            Measure.Report("first sound behind the service's first second", Stopwatch.GetElapsedTime(sent).TotalSeconds, 1.5, "s");
        }, driven: false);
        using var platform = new SamplePlatform();
        Measure.InEngine(() =>
        {
            var (sounds, bridge) = (new SceneObject("sounds").Add<SoundManager>(), new SceneObject("bridge").Add<FarweaveManager>());
            Measure.Frame();
            (WebRequestUtility.hostUrl, WebRequestUtility.token) = (platform.Root, platform.OpenSession("student"));
            // The cut needs at least 960,000 samples, which are 60 s at 16,000 a second.
            var voice = new AudioClip("voice", Tones.Speak(new('一', 429), 16000)[..960_000], 1, 16000);
            var longest = 0.0;
            for (var run = 0; run < 2; run++)
            {
                var ended = false;
                // Starting again from zero drops the first run, so the report covers only the
                // second, without the costs of first use.
                longest = 0;
                sounds.StartUploadAudioClipDataToServer(voice, null, _ => ended = true, reason => throw new InvalidOperationException(reason));
                while (!ended)
                {
                    var begun = Stopwatch.GetTimestamp();
                    Measure.Frame();
                    longest = Math.Max(longest, Stopwatch.GetElapsedTime(begun).TotalMilliseconds);
                    // The sleep lies outside the measured span and gives other threads time to
                    // work.
                    Thread.Sleep(1);
                }
            }
            Measure.Report("longest frame while 60 s of speech are sent", longest, 50, "ms");
        });
    }

    /// <summary>Leaves the service its time.</summary>
    private static void Frame()
    {
        Engine.Hosting.App.Frame();
        Thread.Sleep(5);
    }

    private static FwvStringToSoundStreamByAliCosy Speaker(ModelService service)
    {
        var speaker = new SceneObject("speaker").Add<FwvStringToSoundStreamByAliCosy>();
        Measure.Frame();
        // Speech goes over a web socket, so the service's http address becomes a ws one.
        speaker.SetAuthInfo($$"""{"url":"{{service.Root.Replace("http:", "ws:") + ModelService.SpeechPath}}","apiKey":"{{ModelService.Key}}","workspace":"w","model":"m"}""");
        return speaker;
    }
}
