#include <iostream>
#include <utility>
#include "host/Command.h"
#include "host/Json.h"
#include "host/PrintHost.h"
#include "host/PrinterCapabilities.h"

namespace {

template<class List, class Write>
void PrintJsonList(const char* key, const List& list, Write write) {
    std::cout << "  \"" << key << "\": [";
    const char* separator = "";
    for (std::size_t i = 0; i < list.size(); ++i) std::cout << std::exchange(separator, ", ") << write(i);
    std::cout << "],\n";
}

void PrintJson(const PrinterCapabilities& all) {
    const auto named = [](const std::vector<NamedValue>& list) {
        return
            [&list](std::size_t i) { return "{\"id\": " + std::to_string(list[i].value) + ", \"name\": " + QuoteJson(list[i].name) + "}"; };
    };
    std::cout << std::boolalpha << "{\n";
    PrintJsonList("papers", all.papers, [&](std::size_t i) {
        return "{\"id\": " + std::to_string(all.papers[i].value) + ", \"name\": " + QuoteJson(all.papers[i].name) +
               ", \"width_mm\": " + Millimetres(all.paperSizes[i].x) + ", \"height_mm\": " + Millimetres(all.paperSizes[i].y) + "}";
    });
    PrintJsonList("sources", all.sources, named(all.sources));
    PrintJsonList("bins", all.outputBins, [&](std::size_t i) { return QuoteJson(all.outputBins[i]); });
    PrintJsonList("media_types", all.mediaTypes, named(all.mediaTypes));
    PrintJsonList("resolutions", all.resolutions, [&](std::size_t i) {
        return "[" + std::to_string(all.resolutions[i].x) + ", " + std::to_string(all.resolutions[i].y) + "]";
    });
    std::cout << "  \"duplex\": " << all.duplex << ",\n  \"color\": " << all.color << ",\n  \"collate\": " << all.collate
              << ",\n  \"max_copies\": " << all.maxCopies << ",\n  \"extra\": " << all.extra << ",\n  \"size\": " << all.size << "\n}\n";
}

void Run(const Arguments& arguments) {
    const PrintHost printHost(arguments.root, PrintHost::Root::OnlyRead);
    PrinterDriver driver(arguments.operands[0]);
    const PrinterCapabilities all = AskCapabilities(driver);
    arguments.options.contains("json") ? PrintJson(all) : PrintCapabilities(all, PaperSizes::Told);
}

}   // namespace

extern const Command capabilitiesCommand{
    .name = "capabilities",
    .operands = "PRINTER",
    .summary = "Tell what a printer can do",
    .details = "",
    .options = {{"json", nullptr, "the same for programs, as JSON"}},
    .run = Run,
};
