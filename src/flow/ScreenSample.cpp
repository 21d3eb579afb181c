/*
 * Collects the samples that register themselves in their constructors, and gives a running sample
 * the present state's screens.
 */
#include "flow/ScreenSample.h"
#include "flow/ContextOwner.h"

static std::vector<const ScreenSampleEntry*>& SampleEntries()
{
    // Made on first use: samples are static objects in many .cpp files, whose order of
    // construction is not fixed.
    static std::vector<const ScreenSampleEntry*> entries;
    return entries;
}

ScreenSampleEntry::ScreenSampleEntry(const std::type_info& screen, const char* name, Task (*open)(ScreenSample& sample))
    : screen(screen), name(name), open(open)
{
    SampleEntries().push_back(this);
}

const std::vector<const ScreenSampleEntry*>& ScreenSampleEntry::All()
{
    return SampleEntries();
}

ContextOwner& ScreenSample::Screens() const
{
    if (ContextOwner* screens = ContextOwner::current())
        return *screens;
    throw std::logic_error("The present state has no screens: wait until the next one is entered");
}
