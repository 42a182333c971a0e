using Pictaro.Content.Texts;

if (args is not [var source, var target])
{
    Console.Error.WriteLine("Texts SOURCE-FOLDER TARGET-FOLDER");
    return 2;
}

var tables = TableCompiler.TableNames.Select(name => TextTable.Read(Path.Combine(source, name + ".txt"))).ToList();
var faults = tables.SelectMany(table => table.Faults).Concat(WordRules.Check(tables)).ToList();
// In this form the build shows each of them as an error of its own.
foreach (var fault in faults) Console.Error.WriteLine($"{fault.File}({fault.Line}): error TEXT: {fault.Message}");
if (faults.Count > 0) return 1;

TableCompiler.Write(tables, target);
return 0;
