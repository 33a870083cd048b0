// What network printers are asked for, by object id, and some of the numbers that they answer with.
#pragma once

// ---- any printer ----
inline constexpr char OID_DESCRIPTION[] = ".1.3.6.1.2.1.25.3.2.1.3.1";
inline constexpr char OID_STATUS[] = ".1.3.6.1.2.1.25.3.5.1.1.1";
inline constexpr char OID_MEMORY[] = ".1.3.6.1.2.1.25.2.2.0";   // in kilobytes
inline constexpr char OID_CONTACT[] = ".1.3.6.1.2.1.1.4.0";
inline constexpr char OID_SYSTEM_NAME[] = ".1.3.6.1.2.1.1.5.0";
inline constexpr char OID_LOCATION[] = ".1.3.6.1.2.1.1.6.0";
inline constexpr char OID_SERIAL[] = ".1.3.6.1.2.1.43.5.1.1.17.1";

inline constexpr char OID_MEDIA_PATH2[] = ".1.3.6.1.2.1.43.13.4.1.9.1.2", OID_MEDIA_PATH3[] = ".1.3.6.1.2.1.43.13.4.1.9.1.3";
enum MediaPath { PATH_LONG_EDGE_DUPLEX = 3, PATH_SHORT_EDGE_DUPLEX = 4 };

inline constexpr char OID_SUPPLY3[] = ".1.3.6.1.2.1.43.11.1.1.5.1.3";   // beside black and the waste box
enum Supply { SUPPLY_TONER = 3, SUPPLY_TONER_CARTRIDGE = 21 };
constexpr bool IsColourSupply(long nSupply3) { return nSupply3 == SUPPLY_TONER || nSupply3 == SUPPLY_TONER_CARTRIDGE; }

// The names of the trays, each by its number from 1 on.
inline constexpr char OID_INPUT_TRAYS[] = ".1.3.6.1.2.1.43.8.2.1.13.1.", OID_OUTPUT_TRAYS[] = ".1.3.6.1.2.1.43.9.2.1.7.1.";

// ---- the maker's own ----
inline constexpr char OID_MAKER_MODEL[] = ".1.3.6.1.4.1.52147.43.5.1.1.1.1";
inline constexpr char OID_MAKER_SERIAL[] = ".1.3.6.1.4.1.52147.43.5.1.1.28.1";
inline constexpr char OID_MAKER_HOST_NAME[] = ".1.3.6.1.4.1.52147.40.10.1.1.5.1", OID_SECOND_HOST_NAME[] = ".1.3.6.1.4.1.52148.1.3.5.4.2.0";

// A disk, or memory that serves as one, is told by three numbers.
inline constexpr char OID_STORAGE1[] = ".1.3.6.1.4.1.52147.43.20.1.1.2.1.2", OID_STORAGE2[] = ".1.3.6.1.4.1.52147.43.20.1.1.3.1.2",
                      OID_STORAGE3[] = ".1.3.6.1.4.1.52147.43.20.1.1.4.1.2";
enum Storage2 { STORAGE2_RAM_DISK = 3, STORAGE2_HARD_DISK = 4 };
