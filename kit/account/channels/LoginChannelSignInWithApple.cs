namespace Corvane.Account;

/// <summary>This platform has no such sign-in, so neither of the two registers anything.</summary>
public sealed class CvkDependencyAuthenticationSignInWithApple : Cvk.Dependency<CvkDependencyAuthentication>
{
    public override void Init(Cvk.Builder builder) { }
}

public sealed class CvkDependencyAuthenticationSignInWithAppleVaelo
    : Cvk.Dependency<CvkDependencyAuthenticationSignInWithApple>
{
    public override void Init(Cvk.Builder builder) { }
}
