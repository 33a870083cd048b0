// The SNMP library, started for use inside a program that isn't ours: without files, messages and lasting traces.
#pragma once
#include <net-snmp/net-snmp-config.h>
#include <net-snmp/net-snmp-includes.h>
#include <mutex>

std::unique_lock<std::mutex> LockSnmpLibrary();   // starts it, too
