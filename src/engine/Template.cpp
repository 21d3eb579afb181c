/*
 * Turns JSON text into an object that Instantiate can copy. LoadResource<SceneObject> stops a
 * template that contains itself and calls Load, which parses the text and lets a Builder make the
 * objects. A child that names another template goes through LoadResource again, so loads nest as
 * deep as the parts do. Component fields are read in a second pass, since a reference may point to
 * an object that stands later in the file.
 */
#include "engine/Template.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "engine/ui/layout/LayoutFile.h"
#include <nlohmann/json.hpp>

// The static TemplateComponent objects of other source files link themselves in here while the
// program starts. Being constant-initialised, the pointer is already null before the first of them
// runs.
constinit const TemplateComponent* TemplateComponent::last = nullptr;

DESCRIBE(Component, PROPERTY("enabled", enabled, SetEnabled));

namespace
{
using Node = nlohmann::json;

struct Header       // what a file says of an object, besides its components and children
{
    std::string name, tag;
    int layer = 0;
    bool active = true;
    Vector3 position, rotation, scale{1, 1, 1};   // rotation in degrees about x, y, z
};
}

DESCRIBE(Header, FIELD(name), FIELD(tag), FIELD(layer), FIELD(active), FIELD(position), FIELD(rotation), FIELD(scale));

namespace
{
// Walks the list from the entry registered last back to the first, so of two with the same name
// the later one is found. Null when none matches.
const TemplateComponent* FindComponentType(std::string_view name)
{
    for (const TemplateComponent* component = TemplateComponent::last; component; component = component->before)
        if (component->name == name)
            return component;
    return nullptr;
}

// Builds the tree first and fills the components afterwards, when whatever they refer to is there.
class Builder
{
public:
    Builder(std::string_view path, SceneObject& root) : m_path(path), m_root(root) {}

    void Build(const Node& node, SceneObject& object)
    {
        ReadHeader(node, object);
        for (const Node& component : List(node, "components"))
            AddComponent(component, object);
        for (const Node& child : List(node, "children"))
            if (SceneObject* made = MakeChild(child, object))
                Build(child, *made);
    }

    void FillComponents()
    {
        for (const Filling& filling : m_fillings)
        {
            std::string error;
            // References are looked up from m_root, so a path counts from the root of this file,
            // also for a component deep inside it. After an error the remaining components are
            // still filled.
            ReadPlainJson(filling.fields.dump(), filling.component, filling.type, &error, &m_root);
            if (!error.empty())
                Report(fmt::format("{}: {}", filling.type.name, error));
        }
    }

private:
    struct Filling
    {
        // Points into the tree that Load has parsed, which therefore must live until
        // FillComponents is through.
        const Node& fields;
        void* component;
        const Type& type;
    };

    void Report(const std::string& what) const { LogError(fmt::format("Template {}: {}", m_path, what)); }

    // Anything but text under the key counts as missing, and so does any key of a node that is no
    // object.
    static std::string Text(const Node& node, const char* key)
    {
        const auto found = node.is_object() ? node.find(key) : node.end();
        return found != node.end() && found->is_string() ? found->get<std::string>() : "";
    }

    const Node& List(const Node& node, const char* key) const
    {
        static const Node none = Node::array();
        const auto found = node.find(key);
        if (found == node.end())
            return none;
        if (found->is_array())
            return *found;
        Report(fmt::format("\"{}\" must be a list", key));
        return none;
    }

    // What the file leaves out stays as the object has it: a part keeps the values of its own template.
    static void ReadHeader(const Node& node, SceneObject& object)
    {
        Transform& transform = object.transform();
        Header header{object.name, object.tag, object.layer(), object.activeSelf(),
                      transform.localPosition(), EulerAngles(transform.localRotation()), transform.localScale()};
        // A copy, since Build still reads both lists from the node afterwards.
        Node own = node;
        own.erase("components");
        own.erase("children");
        FromPlainJson(own.dump(), header);
        object.name = header.name;
        object.tag = header.tag;
        object.SetLayer(std::clamp(header.layer, 0, 31));
        object.SetActive(header.active);
        transform.SetLocalPosition(header.position);
        // Going through degrees and back need not give the same quaternion, so a rotation that the
        // file leaves out is not written at all.
        if (node.contains("rotation"))
            transform.SetLocalRotation(Euler(header.rotation));
        transform.SetLocalScale(header.scale);
    }

    void AddComponent(const Node& node, SceneObject& object)
    {
        const std::string name = Text(node, "type");
        if (const TemplateComponent* component = FindComponentType(name))
            m_fillings.push_back({node, component->getOrAdd(object), component->type});
        else
            Report(fmt::format("there is no component '{}'; one that templates may name has TEMPLATE_COMPONENT beside its code", name));
    }

    SceneObject* MakeChild(const Node& node, SceneObject& parent)
    {
        if (!node.is_object())
        {
            Report("a child must be an object {..}");
            return nullptr;
        }
        const std::string path = Text(node, "template");
        if (path.empty())
            return &NewObject("", &parent);
        const std::shared_ptr<const SceneObject> part = LoadResource<SceneObject>(path);
        if (!part)
        {
            Report(fmt::format("there is no template '{}' for a part", path));
            return nullptr;
        }
        SceneObject& copy = Instantiate(*part, &parent);
        // ReadHeader takes this name as the one to keep when the child gives none.
        copy.name = part->name;
        return &copy;
    }

    std::string_view m_path;
    SceneObject& m_root;
    std::vector<Filling> m_fillings;
};

std::shared_ptr<const SceneObject> Load(std::string_view path)
{
    const std::optional<std::string> text = ReadResource(path, {".json"});
    if (!text)
        return nullptr;
    if (path.starts_with("Layouts/"))
        return ReadLayout(*text, path);
    // Without exceptions a syntax error gives a discarded value, which is no object either.
    // Comments in the text are skipped.
    const Node root = Node::parse(*text, nullptr, false, true);
    if (!root.is_object())
    {
        // The parse above does not say what is wrong, so the text is read once more, only for the
        // message.
        Header unused;
        std::string error;
        FromPlainJson(*text, unused, &error);
        LogError(fmt::format("Template {} is damaged: {}", path, error.empty() ? "it must be an object {..}" : error));
        return nullptr;
    }
    // "Props/Barrier" gives "Barrier". Without a slash, npos + 1 wraps to 0 and the whole path is
    // the name. A "name" in the file replaces it.
    Template made = NewTemplate(std::string(path.substr(path.find_last_of('/') + 1)));
    Builder builder(path, *made);
    builder.Build(root, *made);
    builder.FillComponents();
    return made;
}

// The paths being loaded, from the outermost template to its innermost part.
class Loading
{
public:
    explicit Loading(std::string_view path) { s_paths.push_back(path); }
    Loading(const Loading&) = delete;
    ~Loading() { s_paths.pop_back(); }
    static bool Contains(std::string_view path) { return std::ranges::find(s_paths, path) != s_paths.end(); }

private:
    static inline std::vector<std::string_view> s_paths;
};
}

template<>
std::shared_ptr<const SceneObject> LoadResource<SceneObject>(std::string_view path)
{
    return LoadOnce<SceneObject>(path, [](std::string_view name) -> std::shared_ptr<const SceneObject>
    {
        // Asked before the path joins the list, or each template would find itself there. If A has
        // a part B and B a part A, the list is A, B when A is asked for again: that part is left
        // out of B, and both still load.
        if (Loading::Contains(name))
        {
            LogError(fmt::format("Template {} is a part of itself", name));
            return nullptr;
        }
        const Loading loading(name);
        return Load(name);
    });
}
