using Engine.Tests;

namespace Player.Tests;

/// <summary>A test of the application: a fresh learner, nobody signed in, no launch arguments.</summary>
public abstract class PlayerTest : EngineTest;
