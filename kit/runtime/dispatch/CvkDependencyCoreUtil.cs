namespace Corvane.Runtime;

/// <summary>The services that everything else builds on, as they are without the engine.</summary>
public sealed class CvkDependencyCoreUtil : Cvk.Dependency
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory<ThreadDispatcherBase>(_ => new SingleThreadDispatcher());
        builder.SetFactory<PreferencesBase>(_ => new InMemoryPreferences());
        builder.SetFactory(_ => new ApplicationLifecycle());
        builder.SetFactory<IApplicationLifecycleProducer>(init => init.Get<ApplicationLifecycle>());
        builder.SetFactory<IApplicationLifecycleConsumer>(init => init.Get<ApplicationLifecycle>());
        builder.SetFactory(init => init.Get<ThreadDispatcherBase>().GenerateHeartBeat()!);
    }
}

/// <summary>The same services on the engine: the main thread and the stored preferences.</summary>
public sealed class CvkDependencyCoreUtilVaelo : Cvk.Dependency<CvkDependencyCoreUtil>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory<ThreadDispatcherBase>(_ => new VaeloThreadDispatcher());
        builder.SetFactory<PreferencesBase>(_ => new VaeloPreferences());
    }
}
