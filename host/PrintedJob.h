// A program that prints a document, and the renderer behind the driver: both played by this host, which tells what they exchange.
#pragma once
#include <string>
#include <vector>
#include "host/PrinterDriver.h"

struct PrintedJob {
    bool started = false;
    std::vector<std::string> steps;     // what happened, in words and in order
    std::string user;                   // whom print management knows; empty: nobody asked
    std::vector<std::string> charged;   // to whom, by the job's ticket: its login, its account
    std::vector<BYTE> settings;         // as the renderer has them
    std::vector<BYTE> watermark;        // its outline: points, then their types
};

// The driver must let the job start for the rest to happen. Plug-ins may change the settings.
PrintedJob PrintDocument(PrinterDriver& driver, DeviceMode& settings, const std::string& document, int pages);
