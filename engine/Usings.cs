global using System.Diagnostics.CodeAnalysis;
global using System.Numerics;
global using System.Runtime.InteropServices;
global using SkiaSharp;
