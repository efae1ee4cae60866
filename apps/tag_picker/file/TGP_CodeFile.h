#pragma once
#include "base/StringC.h"

// A code file: menus, procedures of commands, texts, and variables that the procedures keep in the file itself. It
// comes from outside; nothing in it is trusted. All integers have 32 bits, lowest byte first.
namespace TGP {
enum FileErrorT { FE_None, FE_NotOpened, FE_MainMenu, FE_SubMenus, FE_SubMenuEntries, FE_Procedures, FE_Texts };

struct MenuEntryC {
  StringC description;
  int call = 0;  // number of a submenu or of a procedure, from 1 on
  bool isSubMenu = false;
};

enum DataTypeT { DT_StringVar = 1, DT_RealVar = 3, DT_Real = 4, DT_Text = 5, DT_Word = 6 };
struct ParameterC {
  int dataType = 0;
  int position = -1;  // number of a variable
  double real = -1;
  StringC text;
};
struct CommandC {
  int type = -1;
  std::vector<ParameterC> parameters;
  const ParameterC& Get(size_t number) const;  // from 1 on; one that is missing has type 0
  int GetNumber(size_t number) const;          // its real value as a whole number, 0 where that is none
};

class CodeFileC {
 public:
  // Takes the whole file or nothing: after an error what was read before is still there.
  FileErrorT Read(const StringC& path);
  FileErrorT GetError() const { return m_error; }  // of the last Read
  const StringC& GetName() const { return m_name; }
  const std::vector<MenuEntryC>& GetMainMenu() const { return m_mainMenu; }
  const std::vector<MenuEntryC>* GetSubMenu(int number) const;  // null: the file has none of that number
  std::optional<std::vector<CommandC>> ReadCommands(
      int procedure) const;  // nothing: no such procedure, or it is damaged

  // What is set goes into the file at once; numbers from 1 on. A variable outside the file, or over its menus,
  // procedures and texts, reads as "" or -1 and is not set.
  StringC GetStringVar(int number) const;
  double GetRealVar(int number) const;
  bool SetStringVar(int number, const StringC&);
  bool SetRealVar(int number, double);
  // False: the file is write-protected or gone. What was set holds for this object alone.
  bool IsWritten() const { return m_isWritten; }

 private:
  struct RangeT {
    int64_t from, to;
  };
  std::optional<std::vector<CommandC>> ParseCommands(int procedure, RangeT&) const;
  std::optional<RangeT> GetVariable(int base, int size, int number) const;
  void WriteAt(int64_t offset, const void* from, size_t size);

  StringC m_path, m_name;
  FileErrorT m_error = FE_NotOpened;
  std::string m_bytes;
  bool m_isWritten = true;
  int m_realBase = 0, m_stringBase = 0;
  std::vector<RangeT> m_sections;  // where no variable lies
  std::vector<MenuEntryC> m_mainMenu;
  std::vector<std::vector<MenuEntryC>> m_subMenus;
  std::vector<std::pair<int, int>> m_procedures;  // position of the first command, from 1 on, and their number
  std::vector<StringC> m_texts;
};
}
