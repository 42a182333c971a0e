/*
 * Names load outcomes: success is 1 and failures are negative, so a default of 0 matches no
 * member.
 */
namespace Corvane.Core;

public enum LoadError
{
    None = 1,
    Unknown = -1,
    NotFound = -2,
    InvalidFormat = -3,
}

public enum DeserializationError
{
    NoError = 1,
    InvalidFormat = -1,
    WrongVersion = -2,
}
