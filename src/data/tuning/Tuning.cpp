#include "data/tuning/Tuning.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "foundation/XMLHelpers.h"

DESCRIBE(TuningData, FIELD(wheelRims));

namespace
{
std::string ReadBuiltIn(const char* path)
{
    const std::optional<std::string> text = ReadResource(path, {".xml"});
    if (!text)
        LogError(fmt::format("Cannot load text asset {}", path));
    return text.value_or("");
}

template<class T>
std::optional<T> Read(const std::string& text)
{
    try
    {
        return XMLHelpers::LoadXMLData<T>(text);
    }
    catch (const XmlError& error)
    {
        LogError(fmt::format("Cannot read the {}, so the ones from before stay: {}", TypeOf<T>()->name, error.what()));
        return {};
    }
}
}

bool LoadTuning()
{
    const std::string carTuning = ReadBuiltIn("DB/CarTuning");
    const std::string globalParams = ReadBuiltIn("DB/GlobalParams");
    const bool applied = ApplyTuning(carTuning, globalParams);
    return applied && !carTuning.empty() && !globalParams.empty();
}

bool ApplyTuning(const std::string& carTuning, const std::string& globalParams)
{
    std::optional<TuningData> tuning = carTuning.empty() ? std::nullopt : Read<TuningData>(carTuning);
    if (tuning)
        TableOf<WheelRimMeta>().Fill(std::move(tuning->wheelRims));
    std::optional<GlobalParams> params = globalParams.empty() ? std::nullopt : Read<GlobalParams>(globalParams);
    if (params)
        GlobalParams::current = std::move(*params);
    return (tuning || carTuning.empty()) && (params || globalParams.empty());
}
