using Pictaro.Desktop;

if (BackendProcess.Serve(args) is { } served)
    return served;

Console.WriteLine("Pictaro");
return 0;
