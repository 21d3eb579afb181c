/*
 * Converts ratings to plain JSON and back; unparsable text or stars outside 0 to 5, such as 7,
 * give a default rating.
 */
#include "services/AppRatingData.h"
#include "engine/PlainJson.h"

DESCRIBE(AppRatingData, FIELD(version), FIELD(rating), FIELD(userResponse));
DESCRIBE(RestAppRatingResult, FIELD(ratingBinary));

std::string AppRatingData::GetBinaryData() const
{
    return ToPlainJson(*this);
}

AppRatingData RestAppRatingResult::data() const
{
    AppRatingData read;
    return FromPlainJson(ratingBinary, read) && read.rating >= 0 && read.rating <= 5 ? read : AppRatingData();
}
