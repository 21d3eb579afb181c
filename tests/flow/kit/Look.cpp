// One palette and one type scale for all layouts, and pictures that are there.
#include "engine/Log.h"
#include "engine/ui/Image.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/text/Text.h"
#include "flow/UIUtils.h"
#include "flow/Game.h"
#include <doctest/doctest.h>

// As resources are named: "Layouts/flow/kit/CarCard".
static std::vector<std::string> ContentFiles(const char* folder, const char* extension)
{
    // Paths are cut down to the content folder and lose their extension, because ReadResource is
    // given the extensions separately.
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::recursive_directory_iterator(GetFolders().content / folder))
        if (file.path().extension() == extension)
            names.push_back(file.path().lexically_relative(GetFolders().content).replace_extension());
    // With an empty list the tests that loop over it would pass without having checked anything.
    REQUIRE(!names.empty());
    return names;
}

TEST_CASE("every layout reads without a complaint and keeps to the seven sizes of type")
{
    Game game;
    // Listens for as long as this variable lives, so a warning logged while a layout is read fails
    // the test with its own text.
    const Subscription log = Logged().Subscribe([](LogLevel level, std::string_view text) { CHECK_MESSAGE(level < LogLevel::Warning, text); });
    const std::set<float> scale{128, 80, 56, 36, 30, 26, 22};
    for (const std::string& name : ContentFiles("Layouts", ".json"))
    {
        // The Styles files hold the lists that layouts draw on and are not layouts to be built.
        if (name.ends_with("/Styles"))
            continue;
        const auto layout = ReadLayout(ReadResource(name, {".json"}).value(), name);
        REQUIRE(layout);
        if (const Canvas* canvas = layout->Get<Canvas>(); canvas && canvas->inWorld)       // measured in centimetres
            continue;
        for (const Text* text : layout->GetAllInChildren<Text>(true))
        {
            CHECK_MESSAGE(scale.contains(text->fontSize), name, ": '", text->object().name, "' has size ", text->fontSize);
            // Zero stands for a text that does not shrink; one that does may not go below 20.
            CHECK_MESSAGE((text->smallestSize == 0 || text->smallestSize >= 20), name, ": '", text->object().name, "' shrinks to ",
                          text->smallestSize);
        }
    }
}

TEST_CASE("layouts name their colours; only the lists in Styles.json have numbers")
{
    for (const std::string& name : ContentFiles("Layouts", ".json"))
    {
        const std::string text = ReadResource(name, {".json"}).value();
        // In a Styles file the search starts at its "styles" key, so the lists of colours ahead of
        // it may hold numbers. Other layouts are searched from the start.
        const size_t from = name.ends_with("/Styles") ? text.find("\"styles\"") : 0;
        for (size_t at = text.find("\"#", from); at != text.npos; at = text.find("\"#", at + 1))
        {
            // The position is that of the opening quote, so the word runs from the # up to the
            // closing quote, without either quote.
            const std::string word = text.substr(at + 1, text.find('"', at + 1) - at - 1);
            // A colour is a # and at least six hexadecimal digits, and the search for other
            // letters starts at 1 to pass over the #. Text tags begin with # as well: "#ui_yes"
            // has seven characters too, but its u is no such digit.
            const bool isNumber = word.size() >= 7 && word.find_first_not_of("0123456789abcdefABCDEF", 1) == word.npos;
            CHECK_MESSAGE(!isNumber, name, " has the colour ", word);
        }
    }
}

TEST_CASE("the colours that code sets are those of the palette")
{
    // Code holds these colours as constants while layouts use names, so a change of the palette
    // has to be made in both places. Two constants share "loss".
    const std::pair<Color, std::string> cases[] = {
        {UIUtils::enoughMoneyColor, "text"},    {UIUtils::notEnoughMoneyColor, "loss"},   {UIUtils::failColor, "loss"},
        {UIUtils::interactibleColor, "accent"}, {UIUtils::notInteractibleColor, "muted"}, {UIUtils::successColor, "gold"},
        {UIUtils::warningColor, "warning"},
    };
    for (const auto& colour : cases)
        CHECK_MESSAGE(colour.first == StyleColor(colour.second), colour.second);
}

TEST_CASE("every drawing is a sprite, and money in texts is drawn")
{
    Game game;
    // A drawing is looked up again under its own name as .png, so an .svg without its picture
    // fails here.
    for (const std::string& name : ContentFiles("Art", ".svg"))
        CHECK_MESSAGE(ReadResource(name, {".png"}), name);
    for (const std::string name : {"gold", "soft", "fuel"})
    {
        // A sprite may be found and still have no texture, so both are checked.
        const auto sprite = FindTextSprite(name);
        CHECK_MESSAGE((sprite && sprite->texture), name);
    }
}
