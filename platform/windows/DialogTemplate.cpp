#include "platform/windows/DialogTemplate.h"
#include <cstring>

namespace platform {
namespace {

constexpr WORD EXTENDED = 0xFFFF, NUMBER_FOLLOWS = 0xFFFF;
const WCHAR* const RT_DIALOG = MakeIntResourceW(5);

// Reads what lies there in order. Behind the end it gives zeros and remembers that.
class Reader {
public:
    Reader(const void* data, std::size_t size) : m_data(static_cast<const BYTE*>(data)), m_size(size) {}

    template<class Value>
    Value Get() {
        Value value{};
        if (m_size - m_offset < sizeof value) return m_isDamaged = true, m_offset = m_size, value;
        std::memcpy(&value, m_data + m_offset, sizeof value);
        m_offset += sizeof value;
        return value;
    }
    std::u16string GetText() {
        std::u16string text;
        while (const WCHAR character = Get<WCHAR>()) text += character;
        return text;
    }
    NameOrNumber GetNameOrNumber() {
        const WORD first = Get<WORD>();
        if (first == NUMBER_FOLLOWS) return {{}, Get<WORD>()};
        if (first == 0) return {};
        return {static_cast<WCHAR>(first) + GetText(), 0};
    }
    DialogPlace GetPlace() {
        const auto x = Get<SHORT>(), y = Get<SHORT>(), cx = Get<SHORT>(), cy = Get<SHORT>();
        return {x, y, cx, cy};
    }
    void Skip(std::size_t count) {
        if (m_size - m_offset < count) m_isDamaged = true;
        m_offset = m_isDamaged ? m_size : m_offset + count;
    }
    void Align() { Skip(-m_offset & 3); }
    bool IsDamaged() const { return m_isDamaged; }

private:
    const BYTE* m_data;
    std::size_t m_size, m_offset = 0;
    bool m_isDamaged = false;
};

WORD ReadHead(Reader& reader, DialogTemplate& dialog, bool isExtended) {
    if (isExtended) reader.Skip(8);   // version, signature, help number
    const DWORD first = reader.Get<DWORD>(), second = reader.Get<DWORD>();
    dialog.style = isExtended ? second : first;
    dialog.exStyle = isExtended ? first : second;
    const WORD count = reader.Get<WORD>();
    dialog.place = reader.GetPlace();
    reader.GetNameOrNumber();   // a menu, which dialogs here don't have
    dialog.windowClass = reader.GetNameOrNumber();
    dialog.caption = reader.GetText();
    if (!(dialog.style & DS_SETFONT)) return count;
    dialog.pointSize = reader.Get<WORD>();
    if (isExtended) {
        dialog.weight = reader.Get<WORD>();
        dialog.isItalic = reader.Get<BYTE>() != 0;
        dialog.charset = reader.Get<BYTE>();
    }
    dialog.face = reader.GetText();
    return count;
}

DialogItem ReadItem(Reader& reader, bool isExtended) {
    reader.Align();
    if (isExtended) reader.Skip(4);   // help number
    DialogItem item;
    const DWORD first = reader.Get<DWORD>(), second = reader.Get<DWORD>();
    item.style = isExtended ? second : first;
    item.exStyle = isExtended ? first : second;
    item.place = reader.GetPlace();
    item.id = isExtended ? reader.Get<DWORD>() : reader.Get<WORD>();
    item.windowClass = reader.GetNameOrNumber();
    item.text = reader.GetNameOrNumber();
    reader.Skip(reader.Get<WORD>());   // data for the control's making
    return item;
}

}   // namespace

std::optional<DialogTemplate> DialogTemplate::Read(const void* data, std::size_t size) {
    Reader mark(data, size);
    mark.Get<WORD>();
    const bool isExtended = mark.Get<WORD>() == EXTENDED;
    Reader reader(data, size);
    DialogTemplate dialog;
    const WORD count = ReadHead(reader, dialog, isExtended);
    for (WORD index = 0; index < count && !reader.IsDamaged(); ++index) dialog.items.push_back(ReadItem(reader, isExtended));
    return reader.IsDamaged() ? std::nullopt : std::optional(std::move(dialog));
}

std::optional<DialogTemplate> DialogTemplate::Load(HINSTANCE hInstance, const WCHAR* szName) {
    const HMODULE module = hInstance ? hInstance : GetModuleHandleW(nullptr);
    const HRSRC resource = FindResourceW(module, szName, RT_DIALOG);
    return resource ? Read(LockResource(LoadResource(module, resource)), SizeofResource(module, resource)) : std::nullopt;
}

}   // namespace platform
