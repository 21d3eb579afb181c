// Players as the lists and the race know them, and the rule for their names.
#include "core/Service.h"
#include "data/records/CarRecords.h"
#include "driving/CarUtils.h"
#include "driving/RacerCar.h"
#include "engine/Hash.h"
#include "engine/Utf8.h"
#include "foundation/Texts.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "multiplayer/MultiplayerManager.h"

// How many 16-bit units the letter takes that begins with this byte of UTF-8; 0 for a byte inside a letter.
static int NameUnitsOf(unsigned char byte)
{
    // The Cyrillic letter Я is the bytes D0 AF and counts 1 + 0; a character beyond U+FFFF begins
    // with F0 or higher and counts 2, as a surrogate pair does.
    return (byte & 0xc0) == 0x80 ? 0 : byte >= 0xf0 ? 2 : 1;
}

// Letters and signs that the game's typefaces have, without marks that would climb out of a row.
static constexpr struct { char32_t first, last; } shownInNames[] = {
    {0x20, 0x7E}, {0xA1, 0xAC}, {0xAE, 0x2AF}, {0x1E00, 0x1EFF},       // Latin
    {0x386, 0x386}, {0x388, 0x38A}, {0x38C, 0x38C}, {0x38E, 0x3A1}, {0x3A3, 0x3CE}, {0x400, 0x482}, {0x48A, 0x52F},    // Greek, Cyrillic
    {0x2010, 0x2027}, {0x20A0, 0x20BF}, {0x2116, 0x2116}, {0x2122, 0x2122}, {0x2600, 0x26FF},                          // €, №, ™, ★
};

// One character outside the ranges is enough to refuse the name. The gaps are meant: the soft
// hyphen 0xAD falls between two ranges, and combining marks from 0x300 are in none. An empty name
// passes here and is left to the length check.
bool MultiplayerUtils::CanBeShown(std::string_view nickname)
{
    while (!nickname.empty())
    {
        const Utf8Character next = FirstCharacter(nickname);
        if (std::ranges::none_of(shownInNames, [&](const auto& range) { return range.first <= next.code && next.code <= range.last; }))
            return false;
        nickname.remove_prefix(next.bytes);
    }
    return true;
}

bool MultiplayerUtils::IsValidName(std::string_view nickname)
{
    const MultiplayerTuning::MultiplayerParams& params = MultiplayerManager::multiplayerParams();
    // Counted in 16-bit units, not bytes, so ten Cyrillic letters are 10 and not 20. Both limits
    // are themselves allowed.
    int length = 0;
    for (const unsigned char byte : nickname)
        length += NameUnitsOf(byte);
    return CanBeShown(nickname) && length >= params.nicknameMinLength && length <= params.nicknameMaxLength && !nickname.starts_with(' ') &&
           nickname.find_first_of(params.nicknameDisableSymbols) == nickname.npos;
}

// Anybody

int MpPlayerInfoBase::carId() const
{
    // A car id that is no number becomes 0.
    return TryParseInt(carStringId).value_or(0);
}

std::string MpPlayerInfoBase::carName() const
{
    return CarUtils::GetCarName(carId());
}

std::string MpPlayerInfoBase::GetCarRatingString() const
{
    if (carRating > 0)
        return std::to_string(carRating);
    const PlayerCarMetaVask* car = CarUtils::GetCarMetaVask(carId());
    // Without a known rating one is made up from the car's base rating and 0 to 99 from the name,
    // so the same player shows the same figure each time. Base 250 and a hash ending in 34 give
    // "284+"; the plus marks it as an estimate.
    return fmt::format("{}+", (car ? car->baseRating : 0) + int(TextHash(name) % 100));
}

std::string MpPlayerInfoBase::GetShortName() const
{
    return GetShortName(MultiplayerManager::multiplayerParams().nicknameShortLength);
}

std::string MpPlayerInfoBase::GetShortName(int maxLength) const
{
    int length = 0;
    // Only a letter's first byte adds to the length, so the cut falls between letters. With a
    // limit of 3, "Юлия" passes it at byte 6 and becomes "Юли.."; the dots come on top of the
    // limit. A limit of 0 or less leaves the name whole.
    for (size_t i = 0; i < name.size() && maxLength > 0; ++i)
        if ((length += NameUnitsOf(name[i])) > maxLength)
            return name.substr(0, i) + "..";
    return name;
}

int MpPlayerInfoBase::positionDiff() const
{
    return Service<MultiplayerManager>().GetPlayerEnterDiffPosition(*this);
}

void MpPlayerInfoBase::LoadAvatar(OnAvatar onLoaded, Ref<SceneObject> spinner) const
{
    // With a picture at hand or no address to load from, the callback runs at once, possibly with
    // null, and the spinner is not touched.
    if (avatarSprite() || iconUrl.empty())
        return onLoaded ? onLoaded(avatarSprite()) : void();
    if (spinner)
        spinner->SetActive(true);
    // The lambda holds a copy, because the list entry may be gone when the picture arrives; the
    // copy still shares its m_avatar with the original.
    MultiplayerAvatars::LoadAvatarWithCaching(iconUrl, [record = *this, onLoaded, spinner](SpriteRef loaded)
    {
        const SpriteRef sprite = loaded ? loaded : MultiplayerAvatars::GetFakeAvatarSprite(record.playerId);
        if (onLoaded)
            onLoaded(sprite);
        const MpUserProfile& profile = Service<MultiplayerManager>().playerProfile();
        // The profile's own picture waits for the check of the address below, so a late answer for
        // an old address cannot replace a newer choice.
        const bool isOfProfile = record.m_avatar == profile.m_avatar;
        if (!isOfProfile)
            record.SetAvatar(sprite);
        if (record.isPlayer && record.iconUrl == profile.iconUrl)      // else he has chosen another meanwhile
            profile.SetAvatar(sprite);
        if (spinner)
            spinner->SetActive(false);
    });
}

// A racer

MpRacerInfo::MpRacerInfo(const MpPlayerInfoBase& player, RestMpGhost ghost) : MpPlayerInfoBase(player), restGhost(std::move(ghost))
{
    racePosition = 0;
}

void MpRacerInfo::StartRace(RacerCar& car)
{
    racerCar = car;
    if (isPlayer)
        lastTime = 0;
}

void MpRacerInfo::EndRace()
{
    // Read before the car is let go.
    lastTime = GetCurrentRaceLastTime();
    racerCar = nullptr;
}

void MpRacerInfo::SetCurrentRaceInfo(int position, std::optional<float> time)
{
    racePosition = position;
    // Without a new time the last one stays.
    lastTime = time.value_or(lastTime);
}
