#pragma once
// Ways to prove to the game server who the player is: each gets a token from a service of the device and sends it there.
#include "engine/Task.h"
#include "persistence/Protocol.h"

class ISignIn;
struct SignInResult;

enum class SocialNetworkType : int { None, Dummy, GooglePlayServices, GameCenter, Facebook, HuaweiAppGallery };

using OnSignedIn = std::function<void(const ServerAuthenticationResponse& answer)>;
using OnSignInFailed = std::function<void(const ServerError& error)>;

// What the sign-in requests carry.

struct AndroidLoginData
{
    std::string token, svOldLoginToken, countryCode;
};

struct FacebookLoginData
{
    std::string facebookAccessToken, faceBookUserId, svOldLoginToken;
};

// Of `unlessEmpty` it sends only the fields that say something.
void SendSignIn(const RequestRow& request, WebForm form, const WebForm& unlessEmpty, WebCallback onNext, WebCallback onError);
void AuthenticateWithGoogle(const AndroidLoginData& login, WebCallback onNext, WebCallback onError);
void AuthenticateWithFacebook(const FacebookLoginData& login, WebCallback onNext, WebCallback onError);

class ITokenizedSocialPlatform
{
public:
    virtual ~ITokenizedSocialPlatform() = default;
    virtual void AuthenticateLocalPlayer(OnSignedIn onSuccess, OnSignInFailed onFail) = 0;
    virtual SocialNetworkType socialNetworkType() const = 0;
};

// Is held by a shared_ptr, so that an answer can tell whether it is still there.
class BaseTokenizedSocialPlatform : public ITokenizedSocialPlatform, public TaskOwner,
                                    public std::enable_shared_from_this<BaseTokenizedSocialPlatform>
{
public:
    void AuthenticateLocalPlayer(OnSignedIn onSuccess, OnSignInFailed onFail) final;   // these two replace those from before

protected:
    virtual void Authenticate(const std::string& audience) = 0;        // the server that has been reached
    void CallFailCallback(const std::string& message, std::optional<RestError> refusal = {});
    WebCallback AnswerReceiver();                      // for both ends of a sign-in request

private:
    void OnLoggedInToPrivateServer(const WebAnswer& answer);

    OnSignedIn m_successCallback;
    OnSignInFailed m_failCallback;
};

class GooglePlayTokenizedSocialPlatform : public BaseTokenizedSocialPlatform           // the device's games service
{
public:
    explicit GooglePlayTokenizedSocialPlatform(ISignIn& service) : m_service(service) {}
    SocialNetworkType socialNetworkType() const override { return SocialNetworkType::GooglePlayServices; }

private:
    void Authenticate(const std::string& audience) override;
    Task SendToken(SignInResult result);

    ISignIn& m_service;
};

class FacebookTokenizedSocialPlatform : public BaseTokenizedSocialPlatform             // the social network
{
public:
    FacebookTokenizedSocialPlatform(ISignIn& service, std::function<void(const std::string&)> onName)
        : m_service(service), m_onName(std::move(onName)) {}
    SocialNetworkType socialNetworkType() const override { return SocialNetworkType::Facebook; }

    FacebookLoginData loginData;                       // the last one

private:
    void Authenticate(const std::string& audience) override;
    void SendToken(const SignInResult& result);

    ISignIn& m_service;
    std::function<void(const std::string&)> m_onName;
};
