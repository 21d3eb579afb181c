/*
 * Parses the two tuning texts and puts them in force. Read writes a text over a copy of some
 * starting values and gives the copy back only when it parsed and FaultOf found nothing, so Apply
 * replaces the rims or GlobalParams::current whole or not at all. LoadTuning starts from fresh
 * defaults, ApplyTuning from the values in force, so LoadTuning has to run first.
 */
#include "data/tuning/Tuning.h"
#include "data/BuiltIn.h"
#include "data/tuning/GlobalParams.h"
#include "data/updates/ContentChecks.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "foundation/XMLHelpers.h"

DESCRIBE(TuningData, FIELD(wheelRims));

static GlobalParams builtInTuning;

const GlobalParams& BuiltInTuning()
{
    return builtInTuning;
}

namespace
{
std::string ReadTextAsset(const char* path)
{
    const std::optional<std::string> text = ReadResource(path, {".xml"});
    if (!text)
        LogError(fmt::format("Cannot load text asset {}", path));
    return text.value_or("");
}

// `values` with what the text says written over them.
template<class T>
std::optional<T> Read(const std::string& text, T values)
{
    if (text.empty())
        return {};
    std::optional<std::string> fault;
    try
    {
        XMLHelpers::Read(text, &values, *TypeOf<T>());
        fault = FaultOf(values);
        if (fault)
            fault = fmt::format("in line {} {}", LineOf(*fault, text), *fault);
    }
    catch (const XmlError& error)
    {
        fault = error.what();
    }
    if (!fault)
        return values;
    LogError(fmt::format("Counld not initialize db from resources: {}: {}. The values from before stay", TypeOf<T>()->name, *fault));
    return {};
}

bool Apply(const std::string& carTuning, const std::string& globalParams, const GlobalParams& leftOut)
{
    std::optional<TuningData> tuning = Read(carTuning, TuningData());
    if (tuning)
        TableOf<WheelRimMeta>().Fill(std::move(tuning->wheelRims));
    std::optional<GlobalParams> params = Read(globalParams, leftOut);
    if (params)
        GlobalParams::current = std::move(*params);
    // Read gives nothing for an empty text as well as for a refused one, so the two are told apart
    // here; LoadTuning tests for empty texts itself.
    return (tuning || carTuning.empty()) && (params || globalParams.empty());
}
}

bool LoadTuning()
{
    const std::string carTuning = ReadTextAsset("DB/CarTuning");
    const std::string globalParams = ReadTextAsset("DB/GlobalParams");
    const bool isRead = Apply(carTuning, globalParams, GlobalParams());
    // Kept apart from the values in force, because ApplyDownloadedContent takes tutorialParams and
    // remoteControl back from here after a downloaded text has replaced them.
    builtInTuning = GlobalParams::instance();
    return isRead && !carTuning.empty() && !globalParams.empty();
}

bool ApplyTuning(const std::string& carTuning, const std::string& globalParams)
{
    return Apply(carTuning, globalParams, GlobalParams::instance());
}
