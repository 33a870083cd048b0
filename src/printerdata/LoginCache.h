// The last sign-in at the print-management server, kept with the user so that printing goes on when the server can't be reached.
#pragma once
#include "api/PrivateBlocks.h"
#include "api/QvpmClient.h"
#include "printerdata/CPrinterData.h"

void SaveTPHCachedInfoToRegistry(CPrinterData* pPrinterData, QvpmClient* pClient, BYTE bLoginMode);

// Accepts what the user typed into the client's dialog when it is what he signed in with before, and gives the settings the
// policies of that time. Tells the user why not. What he typed is forgotten in any case.
BOOL LoadTPHCachedInfoFromRegistry(CPrinterData* pPrinterData, PD_MAIN* pMain, BYTE bLoginMode);
// Corrects settings by what the server forced upon them, once more: the policies of that time are in their main block.
void ApplyCachedPolicies(CPrinterData& printer, DEVMODEW* pDevMode);
void ForgetTypedLogin(CPrinterData* pPrinterData);
