// Which page of the help belongs to a control of the universal driver's dialogs.
#pragma once

enum class UniversalHelp { RecentPrinters, Search, Favourites, Options, About };   // the page or dialog that is asked about

const char* FindHelpTopic(UniversalHelp help, int nControl);   // null for OK and Cancel, which explain themselves
