// The failover cluster that a print server may belong to. Its driver files lie in a folder of the cluster's own.
#pragma once
#include <string>
#include "platform/base.h"

enum class ClusterState { None, Member, AccessDenied };   // AccessDenied: perhaps a member, but not for this user
ClusterState GetClusterState();                           // of this computer

// The id of the spooler that a driver file belongs to; empty when no spooler of the cluster has it.
std::u16string FindClusterSpooler(const WCHAR* szDriverPath);
