#pragma once
#include "inventory/rules/ATY_Codelist.h"
#include "job/Database.h"

// Data files (.aty): known items by code.
//
//   --ATY,1.0,company,comment
//   --Tree,Kind,Height
//   T0001,Oak,12.5
//   --Post
//   P0001
//
// A field with a comma stands in quotation marks. Windows-1252, or UTF-8 with its mark.
namespace ATY {
struct DataItemS {
  StringC itemId;
  std::vector<StringC> values;  // by attribute; commas behind the last value may be missing
};
StringC ToLine(const DataItemS&);
struct DataBlockS {
  StringC code;
  std::vector<StringC> attributes;
  std::vector<DataItemS> items;
};

class DataFileC {
 public:
  enum StatusT { Ok, CannotOpen, NoHeader, OtherVersion };

  StatusT Read(const StringC& path);  // the whole file
  // Each item has as many fields as its title line. Until it is whole, the file that was there stands. Throws
  // IO::IOException.
  void Write(const StringC& path) const;
  StringC path, version, company, comment;
  std::vector<DataBlockS> blocks;  // a code may have several

  // The first of that id. After the last change of blocks.
  struct FoundS {
    const DataBlockS* block = nullptr;
    const DataItemS* item = nullptr;
  };
  void BuildIndex();
  FoundS Find(const StringC& itemId) const;

  void TakeNames(ODM::DbDatabaseC& job);  // writes codes and attributes as the job does
  // Against the code list of the job and the checked rules. What an export adds behind the attributes is left out, and
  // names and choices are written as the job does. False: the user has been told why, by name. file, rulesFile: names
  // for the messages.
  bool Check(ODM::DbDatabaseC& job, const CodelistC& rules, const StringC& file, const StringC& rulesFile);

 private:
  std::unordered_map<std::wstring, std::pair<size_t, size_t>> m_index;  // block and item
};

constexpr const wchar_t* DATA_FILE_VERSION = L"1.0";
// In Windows-1252, or UTF-8 with its mark when a letter needs it. Throws IO::IOException.
void WriteLines(const StringC& path, const std::vector<StringC>&);
std::wstring ToKey(StringC itemId);         // equal for ids that differ in case alone
bool IsValidItemId(const StringC& itemId);  // can stand in a data file
}
