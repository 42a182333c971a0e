using Pictaro.Content.Texts;

if (args is not [var content])
{
    Console.Error.WriteLine("Texts CONTENT-FOLDER");
    return 2;
}

var faults = TableCompiler.Run(content);
// In this form the build shows each of them by itself.
foreach (var fault in faults)
    Console.Error.WriteLine(
        $"{fault.File}({fault.Line}): {(fault.IsGap ? "warning" : "error")} TEXT: {fault.Message}");
return faults.All(fault => fault.IsGap) ? 0 : 1;
