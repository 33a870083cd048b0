#include <functional>
#include <iomanip>
#include <iostream>
#include <sstream>
#include <utility>
#include "host/Command.h"
#include "host/PlatformText.h"
#include "host/PrintHost.h"
#include "host/TicketProvider.h"
#include "printticket/provider/PrintSchema.h"

namespace {

struct Capabilities {
    std::vector<NamedValue> papers, sources, mediaTypes;
    std::vector<POINT> paperSizes;   // of the papers in their order, in tenths of a millimetre
    std::vector<POINT> resolutions;
    std::vector<std::string> outputBins;
    bool duplex, color, collate, staple;
    DWORD maxCopies, extra, size;
};

// Programs have no question for output bins; the printer tells them with what it offers to print tickets.
std::vector<std::string> GetOutputBins(const PrinterDriver& driver) {
    const std::u16string prefixes = std::u16string(u"xmlns:psf='") + PSF_URI + u"' xmlns:psk='" + PSK_URI + u"'";
    const XmlDocumentPtr document = TicketProvider(driver).GetCapabilities();
    const auto set = [&](const char16_t* name, const std::u16string& text) {
        const BStr value(text);
        VARIANT variant{};
        variant.vt = VT_BSTR;
        variant.bstrVal = value.Get();
        document->setProperty(BStr(name).Get(), variant);
    };
    set(u"SelectionLanguage", u"XPath");
    set(u"SelectionNamespaces", prefixes);

    std::vector<std::string> names;
    ComPtr<IXMLDOMNode> name;
    for (int option = 1;; ++option) {
        const std::u16string path = u"/psf:PrintCapabilities/psf:Feature[@name='psk:PageOutputBin']/psf:Option[" +
                                    ToPlatform(std::to_string(option)) + u"]/psf:Property[@name='psk:DisplayName']";
        if (document->selectSingleNode(BStr(path).Get(), name.Out()) != S_OK) return names;
        BStr text;
        name->get_text(text.Out());
        names.push_back(ToUtf8(std::u16string(text.View())));
    }
}

Capabilities AskEverything(PrinterDriver& driver) {
    Capabilities all{.papers = driver.GetPapers(),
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

// ---- for people --------------------------------------------------------------------------------------------------------------
template<class List, class Name>
void PrintRow(const char* title, const List& list, Name name) {
    std::cout << std::left << std::setw(13) << title;
    const char* separator = "";
    for (const auto& entry : list) std::cout << std::exchange(separator, ", ") << name(entry);
    std::cout << "\n";
}

void PrintWords(const Capabilities& all) {
    const auto nameOf = [](const NamedValue& value) { return value.name; };
    std::vector<std::string> papers, can;
    for (std::size_t i = 0; i < all.papers.size(); ++i)
        papers.push_back(all.papers[i].name + " (" + Millimetres(all.paperSizes[i].x) + " x " + Millimetres(all.paperSizes[i].y) + " mm)");
    for (const auto& [does, word] :
         {std::pair{all.duplex, "print on both sides"}, {all.color, "print in colour"}, {all.collate, "collate"}, {all.staple, "staple"}})
        if (does) can.push_back(word);

    PrintRow("papers", papers, std::identity());
    PrintRow("sources", all.sources, nameOf);
    PrintRow("bins", all.outputBins, std::identity());
    if (!all.mediaTypes.empty()) PrintRow("media types", all.mediaTypes, nameOf);
    PrintRow("resolutions", all.resolutions, [](POINT dots) { return std::to_string(dots.x) + " x " + std::to_string(dots.y) + " dpi"; });
    PrintRow("can", can, std::identity());
    std::cout << std::setw(13) << "copies"
              << "up to " << all.maxCopies << "\n";
}

// ---- for programs ------------------------------------------------------------------------------------------------------------
std::string Quote(const std::string& text) {
    std::ostringstream json;
    json << '"';
    for (const char c : text) {
        if (c == '"' || c == '\\') json << '\\';
        if (static_cast<unsigned char>(c) < ' ')
            json << "\\u" << std::hex << std::setw(4) << std::setfill('0') << int{c};
        else
            json << c;
    }
    json << '"';
    return json.str();
}

template<class List, class Write>
void PrintJsonList(const char* key, const List& list, Write write) {
    std::cout << "  \"" << key << "\": [";
    const char* separator = "";
    for (std::size_t i = 0; i < list.size(); ++i) std::cout << std::exchange(separator, ", ") << write(i);
    std::cout << "],\n";
}

void PrintJson(const Capabilities& all) {
    const auto named = [](const std::vector<NamedValue>& list) {
        return [&list](std::size_t i) { return "{\"id\": " + std::to_string(list[i].value) + ", \"name\": " + Quote(list[i].name) + "}"; };
    };
    std::cout << std::boolalpha << "{\n";
    PrintJsonList("papers", all.papers, [&](std::size_t i) {
        return "{\"id\": " + std::to_string(all.papers[i].value) + ", \"name\": " + Quote(all.papers[i].name) +
               ", \"width_mm\": " + Millimetres(all.paperSizes[i].x) + ", \"height_mm\": " + Millimetres(all.paperSizes[i].y) + "}";
    });
    PrintJsonList("sources", all.sources, named(all.sources));
    PrintJsonList("bins", all.outputBins, [&](std::size_t i) { return Quote(all.outputBins[i]); });
    PrintJsonList("media_types", all.mediaTypes, named(all.mediaTypes));
    PrintJsonList("resolutions", all.resolutions, [&](std::size_t i) {
        return "[" + std::to_string(all.resolutions[i].x) + ", " + std::to_string(all.resolutions[i].y) + "]";
    });
    std::cout << "  \"duplex\": " << all.duplex << ",\n  \"color\": " << all.color << ",\n  \"collate\": " << all.collate
              << ",\n  \"max_copies\": " << all.maxCopies << ",\n  \"extra\": " << all.extra << ",\n  \"size\": " << all.size << "\n}\n";
}

void Run(const Arguments& arguments) {
    const PrintHost printHost(arguments.root);
    PrinterDriver driver(arguments.operands[0]);
    const Capabilities all = AskEverything(driver);
    arguments.options.contains("json") ? PrintJson(all) : PrintWords(all);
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
