// Options of the capabilities that are ruled out together. The first of the two Features that the document has is meant.
#pragma once
#include "printticket/provider/PrintSchema.h"

// A set of Options in one Feature, kept as names only; OptionMarks::Constrain looks them up in a
// document. With Only it marks the listed Options, with AllBut all other named ones, so an AllBut
// group lists what has to stay free.
struct OptionGroup {
    enum Members { AllBut, Only };

    // The second name is looked up only when the document lacks the first; it stays empty for a
    // Feature that goes by a single name.
    XmlName feature, otherFeature = {};
    // When set, the Options of the inner Feature are marked; if that one is missing, nothing is,
    // not even in the outer Feature.
    XmlName subFeature = {};   // inside that Feature
    Members eMembers = AllBut;
    // Unused places stay empty and match no Option, so a group with one name needs no count.
    XmlName options[2] = {};
};

namespace option_groups {

// Marks each named Option but OneSided, so there is still something to choose when duplex is ruled
// out.
inline constexpr OptionGroup DUPLEX{
    .feature = Psk(u"DocumentDuplex"), .otherFeature = Psk(u"JobDuplexAllDocumentsContiguously"), .options = {Psk(u"OneSided")}};
inline constexpr OptionGroup STAPLE{
    .feature = Psk(u"DocumentStaple"), .otherFeature = Psk(u"JobStapleAllDocuments"), .options = {Psk(u"None")}};
inline constexpr OptionGroup HOLE_PUNCH{
    .feature = Psk(u"DocumentHolePunch"), .otherFeature = Psk(u"JobHolePunch"), .options = {Psk(u"None")}};
// Only Booklet is marked here; the other bindings stay free.
inline constexpr OptionGroup BOOKLET{.feature = Psk(u"DocumentBinding"),
                                     .otherFeature = Psk(u"JobBindAllDocuments"),
                                     .eMembers = OptionGroup::Only,
                                     .options = {Psk(u"Booklet")}};
inline constexpr OptionGroup FEEDING_EDGE{.feature = Psk(u"DocumentBinding"),
                                          .otherFeature = Psk(u"JobBindAllDocuments"),
                                          .subFeature = Priv(u"JobBindAllDocumentsFeedingEdge"),
                                          .options = {Psk(u"None")}};
inline constexpr OptionGroup SCALING{.feature = Psk(u"PageScaling"), .options = {Psk(u"None")}};
inline constexpr OptionGroup COLLATE{
    .feature = Psk(u"DocumentCollate"), .otherFeature = Psk(u"JobCollateAllDocuments"), .options = {Psk(u"Collated")}};
inline constexpr OptionGroup MIRROR_IMAGE{.feature = Psk(u"PageMirrorImage"), .options = {Psk(u"None")}};
inline constexpr OptionGroup NEGATIVE_IMAGE{.feature = Psk(u"PageNegativeImage"), .options = {Psk(u"None")}};
inline constexpr OptionGroup COVER_FRONT{
    .feature = Psk(u"DocumentCoverFront"), .otherFeature = Psk(u"JobPrimaryCoverFront"), .options = {Psk(u"NoCover")}};
inline constexpr OptionGroup COVER_BACK{
    .feature = Psk(u"DocumentCoverBack"), .otherFeature = Psk(u"JobPrimaryCoverBack"), .options = {Psk(u"NoCover")}};
inline constexpr OptionGroup PAGE_INSERT{.feature = Priv(u"JobPageInsert"), .options = {Priv(u"NoPageInsert")}};
// A part of the Feature of PAGE_INSERT: just these two Options are marked, and the other inserts
// can still be chosen.
inline constexpr OptionGroup PAGE_INSERT_BACK{
    .feature = Priv(u"JobPageInsert"), .eMembers = OptionGroup::Only, .options = {Priv(u"PrintBack"), Priv(u"PrintBoth")}};
inline constexpr OptionGroup INTERLEAVING{.feature = Priv(u"JobTransparencyInterleaving"), .options = {Priv(u"NoInterleaving")}};
inline constexpr OptionGroup JOB_STORAGE{.feature = Priv(u"JobStorage"), .options = {Psk(u"None")}};
inline constexpr OptionGroup JOB_NAME{
    .feature = Priv(u"JobJobName"), .eMembers = OptionGroup::Only, .options = {Priv(u"ApplicationDefined"), Priv(u"CustomJobName")}};
inline constexpr OptionGroup REVERSE_ORIENTATION{
    .feature = Psk(u"PageOrientation"), .eMembers = OptionGroup::Only, .options = {Psk(u"ReverseLandscape"), Psk(u"ReversePortrait")}};
// OFFSET and ROTATE take one Option each of the same Feature, so either can be ruled out without
// the other.
inline constexpr OptionGroup OFFSET{.feature = Priv(u"JobSeparation"), .eMembers = OptionGroup::Only, .options = {Priv(u"Offset")}};
inline constexpr OptionGroup ROTATE{.feature = Priv(u"JobSeparation"), .eMembers = OptionGroup::Only, .options = {Priv(u"Rotate")}};
inline constexpr OptionGroup FOLD{.feature = Priv(u"JobFold"), .options = {Psk(u"Off")}};
inline constexpr OptionGroup EDGE_SMOOTHING_OFF{
    .feature = Priv(u"JobEdgeSmoothing"), .eMembers = OptionGroup::Only, .options = {Psk(u"Off")}};
inline constexpr OptionGroup COLOR_CORRECTION{.feature = Priv(u"JobColorCorrection"), .options = {Psk(u"None")}};
inline constexpr OptionGroup COLOR_OUTPUT{.feature = Psk(u"PageOutputColor"), .options = {Psk(u"Monochrome")}};
// No Option is listed, so used as it stands this group would mark every named one. With() fills in
// the Option that stays free.
inline constexpr OptionGroup TONER_SAVING{.feature = Priv(u"JobTonerlite")};
inline constexpr OptionGroup WATERMARK{.feature = Psk(u"PageWatermark"), .options = {Psk(u"None")}};
inline constexpr OptionGroup JOB_ACCOUNTING{.feature = Priv(u"JobAccounting"), .options = {Psk(u"Off")}};
inline constexpr OptionGroup USER_LOGIN{.feature = Priv(u"JobUserLogin"), .options = {Psk(u"Off")}};
// Opposites of one switch: marking Off leaves On free, and the other way round. Marking both would
// leave neither.
inline constexpr OptionGroup COLOR_PAGE_COUNT_OFF{
    .feature = Priv(u"JobColorPageCount"), .eMembers = OptionGroup::Only, .options = {Psk(u"Off")}};
inline constexpr OptionGroup COLOR_PAGE_COUNT_ON{
    .feature = Priv(u"JobColorPageCount"), .eMembers = OptionGroup::Only, .options = {Psk(u"On")}};

// The same group with another Option: what else a setup selects, or one storage mode.
constexpr OptionGroup With(OptionGroup group, OptionGroup::Members eMembers, XmlName option) {
    // The group came by value, so the shared constant keeps its own members and Options.
    group.eMembers = eMembers;
    group.options[0] = option;
    // A leftover second name would still count. For JOB_NAME with ApplicationDefined as the only
    // free Option, CustomJobName would stay in the list and stay free, too.
    group.options[1] = {};
    return group;
}

}   // namespace option_groups
