global using Corvane.Core;
global using Corvane.Localisation;
global using Corvane.Runtime;
global using Pictaro.App;
global using Corvane.Ui;
global using Pictaro.Account;
global using Pictaro.Screens;
global using Vaelo;
