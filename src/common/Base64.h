// Bytes as text, in the standard alphabet with padding and without line breaks.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>
#include "platform/types.h"

std::u16string EncodeBase64(std::span<const BYTE> bytes);
std::vector<BYTE> DecodeBase64(std::u16string_view text);   // passes over characters that aren't in the alphabet
