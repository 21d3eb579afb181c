// A whole screen to copy from: a list, a price button and a dialog. It sells to nobody; docs/screens.md walks through it.
#include "data/texts/LocDB.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "flow/kit/Kit.h"
#include "foundation/Numbers.h"

// Keeps goods, coins and power in its own fields and draws all of them in Show. The layout calls
// Choose and Buy; Pay changes the fields and ends in Choose, which draws again. While parts are
// left, m_chosen must be a valid index into them.
class UIKitSampleContext : public BaseContext
{
    DESCRIBED;
    struct Part
    {
        const char* name;                              // a key
        const char* picture;
        int rarity, price;
        float power;                                   // the share of the bar that it adds
    };

    void OnActivate() override { Show(); }

    void Choose(int index)
    {
        m_chosen = index;
        Show();
    }

    void Buy()
    {
        const Part& part = m_parts[size_t(m_chosen)];
        // The button can be pressed even when the price is too high, so the coins are compared
        // here. With 12000 coins the gearbox for 30000 brings the advice, the exhaust for 7500 the
        // question, and only the question leads on to Pay.
        if (part.price > m_coins)
            UIModalWindowContext::Show("#kit_sample_too_dear", "#kit_sample_too_dear_advice", "#ui_ok");
        else
            UIModalWindowContext::Show(part.name, "#kit_sample_question", "#ui_buy", "#ui_not_now", [this] { Pay(); });
    }

    void Pay()
    {
        // Price and power are taken before the erase, after which the same index means the next
        // part.
        m_coins -= m_parts[size_t(m_chosen)].price;
        m_power += m_parts[size_t(m_chosen)].power;
        m_parts.erase(m_parts.begin() + m_chosen);
        // If the last part in the list went, the choice steps back: index 4 of 5 becomes 3. With
        // nothing left, min gives -1 and max turns it into 0.
        Choose(std::max(std::min(m_chosen, int(m_parts.size()) - 1), 0));
    }

    void Show()
    {
        m_purse->Set(m_coins);
        m_list->Fill<ListRow>(m_parts, [this](ListRow& row, const Part& part)
        {
            row.Set(LocDB::Get(part.name), UIUtils::SOFT_TAG + (" " + FormatCash(part.price)));
            row.SetPicture(LoadResource<Sprite>(part.picture));
            // Compares addresses, not contents, so Fill has to hand over the elements of m_parts
            // themselves and not copies.
            row.SetMarked(&part == &m_parts[size_t(m_chosen)]);
        });
        // The details are hidden before the return, since the code below it needs a chosen part.
        m_details->SetActive(!m_parts.empty());
        if (m_parts.empty())
            return;
        const Part& part = m_parts[size_t(m_chosen)];
        // A whole bar stands for 600: the starting power of 0.5 reads 300, and the pistons with
        // 0.04 add 24.
        const auto horsepower = [](float share) { return std::to_string(std::lround(share * 600)); };
        m_name->SetText(LocDB::Get(part.name));
        m_tile->Set(LoadResource<Sprite>(part.picture), {}, part.rarity);
        m_stat->Set(horsepower(m_power), m_power, "+" + horsepower(part.power), m_power + part.power);
        // A price equal to the coins can still be paid, in step with the comparison in Buy.
        m_buy->SetPrice(ShownPrice::Coins(part.price, part.price <= m_coins));
    }

    Ref<ItemList> m_list{this, "parts"};
    Ref<SceneObject> m_details{this, "details"};
    Ref<CountingText> m_purse{this, "purse"};
    Ref<Text> m_name{this, "partName"};
    Ref<RewardTile> m_tile{this, "partTile"};
    Ref<StatRow> m_stat{this, "power"};
    Ref<PriceButton> m_buy{this, "buy"};

    // All gains together make 0.48, so with the starting 0.5 the bar stays below 1.
    std::vector<Part> m_parts{
        {"#kit_sample_pistons", "Art/Items/pistons", 0, 900, 0.04f},
        {"#kit_sample_clutch", "Art/Items/clutch", 1, 2400, 0.06f},
        {"#kit_sample_turbo", "Art/Items/turbo", 2, 4200, 0.12f},
        {"#kit_sample_exhaust", "Art/Items/exhaust", 3, 7500, 0.1f},
        {"#kit_sample_gearbox", "Art/Items/gearbox", 5, 30000, 0.16f},
    };
    int m_chosen = 0, m_coins = 12000;
    float m_power = 0.5f;
};

HANDLERS(UIKitSampleContext, HANDLER(Choose), HANDLER(Buy));

SCREEN_SAMPLE(UIKitSampleContext, Parts)
{
    sample.Screens().HideStackAndPush<UIKitSampleContext>();
}
