// A printer in the network as the universal driver remembers it.
#pragma once
#include <optional>
#include <string>
#include "api/UniversalRecords.h"

inline constexpr SIZE_T MOST_DEVICE_CHARACTERS = CCH_DEVICE_TEXT - 1;

struct NetworkDevice {
    std::u16string address = {}, hostName = {}, model = {}, contact = {}, location = {}, serial = {}, type = {};
    std::u16string port = {};   // the name of its printer port

    std::optional<bool> colour = {}, duplex = {};   // as the device told when it was asked; they aren't stored

    bool operator==(const NetworkDevice& other) const;   // as they are stored
};

bool IsControlCharacter(WCHAR ch);

// As the device or the model list has it: in UTF-8, or else in the code page. Without control characters, which terminals obey.
std::u16string WidenDeviceText(const std::string& text);
std::u16string WidenDeviceText(const std::string& text, UINT uCodePage);

inline constexpr WCHAR TYPE_SEPARATOR[] = u" / ";   // between "Single-sided" and "Colour"

UPD_PRINTER_ENTRY ToPrinterEntry(const NetworkDevice& device);   // longer texts are cut
NetworkDevice FromPrinterEntry(const UPD_PRINTER_ENTRY& entry);

// Devices move to other addresses. Only where one of them tells neither host name nor serial number, one address or one port will do.
bool IsSameDevice(const NetworkDevice& left, const NetworkDevice& right);

// The text in which devices are handed on and stored: elements <Name>text</Name>. Under the name a user chose for the printer.
struct NamedDevice {
    std::u16string name;
    NetworkDevice device;

    bool operator==(const NamedDevice&) const = default;
};
std::u16string BuildDeviceRecordText(const NamedDevice& printer);
NamedDevice FromDeviceText(std::u16string_view text);   // without a name it goes by its model, without a port by its address
