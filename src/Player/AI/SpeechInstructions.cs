namespace Player.AI;

// What is sent to a speech service: each command is a text message. The fields are what is sent, in their order.

/// <summary>Says what to do, and in which task.</summary>
public sealed class TaskHeader
{
    public string action, task_id, streaming = "duplex";

    public TaskHeader(string action, string taskId) => (this.action, task_id) = (action, taskId);

    /// <summary>The first one of a task, which gets a number of its own.</summary>
    public TaskHeader() : this("run-task", Guid.NewGuid().ToString("N")) { }
}

/// <summary>Begins to recognise speech, which follows as bytes.</summary>
public sealed class RunTaskInstruction
{
    public TaskHeader header = new();
    public Payload payload = new();

    public sealed class Payload
    {
        public string task_group = "audio", task = "asr", function = "recognition", model = FwvMicrophoneToStringByAli.Model;
        public Parameters parameters = new();
        public Resources resources = new();
        public Input input = new();
    }

    public sealed class Parameters
    {
        public string format = "pcm";
        public int sample_rate = FwvMicrophoneToStringByAli.SampleRate, vocabulary_id;
        public bool disfluency_removal_enabled = true;
        public string[] language_hints = ["zh", "en"];
    }

    public sealed class Resources
    {
        public string resource_id = "", resource_type = "asr_phrase";
    }

    public sealed class Input;
}

/// <summary>Nothing further follows; the service ends the task when it has done with what it has.</summary>
public sealed class FinishTaskInstruction(string taskId)
{
    public TaskHeader header = new("finish-task", taskId);
    public Payload payload = new();

    public sealed class Payload
    {
        public RunTaskInstruction.Input input = new();
    }
}

/// <summary>Speaks one whole text; nothing further follows.</summary>
public sealed class RunTaskInstructionForTTS(string text, string model, string voice)
{
    public TaskHeader header = new() { streaming = "out" };
    public Payload payload = new() { model = model, input = { text = text }, parameters = { voice = voice } };

    public sealed class Payload
    {
        public string model = "", task_group = "audio", task = "tts", function = "SpeechSynthesizer";
        public RunTaskInstructionForCosyTTS.TextInput input = new();
        public Parameters parameters = new();
    }

    public sealed class Parameters
    {
        public string text_type = "PlainText", voice = "", format = "wav";
        public int sample_rate = SpeakingConverter.SampleRate, volume = 50, rate = 1, pitch = 1;
        public bool word_timestamp_enabled, phoneme_timestamp_enabled;
    }
}

/// <summary>Begins to speak, with the first text.</summary>
public sealed class RunTaskInstructionForCosyTTS(string text, string model, string voice)
{
    public TaskHeader header = new();
    public Payload payload = new() { model = model, input = { text = text }, parameters = { voice = voice } };

    public sealed class Payload
    {
        public string model = "", task_group = "audio", task = "tts", function = "SpeechSynthesizer";
        public TextInput input = new();
        public Parameters parameters = new();
    }

    public sealed class Parameters
    {
        public string text_type = "PlainText", voice = "", format = "wav";
        public int sample_rate = SpeakingConverter.SampleRate, volume = 50, rate = 1, pitch = 1;
    }

    public sealed class TextInput
    {
        public string text = "";
    }
}

/// <summary>The next text to speak.</summary>
public sealed class ContinueTaskInstructionForCosyTTS(string taskId, string text)
{
    public TaskHeader header = new("continue-task", taskId);
    public Payload payload = new() { input = { text = text } };

    public sealed class Payload
    {
        public RunTaskInstructionForCosyTTS.TextInput input = new();
    }
}
