Console.WriteLine("Pictaro");
