/*
 * Lets the player choose a name and a picture, checks them as he types and sends them to the
 * server. Link fills the window and remembers the profile's name and picture, and the buttons
 * follow from comparing the present choice with these. Apply waits for the server's answer, and
 * only then takes the gold, closes the window and runs the caller's action. Link must come before
 * the picture methods, since they read the profile without a check.
 */
#include "multiplayer/screens/UIPlayerProfileContext.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/NotEnoughMoney.h"
#include "flow/GameUI.h"
#include "flow/UIUtils.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "multiplayer/MultiplayerManager.h"
#include "multiplayer/screens/MpReply.h"

HANDLERS(UIPlayerProfileContext, HANDLER(OnPrevAvatar), HANDLER(OnNextAvatar), HANDLER(OnApply));

void UIPlayerProfileContext::Link(MpUserProfile& profile, int changeCost, std::function<void()> applyAction, bool firstEntry)
{
    m_profile = &profile;
    m_changeProfileCost = changeCost;
    m_applyAction = std::move(applyAction);
    m_firstEntry = firstEntry;

    m_window->SetTitle(LocDB::Get(firstEntry ? "#mp_profile_first_title" : "#mp_profile"));
    m_welcome->SetActive(firstEntry);
    for (SceneObject* part : {&*m_cross, &*m_record})
        part->SetActive(!firstEntry);
    // The text names the price from the general settings, not changeCost, which is what this very
    // change takes.
    m_changeCostText->SetText(FormatText(LocDB::Get(firstEntry ? "#mp_profile_later_cost" : "#mp_profile_cost"),
                                         fmt::format("{} {}", UIUtils::GOLD_TAG, GlobalParams::instance().general.profileNameChangeCost)));
    m_playerNameText->SetText(m_linkedName = profile.name);
    m_winsText->SetText(std::to_string(profile.wins));
    m_battlesText->SetText(std::to_string(profile.battles));
    // Making the two equal drops a choice left from an earlier visit, so that TakeProfileAvatar
    // shows the profile's own picture.
    m_newIconId = m_linkedIconId;
    TakeProfileAvatar();
    // An activation that came before Link has returned early for want of a profile, so it is run
    // again here. It clears the old subscriptions first, and a second run does not double them.
    OnActivate();
    // Asked for only after OnActivate has subscribed, so that the news of the picture is not
    // missed even if it comes at once.
    profile.LoadAvatar({});
    if (firstEntry)
        BringForwardByDepth();
}

void UIPlayerProfileContext::OnActivate()
{
    if (!m_profile)
        return;
    m_subscriptions.clear();
    m_subscriptions += m_profile->AvatarChangedEvent().Subscribe([this](SpriteRef) { TakeProfileAvatar(); });
    m_subscriptions += m_playerNameText->changed.Subscribe([this](const std::string&) { UpdateButtons(); });
    m_subscriptions += m_playerNameText->submitted.Subscribe([this](const std::string& name)
    {
        // Confirming a valid name moves the focus to whichever of the two buttons is showing;
        // after an invalid one it is not moved, and he can go on typing.
        if (MultiplayerUtils::IsValidName(name))
            Focus::Set(m_closeButton->activeSelf() ? &*m_closeButton : &m_applyButton->object());
    });
    UpdateButtons();                                   // he may come back from the shop with more gold
}

ContextPreferredOrder UIPlayerProfileContext::preferredDisplayOrder() const
{
    return m_firstEntry ? ContextPreferredOrder::AlwaysOnTop : ContextPreferredOrder::Default;
}

// The picture

int UIPlayerProfileContext::avatarsCount() const
{
    // The Facebook picture takes the one number after the game's own. With 20 pictures these are 0
    // to 19, and it is 20.
    return MultiplayerManager::maxAvatarsCount() + (m_profile->facebookAvatar ? 1 : 0);
}

void UIPlayerProfileContext::TakeProfileAvatar()
{
    // Must be worked out before m_linkedIconId changes. If the linked picture was -1, he has
    // picked 4 and the profile now turns out to have 7, then 4 stays on show and 7 becomes what it
    // is compared with.
    const bool hasChosen = m_newIconId != m_linkedIconId;              // another, while this one was on its way
    m_linkedIconId = MultiplayerAvatars::GetAvatarId(m_profile->iconUrl);
    ShowAvatar(hasChosen ? m_newIconId : m_linkedIconId);
}

void UIPlayerProfileContext::ShowAvatar(int id)
{
    m_newIconId = id;
    // Below 0 is the profile's own picture, then come the game's, and a number past them is the
    // Facebook one.
    m_avatarImage->sprite = id < 0                                       ? m_profile->avatarSprite()
                            : id < MultiplayerManager::maxAvatarsCount() ? MultiplayerAvatars::GetAvatarSprite(id)
                                                                         : m_profile->facebookAvatar;
    m_avatarImage->SetEnabled(m_avatarImage->sprite != nullptr);
    UpdateButtons();
}

// Keeping it

void UIPlayerProfileContext::UpdateButtons()
{
    const auto& rules = MultiplayerManager::multiplayerParams();
    const std::string& name = m_playerNameText->text();
    const bool isValid = MultiplayerUtils::IsValidName(name);
    // A name that cannot be shown gets the message about letters; for others the badge states the
    // rule on length and forbidden signs.
    m_nicknameWrongBadge->Set(MultiplayerUtils::CanBeShown(name)
                                  ? FormatText(LocDB::Get("#mp_profile_name_rule"), rules.nicknameMinLength, rules.nicknameMaxLength,
                                               rules.nicknameDisableSymbols)
                                  : LocDB::Get("#mp_profile_name_letters"));
    m_nicknameWrongBadge->SetActive(!isValid);

    // On the first entry nothing counts as changed, so a valid name brings up the close button and
    // not the one with a price. With an invalid name both are hidden.
    const bool changed = !m_firstEntry && isProfileChanged();
    m_closeButton->SetActive(isValid && !changed);
    m_applyButton->object().SetActive(isValid && changed);
    m_applyButton->SetPrice(ShownPrice::Gold(m_changeProfileCost, MoneyManager::main().totalHard() >= m_changeProfileCost));
}

void UIPlayerProfileContext::OnApply()
{
    // On the first entry even an untouched name and picture go to the server, because they have
    // yet to be confirmed.
    if (!m_firstEntry && !isProfileChanged())
        Back();
    else if (MoneyManager::main().totalHard() < m_changeProfileCost)
        OfferTheShop(StoreItemType::Hard, ShopEnteredReasonType::None);
    else
        Apply();
}

Task UIPlayerProfileContext::Apply()
{
    // The lock lives in the coroutine, so it holds through the wait for the answer and is released
    // on every way out.
    const InterfaceLock lock = GameUI::LockWithUI();
    const MpReply<RestMpLobbyResult> reply;
    std::string picture;                               // unless he has chosen one, the server's stays: it may not be the one shown
    if (m_newIconId != m_linkedIconId)
        picture = MultiplayerAvatars::GetAvatarSpriteBytes(m_avatarImage->sprite);
    Service<MultiplayerManager>().ChangeProfile(m_playerNameText->text(), picture, reply.OnSuccess(), reply.OnFailed());
    co_await reply.Arrival();
    // On a failure no gold is taken and the window stays open. Showing the cross also lifts the
    // block on going back that holds during the first entry.
    if (!reply.result())
    {
        m_cross->SetActive(true);                      // the next visit asks for his name again
        co_return GameErrors::ShowWindow(owner, reply.error(), "Change Profile");
    }

    if (m_changeProfileCost > 0)
        MoneyManager::main().SubHard(m_changeProfileCost);             // if the gold has gone meanwhile, the change stands all the same
    if (MultiplayerSaveData::Get().firstEntry)
        MultiplayerSaveData::Get().SetFirsEntry(false);
    // Cleared before the window is hidden, since both the display order and the block on going
    // back depend on it.
    m_firstEntry = false;
    owner->Hide(*this);
    if (m_applyAction)
        m_applyAction();
}
