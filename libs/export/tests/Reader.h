#pragma once
#include "base/Std.h"

// What a program says, errors too.
inline std::string RunProgram(const std::string& command) {
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> out(popen(("{ " + command + "\n} 2>&1").c_str(), "r"), &pclose);
  std::string text;
  for (std::array<char, 4096> part; const size_t count = std::fread(part.data(), 1, part.size(), out.get());)
    text.append(part.data(), count);
  return text;
}

// What xmllint reads there.
inline std::string XPath(const std::filesystem::path& file, const std::string& expression) {
  std::string text = RunProgram("xmllint --xpath '" + expression + "' '" + file.string() + "'");
  while (text.ends_with('\n')) text.pop_back();
  return text;
}
