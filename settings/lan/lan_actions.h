#pragma once

#include <string>

namespace orvista::ctrl {

bool IsLanConfigured();
bool IsLanConfigChanged();                      // the user has edited what isn't applied yet
bool IsValidHostName(const std::string& name);  // begins with a letter and doesn't end with a hyphen

}  // namespace orvista::ctrl
