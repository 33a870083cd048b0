// The texts on the pages of the property sheets, by their numbers. They stand in samples/modules/strings/.
#pragma once
#include "platform/types.h"

enum SheetText : WORD {
    // ---- titles, which are also the pages' ids ----
    TEXT_PAGE_GENERAL = 5999,
    TEXT_PAGE_PAPER = 6000,
    TEXT_PAGE_LAYOUT = 6001,
    TEXT_PAGE_OUTPUT = 6002,
    TEXT_PAGE_QUALITY = 6003,
    TEXT_PAGE_DEVICES = 6005,

    // ---- labels, each with its choices ----
    TEXT_OFF = 6131,
    TEXT_PAPER_SIZE = 6160,
    TEXT_CUSTOM_PAPER = 398,
    TEXT_PAPER_WIDTH = 6669,
    TEXT_PAPER_LENGTH = 6670,
    TEXT_PAPER_SOURCE = 6102,
    TEXT_MEDIA_TYPE = 115,
    TEXT_ORIENTATION = 6110,
    TEXT_PORTRAIT = 6111,
    TEXT_LANDSCAPE = 6112,
    TEXT_BOTH_SIDES = 6654,
    TEXT_LONG_EDGE = 6652,
    TEXT_SHORT_EDGE = 6653,
    TEXT_PAGES_PER_SHEET = 6655,
    TEXT_PAGE_FRAMES = 6663,
    TEXT_COPIES = 6650,
    TEXT_COLLATE = 6651,
    TEXT_OUTPUT_BIN = 6103,
    TEXT_STAPLES = 6658,
    TEXT_STAPLE_TOP_LEFT = 6656,
    TEXT_STAPLE_TOP_RIGHT = 6657,
    TEXT_STAPLE_BOTTOM_LEFT = 6671,
    TEXT_STAPLE_BOTTOM_RIGHT = 6672,
    TEXT_TWO_STAPLES = 6308,
    TEXT_STAPLES_IN_FOLD = 6673,
    TEXT_HOLES = 6662,
    TEXT_TWO_HOLES = 6659,
    TEXT_THREE_HOLES = 6660,
    TEXT_FOUR_HOLES = 6661,
    TEXT_SEPARATION = 6664,
    TEXT_SEPARATION_OFFSET = 6332,
    TEXT_SEPARATION_ROTATED = 6333,
    TEXT_COLOR_MODE = 6411,
    TEXT_COLOR = 6410,
    TEXT_BLACK_AND_WHITE = 6427,
    TEXT_RESOLUTION = 39,
    TEXT_TONER_SAVING = 21,
    TEXT_EDGE_SMOOTHING = 22,

    // ---- messages ----
    TEXT_WRONG_NUMBER = 6665,   // with the least and the largest one

    // ---- about this module ----
    TEXT_ABOUT = 19,
    TEXT_OK = 915,
    TEXT_VERSION = 6666,
    TEXT_NOTE = 6667,
};
