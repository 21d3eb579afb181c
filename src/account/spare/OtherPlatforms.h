#pragma once
// The sign-in requests of platforms that no desktop has, and stand-ins for developers.
#include "account/SocialPlatforms.h"

struct GameCenterLoginData
{
    std::string publicKeyURLString, signature, salt, timeStamp, gameCenterPlayerId, userName, svOldLoginToken;
};

void AuthenticateWithHuawei(const AndroidLoginData& login, WebCallback onNext, WebCallback onError);
void AuthenticateWithApple(const GameCenterLoginData& login, WebCallback onNext, WebCallback onError);

struct GameCenter                                      // no desktop has this service
{
    static void Generate(const std::function<void(const GameCenterLoginData&)>& onSuccess, const OnSignInFailed& onFail)
    {
        onFail({"Platform is not supported!"});
    }
};

// Signs in with the token in the environment's RACING_TEST_TOKEN, in a development build only.
class EditorOnlyTokenizedPlatform : public BaseTokenizedSocialPlatform
{
public:
    SocialNetworkType socialNetworkType() const override { return SocialNetworkType::GooglePlayServices; }

private:
    void Authenticate(const std::string& audience) override;
};

class EditorHuaweiTokenizedPlatform : public EditorOnlyTokenizedPlatform
{
public:
    SocialNetworkType socialNetworkType() const override { return SocialNetworkType::HuaweiAppGallery; }
};

class DummySocialPlatform : public ITokenizedSocialPlatform
{
public:
    void AuthenticateLocalPlayer(OnSignedIn onSuccess, OnSignInFailed) override { onSuccess({.desiredAutoSynchronizationPeriodInSec = 5}); }
    SocialNetworkType socialNetworkType() const override { return SocialNetworkType::Dummy; }
};
