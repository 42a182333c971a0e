global using System.Numerics;
global using Corvane.Account;
global using Corvane.Core;
global using Corvane.Localisation;
global using Corvane.Runtime;
global using Corvane.Services;
global using Corvane.Tracking;
global using Corvane.Ui;
global using Pictaro.App;
global using SkiaSharp;
global using Vaelo;

global using JsonObject = System.Collections.Generic.Dictionary<string, object?>;
global using EventParameters = System.Collections.Generic.IEnumerable<System.Collections.Generic.KeyValuePair<string, string?>>;
