namespace Player.Bridge;

/// <summary>What a service of artificial intelligence does; allowances are granted for each.</summary>
public enum AIFunctionType { LLM, TTS, ASR, GenerateImage, GenerateVideo, GenerateAudio, VLM }
