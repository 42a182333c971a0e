namespace Corvane.Tracking;

// The hardware. Many sizes and speeds are texts, and are sent as they are given.

public sealed class CvTrackDeviceAudio() : CvTrackRunCount("device_audio")
{
    public string? PrimaryOutputDevice { set => Carrier.Realm = value; }
    public string? PrimaryInputDevice { set => Carrier.Sector = value; }
    public string? AudioChannel { set => Carrier.Class = value; }
    public string? DeviceList { set => Carrier.Variety = value; }
}

public sealed class CvTrackDeviceController() : CvTrackRunCount("device_controller")
{
    public enum EControllerCategory
    {
        [Wire("touch")] Touch,
        [Wire("mouse")] Mouse,
        [Wire("keyboard")] Keyboard,
        [Wire("controller")] Controller,
        [Wire("other")] Other,
    }

    public EControllerCategory ControllerCategory { set => Carrier.Attribute = value.ToWire(); }
    public string? ApiMethod { set => Carrier.Sector = value; }
    public string? ControllerName { set => Carrier.Variety = value; }
}

public sealed class CvTrackDeviceCpuProfile() : CvTrackRunCount("device_cpu_profile")
{
    public string? Architecture { set => Carrier.Realm = value; }
    public string? Brand { set => Carrier.Attribute = value; }
    public string? MaxClockSpeedMegaHertz { set => Carrier.Class = value; }
    public string? Name { set => Carrier.Variety = value; }
    public long? NumberLogicalProcessors { set => Carrier.Value = value; }
}

public sealed class CvTrackDeviceDisplay() : CvTrackRunCount("device_display")
{
    public string? PixelsPrimaryDisplay { set => Carrier.Realm = value; }
    public string? DisplayCount { set => Carrier.Attribute = value; }
    public string? VirtualScreenDimensionsPixels { set => Carrier.Sector = value; }
    public string? NotchSizePixels { set => Carrier.Class = value; }
    public string? ScreenSizePixels { set => Carrier.Family = value; }
    public string? ScreenDensityPPI { set => Carrier.Variety = value; }
    public long? RefreshRateHertz { set => Carrier.Value = value; }
}

public sealed class CvTrackDeviceGpuDriver() : CvTrackRunCount("device_gpu_driver")
{
    public string? DriverVersion { set => Carrier.Realm = value; }
    public string? Brand { set => Carrier.Attribute = value; }
    public string? DisplayDrivers { set => Carrier.Variety = value; }
}

public sealed class CvTrackDeviceGpuProfile() : CvTrackRunCount("device_gpu_profile")
{
    public enum EArchitecture
    {
        [Wire("unknown")] Unknown,
        [Wire("cga")] Cga,
        [Wire("ega")] Ega,
        [Wire("vga")] Vga,
        [Wire("svga")] Svga,
        [Wire("mda")] Mda,
        [Wire("hgc")] Hgc,
        [Wire("mcga")] Mcga,
        [Wire("a_8514")] A8514,
        [Wire("xga")] Xga,
        [Wire("linear_frame_buffer")] LinearFrameBuffer,
        [Wire("pc_98")] Pc98,
    }

    public enum EVideoMemoryType
    {
        [Wire("unknown")] Unknown,
        [Wire("vram")] Vram,
        [Wire("dram")] Dram,
        [Wire("sram")] Sram,
        [Wire("wram")] Wram,
        [Wire("edo_ram")] EdoRam,
        [Wire("burst_synchronous_dram")] BurstSynchronousDram,
        [Wire("pipelined_burst_sram")] PipelinedBurstSram,
        [Wire("cdram")] Cdram,
        [Wire("ram_3d")] Ram3d,
        [Wire("sdram")] Sdram,
        [Wire("sgram")] Sgram,
    }

    public EArchitecture Architecture { set => Carrier.Realm = value.ToWire(); }
    public string? Brand { set => Carrier.Attribute = value; }
    public EVideoMemoryType VideoMemoryType { set => Carrier.Class = value.ToWire(); }
    public string? Name { set => Carrier.Variety = value; }
    public long? VideoRamBytes { set => Carrier.Value = value; }
}

public sealed class CvTrackDeviceGraphicsApi() : CvTrackRunCount("device_graphics_api")
{
    public string? DriverVersionNumber { set => Carrier.Realm = value; }
    public string? GraphicsApiName { set => Carrier.Attribute = value; }
    public string? FeatureLevel { set => Carrier.Variety = value; }
}

public sealed class CvTrackDeviceMemoryCapacityBytes() : CvTrackRunCount("device_memory_capacity_bytes")
{
    public string? DeviceMemoryCapacityBytes { set => Carrier.Realm = value; }
}

public sealed class CvTrackDeviceRamProfile() : CvTrackRunCount("device_ram_profile")
{
    public enum EArchitecture
    {
        [Wire("ram_3d")] Ram3d,
        [Wire("cache")] Cache,
        [Wire("cdram")] Cdram,
        [Wire("ddr")] Ddr,
        [Wire("ddr2")] Ddr2,
        [Wire("ddr2_fb_dimm")] Ddr2FbDimm,
        [Wire("ddr3")] Ddr3,
        [Wire("ddr4")] Ddr4,
        [Wire("dram")] Dram,
        [Wire("edo")] Edo,
        [Wire("edram")] Edram,
        [Wire("eeprom")] Eeprom,
        [Wire("eprom")] Eprom,
        [Wire("fbd2")] Fbd2,
        [Wire("feprom")] Feprom,
        [Wire("flash")] Flash,
        [Wire("other")] Other,
        [Wire("ram")] Ram,
        [Wire("rdram")] Rdram,
        [Wire("rom")] Rom,
        [Wire("sdram")] Sdram,
        [Wire("sgram")] Sgram,
        [Wire("sram")] Sram,
        [Wire("synchronous")] Synchronous,
        [Wire("unknown")] Unknown,
        [Wire("vram")] Vram,
    }

    public EArchitecture Architecture { set => Carrier.Realm = value.ToWire(); }
    public string? Brand { set => Carrier.Attribute = value; }
    public string? CapacityBytes { set => Carrier.Class = value; }
    public string? Speed { set => Carrier.Family = value; }
    public string? Name { set => Carrier.Variety = value; }
    public long? RelativePosition { set => Carrier.Value = value; }
}

public sealed class CvTrackDeviceStorageProfile() : CvTrackRunCount("device_storage_profile")
{
    public enum EInternalOrExternal { [Wire("internal")] Internal, [Wire("external")] External }

    public EInternalOrExternal InternalOrExternal { set => Carrier.Realm = value.ToWire(); }
    public string? Attribute { set => Carrier.Attribute = value; }
    public string? RemainingSizeBytes { set => Carrier.Sector = value; }
    public string? TotalSizeBytes { set => Carrier.Class = value; }
    public string? Brand { set => Carrier.Variety = value; }
    public long? Value { set => Carrier.Value = value; }
}
