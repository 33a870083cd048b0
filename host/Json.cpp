#include "host/Json.h"
#include <iomanip>
#include <sstream>

std::string QuoteJson(const std::string& text) {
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
