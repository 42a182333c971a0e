global using Pictaro.App;
global using Vaelo;
