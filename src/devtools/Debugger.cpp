#include "devtools/Debugger.h"
#include "engine/input/Input.h"

void Debugger::Add(std::string_view collectionName, const Debugging::Entries& entries)
{
    if (Debugging::Collection* page = manager().GetCollection(collectionName))
        page->Add(entries);
}

std::shared_ptr<Debugging::ProfilingSampler> Debugger::CreateSampler(std::string_view collectionName, std::string samplerName)
{
    const auto sampler = std::make_shared<Debugging::ProfilingSampler>(std::move(samplerName));
    Add(collectionName, sampler);
    return sampler;
}

void Debugger::Remove(const Debugging::Entries& entries)
{
    for (const auto& page : manager().collections())
        page->Remove(entries);
}

void Debugger::Update()
{
    if (Input::WasPressed("<Keyboard>/f1"))
        manager().ToggleMenu();
    m_debuggerUI.Refresh();
}
