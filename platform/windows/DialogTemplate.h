// A dialog as its resource describes it: the old form and the extended one.
#pragma once
#include <optional>
#include <string>
#include <vector>
#include "platform/windows.h"

namespace platform {

struct NameOrNumber {
    std::u16string name;
    WORD number = 0;   // 0: the name counts
};

struct DialogPlace {
    int x = 0, y = 0, cx = 0, cy = 0;   // in dialog units
};

struct DialogItem {
    DWORD style = 0, exStyle = 0, id = 0;
    DialogPlace place;
    NameOrNumber windowClass, text;
};

struct DialogTemplate {
    DWORD style = 0, exStyle = 0;
    DialogPlace place;
    NameOrNumber windowClass;
    std::u16string caption, face;
    WORD pointSize = 0, weight = 400;
    bool isItalic = false;
    BYTE charset = 1;
    std::vector<DialogItem> items;

    static std::optional<DialogTemplate> Read(const void* data, std::size_t size);   // nothing: it is damaged
    static std::optional<DialogTemplate> Load(HINSTANCE hInstance, const WCHAR* szName);
};

}   // namespace platform
