/*
 * Describes the multiplayer settings by field name. MpCarDrawings comes before MultiplayerParams,
 * which holds a vector of it, and the outer group comes last.
 */
#include "data/tuning/MultiplayerTuning.h"
#include "engine/Describe.h"

DESCRIBE(MultiplayerTuning::MpCarDrawings, FIELD(carId), FIELD(count), FIELD(subLeagueIndex));
// The names follow the header's spelling exactly, loadGhostAttemps included, so a rename has to
// reach both places.
DESCRIBE(MultiplayerTuning::MultiplayerParams, FIELD(carDrawings), FIELD(requestGetStateTimeoutSeconds),
         FIELD(maxOpponentsCount), FIELD(loadGhostAttemps), FIELD(nicknameShortLength), FIELD(numberOfPredefinedAvatars),
         FIELD(connectAttempts), FIELD(fbLoginAttempts), FIELD(nicknameMinLength), FIELD(nicknameMaxLength),
         FIELD(nicknameDisableSymbols), FIELD(emptyGhostBytesLength), FIELD(nicknameShowInRace),
         FIELD(chronologyMaxTopPlayersCount), FIELD(ratingsCurrentPlayersCountBefore), FIELD(ratingsCurrentPlayersCountAfter),
         FIELD(ratingsCurrentPlayerFocusOffset), FIELD(ratingsTopCount));
DESCRIBE(MultiplayerTuning, FIELD(multiplayer));
