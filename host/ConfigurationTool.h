// Plays the maker's program that asks a device for its trays, outputs and memory, and leaves the answers in the registry.
#pragma once

void PlayConfigurationTool();   // from now on, whenever a driver starts it
