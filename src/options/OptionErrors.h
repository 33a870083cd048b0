// What became of an option that was set or asked for: GetDriverLastError answers these codes.
#pragma once
#include "platform/types.h"

enum OptionError : DWORD {
    OPTERR_NONE = 0,            // done
    OPTERR_READ = 1,            // a printer-data value could not be read
    OPTERR_NO_ITEM = 2,         // item or model record missing; a step failed
    OPTERR_UNSUPPORTED = 3,     // not offered this way, or not by the model
    OPTERR_ARGUMENT = 4,        // missing pointer, value out of range, malformed text or record, buffer too small
    OPTERR_NOT_READY = 5,       // the object lacks DEVMODE, block, setup, model data, handle or owner
    OPTERR_MEMORY = 6,          // out of memory
    OPTERR_WRITE = 7,           // a value could not be written or deleted
    OPTERR_VALUE = 8,           // value or mode not accepted; custom-paper list full, unreadable or name taken
    OPTERR_NO_HEADER = 10,      // model header or needed record missing
    OPTERR_MODEL = 11,          // not supported by the model
    OPTERR_DUPLICATE = 12,      // a list holds a key twice
    OPTERR_CONFLICT = 13,       // conflicts with another current setting
    OPTERR_NO_DEVICE = 14,      // output bin, device option or component missing
    OPTERR_TOO_LONG = 15,       // address or password too long
    OPTERR_INCONSISTENT = 16,   // stored state has no answer
    OPTERR_NO_RIGHT = 17,       // the caller may not write the printer's data
    OPTERR_MEMORY_SIZE = 19,    // installed memory does not allow it
    OPTERR_NO_TABLE = 20,       // nothing to answer from: no sources, bin not in the table, unknown stored kind, colour mode not two-colour
    OPTERR_DRIVER_VERSION = 21,       // driver version not above 6.2.0.0
    OPTERR_NO_HEADER_FOLD = 22,       // model header missing (folds)
    OPTERR_NO_OBJECT = 100,           // no object (flat functions only)
    OPTERR_ADMIN_LOCKED = 101,        // administrator settings locked
    OPTERR_PDL = 102,                 // PDL not offered by the model, or raster mode with another PDL
    OPTERR_GUI_LOCKED = 103,          // feature locked
    OPTERR_PDL_RECORD = 105,          // PDL option record too small
    OPTERR_RESOURCES = 106,           // resource modules could not be loaded
    OPTERR_ACCOUNT = 107,             // account code or name invalid
    OPTERR_NO_ACCOUNTS = 109,         // no readable account list; login list unreadable on adding
    OPTERR_ACCOUNT_NOT_FOUND = 110,   // account not in the list
    OPTERR_LOGIN_ID = 111,            // login ID invalid
    OPTERR_LOGIN_PASSWORD = 112,      // login password invalid
    OPTERR_LOGIN_USER = 113,          // user name of a login too long
    OPTERR_NO_LOGINS = 114,           // no readable login list
    OPTERR_LOGIN_NOT_FOUND = 115,     // login not in the list
    OPTERR_NO_BOXES = 120,            // no readable box list
    OPTERR_BOX_NOT_FOUND = 121,       // box not in the list
    OPTERR_NO_OPTION = 123,           // device option index past the list
    OPTERR_RESOURCE_DLL = 124,        // recorded by LoadResourceDlls, before 106
    OPTERR_SNMP = 125,                // SNMP settings not offered
    OPTERR_NO_RAM_DISK = 126,         // RAM disk not installed
    OPTERR_NO_PDL_OPTIONS = 127,      // this PDL has no options
    OPTERR_TABS = 128,                // the tab list could not be opened
    OPTERR_NO_CUSTOM_TABS = 129,      // tab paper is not the custom kind
    OPTERR_USER_NAMES = 132,          // too many user names
    OPTERR_BIN_MISSING = 133,         // selected output bin not installed
    OPTERR_NO_BIN_RECORD = 134,       // no record of the selected output bin
    OPTERR_NOT_AVAILABLE = 135,       // not available for the model or with this PDL
    OPTERR_BLACK_TEXT = 136,          // black text not with two-colour mode
};
