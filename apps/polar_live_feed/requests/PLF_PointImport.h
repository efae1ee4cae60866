#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace PLF {
// Stores points of the other device in the measuring job. They count less than any measured point.
class PointImportC {
 public:
  struct PointS {
    StringC id;
    bool replaces = false, hasHeight = false;
    double north = 0, east = 0, height = 0;
  };

  // id,flag,N,E,H; with `replaces`: id,replace,flag,N,E,H. Nothing when a value is missing or unreadable.
  static std::optional<PointS> Parse(const std::string&, bool withReplace);
  // All or none. Only points that came this way are replaced; an id that is taken gets a number behind it, and stands
  // in the point afterwards.
  bool Store(std::vector<PointS>&);

 private:
  void StoreOne(PointS&);
  StringC MakeFree(const StringC& id);
  std::map<std::wstring, int> m_next;  // the number to try first, by the beginning of the id
};
}
