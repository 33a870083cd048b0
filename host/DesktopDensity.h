#pragma once

// Dots per inch, as the desktop tells its programs; 96 where it tells nothing. How dense the glass itself is makes no difference.
int ReadDesktopDensity();
