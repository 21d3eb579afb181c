#pragma once
// Classes with exactly one object, which comes into being on first use.
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "foundation/SafeCall.h"

struct IKeepAliveComponentSingleton {};       // its object survives scene loads
struct IAlwaysAccessibleOnQuit {};            // still handed out after the program has begun to quit

struct AnyComponentSingleton
{
    static inline bool isQuitting = false;    // until the game starts again
};

// A scene component: class Clock : public ComponentSingleton<Clock>.
template<class T>
class ComponentSingleton : public Component, public AnyComponentSingleton
{
public:
    static inline bool isInitialized = false;

    static T* instance()                      // null while quitting
    {
        if (!MayBeUsed())
            return nullptr;
        return s_instance ? s_instance.get() : CreateInstance();
    }

    static bool hasInstance() { return MayBeUsed() && s_instance; }

    void Awake() override
    {
        if (s_instance && s_instance != static_cast<T*>(this))
            return Destroy(object());         // a second one goes, with its whole object
        s_instance = static_cast<T*>(this);
        if constexpr (std::is_base_of_v<IKeepAliveComponentSingleton, T>)
            KeepAcrossLoads(object());
        if (!isInitialized)
            TryCatchCall([this] { Initialization(); });
        isInitialized = true;
    }

    void OnDestroy() override
    {
        if (s_instance != static_cast<T*>(this))
            return;
        TryCatchCall([this] { Finalization(); });
        isInitialized = false;
        s_instance = nullptr;
    }

    void OnApplicationQuit() override { isQuitting = true; }

protected:
    virtual void Initialization() {}
    virtual void Finalization() {}

private:
    static bool MayBeUsed() { return !isQuitting || std::is_base_of_v<IAlwaysAccessibleOnQuit, T>; }

    static T* CreateInstance()
    {
        if (T* stray = FindComponent<T>())    // in a scene, but never adopted: replaced by a fresh one
        {
            stray->object().SetActive(false);
            Destroy(stray->object());
            LogWarning(ShortNameOf(typeid(T)) + " -> Force creating");
        }
        else
            LogInfo(ShortNameOf(typeid(T)) + " -> Creating");
        SceneObject& object = NewObject(FullNameOf(typeid(T)));
        object.SetActive(false);
        s_instance = object.Add<T>();
        object.SetActive(true);
        return s_instance.get();
    }

    static inline Ref<T> s_instance;
};

// A data asset: content/<class name>.json, or its defaults where there is no such file.
template<class T>
class ScriptableSingleton
{
public:
    static T& instance()
    {
        static T& instance = Load();
        return instance;
    }

protected:
    virtual ~ScriptableSingleton() = default;
    virtual void OnInitialize() {}

private:
    static T& Load()
    {
        T& made = *new T;
        const std::string name = ShortNameOf(typeid(T));
        const std::shared_ptr<const TextAsset> file = LoadResource<TextAsset>(name);
        if (!file || !FromPlainJson(file->text, made))
            LogWarning("No instance of " + name + " found, using default values");
        made.OnInitialize();
        return made;
    }
};
