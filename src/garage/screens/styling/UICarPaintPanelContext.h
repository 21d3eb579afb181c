#pragma once
// Every paint as a card. The car wears the selected one, and the one that was paid for again when the screen closes.
#include "flow/ContextOwner.h"
#include "flow/kit/Kit.h"

struct CarColorMetaVask;

enum class CardState : int { Other, Current, Buy };

class ColorCardTemplate : public Component
{
public:
    void Init(const CarColorMetaVask& paint);
    void SetState(CardState state);

private:
    Ref<Image> m_swatch{this, "swatch"};
    Ref<SceneObject> m_currentPanel{this, "current"}, m_buyPanel{this, "mark"};
};

class UICarPaintPanelContext : public BaseContext
{
public:
    void OnColorCardSelected(int index);

    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override;

    const CarColorMetaVask& selectedPaint() const;
    void UpdateSelection();

    void OnCardFocused(int index);
    void OnCardPressed(int index);
    void OnSetupAndBuyClick();
    void OnDialogBuyClick(int index);

    Ref<ItemList> m_cards{this, "colors"};
    Ref<Image> m_sample{this, "sample"};
    Ref<Text> m_name{this, "name"};
    Ref<PriceButton> m_buy{this, "buy"};
    Ref<SceneObject> m_painted{this, "painted"};
    Ref<KeyHints> m_keyHints{this, "keyHints"};

    int m_currentCard = 0;                             // index into the table of paints
    Subscriptions m_subscriptions;
};
