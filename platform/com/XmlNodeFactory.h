// Makes nodes that belong to no parent yet.
#pragma once
#include "platform/com/XmlTree.h"

xmlNode* NewXmlNode(XmlTree& tree, LONG lType, const std::string& name, std::string_view uri);   // null: not possible
