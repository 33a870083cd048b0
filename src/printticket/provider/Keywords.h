// The keywords of print tickets and what they stand for in the settings: the same tables write tickets, read them back and
// describe what a printer can do.
#pragma once
#include <optional>
#include <span>
#include "api/ModelRecords.h"
#include "api/PrinterSetup.h"
#include "printticket/provider/PrintSchema.h"
#include "settings/CPTPCSupport.h"
#include "settings/Settings.h"

// ---- vocabularies: one row a keyword -------------------------------------------------------------------------------------
// Rows may share a value or a name: the first row of a value is written, the first row of a name is read.
struct OptionParameter {   // a ScoredProperty of the Option that refers to a parameter of the same namespace
    XmlName name;
    const WCHAR* szParameter;
};
struct TicketKeyword {
    LONG lValue;
    XmlName name;
    // What the capabilities tell of it.
    WORD stringIDs[2] = {};                 // shown in a row
    SettingCondition isOffered = nullptr;   // null: always
    std::span<const OptionParameter> parameters = {};
    bool bOnlyRead = false;   // tickets of others may say it; it is neither offered nor written
};
const TicketKeyword* FindByValue(std::span<const TicketKeyword> keywords, LONG lValue);
const TicketKeyword* FindByName(std::span<const TicketKeyword> keywords, XmlName name);

extern const std::span<const TicketKeyword> MEDIA_SIZE_KEYWORDS;   // dmPaperSize, without the stored custom papers
extern const std::span<const TicketKeyword> MEDIA_TYPE_KEYWORDS;   // dmMediaType
extern const std::span<const TicketKeyword> INPUT_BIN_KEYWORDS;    // dmDefaultSource; cassettes 2 to 5 have two ids each

enum class BinClass { None, Finisher, MailBox, Sorter, Stacker };
struct OutputBinKeyword {   // all private
    LONG lBinID;
    const WCHAR* szName;
    BinClass eClass;
    WORD wMailbox = 0;   // Mailbox.wNumber of the settings
};
extern const std::span<const OutputBinKeyword> OUTPUT_BIN_KEYWORDS;

// Every id has a keyword; those without one of their own get the usual one.
XmlName GetMediaSizeKeyword(LONG lPaperID, LANGID wUILanguage);
XmlName GetMediaTypeKeyword(LONG lMediaTypeID, const MD_BASE* pModel, const PRINTER_SETUP* pSetup);
XmlName GetInputBinKeyword(LONG lSourceID, const MD_BASE* pModel);
const OutputBinKeyword& GetOutputBinKeyword(LONG lBinID, DWORD dwMailbox = 0);

// Options for the entries of stored lists: a word and the entry's number in hexadecimal digits; private.
struct ListKeyword {
    std::u16string_view word;
    const WCHAR* szNumberFormat = u"%.4X";
};
inline constexpr ListKeyword CUSTOM_PAPER_KEYWORD = {u"CustomPaper", u"%.3X"};
inline constexpr ListKeyword MAILBOX_KEYWORD = {u"VMB"};
inline constexpr DWORD MAX_MAILBOXES = 256;   // as many as the settings have room for

std::u16string GetListKeyword(const ListKeyword& keyword, DWORD dwNumber);
std::optional<DWORD> ReadListKeyword(const ListKeyword& keyword, const XmlName& name);   // whether or not there is such an entry

// ---- settings: one row a Feature or parameter ---------------------------------------------------------------------------------
struct ParameterRange {   // as the capabilities define it; of a text: its lengths
    const WCHAR *szDefault = nullptr, *szMin = nullptr, *szMax = nullptr;
    const WCHAR* szUnit = u"characters";
    const WCHAR* szMultiple = nullptr;
    DWORD (*getDefault)(const Settings& settings) = nullptr;   // where models differ
    DWORD (*getMax)(const Settings& settings) = nullptr;
};
struct TicketRow {
    XmlName name;
    XmlName type = {};                           // of a parameter's value
    std::span<const TicketKeyword> words = {};   // Options or texts; the first one stands for what no other fits
    SettingField field;
    SettingText text = {};                        // then the field tells only whether the setting exists
    bool bMayBeEmpty = false;                     // an empty text is written, too
    SettingCondition isWritten = nullptr;         // null: always
    SettingCondition isRead = nullptr;            // null: always; otherwise the first word is taken
    bool bResets = false;                         // an unknown word, or none, stands for the first one, too
    bool bKeepsUnknown = false;                   // an unknown word says nothing, although it may be a public one
    SettingCondition isLocked = nullptr;          // then no ticket changes it
    bool bReadByItsFeature = false;               // and not for itself: it stands inside of another Feature or belongs to it
    LONG lMin = -0x7FFFFFFF, lMax = 0x7FFFFFFF;   // numbers outside are not read

    // ---- in the capabilities; most public ones stand in their base document ----
    bool bMarkedByRules = false;            // a word is ruled out when the gate takes it back from a ticket's settings
    SettingCondition isOffered = nullptr;   // null: its row doesn't describe it
    WORD wStringID = 0;                     // of a Feature
    XmlName feature = {};                   // that it stands in, or that a parameter belongs to
    ParameterRange range = {};
};
const TicketRow* FindFeatureRow(XmlName name);
const TicketRow* FindParameterRow(XmlName name);

// Writing. S_FALSE: the settings lack the block, or there is no text to write; S_OK without an Option: not to be written.
HRESULT GetOptionOf(const TicketRow& feature, const Settings& settings, XmlName* pOption);
HRESULT GetTextOf(const TicketRow& parameter, const Settings& settings, std::u16string* pText);

// Reading. S_FALSE: nothing was changed. Rows that can't set anything are only written.
HRESULT SetOptionOf(const TicketRow& feature, const Settings& settings, const XmlName& option);
HRESULT SetTextOf(const TicketRow& parameter, const Settings& settings, const std::u16string& text);
