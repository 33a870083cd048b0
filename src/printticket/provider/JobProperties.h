// What tickets and capabilities tell about the printer and its user beside the settings.
#pragma once
#include "printticket/provider/Keywords.h"

struct JobProperty {
    XmlName name, type;
    std::optional<std::u16string> (*getText)(const Settings&);   // nothing: not to be written
};
extern const std::span<const JobProperty> JOB_PROPERTIES;
const JobProperty* FindJobProperty(XmlName name);
