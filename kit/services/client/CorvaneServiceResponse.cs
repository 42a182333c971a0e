namespace Corvane.Services;

/// <summary>The envelope in which some services answer: the data of a success, or those of an error.</summary>
public sealed class CorvaneServiceResponse<TSuccess, TError>
{
    public int HttpCode { get; private set; }
    public int StatusCode { get; private set; }
    public Either<TSuccess, TError> Result { get; private set; } = null!;

    /// <summary>Nothing for a null. A parser whose data are missing is given no reader.</summary>
    public static CorvaneServiceResponse<TSuccess, TError>? Parse(JsonReader reader,
        Func<JsonReader?, TSuccess> readData, Func<JsonReader?, TError> readError)
    {
        if (!reader.ReadObjectStart()) return null;
        var response = new CorvaneServiceResponse<TSuccess, TError>();
        JsonReader? data = null;
        JsonReader? errorData = null;
        while (reader.ReadKey() is { } key)
        {
            switch (key.ToString())
            {
                case "http_code":
                    response.HttpCode = reader.ReadInt() ?? response.HttpCode;
                    break;
                case "status_code":
                    response.StatusCode = reader.ReadInt() ?? response.StatusCode;
                    break;
                case "data":
                    data = new(reader);
                    reader.IgnoreObject();
                    break;
                case "error_data":
                    errorData = new(reader);
                    reader.IgnoreObject();
                    break;
                default:
                    reader.IgnoreObject();
                    break;
            }
        }
        response.Result = response.HttpCode is >= 200 and <= 299
            ? Either<TSuccess, TError>.Left(readData(data))
            : Either<TSuccess, TError>.Right(readError(errorData));
        return response;
    }
}
