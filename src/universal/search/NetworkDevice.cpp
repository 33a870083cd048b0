#include "universal/search/NetworkDevice.h"
#include <algorithm>
#include <cstring>
#include "api/StoredRecords.h"
#include "common/TextConvert.h"
#include "printerdata/SnmpSettings.h"

namespace {

using Text = std::u16string NetworkDevice::*;

constexpr struct {
    Text text;
    SIZE_T cbOffset;
} ENTRY_FIELDS[] = {
    {&NetworkDevice::address, offsetof(UPD_PRINTER_ENTRY, wszAddress)},
    {&NetworkDevice::hostName, offsetof(UPD_PRINTER_ENTRY, wszHostName)},
    {&NetworkDevice::model, offsetof(UPD_PRINTER_ENTRY, wszModel)},
    {&NetworkDevice::contact, offsetof(UPD_PRINTER_ENTRY, wszContact)},
    {&NetworkDevice::location, offsetof(UPD_PRINTER_ENTRY, wszLocation)},
    {&NetworkDevice::serial, offsetof(UPD_PRINTER_ENTRY, wszSerial)},
    {&NetworkDevice::type, offsetof(UPD_PRINTER_ENTRY, wszType)},
    {&NetworkDevice::port, offsetof(UPD_PRINTER_ENTRY, wszPort)},
};

constexpr WCHAR NAME_ELEMENT[] = u"NickName";
constexpr struct {
    const WCHAR* szElement;
    Text text;
} ELEMENTS[] = {
    // in this order
    {u"Model", &NetworkDevice::model},     {u"IP", &NetworkDevice::address},        {u"Host", &NetworkDevice::hostName},
    {u"Contact", &NetworkDevice::contact}, {u"Location", &NetworkDevice::location}, {u"Serial", &NetworkDevice::serial},
    {u"Type", &NetworkDevice::type},       {u"PORT", &NetworkDevice::port},
};

// Readers look for the first tag anywhere: what a device tells of itself must not look like one.
std::u16string CleanText(std::u16string text) {
    std::erase_if(text, [](WCHAR c) { return c == u'<' || c == u'>' || c == 0; });
    return text.substr(0, MOST_DEVICE_CHARACTERS);
}

std::u16string MakeElement(const std::u16string& name, const std::u16string& text) {
    return u"<" + name + u">" + text + u"</" + name + u">";
}

std::u16string JoinElements(const NamedDevice& printer) {
    std::u16string text = MakeElement(NAME_ELEMENT, printer.name);
    for (const auto& element : ELEMENTS) text += MakeElement(element.szElement, printer.device.*element.text);
    return text;
}

// What describes the device goes first, what jobs need to find it last.
void ShortenTo(SIZE_T cchMost, NamedDevice& printer) {
    NetworkDevice& device = printer.device;
    if (device.port == device.address) device.port.clear();   // reads as the same
    for (std::u16string* pText :
         {&device.location, &device.contact, &device.type, &device.serial, &device.model, &printer.name, &device.hostName}) {
        const SIZE_T cchText = JoinElements(printer).size();
        if (cchText <= cchMost) return;
        pText->resize(pText->size() - std::min(pText->size(), cchText - cchMost));
    }
}

}   // namespace

bool IsControlCharacter(WCHAR ch) { return ch < u' ' || (ch >= 0x7F && ch < 0xA0); }

std::u16string WidenDeviceText(const std::string& text) { return WidenDeviceText(text, GetTextCodePage()); }
std::u16string WidenDeviceText(const std::string& text, UINT uCodePage) {
    std::u16string wide = WidenText(text, IsUtf8(text) ? CP_UTF8 : uCodePage).substr(0, MOST_DEVICE_CHARACTERS);
    std::ranges::replace_if(wide, IsControlCharacter, u' ');
    return wide;
}

bool NetworkDevice::operator==(const NetworkDevice& other) const {
    return std::ranges::all_of(ENTRY_FIELDS, [&](const auto& field) { return this->*field.text == other.*field.text; });
}

UPD_PRINTER_ENTRY ToPrinterEntry(const NetworkDevice& device) {
    UPD_PRINTER_ENTRY entry{};
    for (const auto& field : ENTRY_FIELDS) {
        const std::u16string& text = device.*field.text;
        std::memcpy(reinterpret_cast<BYTE*>(&entry) + field.cbOffset, text.data(),
                    std::min(text.size(), MOST_DEVICE_CHARACTERS) * sizeof(WCHAR));
    }
    return entry;
}

NetworkDevice FromPrinterEntry(const UPD_PRINTER_ENTRY& entry) {
    NetworkDevice device;
    for (const auto& field : ENTRY_FIELDS)
        device.*field.text =
            StoredText<WCHAR>(reinterpret_cast<const BYTE*>(&entry) + field.cbOffset, CCH_DEVICE_TEXT).substr(0, MOST_DEVICE_CHARACTERS);
    return device;
}

bool IsSameDevice(const NetworkDevice& left, const NetworkDevice& right) {
    bool bKnown = false;
    for (const Text text : {&NetworkDevice::hostName, &NetworkDevice::serial}) {
        if ((left.*text).empty() || (right.*text).empty()) continue;   // one of them was never asked for it
        if (left.*text != right.*text) return false;
        bKnown = true;
    }
    return bKnown || left.address == right.address || (!left.port.empty() && left.port == right.port);
}

std::u16string BuildDeviceRecordText(const NamedDevice& printer) {
    constexpr SIZE_T MOST_CHARACTERS = 519;
    NamedDevice clean{CleanText(printer.name), {}};
    for (const auto& element : ELEMENTS) clean.device.*element.text = CleanText(printer.device.*element.text);
    if (clean.device.port.empty()) clean.device.port = clean.device.address;
    if (JoinElements(clean).size() > MOST_CHARACTERS) ShortenTo(MOST_CHARACTERS, clean);
    return JoinElements(clean);
}

NamedDevice FromDeviceText(std::u16string_view text) {
    NamedDevice printer{GetSNMPElementText(text, NAME_ELEMENT), {}};
    for (const auto& element : ELEMENTS) printer.device.*element.text = GetSNMPElementText(text, element.szElement);
    if (printer.name.empty()) printer.name = printer.device.model;
    if (printer.device.port.empty()) printer.device.port = printer.device.address;
    return printer;
}
