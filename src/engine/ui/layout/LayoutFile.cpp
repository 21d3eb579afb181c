/*
 * Turns the JSON of a screen into a tree of widgets. A widget's template, its styles and its own
 * values are first merged into one JSON object; Builder then makes the objects from that and
 * writes component fields through their type descriptions. Fields that refer to other widgets or
 * resources are only noted on the way and looked up once the whole tree stands. The colours and
 * styles of the subsystems are kept in one shared Styles object, which is read again when the
 * content folder changes. NewWidget keeps a finished template for each style there and makes
 * copies of it.
 */
#include "engine/ui/layout/LayoutFile.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/Components.h"
#include <charconv>
#include <nlohmann/json.hpp>

using Json = nlohmann::ordered_json;

namespace
{
// Stops a style or template that leads back to itself. The widget is depth 0, so eight levels can
// be nested beneath it before the next one is refused and logged.
constexpr int deepestStyle = 8;

// Everything that a file or a style says, until the widgets are made of it.
struct Styles
{
    // The content folder that the rest was read from. GetStyles compares it with the present one
    // to know whether everything is stale.
    std::filesystem::path folder;
    // Both are objects keyed by name. A style is a partial widget, with the same keys that a
    // widget may have.
    Json colors, styles;
    // Filled by NewWidget, one entry for each style that was asked for. The transparent comparison
    // lets a string_view be looked up without making a string.
    std::map<std::string, Template, std::less<>> widgets;
};

// Walks the chain of registered components backwards from the last one, so of two with the same
// name the later one is found. Null when the name is unknown.
const TemplateComponent* FindComponentType(std::string_view name)
{
    LinkWidgets();
    for (const TemplateComponent* component = TemplateComponent::last; component; component = component->before)
        if (component->name == name)
            return component;
    return nullptr;
}

std::optional<Json> ParseLayout(std::string_view text, std::string_view file)
{
    try
    {
        // The flags after the callback ask for exceptions, which the catch below turns into an
        // empty result, and for comments in the file to be skipped.
        return Json::parse(text, nullptr, true, true);
    }
    catch (const std::exception& error)
    {
        LogError(fmt::format("{} is no JSON: {}", file, error.what()));
        return std::nullopt;
    }
}

std::string NameIn(const Json& widget)                     // empty when it has none, or none that is a text
{
    // On anything but an object find gives end(), so a text or number in place of a widget counts
    // as nameless instead of throwing.
    const auto name = widget.find("name");
    return name != widget.end() && name->is_string() ? name->get<std::string>() : "";
}

Json ReadParts(std::string_view path)                      // an empty object when there is none
{
    const std::optional<std::string> text = ReadResource(path, {".json"});
    // A file that is absent, does not parse or holds something other than an object ends up as an
    // empty object, so callers can look up keys without a further test.
    const std::optional<Json> json = text ? ParseLayout(*text, path) : std::nullopt;
    return json && json->is_object() ? *json : Json::object();
}

// The first subsystem to define a name keeps it. A later one is logged and dropped, so the result
// depends on the order in which the subsystems are listed.
void AddNamed(Json& all, const Json& more, std::string_view subsystem)
{
    for (const auto& [name, value] : more.items())
        if (all.contains(name))
            LogError(fmt::format("{}/Styles: another subsystem has a '{}' already", subsystem, name));
        else
            all[name] = value;
}

Styles& GetStyles()
{
    static Styles& styles = *new Styles;                   // never destroyed: static objects may hold its widgets
    // Usually the only work done here: everything below runs again only after the content folder
    // has changed.
    if (styles.folder == GetFolders().content)
        return styles;
    styles.folder = GetFolders().content;
    // These templates were built from the styles that are now replaced, so they must go with them;
    // NewWidget builds them again when needed.
    styles.widgets.clear();
    styles.colors = styles.styles = Json::object();
    for (const std::string& subsystem : ListResources("Layouts"))
    {
        const Json file = ReadParts(subsystem + "/Styles");
        AddNamed(styles.colors, file.value("colors", Json::object()), subsystem);
        AddNamed(styles.styles, file.value("styles", Json::object()), subsystem);
    }
    return styles;
}

// The list of names is searched before the text is read as hex digits. What a name stands for goes
// through the same function, so it may be a hex colour or another name.
std::optional<Color> ReadColor(const std::string& text)
{
    const Json& colors = GetStyles().colors;
    if (const auto named = colors.find(text); named != colors.end() && named->is_string())
        return ReadColor(named->get<std::string>());
    uint32_t value = 0;
    const char* end = text.data() + text.size();
    // Comparing the end pointer makes sure that every digit was read: "#12345g" has the right
    // length, but reading stops at the g and the text is refused.
    const bool isColor = text.starts_with('#') && (text.size() == 7 || text.size() == 9) &&
                         std::from_chars(text.data() + 1, end, value, 16).ptr == end;
    if (!isColor)
        return std::nullopt;
    // Six digits mean full opacity: "#ff8000" is read as 0xFF8000 and becomes 0xFF8000FF. After
    // this red is in the top byte for both lengths.
    if (text.size() == 7)
        value = value << 8 | 0xFF;
    // Takes one byte and scales it from 0..255 to 0..1, so 0xFF gives 1 and 0x80 about 0.5.
    const auto part = [value](int shift) { return float(value >> shift & 0xFF) / 255; };
    return Color{part(24), part(16), part(8), part(0)};
}

// Reads one file or one style.
class Builder
{
public:
    explicit Builder(std::string_view file) : m_file(file) {}

    // The styles of the root are merged here, those of the children when Fill reaches them.
    // References wait until Fill is done, because a widget may name one that is made after it. The
    // noted references are not cleared, so use a new Builder for each Build.
    Template Build(const Json& json)
    {
        Template root = NewTemplate("");
        Fill(*root, WithStyles(json, 0));
        for (const Reference& reference : m_references)
            if (!Find(reference))
                Complain(reference.widget->name, fmt::format("there is no '{}' that fits", reference.name));
        return root;
    }

private:
    struct Reference                                       // found when all widgets are there
    {
        // Where the result is to be written. The address is kept from SetValue until the end of
        // Build.
        void* field;
        const Type* type;
        // The widget that holds the field: the search starts from it, and a complaint names it.
        SceneObject* widget;
        std::string name;
    };

    // A resource by its path, or a widget by its name: below this one, else anywhere in the layout.
    static bool Find(const Reference& reference)
    {
        // The same function serves for both attempts: with a name and no object it is asked for a
        // resource, with an object and an empty name it is asked to take that object.
        const auto find = reference.type->reference->find;
        if (find(reference.field, reference.name, nullptr))
            return true;
        SceneObject* root = reference.widget;
        while (root->parent())
            root = root->parent();
        // The widget itself comes before the root, so the nearer of two widgets with the same name
        // wins. An object that has the name but is turned down by the field does not end the
        // search.
        for (const SceneObject* from : {reference.widget, root})
            for (SceneObject* found : {from->Find(reference.name), from->FindInChildren(reference.name)})
                if (found && find(reference.field, "", found))
                    return true;
        return false;
    }

    void Complain(const std::string& widget, const std::string& problem) const
    {
        LogError(fmt::format("{}: widget '{}': {}", m_file, widget, problem));
    }

    // Styles

    static Json* FindChild(Json& widget, std::string_view name)
    {
        // An empty name matches nothing. Otherwise Merge would lay nameless children over each
        // other instead of adding each one.
        const auto children = widget.find("children");
        if (children != widget.end() && !name.empty())
            for (Json& child : *children)
                if (child.is_object() && NameIn(child) == name)
                    return &child;
        return nullptr;
    }

    // Lays one JSON value over another in place. Objects are merged key by key; anything else,
    // lists such as "size" included, is replaced as a whole. {"Text": {"size": 20}} under {"Text":
    // {"text": "Go"}} gives a Text with both fields.
    void Merge(Json& into, const Json& over)
    {
        if (!into.is_object() || !over.is_object())
        {
            into = over;
            return;
        }
        for (const auto& [key, value] : over.items())
        {
            // "label/Text" goes to the key "Text" of the child "label". Only the first slash
            // splits: "row/label/Text" is stored in the child "row" as "label/Text", and is
            // resolved when Fill passes that child through WithStyles.
            const size_t slash = key.find('/');
            if (slash != key.npos)
            {
                // The child must be in the merged result already, which is why styles and
                // templates are merged before the widget's own values.
                if (Json* child = FindChild(into, key.substr(0, slash)))
                    Merge((*child)[key.substr(slash + 1)], value);
                else
                    Complain(NameIn(over), fmt::format("its style has no child '{}'", key.substr(0, slash)));
            }
            else if (key == "children" && value.is_array() && into.value(key, Json::array()).is_array())
                for (const Json& child : value)
                {
                    // Children are matched by name: one with a known name is laid over the child
                    // that is there and keeps its place in the order, the others are added at the
                    // end. This also joins two children of the same name within one list.
                    Json* same = child.is_object() ? FindChild(into, NameIn(child)) : nullptr;
                    same ? Merge(*same, child) : into["children"].push_back(child);
                }
            else
                Merge(into[key], value);
        }
    }

    // Gives the widget with all that it builds on, the later values winning: template, then styles
    // in the order they are listed, then its own keys. If style "a" has size [100, 100] and "b"
    // has [200, 50], then ["a", "b"] gives [200, 50], unless the widget has a size itself.
    Json WithStyles(const Json& widget, int depth)
    {
        // Has to be an object and not null. Merge would copy the first layer over a null as it is,
        // and keys like "label/Text" would stay unresolved.
        Json whole = Json::object();
        if (!widget.is_object())
        {
            Complain("", fmt::format("{} is no widget or style", widget.dump()));
            return whole;
        }
        if (const std::string part = Get<std::string>(widget, "template", ""); !part.empty())
        {
            // ReadParts gives an empty object for a missing file, so its absence has to be noticed
            // here to be reported with the name of the widget.
            if (!FindResource(part, {".json"}) || depth >= deepestStyle)
                Complain(NameIn(widget), fmt::format("the template '{}' is missing, or made of itself", part));
            else
                whole = WithStyles(ReadParts(part), depth + 1);
        }
        // May be one name or a list. The loop below sees a list in either case, and an empty one
        // when the key is absent.
        const Json names = widget.value("style", Json());
        for (const Json& name : names.is_array() ? names : names.is_null() ? Json::array() : Json::array({names}))
        {
            const Json& styles = GetStyles().styles;
            // A name that is no text ends up at end() as well, and is logged like an unknown
            // style.
            const auto style = name.is_string() ? styles.find(name.get<std::string>()) : styles.end();
            if (style == styles.end() || depth >= deepestStyle)
                Complain(NameIn(widget), fmt::format("unknown style {}", name.dump()));
            else
                Merge(whole, WithStyles(*style, depth + 1));
        }
        // The keys "style" and "template" are copied along, but they have been dealt with by now,
        // and IsOwnKey keeps Fill from taking them for components.
        Merge(whole, widget);
        return whole;
    }

    // Widgets

    void Fill(SceneObject& object, const Json& json)
    {
        // Without a "name" the object keeps the one it was made with, which is "widget" for a
        // child.
        object.name = Get<std::string>(json, "name", object.name);
        object.tag = Get<std::string>(json, "tag", "");
        object.SetLayer(Get(json, "layer", 0));
        object.SetActive(Get(json, "active", true));
        if (json.contains("transform"))
            Place(object.transform(), json["transform"]);
        else
            Place(object.Add<RectTransform>(), json);
        // A class that binds its widgets looks for them when it is put here, so they come first.
        if (const auto children = json.find("children"); children != json.end())
            for (const Json& child : *children)
            {
                // Both tests are needed: looping over an object would visit its values, which may
                // be objects too. Each child starts at depth 0 again, since the limit is for
                // nested styles and not for nested widgets.
                if (child.is_object() && children->is_array())
                    Fill(NewObject("widget", &object), WithStyles(child, 0));
                else
                    Complain(object.name, "its children must be a list of widgets: [{..}]");
            }
        for (const auto& [key, value] : json.items())
            if (!IsOwnKey(key))
                AddComponent(object, key, value);
        // Has to wait for the components, because only they tell whether the widget is a control.
        // A pivot from the layout or from a style is left as it is.
        if (object.Get<Selectable>() && !json.contains("pivot"))
            TurnAboutMiddle(RectOf(object));
    }

    // The edges are read before the pivot changes and set again afterwards, so the widget stays in
    // its place and only the point that it turns and scales about moves.
    static void TurnAboutMiddle(RectTransform& rect)
    {
        const Vector2 min = rect.offsetMin(), max = rect.offsetMax();
        rect.SetPivot({0.5f, 0.5f});
        rect.SetOffsets(min, max);
    }

    // The default is also the target that SetValue writes to. A value of the wrong kind is logged
    // and leaves it alone, and a short list changes only the first parts: [5] over a zero Vector3
    // gives (5, 0, 0).
    template<class T>
    T Get(const Json& json, const char* key, T otherwise)
    {
        const auto found = json.find(key);
        if (found != json.end())
            SetValue(*found, &otherwise, *TypeOf<T>(), nullptr, NameIn(json));
        return otherwise;
    }

    // Keys that Fill, Place or WithStyles read themselves, and "comment", which is ignored. Any
    // other key is taken for a component, so a new key of the widget must be added here too, or it
    // is logged as unknown.
    static bool IsOwnKey(const std::string& key)
    {
        static constexpr const char* keys[] = {"name", "style", "template", "tag", "layer", "active", "children", "transform", "anchor",
                                               "pivot", "position", "size", "margin", "scale", "rotation", "comment"};
        return std::ranges::find(keys, key) != std::end(keys);
    }

    void AddComponent(SceneObject& object, const std::string& name, const Json& fields)
    {
        // The object is passed along so that references among the fields can be noted; without one
        // SetValue refuses them.
        if (const TemplateComponent* component = FindComponentType(name))
            SetValue(fields, component->getOrAdd(object), component->type, &object, object.name);
        else
            Complain(object.name, fmt::format("unknown component or key '{}'", name));
    }

    void Place(Transform& transform, const Json& json)
    {
        transform.SetLocalPosition(Get(json, "position", Vector3()));
        transform.SetLocalRotation(Euler(Get(json, "rotation", Vector3())));
        transform.SetLocalScale(Get(json, "scale", Vector3(1, 1, 1)));
    }

    // Works out the two offsets from the anchors, and the pivot from the anchors when none is
    // given. The anchors start in the middle of the parent, which is what a widget without
    // "anchor" gets.
    void Place(RectTransform& rect, const Json& json)
    {
        Vector2 min{0.5f, 0.5f}, max = min;
        if (const auto anchor = json.find("anchor"); anchor != json.end())
            ReadAnchor(*anchor, min, max, NameIn(json));
        const Vector2 pivot = Get(json, "pivot", (min + max) / 2.0f);
        const Vector2 position = Get(json, "position", Vector2()), size = Get(json, "size", Vector2(100, 100));
        const Vector4 margin = Get(json, "margin", Vector4());
        // With "bottom right", position [-48, 48] and size [320, 88] the pivot is (1, 0), so the
        // offsets are (-368, 48) and (-48, 136): the bottom right corner lies at the position.
        Vector2 offsetMin = position - size * pivot, offsetMax = position + size * (Vector2(1, 1) - pivot);
        // Along a stretched side the margin replaces position and size. It is ordered left,
        // bottom, right, top, hence the axis + 2, and the far side is negated because it points
        // inwards: a margin of 20 gives 20 and -20.
        for (int axis = 0; axis < 2; ++axis)
            if (min[axis] != max[axis])
            {
                offsetMin[axis] = margin[axis];
                offsetMax[axis] = -margin[axis + 2];
            }
        // The offsets were worked out for these anchors and this pivot, so they are set after
        // both.
        rect.SetAnchors(min, max);
        rect.SetPivot(pivot);
        rect.SetOffsets(offsetMin, offsetMax);
        rect.transform().SetLocalRotation(Euler(0, 0, Get(json, "rotation", 0.0f)));
        rect.transform().SetLocalScale({Get(json, "scale", Vector2(1, 1)), 1});
    }

    // An axis that no word mentions keeps what the caller put into min and max: "bottom" alone
    // stays centred from left to right.
    void ReadAnchor(const Json& json, Vector2& min, Vector2& max, const std::string& widget)
    {
        // "fill" stands here twice, once for each axis, so the search below must not stop at the
        // first match.
        static constexpr struct { std::string_view name; int axis; float min, max; } words[] = {
            {"left", 0, 0, 0}, {"center", 0, 0.5f, 0.5f}, {"right", 0, 1, 1}, {"wide", 0, 0, 1}, {"fill", 0, 0, 1},
            {"bottom", 1, 0, 0}, {"middle", 1, 0.5f, 0.5f}, {"top", 1, 1, 1}, {"tall", 1, 0, 1}, {"fill", 1, 0, 1},
        };
        if (json.is_array())
        {
            Vector4 all;
            SetValue(json, &all, *TypeOf<Vector4>(), nullptr, widget);
            min = Vector2(all);
            // Two numbers are one point for both anchors; four are the lower left and the upper
            // right anchor.
            max = json.size() == 4 ? Vector2(all.z, all.w) : min;
            return;
        }
        // Anything that is no text becomes a word that is not in the table, and so is reported
        // like a misspelt one.
        std::string_view rest = json.is_string() ? json.get_ref<const std::string&>() : std::string_view("?");
        while (!rest.empty())
        {
            const std::string_view name = rest.substr(0, rest.find(' '));
            // Takes off the word and the space behind it. The last word has no space, and the
            // minimum keeps the cut within the text.
            rest.remove_prefix(std::min(name.size() + 1, rest.size()));
            bool known = false;
            for (const auto& word : words)
                if (word.name == name)
                {
                    min[word.axis] = word.min;
                    max[word.axis] = word.max;
                    known = true;
                }
            if (!known)
                Complain(widget, fmt::format("unknown anchor '{}'", name));
        }
    }

    // Fields

    // A single value fills a list with one element, every part of a vector, or the first field of a record.
    void SetValue(const Json& json, void* to, const Type& type, SceneObject* object, const std::string& widget)
    {
        // Only logs; the field keeps the value it had.
        const auto wrong = [&] { Complain(widget, fmt::format("{} is no value for a {}", json.dump(), Describe(type))); };
        switch (type.kind)
        {
        case Kind::Record: return SetRecord(json, to, type, object, widget);
        case Kind::List:
        {
            const size_t count = json.is_array() ? json.size() : 1;
            // The element type is known only at run time, so the elements are reached by stepping
            // through memory in units of its size.
            char* elements = static_cast<char*>(type.list->resize(to, count));
            for (size_t i = 0; i < count; ++i)
                SetValue(json.is_array() ? json[i] : json, elements + i * type.element->size, *type.element, object, widget);
            return;
        }
        case Kind::Optional: return SetValue(json, type.optional->make(to), *type.element, object, widget);
        // Can't be resolved yet, as the target may not have been made. Without an object there is
        // no place to search from, which is the case for values read through Get.
        case Kind::Reference:
            if (!json.is_string() || !object)
                return wrong();
            m_references.push_back({to, &type, object, json.get<std::string>()});
            return;
        case Kind::Enum:
            if (!json.is_string() || !SetEnum(type, json.get_ref<const std::string&>(), to))
                wrong();
            return;
        // The casts to void give both branches the same type, so that one return can either store
        // the value or complain.
        case Kind::Text: return json.is_string() ? void(*static_cast<std::string*>(to) = json.get<std::string>()) : wrong();
        case Kind::Bool: return json.is_boolean() ? void(*static_cast<bool*>(to) = json.get<bool>()) : wrong();
        case Kind::Float: return json.is_number() ? void(*static_cast<float*>(to) = json.get<float>()) : wrong();
        case Kind::Double: return json.is_number() ? void(*static_cast<double*>(to) = json.get<double>()) : wrong();
        // Clamped first, because turning a double that is out of range into an int is undefined:
        // 3e9 becomes 2000000000. Fractions are cut off, so 2.7 becomes 2.
        case Kind::Int: return json.is_number() ? void(*static_cast<int*>(to) = int(std::clamp(json.get<double>(), -2e9, 2e9))) : wrong();
        default: return wrong();
        }
    }

    // The list is indexed by the kind, so its order has to follow that of Kind. A type with a name
    // of its own is called by that.
    static std::string Describe(const Type& type)
    {
        static constexpr const char* names[] = {"bool", "byte", "whole number", "whole number", "whole number", "number", "number", "text"};
        return type.name ? type.name : size_t(type.kind) < std::size(names) ? names[size_t(type.kind)] : "field";
    }

    void SetRecord(const Json& json, void* to, const Type& type, SceneObject* object, const std::string& widget)
    {
        // Only a text is special for a colour; lists and objects go on below as for other records.
        if (&type == TypeOf<Color>() && json.is_string())
        {
            if (const std::optional<Color> color = ReadColor(json.get<std::string>()))
                *static_cast<Color*>(to) = *color;
            else
                Complain(widget, fmt::format("unknown colour {}", json.dump()));
            return;
        }
        if (json.is_object())
        {
            for (const auto& [key, value] : json.items())
                if (!SetField(key, value, to, type, object, widget))
                    Complain(widget, fmt::format("{} has no field '{}'", Describe(type), key));
            return;
        }
        // A list fills the fields in the order they are described: surplus elements are ignored,
        // and fields beyond its end keep their values. A single number goes to every field, so a
        // margin of 20 is 20 on all four sides, and any other single value goes to the first
        // field.
        for (uint32_t i = 0; i < type.count; ++i)
        {
            const bool isForAll = json.is_number();
            if (json.is_array() ? i < json.size() : isForAll || i == 0)
                SetField(type.fields[i].name, json.is_array() ? json[i] : json, to, type, object, widget);
        }
    }

    // True means that the field exists, not that the value fitted; SetValue logs a wrong value
    // itself.
    bool SetField(std::string_view name, const Json& json, void* to, const Type& type, SceneObject* object, const std::string& widget)
    {
        for (uint32_t i = 0; i < type.count; ++i)
        {
            const Field& field = type.fields[i];
            // Fields of a base class are searched within the base part of the object, whose
            // address toBase gives. When the name is not there, the search goes on with the next
            // entry.
            if (field.toBase)
            {
                if (SetField(name, json, field.toBase(to), *field.type, object, widget))
                    return true;
                continue;
            }
            if (name != field.name)
                continue;
            if (!field.property)
            {
                SetValue(json, static_cast<char*>(to) + field.offset, *field.type, object, widget);
                return true;
            }
            // A property is written through its own setter, which takes a lambda without captures
            // and a void pointer. What SetValue needs is therefore packed into this struct, which
            // lives only until set returns.
            struct Context { Builder& builder; const Json& json; const Type& type; SceneObject* object; const std::string& widget; };
            Context context{*this, json, *field.type, object, widget};
            field.property->set(to, &context, [](void* c, void* value)
            {
                const Context& context = *static_cast<Context*>(c);
                context.builder.SetValue(context.json, value, context.type, context.object, context.widget);
            });
            return true;
        }
        return false;
    }

    std::string m_file;
    std::vector<Reference> m_references;
};
}

std::shared_ptr<const SceneObject> ReadLayout(std::string_view json, std::string_view path)
{
    // ParseLayout has logged its own failure, so below only JSON of the wrong kind is left to
    // report.
    const std::optional<Json> parsed = ParseLayout(json, path);
    if (!parsed)
        return nullptr;
    if (parsed->is_object())
        return Builder(path).Build(*parsed);
    LogError(fmt::format("{} must be a widget: {{..}}", path));
    return nullptr;
}

Color StyleColor(const std::string& name)
{
    const std::optional<Color> color = ReadColor(name);
    // Logged once, so code that asks for the same colour again and again does not fill the log.
    if (!color)
        LogOnce(LogLevel::Error, fmt::format("No Styles.json has the colour '{}'", name));
    return color.value_or(Color());
}

bool HasStyle(std::string_view name)
{
    return GetStyles().styles.contains(name);
}

std::shared_ptr<const SceneObject> FindLayout(std::string_view name)
{
    // The first subsystem that has the layout wins, so a name used in two of them gives the one
    // listed first.
    for (const std::string& subsystem : ListResources("Layouts"))
        if (auto layout = LoadResource<SceneObject>(fmt::format("{}/{}", subsystem, name)))
            return layout;
    return nullptr;
}

SceneObject& NewWidget(std::string_view style, SceneObject& parent, std::string name)
{
    Styles& styles = GetStyles();
    auto widget = styles.widgets.find(style);
    // Built on first use only, so a complaint about the style is logged then and not for each
    // widget made from it.
    if (widget == styles.widgets.end())
    {
        // A widget with nothing but a style. The name is there so that complaints say which style
        // they are about; the copy gets its final name below.
        const Json json{{"name", std::string(style)}, {"style", std::string(style)}};
        widget = styles.widgets.emplace(style, Builder("Layouts/Styles").Build(json)).first;
    }
    SceneObject& made = Instantiate(*widget->second, &parent);
    made.name = name.empty() ? std::string(style) : std::move(name);
    return made;
}
