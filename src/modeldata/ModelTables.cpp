#include "modeldata/ModelTables.h"

namespace {
struct PACKED OLD_PAPERSOURCE {
    MD_RECORD Header;
    WORD StringID, ValueID;
    DWORD MediaSize, MediaType, MediaFeed;
    WORD MaxPageSizeLength, MinPageSizeLength, MaxPageSizeWidth, MinPageSizeWidth;
    BYTE CustomPaper, CustomEnvelope, EnvSizeSupport, StdSizeSupport, Duplex, Staple;
};
static_assert(sizeof(OLD_PAPERSOURCE) == 42);

template<class Source>
MEDIASOURCE_TABLE_ENTRY Decode(const Source& source, DWORD dwPosition) {
    return {
        .dwPosition = dwPosition,
        .dwValueID = source.ValueID,
        .dwStringID = source.StringID,
        .dwUnused = 0,
        .ullMediaSize = source.MediaSize,
        .dwMediaType = source.MediaType,
        .dwMediaFeed = source.MediaFeed,
        .wMaxLength = source.MaxPageSizeLength,
        .wMinLength = source.MinPageSizeLength,
        .wMaxWidth = source.MaxPageSizeWidth,
        .wMinWidth = source.MinPageSizeWidth,
        .bCustomPaper = source.CustomPaper,
        .bCustomEnvelope = source.CustomEnvelope,
        .bEnvSizeSupport = source.EnvSizeSupport,
        .bStdSizeSupport = source.StdSizeSupport,
        .bDuplex = source.Duplex,
        .bStaple = source.Staple,
        .wUnused = 0,
    };
}
}

MEDIASOURCE_TABLE_ENTRY DecodePaperSource(const MD_RECORD* pSource, DWORD dwPosition) {
    if (pSource && pSource->Size == sizeof(MD_PAPERSOURCE)) return Decode(*reinterpret_cast<const MD_PAPERSOURCE*>(pSource), dwPosition);
    if (pSource && pSource->Size >= sizeof(OLD_PAPERSOURCE)) return Decode(*reinterpret_cast<const OLD_PAPERSOURCE*>(pSource), dwPosition);
    return {};
}
