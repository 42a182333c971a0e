global using System.Numerics;
global using Corvane.Core;
global using Corvane.Localisation;
global using Corvane.Runtime;
global using Corvane.Services;
global using Corvane.Tracking;
global using Corvane.Ui;
global using Pictaro.Account;
global using Pictaro.App;
global using Pictaro.Economy;
global using Pictaro.Events;
global using Pictaro.Records;
global using Pictaro.Screens;
global using Pictaro.Social;
global using SkiaSharp;
global using Vaelo;
global using static Pictaro.App.Texts;

global using JsonObject = System.Collections.Generic.Dictionary<string, object?>;
