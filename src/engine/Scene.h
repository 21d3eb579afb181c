#pragma once
#include "engine/Object.h"
#include "engine/Task.h"

// The root objects that were loaded together. There is always one active scene, where new objects go.
class Scene
{
public:
    explicit Scene(std::string sceneName) : name(std::move(sceneName)) {}
    ~Scene();

    std::string name;
    const std::vector<SceneObject*>& roots() const { return m_roots; }

private:
    friend class SceneObject;
    friend struct Lifecycle;
    std::vector<SceneObject*> m_roots;
};

Scene& ActiveScene();
const std::vector<std::unique_ptr<Scene>>& LoadedScenes();

// A scene is a function that makes its objects, or the template "Scenes/<name>".
void RegisterScene(std::string name, void (*build)());

struct SceneLoad
{
    bool done = false;
    bool failed = false;    // there is no such scene; nothing has changed then
};

// Takes effect at the start of the next frame: then everything goes but what KeepAcrossLoads names.
// In a task: `co_await Loaded(LoadScene("Race"));`
std::shared_ptr<const SceneLoad> LoadScene(std::string name);
bool IsSceneLoading();      // one that has been asked for is still to come
void ApplySceneLoads();     // for the frame loop
void UnloadAllScenes();     // at the end of the program, and between tests

inline auto Loaded(const std::shared_ptr<const SceneLoad>& load)   // the load lives until it has taken effect
{
    return Until([state = load.get()] { return state->done; });
}

void KeepAcrossLoads(SceneObject& object);   // it moves to a scene of its own that no load touches

// Searches see active objects of the loaded scenes only.
SceneObject* FindObject(std::string_view name);
std::vector<SceneObject*> FindObjectsByTag(std::string_view tag);

template<class T>
T* FindComponent()
{
    for (const auto& scene : LoadedScenes())
        for (SceneObject* root : scene->roots())
            if (T* found = root->GetInChildren<T>())
                return found;
    return nullptr;
}

template<class T>
std::vector<T*> FindComponents()
{
    std::vector<T*> found;
    for (const auto& scene : LoadedScenes())
        for (SceneObject* root : scene->roots())
        {
            const std::vector<T*> below = root->GetAllInChildren<T>();
            found.insert(found.end(), below.begin(), below.end());
        }
    return found;
}
