global using Corvane.Core;
global using Corvane.Runtime;
global using Pictaro.App;
global using Vaelo;
