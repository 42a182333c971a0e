global using Corvane.Core;
global using Corvane.Runtime;
global using Corvane.Services;
global using Corvane.Ui;
global using Pictaro.App;
global using Pictaro.Events;
global using Pictaro.Screens;
global using Vaelo;
