/*
 * Reads the two tuning texts from XML and puts each in place only when it was read whole, so a
 * failure leaves the earlier values standing.
 */
#include "data/Tuning.h"
#include "data/GlobalParams.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "foundation/XMLHelpers.h"

DESCRIBE(TuningData, FIELD(wheelRims));

namespace
{
template<class T>
std::optional<T> LoadData(const char* path)
{
    const std::optional<std::string> text = ReadResource(path, {".xml"});
    if (!text)
    {
        LogError(fmt::format("Cannot load text asset {}", path));
        return {};
    }
    // A damaged text becomes a log entry and an empty result, so the other text still loads.
    try
    {
        return XMLHelpers::LoadXMLData<T>(*text);
    }
    catch (const XmlError& error)
    {
        LogError(fmt::format("Cannot read {}: {}", path, error.what()));
        return {};
    }
}
}

bool LoadTuning()
{
    std::optional<TuningData> tuning = LoadData<TuningData>("DB/CarTuning");
    if (tuning)
        TableOf<WheelRimMeta>().Fill(std::move(tuning->wheelRims));
    std::optional<GlobalParams> params = LoadData<GlobalParams>("DB/GlobalParams");
    if (params)
        GlobalParams::current = std::move(*params);
    // Moving the contents out leaves both optionals engaged, so they still tell whether reading
    // succeeded.
    return tuning && params;
}
