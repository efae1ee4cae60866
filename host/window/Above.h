#pragma once
#include "gui/Script.h"

namespace WND {
// The word `above`: what users do above an app and leave again. None of it may change how the app looks and goes on.
// Once there is this word, it is played before each line of a script, one visit after the other.
class AboveWordC {
 public:
  // The file has the visits, each with its name in a comment before it. They begin and end in the main menu; {job}
  // stands for the job of the app. They are left out without an app in front, while a message or a menu is open, and
  // while an app holds its job. Without a file there is no such word.
  explicit AboveWordC(const std::filesystem::path&);

 private:
  struct VisitT {
    std::string name;
    std::vector<std::string> lines;
  };
  static std::string Play(GUI::ScriptC&, const VisitT&);  // what is wrong
  std::vector<VisitT> m_visits;
  size_t m_next = 0;
};
}
