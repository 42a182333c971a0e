global using System.Numerics;
global using Corvane.Core;
global using Corvane.Runtime;
global using Corvane.Services;
global using SkiaSharp;
global using Vaelo;

global using JsonObject = System.Collections.Generic.Dictionary<string, object?>;
