global using Corvane.Core;
global using Corvane.Runtime;
global using Vaelo;
