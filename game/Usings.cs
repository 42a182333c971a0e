global using System.Numerics;
global using Corvane.Core;
global using Corvane.Localisation;
global using Corvane.Runtime;
global using Pictaro.App;
global using Vaelo;
global using static Pictaro.App.Texts;
