global using System.Numerics;
global using Corvane.Core;
global using Corvane.Runtime;
global using Corvane.Services;
global using SkiaSharp;
global using Vaelo;

global using JsonObject = System.Collections.Generic.Dictionary<string, object?>;
global using SignInResult = Corvane.Core.Result<Corvane.Account.AccountDetails, Corvane.Account.LoginErrorInfo>;
global using AttachResult = Corvane.Core.Result<Corvane.Account.AccountDetails, Corvane.Core.Either<Corvane.Account.AttachConflict, Corvane.Account.LoginErrorInfo>>;
global using EventParameters = System.Collections.Generic.IEnumerable<System.Collections.Generic.KeyValuePair<string, string?>>;
