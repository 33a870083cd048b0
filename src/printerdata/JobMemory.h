// What the first event of a job leaves for the later ones. It stays with the thread's object of the printer, so that jobs of several
// printers and threads don't get each other's settings.
#pragma once
#include <optional>
#include "api/PrinterSetup.h"
#include "common/Secrets.h"

struct JobMemory {
    struct Settings {
        bool bManualDuplex = false, bBooklet = false, bPreview = false;
        WORD nColorMode = 0;
    };
    std::optional<Settings> settings;
    std::optional<PRINTER_SETUP> setup;         // with the login that the job was made with
    std::optional<SHORT> nApplicationQuality;   // of a program that loses it when it resets the device context

    ~JobMemory() {
        if (setup) WipeMemory(&*setup, sizeof *setup);
    }
};
