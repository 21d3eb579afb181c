/*
 * Talks HTTP to a server's address directly, each call returning with the server's answer in hand.
 * Get and Post build a request and pass it to Exchange; SignIn and Upload are Posts with the form
 * fields of one endpoint.
 */
#pragma once
// Whoever talks to a server without the game.
#include "engine/Loop.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "persistence/Protocol.h"
#include "server/GameServer.h"

inline WebAnswer Exchange(WebRequest request)
{
    const WebCall call = SendAndWait(std::move(request));
    Time::BeginFrame();
    RunWebAnswers();
    return *call;
}

struct Visitor
{
    std::string address;

    WebAnswer Get(const std::string& path) const { return Exchange({.url = address + path}); }
    WebAnswer Post(std::string_view path, WebForm form) const
    {
        return Exchange({.url = address + std::string(path), .method = WebMethod::Post, .form = std::move(form)});
    }
    ServerAuthenticationResponse SignIn(const std::string& secret, const std::string& oldToken = "", bool isSocial = false) const
    {
        const WebAnswer answer = Post(isSocial ? "/authenticate/facebook" : "/authenticate/google",
                                      {{isSocial ? "facebookAccessToken" : "googleIdToken", secret}, {"svOldLoginToken", oldToken}});
        // value() demands a result, so this is for sign-ins expected to succeed.
        return GameErrors::ReadResult<ServerAuthenticationResponse>(answer.body).value();
    }
    // RandomName() is evaluated anew at each call, so two uploads differ in their id unless the
    // caller passes the same one.
    WebAnswer Upload(const std::string& token, const std::string& profile, const std::string& requestId = RandomName()) const
    {
        return Post("/userstate", {{"rz_requestId", requestId}, {"svLoginToken", token}, {"userState", profile}});
    }
};
