/*
 * Answers requests for purchases and adverts with windows of the game's own, paid with play money.
 * AnswerWithWindows installs two callbacks; each opens a window on a new canvas and hands it the
 * caller's answer function. The window keeps that function through Await until a button, the back
 * key or the end of the advert leads to Close, which removes the canvas and then tells the answer.
 */
#include "services/screens/PlatformWindows.h"
#include "data/texts/LocDB.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ScreenSample.h"
#include "flow/kit/CanvasScaleSmartSwitcher.h"
#include "flow/kit/Kit.h"
#include "services/PlatformServices.h"

namespace
{
// Each window gets its own canvas under the keeper, and PlatformWindow::Close relies on this when
// it destroys the parent.
template<class Window>
Window& OpenOverTheGame(SceneObject& keeper)
{
    SceneObject& canvas = NewObject("platform", &keeper);
    canvas.Add<Canvas>().order = 2000;                 // in front of the loading picture too
    canvas.Add<CanvasScaleSmartSwitcher>();
    Window& window = NewScreen<Window>(canvas);
    window.object().template Add<FocusScope>();
    return window;
}
}

// Tells its answer once, and is gone.
template<class Answer>
class PlatformWindow : public Component
{
protected:
    void Await(std::function<void(Answer)> onAnswer, Handler<> onBack)
    {
        m_onAnswer = std::move(onAnswer);
        m_back->emplace(onBack);
    }

    void Close(Answer answer)
    {
        // The function is moved into a local first, so it outlives the window, and a second Close
        // would find nothing to tell. Telling comes last, when the back key is released and the
        // canvas given up, so the answer may open another window.
        const auto tell = std::exchange(m_onAnswer, {});
        m_back->reset();
        Destroy(*object().parent());
        // An empty function is allowed; the samples below pass one.
        if (tell)
            tell(answer);
    }

private:
    std::function<void(Answer)> m_onAnswer;
    std::shared_ptr<std::optional<BackKey>> m_back = std::make_shared<std::optional<BackKey>>();
};

// The store takes play money. A new player can afford a first small thing; the dearest one takes weeks.
constexpr Allowance playMoney{.first = 500, .perDay = 100, .most = 5000};

// Expects an amount that is not negative. 499 gives "$4.99", and 5 gives "$0.05" thanks to the two
// padded digits.
static std::string Dollars(int cents)
{
    return fmt::format("${}.{:02}", cents / 100, cents % 100);
}

class TestPurchaseWindow : public PlatformWindow<std::optional<PurchaseFailure>>
{
public:
    void Ask(const StoreProduct& product, int inPurse, std::function<void(std::optional<PurchaseFailure>)> answer)
    {
        // Compared in whole cents, and an exact match is enough.
        const bool isEnough = CentsOf(product.price) <= inPurse;
        m_product->SetText(LocDB::Get(product.title));
        m_price->SetText(product.priceText);
        // The text shows at most playMoney.most, which is $50.00, while the comparison above uses
        // the full sum.
        m_purse->SetText(FormatText(LocDB::Get(isEnough ? "#purse_holds" : "#purse_holds_only"), Dollars(std::min(inPurse, playMoney.most))));
        m_purse->SetColor(StyleColor(isEnough ? "gain" : "loss"));
        m_explanation->SetText(FormatText(LocDB::Get("#purse_explanation"), Dollars(playMoney.perDay), Dollars(playMoney.most)));
        // With too little money the focus starts on the cancel button.
        if (!isEnough)
            Focus::Set(m_cancel.get());
        Await(std::move(answer), [this] { OnCancel(); });
    }

    // The answer is an optional failure, so nullopt means that the purchase succeeded.
    void OnConfirm() { Close(std::nullopt); }
    void OnCancel() { Close(PurchaseFailure::Canceled); }

private:
    Ref<Text> m_product{this, "product"}, m_price{this, "price"}, m_purse{this, "purse"}, m_explanation{this, "explanation"};
    Ref<SceneObject> m_cancel{this, "cancelPurchase"};
};

HANDLERS(TestPurchaseWindow, HANDLER(OnConfirm), HANDLER(OnCancel));

// A poster for one of the brands that stand by the road.
class AdvertWindow : public PlatformWindow<AdResult>
{
public:
    static constexpr float duration = 5;               // seconds

    void Play(AdKind kind, int turn, std::function<void(AdResult)> answer)
    {
        const std::vector<SceneObject*>& posters = m_posters->children();
        // Shows one poster and hides the others. Turn 7 with three posters shows index 1. The
        // remainder is only taken inside the loop, so an empty list never divides by zero.
        for (size_t i = 0; i < posters.size(); ++i)
            posters[i]->SetActive(i == size_t(turn) % posters.size());
        m_noteKey = kind == AdKind::Rewarded ? "#advert_reward_in" : "#advert_ends_in";
        Await(std::move(answer), [this] { OnSkip(); });
    }

    void OnSkip() { Close(AdResult::Skipped); }

    void Update() override
    {
        // Unscaled time keeps the advert running when the game's time is slowed or stopped.
        m_played += Time::UnscaledDelta();
        // Must return at once, as Close has given up this window and its texts.
        if (m_played >= duration)
            return Close(AdResult::Shown);
        // Rounded up, so 4.2 seconds left read as 5 and the last number shown is 1, not 0.
        m_note->SetText(FormatText(LocDB::Get(m_noteKey), int(std::ceil(duration - m_played))));
        m_progress->SetFillAmount(m_played / duration);
    }

private:
    Ref<SceneObject> m_posters{this, "posters"};
    Ref<Text> m_note{this, "advertNote"};
    Ref<Image> m_progress{this, "advertProgress"};
    const char* m_noteKey = "";
    float m_played = 0;                                // seconds
};

HANDLERS(AdvertWindow, HANDLER(OnSkip));

// Both callbacks hold the keeper by reference, so it must live for as long as they can be called.
void AnswerWithWindows(LocalAnswers& answers, SceneObject& keeper)
{
    answers.allowance = playMoney;
    answers.purchase = [&keeper](const StoreProduct& product, int inPurse, std::function<void(std::optional<PurchaseFailure>)> answer)
    {
        OpenOverTheGame<TestPurchaseWindow>(keeper).Ask(product, inPurse, std::move(answer));
    };
    // The count lives in the callback itself, which is why it is mutable. It starts at 0 and grows
    // with each advert, so the posters take turns.
    answers.playAd = [&keeper, turn = 0](AdKind kind, std::function<void(AdResult)> answer) mutable
    {
        OpenOverTheGame<AdvertWindow>(keeper).Play(kind, turn++, std::move(answer));
    };
}

SCREEN_SAMPLE(TestPurchaseWindow, Gold)
{
    // 499 cents against 500 in the purse: the window with enough money.
    PlatformServices::answers().purchase({.price = 4.99, .priceText = "$4.99", .title = "#shop_hard_3"}, 500, {});
}

SCREEN_SAMPLE(TestPurchaseWindow, TooDear)
{
    // 4999 cents against 500 shows the other text and colour, with the focus on cancel.
    PlatformServices::answers().purchase({.price = 49.99, .priceText = "$49.99", .title = "#shop_subscription_year"}, 500, {});
}

SCREEN_SAMPLE(AdvertWindow, Rewarded)
{
    PlatformServices::answers().playAd(AdKind::Rewarded, {});
}

SCREEN_SAMPLE(AdvertWindow, Interstitial)
{
    // Opens the window directly in order to choose turn 1, the second poster if there are at least
    // two.
    OpenOverTheGame<AdvertWindow>(NewObject("sample")).Play(AdKind::Interstitial, 1, {});
}
