#include "SnmpLibrary.h"
#include <dlfcn.h>
#include <clocale>
#include <string>

namespace {

// The library keeps what it has once set up, also for the next module that loads it, and can't be set up twice.
void KeepLoaded() {
    Dl_info info;
    if (dladdr(reinterpret_cast<void*>(&init_snmp), &info)) dlopen(info.dli_fname, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
}

void Start() {
    KeepLoaded();
    for (const int nSwitch : {NETSNMP_DS_LIB_DONT_READ_CONFIGS, NETSNMP_DS_LIB_DONT_PERSIST_STATE})
        netsnmp_ds_set_boolean(NETSNMP_DS_LIBRARY_ID, nSwitch, 1);
    // It would still look for certificates, and make folders for them.
    set_configuration_directory("/dev/null");
    set_persistent_directory("/dev/null");
    netsnmp_set_mib_directory("");
    char noMibs[] = "mibs :";
    netsnmp_config_remember(noMibs);
    snmp_disable_log();
    const std::string locale = std::setlocale(LC_CTYPE, nullptr);
    init_snmp("discovery");
    std::setlocale(LC_CTYPE, locale.c_str());   // the program's own, which the library changes
}

}   // namespace

std::unique_lock<std::mutex> LockSnmpLibrary() {
    static std::mutex lock;
    static bool isStarted = false;
    std::unique_lock guard(lock);
    if (!isStarted) Start();
    isStarted = true;
    return guard;
}
