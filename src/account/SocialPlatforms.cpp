/*
 * Signs the player in to the game server with a token from a service of the device.
 * AuthenticateLocalPlayer keeps the two callbacks and waits for the server, then the platform's
 * own Authenticate fetches the token and SendToken sends it. The answer comes back through
 * AnswerReceiver, which ends in OnLoggedInToPrivateServer or CallFailCallback. Each of these
 * clears both callbacks, so one sign-in reports one outcome. Callbacks given to the server hold
 * the platform weakly and do nothing once it is gone.
 */
#include "account/SocialPlatforms.h"
#include "account/Account.h"
#include "core/Service.h"
#include "core/TimeSyncer.h"
#include "engine/Log.h"
#include "engine/device/Services.h"
#include "persistence/Persistence.h"
#include "services/UserProfileSaveData.h"

DESCRIBE_ENUM(SocialNetworkType, None, Dummy, GooglePlayServices, GameCenter, Facebook, HuaweiAppGallery);

// The requests

void SendSignIn(const RequestRow& request, WebForm form, const WebForm& unlessEmpty, WebCallback onNext, WebCallback onError)
{
    // Leaves out empty fields instead of sending them empty. GooglePlayTokenizedSocialPlatform,
    // for one, sets no country code, so its form has the Google token and, if there is one, the
    // old login token.
    std::ranges::copy_if(unlessEmpty, std::back_inserter(form), [](const WebField& field) { return !field.value.empty(); });
    Protocol::GetProtocol().Send(request, std::move(form), std::move(onNext), std::move(onError));
}

void AuthenticateWithGoogle(const AndroidLoginData& login, WebCallback onNext, WebCallback onError)
{
    SendSignIn(Requests::AUTHENTICATION_GOOGLE, {{"googleIdToken", login.token}},
               {{"svOldLoginToken", login.svOldLoginToken}, {"countryCode", login.countryCode}}, onNext, onError);
}

void AuthenticateWithFacebook(const FacebookLoginData& login, WebCallback onNext, WebCallback onError)
{
    SendSignIn(Requests::AUTHENTICATION_FACEBOOK,
               {{"facebookAccessToken", login.facebookAccessToken}, {"faceBookUserId", login.faceBookUserId}},
               {{"svOldLoginToken", login.svOldLoginToken}}, onNext, onError);
}

// What all have in common

void BaseTokenizedSocialPlatform::AuthenticateLocalPlayer(OnSignedIn onSuccess, OnSignInFailed onFail)
{
    m_successCallback = std::move(onSuccess);
    m_failCallback = std::move(onFail);
    // Wraps an action so that it neither keeps the platform alive while waiting nor runs on one
    // that is gone.
    const auto withSelf = [watched = weak_from_this()](auto act)
    {
        return [watched, act] { if (const auto self = watched.lock()) act(*self); };
    };
    Protocol& server = Protocol::GetProtocol();
    // The audience is asked for when the action runs and not now, as it has to be that of the
    // server that was reached.
    server.DelayIfNotInitialized(withSelf([&server](auto& self) { self.Authenticate(server.audience()); }),
                                 withSelf([](auto& self) { self.CallFailCallback("Protocol not initialized or offline"); }));
}

void BaseTokenizedSocialPlatform::CallFailCallback(const std::string& message, std::optional<RestError> refusal)
{
    LogWarning(fmt::format("[Social] Login fail: {} platform: {}", message, ToString(socialNetworkType())));
    m_successCallback = nullptr;
    // Emptied before the call, so a callback that starts a new sign-in can set its own pair
    // without losing it afterwards.
    if (const OnSignInFailed callback = std::exchange(m_failCallback, nullptr))
        callback({message, std::move(refusal)});
}

WebCallback BaseTokenizedSocialPlatform::AnswerReceiver()
{
    return [watched = weak_from_this()](const WebAnswer& answer)
    {
        // The same receiver serves as onNext and onError, so the answer itself decides which way
        // to go.
        const auto self = watched.lock();
        if (self && answer.Succeeded())
            self->OnLoggedInToPrivateServer(answer);
        else if (self)
        {
            const std::optional<RestError> refusal = GameErrors::ReadRefusal(answer.body);
            // An answer without a readable refusal counts as being offline.
            // SocialManager::OnLoginFail then shows no reason for it.
            self->CallFailCallback(GameErrors::ForLog(answer), refusal.value_or(RestError{GameErrors::OFFLINE_CODE, GameErrors::OFFLINE}));
        }
    };
}

void BaseTokenizedSocialPlatform::OnLoggedInToPrivateServer(const WebAnswer& answer)
{
    const auto result = GameErrors::ReadResult<ServerAuthenticationResponse>(answer.body);
    // An answer that can be read but has no token is a failure too, since later requests would
    // have nothing to prove the player with.
    if (!result || result->svLoginToken.empty())
        CallFailCallback("Cannot parse server RESPONSE: " + GameErrors::ForLog(answer.body));
    else
    {
        const std::string audience = Protocol::GetProtocol().audience();
        // Stored before the callback runs, so what follows the sign-in finds the new token,
        // together with the server it belongs to.
        Record<UserProfileSaveData>().SetUserProfile(result->svLoginToken, result->svUserId, audience);
        m_failCallback = nullptr;
        if (const OnSignedIn callback = std::exchange(m_successCallback, nullptr))
            callback(*result);
    }
    // Done after a failure to read the result as well; it takes the whole answer and not the
    // parsed result.
    TimeSyncer::SyncTime(answer);
}

// The platforms

void GooglePlayTokenizedSocialPlatform::Authenticate(const std::string& audience)
{
    m_service.SignIn(SignInNetwork::Games, audience, [this](const SignInResult& result) { SendToken(result); });
}

// Takes the result by value: after the pause the one that the service passed may no longer exist.
Task GooglePlayTokenizedSocialPlatform::SendToken(SignInResult result)
{
    const float delay = GlobalParams::instance().general.socialGetTokenDelaySecAndroid;
    // The pause is for a sign-in that succeeded; an error is reported without delay, and a setting
    // of 0 turns the pause off.
    if (result.error.empty() && delay > 0)
        co_await RealSeconds(delay);
    if (!result.error.empty())
        CallFailCallback("Login error: " + result.error);
    else if (result.token.empty())
        CallFailCallback("Login error, empty token!");
    else
        AuthenticateWithGoogle({.token = result.token, .svOldLoginToken = ProfileSync::svLoginToken()}, AnswerReceiver(), AnswerReceiver());
}

void FacebookTokenizedSocialPlatform::Authenticate(const std::string& audience)
{
    m_service.SignIn(SignInNetwork::Social, audience, [this](const SignInResult& result) { SendToken(result); });
}

void FacebookTokenizedSocialPlatform::SendToken(const SignInResult& result)
{
    // An empty token without an error is treated as a failure, with a message of its own.
    if (!result.error.empty() || result.token.empty())
        return CallFailCallback("Error logging in to Facebook: " + (result.error.empty() ? "Empty Response" : "Error Response: " + result.error));
    // Kept in the member and not just sent, because SocialManager stores the user ID and access
    // token from it once the server agrees.
    loginData = {result.token, result.userId, ProfileSync::svLoginToken()};
    AuthenticateWithFacebook(loginData, AnswerReceiver(), AnswerReceiver());
    // Passed on without regard to the server's answer. An empty name is skipped, so it can't
    // replace one that is known.
    if (!result.name.empty())
        m_onName(result.name);
}
