/*
 * Pushes one block of arbitrary bytes through the program's own parsers, with a function for each
 * kind of input and a table of names through which callers find them. Where a parse succeeds,
 * several functions go on to use the result, because a value that parses can still upset the code
 * behind it. Results are then dropped: a refusal is as good an outcome as a success. Requests
 * differ, as they go to a server that lives as long as the process, so one input can change what
 * the next one meets.
 */
#include "account/ProfileSeal.h"
#include "carmodel/looks/CarSharedConfig.h"
#include "data/Database.h"
#include "data/records/EconomyRecords.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "data/tuning/Tuning.h"
#include "data/updates/ContentCache.h"
#include "data/updates/ContentChecks.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "engine/render/Texture.h"
#include "engine/ui/text/TextLayout.h"
#include "engine/web/Web.h"
#include "foundation/Lzf.h"
#include "foundation/XMLHelpers.h"
#include "fuzz/Readers.h"
#include "multiplayer/RestMultiplayer.h"
#include "persistence/Protocol.h"
#include "persistence/SaveDataManager.h"
#include "persistence/server/GameErrors.h"
#include "persistence/spare/Answers.h"
#include "race/ghosts/GhostData.h"
#include "server/GameServer.h"
#include "server/http/Forms.h"
#include "timedevents/TimedEvent.h"
#include "track/level/LevelData.h"
#include "track/road/TrackData.h"
#include "vehicle/CarDesc.h"
#include <stdlib.h>

namespace
{
// The same bytes take three independent ways, so a refusal by the first does not keep them from
// the other two.
void ReadProfile(std::string_view bytes)
{
    if (const std::optional<SaveRecords> records = SaveDataManager::ReadJsonSerializedData(bytes))
        SaveDataManager::GetJsonSerializedData(*records);
    SaveDataManager::ReadWholeProfile(bytes);
    ProfileSeal().IsOn(bytes);
}

// FaultOf sees only a table that Overwrite has accepted; the error text is not used.
template<class Record>
void ReadDownloadedTable(std::string_view bytes)
{
    BaseSchema<Record> table;
    std::string error;
    if (table.Overwrite(bytes, error))
        FaultOf(table);
}

void ReadDownloadedTables(std::string_view bytes)
{
    ReadDownloadedTable<StageMetaVask>(bytes);
    ReadDownloadedTable<RaceChainMetaVask>(bytes);
    ReadDownloadedTable<StoreItemMetaVask>(bytes);
}

void ReadDownloadedRoad(std::string_view bytes)
{
    TrackData road;
    std::string error;
    road.Overwrite(bytes, error);
}

void ReadDownloadedXml(std::string_view bytes)
{
    // The parameter has no name because it only carries the type: each call below passes a default
    // object, and a new one is loaded from the bytes.
    const auto read = [bytes]<class T>(T)
    {
        // Malformed XML ends in XmlError, which is caught for each type so that the next type
        // still gets its turn. Any other exception escapes.
        try
        {
            T object = XMLHelpers::LoadXMLData<T>(bytes);
            // Compiled only for types that have the member, or for which FaultOf exists.
            if constexpr (requires { object.Reverse(); })
                object.Reverse();
            if constexpr (requires { FaultOf(object); })
                FaultOf(object);
        }
        catch (const XmlError&)
        {
        }
    };
    read(LimitedTrack::LevelData());
    read(CarDesc());
    read(GlobalParams());
    read(TuningData());
}

void ReadDownloadedParts(std::string_view bytes)
{
    CarSharedConfig config;
    if (FromPlainJson(bytes, config))
        config.PostDeserialize();
}

void ReadDownloadedLanguage(std::string_view bytes)
{
    LanguageList list;
    if (!FromPlainJson(bytes, list))
        return;
    // One known text is the base on which the list is laid. Each tag of the list is then looked up
    // and formatted with a number and a word.
    LocDB texts({{"EN", {{"#ui_yes", "Yes"}}}});
    texts.ApplyLanguageList({&list, 1});
    for (const LanguageItem& item : list.items)
        FormatText(texts.GetString(item.tag), 5, "five");
}

void ReadContentCache(std::string_view bytes)
{
    ContentCache::Decode(bytes);
    LzfDecompress(bytes, 1 << 20);
}

void ReadServerAnswer(std::string_view bytes)
{
    GameErrors::ReadResult<ServerAuthenticationResponse>(bytes);
    GameErrors::ReadResult<ServerUserInfoResponce>(bytes);
    GameErrors::GetExceptionFromServerData(bytes);
    GameErrors::ForLog(bytes);
}

// The fold calls ReadResult once for each type, from left to right. Each set of types gives a
// plain function that fits the table below.
template<class... Results>
void ReadAnswers(std::string_view bytes)
{
    (GameErrors::ReadResult<Results>(bytes), ...);
}

void ReadGhost(std::string_view bytes)
{
    const std::optional<GhostData> ghost = GhostData::SerializeFromBytes(bytes, 3, RaceType::FreeRace);
    if (!ghost)
        return;
    // Starts before zero and steps about twenty times, so it also asks outside the span of a short
    // recording.
    for (float time = -1; time < 5; time += 0.3f)
    {
        ghost->position.ReadValue(time, {});
        ghost->rotation.ReadValue(time, {});
        ghost->rpm.ReadValue(time, 0);
    }
    ghost->SerializeToBytes(3, RaceType::FreeRace);
}

void ReadPicture(std::string_view bytes)
{
    DecodePicture(bytes, 1024);
}

void ReadRichText(std::string_view bytes)
{
    const TextStyle style{.smallestSize = 12, .overflow = TextOverflow::Ellipsis};
    LayOutText(ShapeText(bytes, style), style, {300, 80});
}

// A server with one player, who may ask several things: a line is a request's path, or a field of it such as "value=5".
struct RequestReader
{
    // The order of these members matters: the server needs the folder, and the token needs the
    // server. mkdtemp writes the final name into this same string, which the destructor uses
    // later.
    std::string folder = (std::filesystem::temp_directory_path() / "racing-requests-XXXXXX").string();
    std::vector<Routes::Route> routes = AllRoutes().routes;
    GameServer server{{.folder = mkdtemp(folder.data()), .clock = [] { return DateTime::From(2026, 5, 1); }, .waitsForDisk = false}};
    std::string token = GameErrors::ReadResult<ServerAuthenticationResponse>(
        Ask(Requests::AUTHENTICATION_GOOGLE, {{"googleIdToken", std::string(32, 'a')}})).value().svLoginToken;

    // The reader is a static, so this runs when the process exits normally; after a crash the
    // folder stays.
    ~RequestReader() { std::filesystem::remove_all(folder); }

    std::string Ask(const RequestRow& request, std::vector<WebField> form) const
    {
        WebRequest sent{.url = server.address() + std::string(request.path), .method = WebMethod::Post, .form = std::move(form)};
        if (request.isGet())
        {
            // A GET carries its fields in the address: a=1 and b=2 become "?a=1&b=2". Comparing
            // addresses finds the first field, so the loop must go by reference.
            for (const WebField& field : sent.form)
                sent.url += (&field == &sent.form[0] ? "?" : "&") + EscapeForAddress(field.name) + "=" + EscapeForAddress(field.value);
            sent.method = WebMethod::Get;
            sent.form.clear();
        }
        const WebCall call = SendAndWait(std::move(sent));
        Time::BeginFrame();
        RunWebAnswers();
        return call->body;
    }

    // A line with "/" in front closes the request so far and opens the next; other lines add
    // fields. With known paths, "/a", "value=5", "/b" sends /a with that field, then /b without
    // it. The fields of an unknown path are dropped.
    void Read(std::string_view bytes) const
    {
        const Routes::Route* route = nullptr;
        std::vector<WebField> form;
        // Sends what has been gathered, if its route is known, and begins a new form with the
        // token and a fresh id. The first call therefore only fills the form, and the one after
        // the loop sends the last request.
        const auto send = [&]
        {
            if (route)
                Ask(route->request, form);
            route = nullptr;
            form = {{Requests::FIELD_USER_TOKEN, token}, {Requests::FIELD_REQUEST_ID, RandomId()}};
        };
        send();
        while (!bytes.empty())
        {
            const std::string_view line = bytes.substr(0, bytes.find('\n'));
            // The last line may lack its newline; without the limit this would remove one
            // character too many.
            bytes.remove_prefix(std::min(line.size() + 1, bytes.size()));
            // Without "=" the whole line is the name and the value is empty. "value=5" splits at 5
            // into "value" and "5".
            const size_t equals = std::min(line.find('='), line.size());
            if (line.starts_with('/'))
            {
                send();
                const auto known = std::ranges::find(routes, line, [](const Routes::Route& one) { return one.request.path; });
                route = known == routes.end() ? nullptr : &*known;
            }
            else
                form.push_back({std::string(line.substr(0, equals)), std::string(line.substr(std::min(equals + 1, line.size())))});
        }
        send();
    }
};

void ReadSentForm(std::string_view bytes)
{
    FormFields fields;
    ReadForm("multipart/form-data; boundary=x", bytes, fields);
    ReadForm("", bytes, fields);
}

void ReadRequest(std::string_view bytes)
{
    static const RequestReader reader;
    reader.Read(bytes);
}
}

// The table is static, so a pointer to one of its rows stays valid, as the fuzzer's main program
// needs.
std::span<const OutsideReader> OutsideReaders()
{
    static constexpr OutsideReader readers[] = {
        {"profile", ReadProfile}, {"tables", ReadDownloadedTables}, {"road", ReadDownloadedRoad}, {"xml", ReadDownloadedXml},
        {"cache", ReadContentCache}, {"answer", ReadServerAnswer}, {"ghost", ReadGhost}, {"picture", ReadPicture},
        {"text", ReadRichText}, {"request", ReadRequest}, {"form", ReadSentForm}, {"parts", ReadDownloadedParts},
        {"language", ReadDownloadedLanguage},
        {"league", ReadAnswers<RestMpStateResult, RestMpEnterResult, RestMpLobbyResult, RestMpStartBattleResult, RestMpFinishBattleResult,
                               RestMpRatingsCurrentResult, RestMpRatingsTopResult, RestMpSeasonsChronologyResult>},
        {"event", ReadAnswers<TimedEvent, TimedEventMeta, TimedEventWrapper, RestTeRaceStartResult, RestTeRaceFinishResult, RestTeRaceSkipResult>},
    };
    return readers;
}
