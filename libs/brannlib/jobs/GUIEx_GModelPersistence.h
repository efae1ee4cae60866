#pragma once
#include "base/Archive.h"
#include "base/Std.h"
#include "gui/Model.h"

namespace GUIEx {
// items of a GModelC in a host archive, in list order
class GModelPersistence {
 public:
  // 1 configuration set, 2 system, 3 temporary
  explicit GModelPersistence(unsigned key, int kind = 1);
  GModelPersistence(unsigned appId, unsigned key, int kind);
  GModelPersistence();
  // a stored value outside its limits leaves the item alone: for what indexes a table, divides or names a
  // device
  GModelPersistence& AddItem(int id);
  GModelPersistence& AddItem(int id, double min, double max);
  GModelPersistence& AddItems(const std::vector<uint32_t>&);
  void SetItems(const std::vector<uint32_t>&);
  // Load: false, and the model untouched, unless the whole record fits
  bool Load(GUI::GModelC*, unsigned version = 1);
  bool Store(GUI::GModelC*, unsigned version = 1);
  // inside an AppConfigControllerC
  bool ReadItems(GUI::GModelC*, CPI::ArchiveC*);
  bool WriteItems(CPI::ArchiveC*, GUI::GModelC*);

 private:
  struct ItemT {
    int id;
    double min, max;
  };

  std::unique_ptr<CPI::ArchiveC> CreateArchive() const;
  unsigned m_AppId, m_key;
  int m_kind;
  std::vector<ItemT> m_items;
};
}
