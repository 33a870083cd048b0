#include "universal/dialogs/CUPDHelp.h"
#include <algorithm>
#include "platform/windows.h"

const char* FindHelpTopic(UniversalHelp help, int nControl) {
    constexpr int NAVIGATION = 1083, NETWORK_BUTTON = 1017, NETWORK_FRAME = 1061;
    constexpr int DETAILS[] = {1020, 1021, 1022, 1024, 1026, 1027, 1028, 1029, 1030};
    constexpr struct {
        const char *szDetails, *szNavigation, *szNetwork, *szOther;
    } TOPICS[] = {
        {"74073.html", "74323.html", "74424.html", "74424.html"},   // RecentPrinters
        {"74073.html", "74485.html", "74499.html", "74499.html"},   // Search
        {"74073.html", "74461.html", "74496.html", "74496.html"},   // Favourites
        {"74083.html", "74078.html", "74293.html", "74083.html"},   // Options
        {"66627.html", "66627.html", "66627.html", "66627.html"},   // About
    };
    const auto& topics = TOPICS[static_cast<int>(help)];
    if (nControl == IDOK || nControl == IDCANCEL) return nullptr;
    if (std::ranges::find(DETAILS, nControl) != std::end(DETAILS)) return topics.szDetails;
    if (nControl == NAVIGATION) return topics.szNavigation;
    return nControl == NETWORK_BUTTON || nControl == NETWORK_FRAME ? topics.szNetwork : topics.szOther;
}
