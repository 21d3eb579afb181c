/*
 * A compile-time table of the server's calls: each row ties a path to a family, a form and, if
 * given, a name for the log. The form is the part that matters most, since a row's two predicates
 * derive from it whether the call is a GET and whether the player's token goes along. Rows lean on
 * the defaults of RequestRow, so one with nothing but a path is a Common post with id and token.
 * Nothing here runs or changes while the game does.
 */
#pragma once
// Every request that the game can make of its server. Both ends go by these rows: docs/requests.md.
#include <cstdint>
#include <string_view>

enum class RequestFamily : uint8_t { Common, Multiplayer, TimedEvent };    // each has a switch for sending the game's version

// The form settles the HTTP method and the credentials together, through isGet and needsToken. A
// value added here counts as a post without a token until those two are told of it.
enum class RequestForm : uint8_t
{
    IdAndToken,                        // a post with "rz_requestId" and "svLoginToken" before its own fields
    Id,                                // a post that anybody may send
    Bare,                              // the same, with its own fields alone
    Get,                               // no form: what it has to say stands in the address
    GetWithToken,
};

// An aggregate, so that rows can be written as brace lists. The braces fill the members in the
// order they stand in here, and what is left out at the end takes its default: {"/link/showCode"}
// becomes Common, IdAndToken and an empty name. Moving a member means going over all the rows.
struct RequestRow
{
    // Not a key: upload and download share "/userstate", and only the form tells them apart.
    std::string_view path;             // behind the server's address
    RequestFamily family = RequestFamily::Common;
    RequestForm form = RequestForm::IdAndToken;
    // To reach this one, a row has to write out its family and form as well, even where the form
    // is the default. That is why the rows of timed events spell out IdAndToken. The name need not
    // follow the path: "/event/teStarted" is logged as "EventStarted".
    std::string_view name = {};        // in the log, for those of timed events

    constexpr bool isGet() const { return form == RequestForm::Get || form == RequestForm::GetWithToken; }
    // False for Id as well: TE_CONFIG_GET sends a request id but no token.
    // SYNCHRONIZATION_DOWNLOAD is true in both predicates.
    constexpr bool needsToken() const { return form == RequestForm::IdAndToken || form == RequestForm::GetWithToken; }
};

// The two using enum lines let the rows say Common or Get without a prefix. They also make those
// words names of this struct, so no constant in it can be called Get or Bare.
struct Requests
{
    using enum RequestFamily;
    using enum RequestForm;

    // Ends in a slash, so whatever comes next is appended without one.
    static constexpr std::string_view CONFIG_SUB_PATH = "/gcs/config/rzsv/";
    static constexpr std::string_view META_FILE_NAME = "_metainfo.json";       // a list of content
    static constexpr const char* FIELD_GAME_VERSION = "clientVersion";
    static constexpr const char* FIELD_USER_TOKEN = "svLoginToken";
    static constexpr const char* FIELD_REQUEST_ID = "rz_requestId";
    static constexpr const char* FIELD_NONCE = "nonce";                        // for ServerConfigResponseData::proof
    static constexpr const char* FIELD_REPLACED_STATE = "replacedUserState";   // the mark of the copy that the game knows to be there
    // 1 << 20 is 1,048,576 bytes and 2 << 20 is 2,097,152, so a ghost may take twice as much as a
    // profile or an avatar.
    static constexpr size_t mostProfileBytes = 1 << 20, mostGhostBytes = 2 << 20, mostAvatarBytes = 1 << 20;

    // All the rows are one declaration, with commas between them and a semicolon after the last.
    // Static constexpr members are inline, so many sources can include the header without a clash
    // of definitions. Four of the sign-ins are Bare, while AUTHENTICATION_RESOLVE takes the
    // default form and so needs a token.
    static constexpr RequestRow
        AUTHENTICATION_GOOGLE            {"/authenticate/google", Common, Bare},
        AUTHENTICATION_HUAWEI            {"/authenticate/huawei", Common, Bare},
        AUTHENTICATION_FACEBOOK          {"/authenticate/facebook", Common, Bare},
        AUTHENTICATION_APPLE             {"/authenticate/ios", Common, Bare},
        AUTHENTICATION_RESOLVE           {"/authenticate/resolve"},
        SYNCHRONIZATION_UPLOAD           {"/userstate"},
        SYNCHRONIZATION_DOWNLOAD         {"/userstate", Common, GetWithToken},
        TIME                             {"/time", Common, Get},

        LINK_SHOW_CODE                   {"/link/showCode"},
        LINK_SEND_CODE                   {"/link/sendCode"},

        PURCHASES_GET_NOT_RECEIVED       {"/purchase/getNotReceived"},
        PURCHASES_CONFIRM_RECEIVE        {"/purchase/receivePurchase"},
        PURCHASES_SUBSCRIPTION           {"/purchase/subscription"},

        RATE_APP_SET                     {"/setRateApp"},
        RATE_APP_GET_BINARY              {"/getRateAppBinary"},

        MP_ENTER                         {"/mp/mpEnter", Multiplayer},
        MP_STATE                         {"/mp/mpState", Multiplayer},
        MP_CHANGE_PROFILE                {"/mp/changeProfile", Multiplayer},
        MP_LOBBY                         {"/mp/mpLobby", Multiplayer},
        MP_RATINGS_CURRENT               {"/mp/mpRatingsCurrent", Multiplayer},
        MP_RATINGS_TOP                   {"/mp/mpRatingsTop", Multiplayer},
        MP_CHRONOLOGY                    {"/mp/mpSeasonsChronology", Multiplayer},
        MP_REWARD_CLAIMED                {"/mp/mpRewardClaimed", Multiplayer},
        MP_BATTLE_START                  {"/mp/mpStartBattle", Multiplayer},
        MP_BATTLE_FINISH                 {"/mp/mpFinishBattle", Multiplayer},
        MP_BATTLE_CANCEL                 {"/mp/mpCancelBattle", Multiplayer},

        TE_CONFIG_GET                    {"/event/teGetConfig", TimedEvent, Id, "GetConfig"},
        TE_STATE                         {"/event/teState", TimedEvent, IdAndToken, "State"},
        TE_ENTER                         {"/event/teEnter", TimedEvent, IdAndToken, "Enter"},
        TE_STARTED                       {"/event/teStarted", TimedEvent, IdAndToken, "EventStarted"},
        TE_ENDED                         {"/event/teEnded", TimedEvent, IdAndToken, "EventEnded"},
        TE_HARD_ADD                      {"/event/teHardAdd", TimedEvent, IdAndToken, "HardAdd"},
        TE_HARD_EXCHANGE                 {"/event/teHardExchange", TimedEvent, IdAndToken, "HardExchange"},
        TE_RACE_START                    {"/event/teRaceStart", TimedEvent, IdAndToken, "RaceStart"},
        TE_RACE_FINISH                   {"/event/teRaceFinish", TimedEvent, IdAndToken, "RaceFinish"},
        TE_RACE_CANCEL                   {"/event/teRaceCancel", TimedEvent, IdAndToken, "RaceCancel"},
        TE_RACE_SKIP                     {"/event/teRaceSkip", TimedEvent, IdAndToken, "RaceSkip"},
        TE_SET_CAR_PROFILE               {"/event/teSetCarProfile", TimedEvent, IdAndToken, "SetCarProfile"},
        TE_SET_PRIVILEGES                {"/event/teSetPrivileges", TimedEvent, IdAndToken, "SetPrivileges"},
        TE_TICKETS_NEXT_TIME_LEFT_REDUCE {"/event/teTicketsNextTimeLeftReduce", TimedEvent, IdAndToken, "TicketsNextTimeLeftReduce"},
        TE_TICKETS_REPAIR_TO_FULL        {"/event/teTicketsRepairToFull", TimedEvent, IdAndToken, "TicketsRepairToFull"},
        TE_CONFIRM_REWARD_CLAIMED        {"/event/teConfirmRewardClaimed", TimedEvent, IdAndToken, "ConfirmRewardClaimed"},
        TE_MIGRATE_EVENT_PROFILE         {"/event/teMigrateEventProfile", TimedEvent, IdAndToken, "MigrateEventProfile"},
        TE_DAY_LOCKED_TIMER_SKIP         {"/event/teDayLockedTimerSkip", TimedEvent, IdAndToken, "DayLockedTimeSkip"},

        // For a developer's server; ours answers none of them.
        TE_DEBUG_TICKETS_ADD             {"/event/teDebugTicketsAdd", TimedEvent},
        TE_DEBUG_COMPLETE_DAY            {"/event/teDebugCompleteDay", TimedEvent},
        TE_DEBUG_COMPLETE_STAGE          {"/event/teDebugCompleteStage", TimedEvent},
        TE_DEBUG_RESET_CURRENT_PROFILE   {"/event/teDebugDeleteProgressEvent", TimedEvent},
        TE_DEBUG_RESET_ALL_PROFILES      {"/event/teDebugDeleteProgressAllEvents", TimedEvent},
        TE_DEBUG_RESET_SECOND_RACES      {"/event/teDebugResetSecondRaces", TimedEvent},
        TE_DEBUG_SHIFT_TIME              {"/event/teDebugShiftTime", TimedEvent};
};
