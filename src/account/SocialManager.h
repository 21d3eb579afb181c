#pragma once
// Tries the server until it answers, then signs the player in, and again when the server has forgotten him. Every outcome goes to
// the SyncManager.
#include "account/SocialPlatforms.h"
#include "engine/Object.h"

class SocialManager : public Component
{
public:
    SocialNetworkType currentSocialNetwork = SocialNetworkType::None;  // of the last sign-in that succeeded
    int connectAttempt = 0;
    std::string whySignInFailed;                       // the key of a text; empty when the server gave no reason, or signs him in

    void UseSignInOfDevice(const std::filesystem::path& folder);       // with the keys that lie there; before the first frame

    // While one runs, another does nothing and calls neither.
    void InitAuthenticateToSocialPlatform(std::function<void()> onSuccess = {}, OnSignInFailed onFail = {});
    Task SignInAgain(std::string refusedToken, std::function<void()> onSuccess, std::function<void()> onFail);
    void LoginToFacebookPlatform(OnSignedIn onSuccess, OnSignInFailed onFail);
    void LoadFacebookPicture(int size, std::function<void(const std::string& file)> onLoaded);     // later; empty: he has none
    bool IsConnectingToSocial() const { return m_socialLogginInProgress; }

    void ResetLoginAttemptTimeout() { m_timeOut = std::min(m_timeOut, 1.0f); }

private:
    void Start() override;
    void OnApplicationPause(bool paused) override { OnApplicationFocus(!paused); }
    void OnApplicationFocus(bool focused) override;

    Task ConnectProcedure();
    void SignInAtStart();
    void OnLoginSuccess(SocialNetworkType platform, const ServerAuthenticationResponse& answer);
    void OnLoginFail(SocialNetworkType platform, const ServerError& error);
    void SetFBName(const std::string& name);

    std::shared_ptr<ISignIn> m_signInService;
    std::shared_ptr<ITokenizedSocialPlatform> m_socialPlatform;
    std::shared_ptr<FacebookTokenizedSocialPlatform> m_facebookPlatform;
    bool m_socialLogginInProgress = false;
    double m_nextSignInAgain = 0;                      // not before, in real time
    float m_timeOut = 0;                               // seconds until the next try to connect
};
