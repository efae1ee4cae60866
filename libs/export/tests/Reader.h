#pragma once
#include "base/Std.h"

// What xmllint reads there.
inline std::string XPath(const std::filesystem::path& file, const std::string& expression) {
  const std::string command = "xmllint --xpath '" + expression + "' '" + file.string() + "' 2>&1";
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> out(popen(command.c_str(), "r"), &pclose);
  std::string text(4096, '\0');
  text.resize(std::fread(text.data(), 1, text.size(), out.get()));
  while (text.ends_with('\n')) text.pop_back();
  return text;
}
