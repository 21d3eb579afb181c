#include "track/seasons/Recipes.h"

DESCRIBE_ENUM(BodyShape, Prism, Ball);
DESCRIBE_ENUM(RoadSide, Right, Left, Both);
DESCRIBE_ENUM(RailKind, None, Guard, Parapet);
DESCRIBE(BodyRecipe, FIELD(shape), FIELD(size), FIELD(at), FIELD(turn), FIELD(top), FIELD(sides), FIELD(rough), FIELD(isSolid),
         FIELD(spin), FIELD(color));
DESCRIBE(ModelRecipe, FIELD(name), FIELD(seenAt), FIELD(bodies), FIELD(isLight), FIELD(category));
DESCRIBE(ThingRecipe, FIELD(model), FIELD(count), FIELD(inRow), FIELD(side), FIELD(across), FIELD(along),
         FIELD(size), FIELD(turn), FIELD(turnsFreely), FIELD(chance));
DESCRIBE(PieceRecipe, FIELD(name), FIELD(left), FIELD(right), FIELD(roughness), FIELD(leftRail), FIELD(rightRail), FIELD(isBridge),
         FIELD(water), FIELD(hasCommonThings), FIELD(things));
DESCRIBE(RoadRecipe, FIELD(lanes), FIELD(laneWidth), FIELD(middle), FIELD(shoulder), FIELD(asphalt), FIELD(shoulderColor),
         FIELD(line), FIELD(middleLine));
DESCRIBE(SeasonRecipe, FIELD(road), FIELD(groundAt), FIELD(groundHeights), FIELD(verge), FIELD(ground), FIELD(groundPatches),
         FIELD(rock), FIELD(rockBands), FIELD(water), FIELD(models), FIELD(commonThings), FIELD(pieces));
