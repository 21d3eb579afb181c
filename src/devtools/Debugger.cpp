/*
 * Adds entries to pages by name, and each frame handles F1 before the refresh, so that the press
 * shows in the same frame.
 */
#include "devtools/Debugger.h"
#include "engine/input/Input.h"

void Debugger::Add(std::string_view collectionName, const Debugging::Entries& entries)
{
    if (Debugging::Collection* page = manager().GetCollection(collectionName))
        page->Add(entries);
}

void Debugger::Update()
{
    if (Input::WasPressed("<Keyboard>/f1"))
        manager().ToggleMenu();
    m_debuggerUI.Refresh();
}
