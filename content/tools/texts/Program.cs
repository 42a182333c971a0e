using Pictaro.Content.Texts;

if (args is not [var content])
{
    Console.Error.WriteLine("Texts CONTENT-FOLDER");
    return 2;
}

var faults = TableCompiler.Run(content);
// In this form the build shows each of them as an error of its own.
foreach (var fault in faults) Console.Error.WriteLine($"{fault.File}({fault.Line}): error TEXT: {fault.Message}");
return faults.Count > 0 ? 1 : 0;
