// The current device mode, after plug-ins or the renderer could write into it where it lies.
#pragma once
#include "api/CApiPrinterData.h"
#include "common/Secrets.h"

// It has the sizes with which it was allocated again, whatever they made of them. Null when there is none.
DEVMODEW* ReclaimDevMode(CApiPrinterData& printer);

// What the settings were, to be put back over the current ones.
class SavedDevMode {
public:
    explicit SavedDevMode(CApiPrinterData& printer);
    void Restore(CApiPrinterData& printer) const;

private:
    SecretData m_devMode;
};
