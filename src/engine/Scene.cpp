/*
 * Keeps the list of loaded scenes and swaps the active one on request. LoadScene only queues;
 * ApplySceneLoads, called from the frame loop, builds the queued scenes in order and fills in the
 * SceneLoad that the caller watches. The first scene in the list stays through loads, and the last
 * is the one ActiveScene gives.
 */
#include "engine/Scene.h"
#include "engine/Lifecycle.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include <map>

namespace
{
struct Request
{
    std::string name;
    std::shared_ptr<SceneLoad> load;
};

struct Scenes
{
    std::vector<std::unique_ptr<Scene>> loaded;          // the first holds what survives loads, the last is active
    std::map<std::string, void (*)()> builders;
    std::vector<Request> requests, answered;
};

Scenes& Get()
{
    static Scenes& scenes = *new Scenes;                 // never destroyed: static objects may outlive it
    // Also true after UnloadAllScenes, so the next use starts over with a fresh pair.
    if (scenes.loaded.empty())
    {
        scenes.loaded.push_back(std::make_unique<Scene>("kept"));
        scenes.loaded.push_back(std::make_unique<Scene>("Empty"));
    }
    return scenes;
}

void Empty(Scene& scene)
{
    // Asks for the roots anew each time, as destroying one may change the list; the loop ends only
    // because DestroyNow takes the object out of it.
    while (!scene.roots().empty())
        DestroyNow(*scene.roots().back());
}

void Unload(size_t index)
{
    auto& loaded = Get().loaded;
    // Taken out of the list before its objects die, so code that runs while they go finds neither
    // the scene nor an empty pointer there.
    const std::unique_ptr<Scene> scene = std::move(loaded[index]);
    loaded.erase(loaded.begin() + ptrdiff_t(index));
    Empty(*scene);
}

void Load(const Request& request)
{
    Scenes& scenes = Get();
    const auto builder = scenes.builders.find(request.name);
    std::shared_ptr<const SceneObject> layout;
    if (builder == scenes.builders.end())
        layout = LoadResource<SceneObject>("Scenes/" + request.name);
    if (builder == scenes.builders.end() && !layout)
    {
        LogError("There is no scene '" + request.name + "': register it or add content/Scenes/" + request.name + ".json");
        request.load->failed = true;
        return;
    }
    // The new scene joins before the old one goes, so ActiveScene is already the new one while the
    // old objects are destroyed: {kept, Menu} becomes {kept, Menu, Race}, then {kept, Race}.
    scenes.loaded.push_back(std::make_unique<Scene>(request.name));
    Unload(1);
    if (layout)
        Instantiate(*layout);
    else
        builder->second();
}
}

Scene::~Scene()
{
    Empty(*this);
}

Scene& ActiveScene()
{
    return *Get().loaded.back();
}

const std::vector<std::unique_ptr<Scene>>& LoadedScenes()
{
    return Get().loaded;
}

void RegisterScene(std::string name, void (*build)())
{
    Get().builders[std::move(name)] = build;
}

std::shared_ptr<const SceneLoad> LoadScene(std::string name)
{
    auto load = std::make_shared<SceneLoad>();
    Get().requests.push_back({std::move(name), load});
    return load;
}

bool IsSceneLoading()
{
    return !Get().requests.empty();
}

void ApplySceneLoads()
{
    Scenes& scenes = Get();
    if (!scenes.answered.empty())
        ForgetUnusedResources();                         // of the scene that went a frame ago: its objects are freed by now
    // Emptying requests first lets a builder call LoadScene: that request waits for the next call
    // and doesn't disturb the loop.
    scenes.answered = std::exchange(scenes.requests, {});   // kept for a frame: a task may look at the answer
    for (const Request& request : scenes.answered)
    {
        try
        {
            Load(request);
        }
        catch (const std::exception& error)
        {
            LogError("The scene '" + request.name + "' could not be built: " + error.what());
            request.load->failed = true;
        }
        // Set after a failure too, so that a waiting task goes on.
        request.load->done = true;
    }
}

void UnloadAllScenes()
{
    Scenes& scenes = Get();
    // From the back, so the kept scene goes last.
    while (!scenes.loaded.empty())
        Unload(scenes.loaded.size() - 1);
    scenes.requests.clear();
    FreeDestroyed();
}

void KeepAcrossLoads(SceneObject& object)
{
    object.SetParent(nullptr);
    Lifecycle::Leave(object);
    Lifecycle::JoinScene(object, *Get().loaded.front());
}

SceneObject* FindObject(std::string_view name)
{
    for (const auto& scene : LoadedScenes())
        for (SceneObject* root : scene->roots())
        {
            if (root->name == name && root->activeInHierarchy())
                return root;
            SceneObject* found = root->FindInChildren(name);
            if (found && found->activeInHierarchy())
                return found;
        }
    return nullptr;
}

static void CollectByTag(SceneObject& object, std::string_view tag, std::vector<SceneObject*>& found)
{
    // Ends the walk for the whole branch, whatever the children's own state.
    if (!object.activeInHierarchy())
        return;
    if (object.tag == tag)
        found.push_back(&object);
    for (SceneObject* child : object.children())
        CollectByTag(*child, tag, found);
}

std::vector<SceneObject*> FindObjectsByTag(std::string_view tag)
{
    std::vector<SceneObject*> found;
    for (const auto& scene : LoadedScenes())
        for (SceneObject* root : scene->roots())
            CollectByTag(*root, tag, found);
    return found;
}
