global using Corvane.Core;
global using Corvane.Runtime;
global using System.Numerics;
global using Vaelo;
