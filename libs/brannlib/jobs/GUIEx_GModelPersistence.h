#pragma once
#include "base/Archive.h"
#include "base/Std.h"
#include "gui/Model.h"

namespace GUIEx {
// Keeps items of a GModelC in an archive of the host, in the order in which they are added.
class GModelPersistence {
 public:
  enum KindT { InConfigurationSet = 1, InSystem = 2, Temporary = 3 };

  explicit GModelPersistence(unsigned key, int kind = InConfigurationSet);
  GModelPersistence(unsigned appId, unsigned key, int kind);
  GModelPersistence();  // for ReadItems and WriteItems alone

  GModelPersistence& AddItem(int id);
  // A stored value outside the limits leaves the item alone. For what indexes a table, divides or names a device.
  GModelPersistence& AddItem(int id, double min, double max);
  GModelPersistence& AddItems(const std::vector<uint32_t>&);
  void SetItems(const std::vector<uint32_t>&);

  // False, and the model untouched, unless the whole record fits.
  bool Load(GUI::GModelC*, unsigned version = 1);
  bool Store(GUI::GModelC*, unsigned version = 1);
  // The same in an archive that is open: for the settings of an app, among other values.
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
