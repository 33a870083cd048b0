/*
 * Checks how IsColourDevice settles between sources that may disagree. Each row pairs a device
 * with the expected answer, and the whole table runs once in English and once in German. What the
 * device tells outweighs the model list, and the list outweighs the stored type text.
 */
#include "universal/search/DeviceColour.h"
#include "tests/universal/UniversalPrinter.h"

namespace {

class DeviceColour : public UniversalPrinter {};

TEST_F(DeviceColour, IsToldByTheDeviceThenByTheListThenByWhatWasStored) {
    constexpr WCHAR SILENT[] = u"10.0.0.13";
    // The same stored colour text gives false for a device that answers and true for a silent one,
    // so it counts when nothing better is known.
    const struct {
        const char* what;
        NetworkDevice device;
        bool bColour;
    } cases[] = {
        {"asked before", {.address = u"10.0.0.22", .colour = true}, true},
        {"black and white, remembered without details", {.address = u"10.0.0.22", .model = u"DX 4030"}, false},
        {"colour, remembered as another model", {.address = u"10.0.0.21", .model = u"DX 4030"}, true},
        {"tells little, listed as colour", {.address = u"10.0.0.22", .model = u"DX 2540c"}, true},
        {"tells little, stored as colour", {.address = u"10.0.0.22", .model = u"Other", .type = u"Single-sided / Colour"}, false},
        {"silent, listed as black and white", {.address = SILENT, .model = u"DX 4030", .type = u"Single-sided / Colour"}, false},
        {"silent, listed as colour", {.address = SILENT, .model = u"DX 2540c"}, true},
        {"silent, stored in English", {.address = SILENT, .model = u"Other", .type = u"Single-sided / Colour"}, true},
        {"silent, stored in German", {.address = SILENT, .model = u"Other", .type = u"Einseitig / Farbe"}, true},
        {"silent, black and white in German", {.address = SILENT, .model = u"Other", .type = u"Einseitig / Schwarzwei\u00DF"}, false},
        {"silent and unknown", {.address = SILENT, .model = u"Other"}, false},
    };
    host::Settings().timeScale = 0.01;
    for (const LANGID language : {ENGLISH, GERMAN}) {
        // Stored text may come from either language, so German text must be understood while
        // English is spoken and the other way round.
        Speak(language);
        for (const auto& [what, device, bColour] : cases)
            EXPECT_EQ(IsColourDevice(GetPrinter(), device), bColour) << what << " " << language;
    }
}

}   // namespace
