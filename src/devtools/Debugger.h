#pragma once
// The debug menu. It is a service of a developer's build only, so ask for it:
//
//     if (Debugger* debugger = DependencyInjector::Resolve<Debugger>())
//     {
//         debugger->CreateCollection("Nitro");
//         debugger->Add("Nitro", std::make_shared<Debugging::FloatField>("Refill", [&] { return rate; }, [&](float v) { rate = v; }));
//     }
#include "devtools/DebugEntries.h"
#include "engine/Object.h"

// Draws the open page, each entry with the style "Debugging.<its class>", and anew whenever the tree has changed.
class DebuggerUI
{
public:
    explicit DebuggerUI(Debugging::DebugManager& manager) : m_debugManager(manager) {}

    void Refresh();

private:
    void CreateMenuButton();
    void CreatePage(const Debugging::Collection& page);

    Debugging::DebugManager& m_debugManager;
    Ref<SceneObject> m_root, m_page;
    std::pair<uint32_t, uint32_t> m_drawnStates;       // of the pages, and of the menu
};

class Debugger : public Component
{
public:
    Debugging::DebugManager& manager() { return *m_debugManager; }

    void CreateCollection(std::string_view displayName, bool isWide = false) { manager().GetCollection(displayName, isWide, true); }

    // Without a page of that name they add nothing.
    void Add(std::string_view collectionName, const Debugging::Entry& entry) { Add(collectionName, Debugging::Entries{entry}); }
    void Add(std::string_view collectionName, const Debugging::Entries& entries);

    // Spare: spare/Debugger.cpp
    void RemoveCollection(std::string_view displayName) { manager().RemoveCollection(displayName); }
    std::shared_ptr<Debugging::ProfilingSampler> CreateSampler(std::string_view collectionName, std::string samplerName);
    void Remove(const Debugging::Entry& entry) { Remove(Debugging::Entries{entry}); }      // from every page
    void Remove(const Debugging::Entries& entries);

private:
    void Update() override;

    std::shared_ptr<Debugging::DebugManager> m_debugManager = std::make_shared<Debugging::DebugManager>();
    DebuggerUI m_debuggerUI{*m_debugManager};
};
