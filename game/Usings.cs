global using System.Numerics;
global using Corvane.Account;
global using Corvane.Core;
global using Corvane.Localisation;
global using Corvane.Runtime;
global using Corvane.Services;
global using Corvane.Social;
global using Corvane.Tracking;
global using Corvane.Ui;
global using Pictaro.Account;
global using Pictaro.App;
global using Pictaro.Economy;
global using Pictaro.Events;
global using Pictaro.Notifications;
global using Pictaro.Opponents;
global using Pictaro.Player;
global using Pictaro.Records;
global using Pictaro.Screens;
global using Pictaro.Social;
global using Pictaro.Solo;
global using Pictaro.Turns;
global using SkiaSharp;
global using Vaelo;
global using static Pictaro.App.Texts;

global using BadgeMapping = System.Collections.Generic.Dictionary<Pictaro.Economy.BadgeType,
    System.Collections.Generic.Dictionary<string, System.Collections.Generic.List<Pictaro.Economy.BadgeIcon>>>;
global using FrameMapping = System.Collections.Generic.Dictionary<Pictaro.Economy.FrameType,
    System.Collections.Generic.List<Pictaro.Economy.FrameIcon>>;
global using Credit = Corvane.Ads.Credit;
global using CardProperties = System.Collections.Generic.IReadOnlyDictionary<string, string>;
global using JsonObject = System.Collections.Generic.Dictionary<string, object?>;
