/*
 * Passes whenever the test project builds and its runner can start.
 */
namespace Kit.Tests;
public class SmokeTests { [Fact] public void Runs() => Assert.True(true); }
