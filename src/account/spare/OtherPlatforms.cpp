/*
 * Forms the sign-in requests for two kinds of login data and lets a developer sign in without the
 * real service. Both requests hand SendSignIn two groups of fields and the caller's two callbacks.
 */
#include "account/spare/OtherPlatforms.h"
#include "account/Account.h"
#include "core/OnlyDevBuildBase.h"

void AuthenticateWithHuawei(const AndroidLoginData& login, WebCallback onNext, WebCallback onError)
{
    SendSignIn(Requests::AUTHENTICATION_HUAWEI, {{"huaweiIdToken", login.token}},
               {{"svOldLoginToken", login.svOldLoginToken}, {"countryCode", login.countryCode}}, onNext, onError);
}

void AuthenticateWithApple(const GameCenterLoginData& login, WebCallback onNext, WebCallback onError)
{
    SendSignIn(Requests::AUTHENTICATION_APPLE,
               {{"publicKeyURLString", login.publicKeyURLString}, {"signature", login.signature}, {"salt", login.salt},
                {"timeStamp", login.timeStamp}, {"gameCenterPlayerId", login.gameCenterPlayerId}, {"userName", login.userName}},
               {{"svOldLoginToken", login.svOldLoginToken}}, onNext, onError);
}

void EditorOnlyTokenizedPlatform::Authenticate(const std::string&)
{
    // Other builds never read the variable, so there the token is null and sign-in ends in the
    // failure callback below.
    const char* token = OnlyDevBuildBase::isDevBuild ? std::getenv("RACING_TEST_TOKEN") : nullptr;
    if (!token)
        return CallFailCallback("Login error, empty token!");
    // The virtual type decides: EditorHuaweiTokenizedPlatform overrides it and gets the Huawei
    // request, while the base class gets Google's.
    const auto send = socialNetworkType() == SocialNetworkType::HuaweiAppGallery ? AuthenticateWithHuawei : AuthenticateWithGoogle;
    send({token, ProfileSync::svLoginToken()}, AnswerReceiver(), AnswerReceiver());
}
