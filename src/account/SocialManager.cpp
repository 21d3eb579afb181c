/*
 * Brings the player from no connection to being signed in, and passes each outcome to the
 * SyncManager. ConnectProcedure repeats its attempts until the server is online, then
 * SignInAtStart either uses the stored token or starts a social sign-in. Later, SignInAgain
 * replaces a token that the server refused. The sign-ins through m_socialPlatform share
 * m_socialLogginInProgress, which keeps them from overlapping and lets other callers wait for the
 * one that runs. UseSignInOfDevice has to come first, as the platforms are built on its service.
 */
#include "account/SocialManager.h"
#include "account/SyncManager.h"
#include "core/Service.h"
#include "core/Waits.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/device/LocalServices.h"
#include "persistence/Persistence.h"
#include "race/Race.h"
#include "services/UserProfileSaveData.h"

void SocialManager::UseSignInOfDevice(const std::filesystem::path& folder)
{
    // The platforms are given a reference to this service when they are created, so it must be set
    // before the first sign-in.
    m_signInService = MakeLocalServices(folder, std::make_shared<LocalAnswers>()).signIn;
    Service<SyncManager>().seal = ProfileSeal(folder);
}

void SocialManager::Start()
{
    if (Protocol::GetProtocol().HasServer())
        ConnectProcedure();
}

void SocialManager::OnApplicationFocus(bool focused)
{
    if (focused)
        ResetLoginAttemptTimeout();
}

Task SocialManager::ConnectProcedure()
{
    for (connectAttempt = 1;; ++connectAttempt)
    {
        // No attempt begins during a race; this looks again every 3 seconds.
        while (RaceGameCtx::instance)
            co_await Seconds(3);
        LogInfo(fmt::format("Attempt to Protocol connect #{}...", connectAttempt));
        Protocol::GetProtocol().PreWarmAndStartConnection();
        while (Protocol::GetProtocol().IsConnectingInProgress())
            co_await NextFrame();
        if (Protocol::GetProtocol().IsOnline())
            break;
        // Counts down in steps of one second of real time. When the application gets the focus,
        // ResetLoginAttemptTimeout lowers the rest to 1: with 25 left, the next step makes it 0
        // and a new attempt follows within about a second. Even a period of 0 waits one second,
        // because the check comes after the wait.
        m_timeOut = float(GlobalParams::instance().general.loginToServerPeriod);
        do
            co_await RealSeconds(1);
        while (--m_timeOut > 0 && !Protocol::GetProtocol().IsOnline());                // a request may have got through meanwhile
    }
    SignInAtStart();
    LogInfo(fmt::format("Done connect to Protocol from attempt #{}", connectAttempt));
}

void SocialManager::SignInAtStart()
{
    Service<SyncManager>().ForceUpdateStateEvent();
    const UserProfileSaveData& user = Record<UserProfileSaveData>();
    // A token of another server is of no use here, so that case goes through the full sign-in as
    // well.
    if (!user.IsFBAttachedToProfile() || !Protocol::GetProtocol().IsTokenOfServer(ProfileSync::svLoginToken()))
        return InitAuthenticateToSocialPlatform();

    // The token that the social sign-in gave is still good, so nobody is asked. But another device may have been here since.
    const auto onAnswer = [self = Ref<SocialManager>(this)](ServerAuthenticationResponse answer)
    {
        constexpr int uploadPeriod = 300;              // seconds
        // This answer comes from a download and not from a sign-in, so the period is filled in
        // before it takes the same path as a sign-in answer.
        answer.desiredAutoSynchronizationPeriodInSec = uploadPeriod;
        if (self)
            self->OnLoginSuccess(SocialNetworkType::Facebook, answer);
    };
    // The download also tests the token: any error leads to the social sign-in instead of being
    // reported.
    Protocol::GetProtocol().Ask<ServerAuthenticationResponse>(Requests::SYNCHRONIZATION_DOWNLOAD, {}, onAnswer,
                                                              [self = Ref<SocialManager>(this)](const ServerError&)
    {
        if (self)
            self->InitAuthenticateToSocialPlatform();
    });
}

void SocialManager::InitAuthenticateToSocialPlatform(std::function<void()> onSuccess, OnSignInFailed onFail)
{
    // The platform holds one pair of callbacks. A second call would replace the first pair, and
    // the first caller would wait for an outcome that never reaches him.
    if (m_socialLogginInProgress)
        return;
    if (!Protocol::GetProtocol().IsOnline())
        LogWarning("Login to Social while Protocol is offline");
    // Set before the event, so that IsConnectingToSocial is already true for those who react to
    // it.
    m_socialLogginInProgress = true;
    Service<SyncManager>().ForceUpdateStateEvent();
    if (!m_socialPlatform)
        m_socialPlatform = std::make_shared<GooglePlayTokenizedSocialPlatform>(*m_signInService);
    m_socialPlatform->AuthenticateLocalPlayer(
        [this, onSuccess](const ServerAuthenticationResponse& answer)
        {
            // Cleared before anyone is told, so that a callback can start another sign-in without
            // being turned away.
            m_socialLogginInProgress = false;
            OnLoginSuccess(m_socialPlatform->socialNetworkType(), answer);
            if (onSuccess)
                onSuccess();
        },
        [this, onFail](const ServerError& error)
        {
            m_socialLogginInProgress = false;
            OnLoginFail(m_socialPlatform->socialNetworkType(), error);
            if (onFail)
                onFail(error);
        });
}

void ProfileSync::SignInAgain(const std::string& refusedToken, std::function<void()> onSuccess, std::function<void()> onFail)
{
    // Without a SocialManager nobody could sign in, so the request fails at once.
    if (SocialManager* social = DependencyInjector::Resolve<SocialManager>())
        social->SignInAgain(refusedToken, std::move(onSuccess), std::move(onFail));
    else
        onFail();
}

// Several requests may ask for it at once, and some only hear of an older token when there is a new one already.
Task SocialManager::SignInAgain(std::string refusedToken, std::function<void()> onSuccess, std::function<void()> onFail)
{
    constexpr double leastPause = 60;                  // seconds; the server may sign him in and refuse each token
    // Starts a sign-in just for the first who reports the current token. If two requests were
    // refused with token A, the first starts it and the second finds it running; both wait below
    // and both succeed once the token is B. A request that reports A when B is already there
    // starts nothing. After a start at second 100 the next may begin at 160, and a report in
    // between fails unless a sign-in is running.
    if (ProfileSync::svLoginToken() == refusedToken && !m_socialLogginInProgress && Time::UnscaledNow() >= m_nextSignInAgain)
    {
        LogInfo("[Social] The server doesn't know the player any more");
        m_nextSignInAgain = Time::UnscaledNow() + leastPause;
        InitAuthenticateToSocialPlatform();
    }
    while (m_socialLogginInProgress)
        co_await NextFrame();
    // What counts is that the token has changed, no matter whose sign-in changed it.
    if (ProfileSync::svLoginToken() != refusedToken)
    {
        onSuccess();
        co_return;
    }
    // Several waiting requests can fail together; the check spares setting the same state again
    // for each.
    if (ProfileSync::currentSyncState() != SyncState::Offline)
        Service<SyncManager>().SetSyncState(SyncState::Offline);
    onFail();
}

void SocialManager::LoginToFacebookPlatform(OnSignedIn onSuccess, OnSignInFailed onFail)
{
    // Created at the first use and then kept, because loginData is read from it when the answer
    // comes.
    if (!m_facebookPlatform)
        m_facebookPlatform = std::make_shared<FacebookTokenizedSocialPlatform>(*m_signInService, Bind<&SocialManager::SetFBName>(this));
    m_facebookPlatform->AuthenticateLocalPlayer(
        [this, onSuccess](const ServerAuthenticationResponse& answer)
        {
            const FacebookLoginData& login = m_facebookPlatform->loginData;
            // Recorded before OnLoginSuccess, so the profile already has its Facebook data when
            // the SyncManager hears of the login.
            Record<UserProfileSaveData>().SetFBLoggedData(login.faceBookUserId, login.facebookAccessToken);
            OnLoginSuccess(SocialNetworkType::Facebook, answer);
            if (onSuccess)
                onSuccess(answer);
        },
        [this, onFail](const ServerError& error)
        {
            OnLoginFail(SocialNetworkType::Facebook, error);
            if (onFail)
                onFail(error);
        });
}

void SocialManager::LoadFacebookPicture(int size, std::function<void(const std::string&)> onLoaded)
{
    if (m_signInService && Record<UserProfileSaveData>().IsFBAttachedToProfile())
        m_signInService->LoadPicture(size, std::move(onLoaded));
    else
        CoroutineUtilities::CallOnNextFrame(*this, [onLoaded] { onLoaded(""); });
}

void SocialManager::OnLoginSuccess(SocialNetworkType platform, const ServerAuthenticationResponse& answer)
{
    LogInfo(fmt::format("[Social] Success logging user ID:{:.80} by [{}] to Server", answer.svUserId, ToString(platform)));
    currentSocialNetwork = platform;
    whySignInFailed.clear();
    Service<SyncManager>().OnLoginToServerSuccess(platform, answer);
}

void SocialManager::OnLoginFail(SocialNetworkType platform, const ServerError& error)
{
    LogWarning("[Social] Error logging in to private server " + error.message);
    // A text is wanted only for a refusal that the server explained. Being offline gives an empty
    // key, and a key that LocDB has no text for is cleared too, so whoever shows the reason never
    // shows a bare key. It is set before the SyncManager is told.
    whySignInFailed = error.restError && !error.Is(GameErrors::OFFLINE) ? error.restError->LowerCaseKey() : "";
    if (!LocDB::HasKey(whySignInFailed))
        whySignInFailed.clear();
    Service<SyncManager>().OnLoginToServerFail(platform);
}

void SocialManager::SetFBName(const std::string& name)
{
    Record<UserProfileSaveData>().SetFBName(name);
    // The name is no change of the sync state, so the event is forced to let the new name be seen.
    Service<SyncManager>().ForceUpdateStateEvent();
}
