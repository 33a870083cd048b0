#include "host/PrinterCapabilities.h"
#include <functional>
#include <iomanip>
#include <iostream>
#include <sstream>
#include "host/Listing.h"
#include "host/TicketProvider.h"

namespace {

// Programs have no question for output bins; the printer tells them with what it offers to print tickets.
std::vector<std::string> GetOutputBins(const PrinterDriver& driver) {
    const XmlDocumentPtr document = TicketProvider(driver).GetCapabilities();
    std::vector<std::string> names;
    for (;;) {
        const std::string option = "/psf:Option[not(@constrained) or @constrained='psk:None'][" + std::to_string(names.size() + 1) + "]";
        const std::string name =
            FindText(*document.Get(), "//psf:Feature[@name='psk:PageOutputBin']" + option + "/psf:Property[@name='psk:DisplayName']");
        if (name.empty()) return names;
        names.push_back(name);
    }
}

template<class List, class Describe>
void PrintRow(const char* title, const List& list, Describe describe) {
    std::vector<std::string> entries;
    for (const auto& entry : list) entries.push_back(describe(entry));
    if (!entries.empty()) PrintList(std::cout, title, 13, entries);
}

}   // namespace

PrinterCapabilities AskCapabilities(PrinterDriver& driver) {
    PrinterCapabilities all{.papers = driver.GetPapers(),
                            .sources = driver.GetSources(),
                            .mediaTypes = driver.GetMediaTypes(),
                            .paperSizes = driver.AskList<POINT>(DC_PAPERSIZE),
                            .resolutions = driver.AskList<POINT>(DC_ENUMRESOLUTIONS),
                            .outputBins = GetOutputBins(driver),
                            .duplex = driver.Ask(DC_DUPLEX) != 0,
                            .color = driver.Ask(DC_COLORDEVICE) != 0,
                            .collate = driver.Ask(DC_COLLATE) != 0,
                            .staple = driver.Ask(DC_STAPLE) != 0,
                            .maxCopies = driver.Ask(DC_COPIES),
                            .extra = driver.Ask(DC_EXTRA),
                            .size = driver.Ask(DC_SIZE)};
    if (all.papers.size() != all.paperSizes.size()) throw std::runtime_error("The driver's lists don't fit together.");
    return all;
}

std::string Millimetres(LONG tenths) {
    std::ostringstream text;
    text << std::fixed << std::setprecision(tenths % 10 ? 1 : 0) << tenths / 10.0;
    return text.str();
}

void PrintCapabilities(const PrinterCapabilities& all, PaperSizes sizes) {
    const auto nameOf = [](const NamedValue& value) { return value.name; };
    std::vector<std::string> papers, can;
    for (std::size_t i = 0; i < all.papers.size(); ++i) {
        const std::string size = " (" + Millimetres(all.paperSizes[i].x) + " x " + Millimetres(all.paperSizes[i].y) + " mm)";
        papers.push_back(all.papers[i].name + (sizes == PaperSizes::Told ? size : ""));
    }
    for (const auto& [does, word] :
         {std::pair{all.duplex, "print on both sides"}, {all.color, "print in colour"}, {all.collate, "collate"}, {all.staple, "staple"}})
        if (does) can.push_back(word);

    PrintRow("papers", papers, std::identity());
    PrintRow("sources", all.sources, nameOf);
    PrintRow("bins", all.outputBins, std::identity());
    PrintRow("media types", all.mediaTypes, nameOf);
    PrintRow("resolutions", all.resolutions, [](POINT dots) { return std::to_string(dots.x) + " x " + std::to_string(dots.y) + " dpi"; });
    PrintRow("can", can, std::identity());
    PrintList(std::cout, "copies", 13, {"up to " + std::to_string(all.maxCopies)});
}
