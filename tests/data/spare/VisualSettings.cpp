// A car's look as a value: paints, parts and vinyls.
#include "data/spare/CarSharedMeta.h"
#include "foundation/Lists.h"
#include "foundation/RecordJson.h"
#include <doctest/doctest.h>

TEST_CASE("stored paints keep their category, their part and their colour on the way in and out")
{
    // The parts are given by name and the values as strings; the rear wheel's paint has a mixed
    // colour and no id, and there is no smoke paint at all.
    const std::string text = R"({
        "bodyPaints":[{"id":"4", "part":"Bonnet", "materialId":"2", "__class":"BodyPaintHolder"}],
        "rearWheelPaints":[{"part":"RimRear", "hsb":{"h":"0.5"}, "__class":"WheelCustomPaintHolder"}],
        "glassPaint":{"id":"7", "materialId":"1", "__class":"GlassPaintHolder"},
        "vinylLayers":[{"m_rawId":"9", "m_isSymmetry":"True", "m_angle":"45"}]})";
    const std::string written = JSON::Serialize(JSON::Parse<VisualSettings>(text).value());
    // The text had the short name of the class, but the written one has the long form, which the
    // next reading must understand too.
    CHECK(written.find("VisualSettings+WheelCustomPaintHolder") != written.npos);

    const VisualSettings look = JSON::Parse<VisualSettings>(written).value();
    // The values are the category, the part, the material and the id, in this order.
    CHECK(look.GetBodyPaint(BodyPartType::Bonnet)->Equals({PaintCategory::Body, int(BodyPartType::Bonnet), 2, 4}));
    CHECK(look.GetBodyPaint(BodyPartType::Bonnet)->materialName() == "Matte");
    CHECK(look.GetWheelPaint(WheelPaintPart::RimRear)->hsb.value().h == 0.5f);
    CHECK(look.glassPaint.value().material() == CarPaintType::Pearlescent);
    // A paint that was missing stays missing through both readings and is not replaced by a
    // default one.
    CHECK(!look.smokePaint);
    CHECK(look.vinylLayers == std::vector<VinylLayer>{{.rawId = 9, .isSymmetry = true, .angle = 45}});
}

TEST_CASE("which paints differ from those that the car has")
{
    using enum PaintCategory;
    const int roof = int(BodyPartType::Roof), rearRim = int(WheelPaintPart::RimRear);
    VisualSettings car;
    car.SetBodyPaint({Body, roof, 0, 3});
    car.SetBodyPaint({Body, roof, 1, 4});              // in place of the first
    car.SetWheelPaint({Wheel, rearRim, 0, 5});
    // The car has material 1 and paint 4 on its roof. A difference in one of these is enough, and
    // so is a part that has no paint yet, or a mixed colour on top of the same id.
    const struct { const char* name; PaintHolder paint; bool differs; } cases[] = {
        {"the same",              {Body, roof, 1, 4},                    false},
        {"another from the list", {Body, roof, 1, 5},                    true},
        {"another material",      {Body, roof, 0, 4},                    true},
        {"a bare part",           {Body, 0, 1, 4},                       true},
        {"a mixed colour",        {Body, roof, 1, 4, HSBColor(1, 1, 1)}, true},
        {"the same on a wheel",   {Wheel, rearRim, 0, 5},                false},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        CHECK(car.GetIsDifferentPaint(c.paint) == c.differs);
        // Painted on a copy, so that every case starts from the same car.
        VisualSettings repainted = car.Copy();
        c.paint.category == Body ? repainted.SetBodyPaint(c.paint) : repainted.SetWheelPaint(c.paint);
        // One paint was set, so there is one difference or none; the paints left alone must not be
        // listed.
        CHECK(repainted.GetDifferentPaints(car).size() == size_t(c.differs));
    }
    // The fourth component of a colour does not count, while a hue of 0.1 against 0.2 does.
    CHECK(!IsDifferentPaints({.hsb = HSBColor(0.1f, 1, 1, 1)}, {.hsb = HSBColor(0.1f, 1, 1, 0)}));
    CHECK(IsDifferentPaints({.hsb = HSBColor(0.1f, 1, 1)}, {.hsb = HSBColor(0.2f, 1, 1)}));
}

TEST_CASE("vinyls move without loss, and the last one takes the list with it")
{
    VisualSettings look;
    for (const int id : {1, 2, 3})
        look.AddVinylLayer({.rawId = id});
    // Reads the list anew at each call, and needs one to be there.
    const auto order = [&] { return Map(look.vinylLayers.value(), [](const VinylLayer& layer) { return layer.rawId; }); };
    // The layer is taken out first and then put in at the new index: 1, 2, 3 without the 1 is 2,
    // 3, and at index 2 the 1 comes last.
    look.MoveVinylLayer(0, 2);
    CHECK(order() == std::vector{2, 3, 1});
    look.MoveVinylLayer(1, 0);
    // Index 3 is past the end of three layers. The order checked next shows that the layer is not
    // taken out before the move is refused.
    CHECK_THROWS(look.MoveVinylLayer(0, 3));
    CHECK(order() == std::vector{3, 2, 1});

    look.RemoveAllVinylLayers([](const VinylLayer& layer) { return layer.rawId > 1; });
    CHECK(order() == std::vector{1});
    look.RemoveAllVinylLayers([](const VinylLayer&) { return true; });
    CHECK(!look.vinylLayers);
    // After a reset there is an empty list, whereas removing the last layer leaves no list;
    // order() relies on the difference.
    look.ResetVinyls();
    CHECK(order().empty());
}
