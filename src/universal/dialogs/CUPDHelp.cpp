#include "universal/dialogs/CUPDHelp.h"
#include <algorithm>
#include "platform/windows.h"
#include "universal/dialogs/DialogNumbers.rh"

const char* FindHelpTopic(UniversalHelp help, int nControl) {
    constexpr int DETAILS[] = {IDC_PORT_OR_ADDRESS, IDC_DETAILS, IDC_HOST_NAME, IDC_MODEL, IDC_CONTACT,
                               IDC_LOCATION,        IDC_SERIAL,  IDC_TYPE,      IDC_STATUS};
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
    if (nControl == IDC_NAVIGATION) return topics.szNavigation;
    return nControl == IDC_NETWORK_SETTINGS || nControl == IDC_NETWORK_FRAME ? topics.szNetwork : topics.szOther;
}
