// The fonts of the desktop that dialogs ask for by name: free ones of this machine stand in for them.
#pragma once

void AddDesktopFonts();   // without such fonts, dialogs show no texts
