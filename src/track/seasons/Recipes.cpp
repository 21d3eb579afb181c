/*
 * Names the enumerators and fields of the season and road recipes for the engine's description
 * macros, so a field added to or renamed in a struct has to be followed here. Parts come before
 * what holds them: marks before signs, bodies before models, and things, strips and fields before
 * pieces, up to the whole season. Nothing is given a value or checked here; the defaults stand
 * with the structs.
 */
#include "track/seasons/Recipes.h"

DESCRIBE_ENUM(BodyShape, Prism, Ball, Panel, Arch, Turned);
DESCRIBE_ENUM(SeenFrom, Anywhere, Near, Far);
DESCRIBE_ENUM(Touched, AsDrawn, Stops, Falls, Runs);
DESCRIBE_ENUM(RoadSide, Right, Left, Both);
DESCRIBE_ENUM(RailKind, None, Guard, Parapet, Timber);
DESCRIBE(SignMark, FIELD(path), FIELD(disc), FIELD(text), FIELD(at), FIELD(height), FIELD(count), FIELD(rows),
         FIELD(step), FIELD(rowStep), FIELD(color), FIELD(isLit));
DESCRIBE(SignRecipe, FIELD(name), FIELD(width), FIELD(height), FIELD(wall), FIELD(isCut), FIELD(isCloth), FIELD(marks));
// `to`, `topColor` and `gable` are optional, so leaving one out is not the same as giving zeros.
DESCRIBE(BodyRecipe, FIELD(shape), FIELD(seen), FIELD(size), FIELD(at), FIELD(to), FIELD(turn), FIELD(top), FIELD(profile),
         FIELD(sides), FIELD(rough), FIELD(isOpen), FIELD(isSolid), FIELD(spin), FIELD(swing), FIELD(count), FIELD(rows),
         FIELD(step), FIELD(rowStep), FIELD(scatter), FIELD(isPaired), FIELD(color), FIELD(topColor), FIELD(gable), FIELD(sign),
         FIELD(glows), FIELD(lit));
DESCRIBE(ModelRecipe, FIELD(name), FIELD(seenAt), FIELD(nearAt), FIELD(isOverRoad), FIELD(isBent), FIELD(bodies), FIELD(touched),
         FIELD(isTree), FIELD(isLight), FIELD(nightLight), FIELD(nightLightAt), FIELD(smoke), FIELD(smokeAt), FIELD(category));
DESCRIBE(ModelRecipes, FIELD(signs), FIELD(models));
DESCRIBE(ThingRecipe, FIELD(model), FIELD(count), FIELD(inRow), FIELD(side), FIELD(across), FIELD(along),
         FIELD(size), FIELD(turn), FIELD(turnsFreely), FIELD(chance), FIELD(variant), FIELD(tints));
DESCRIBE(StripRecipe, FIELD(side), FIELD(from), FIELD(to), FIELD(steps), FIELD(count), FIELD(step), FIELD(outline), FIELD(rough),
         FIELD(sag), FIELD(isPlanted), FIELD(isSolid), FIELD(color), FIELD(topColor));
DESCRIBE(FieldRecipe, FIELD(side), FIELD(across), FIELD(along), FIELD(isPaved), FIELD(color));
DESCRIBE(GrassRecipe, FIELD(count), FIELD(blades), FIELD(across), FIELD(height), FIELD(width), FIELD(color), FIELD(topColor));
DESCRIBE(PieceRecipe, FIELD(name), FIELD(left), FIELD(right), FIELD(goesOnBefore), FIELD(goesOnAfter), FIELD(roughness),
         FIELD(leftRail), FIELD(rightRail), FIELD(isBridge), FIELD(water), FIELD(hasCommonThings), FIELD(useAsBackSegment),
         FIELD(things), FIELD(strips), FIELD(fields));
// Edge(), LanesBegin() and the like are worked out from these. With the defaults the edge lies at
// (3.5 * 6 + 0.8) / 2 + 1.6 = 12.5 m, the same as drawnForEdge.
DESCRIBE(RoadRecipe, FIELD(lanes), FIELD(lanesBack), FIELD(laneWidth), FIELD(middle), FIELD(shoulder), FIELD(hasFastLane),
         FIELD(asphalt), FIELD(shoulderColor), FIELD(line), FIELD(middleLine), FIELD(middleColor), FIELD(middleGround),
         FIELD(middleHedge), FIELD(rail));
DESCRIBE(RoadRecipes, FIELD(roads));
// BASE brings in the signs and models. `road` is the one member left out, because the level
// chooses it and it is no part of a stored season.
DESCRIBE(SeasonRecipe, BASE(ModelRecipes), FIELD(modelsFrom), FIELD(groundAt), FIELD(groundHeights), FIELD(rimAt),
         FIELD(rimHeights), FIELD(rightHeights), FIELD(verge), FIELD(ground), FIELD(groundPatches), FIELD(rim), FIELD(rock),
         FIELD(rockBands), FIELD(water), FIELD(deepWater), FIELD(strata), FIELD(stratum), FIELD(hasRockColumns),
         FIELD(grass), FIELD(commonThings), FIELD(commonStrips), FIELD(roadside), FIELD(language), FIELD(pieces));
