#pragma once
#include "base/Std.h"
#include "gtk/GTK_RowDataListIterator.h"
#include "gtk/model/GTK_Model.h"
#include "gui/ComboLine.h"

namespace GTK {
class GtkReferenceComboLineC : public GUI::ComboLineCtrlC {
 public:
  GtkReferenceComboLineC(GtkModelC*, bool import = false);
};

// null feature: "none"
struct GtkReferenceRowDataC : RowDataC {
  StringC name, jobName;
  ODM::DbFeatureRefC feature;
  ODM::DbDatabaseC* database = nullptr;
};

class GtkReferencesListIteratorC : public RowDataListIteratorC {
 public:
  explicit GtkReferencesListIteratorC(GtkModelC*);
  using GUI::ListIteratorC::Search;
  bool Search(ODM::DbDatabaseC*, uint32_t featureId);
  GtkReferenceRowDataC* GetReferenceRowData() const;
  // read again when the job has changed since
  ~GtkReferencesListIteratorC() override;
  int GetItemCount() const override;
  void Refresh(bool reload) override;

 protected:
  void Fill() override;
  StringC GetRowStr(const RowDataC&) const override;
  StringC GetRowUniqueStr(const RowDataC&) const override;
  // false: the model does not want it
  bool AddLine(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&, const StringC& jobName = {});
  void AddNone();
  virtual void Watch();

  GtkModelC* GetModel() const { return m_model.Get(); }

  OBS::ObserverC m_jobObserver;

 private:
  void OnJobChanged(int event, int value);
  Ptr<GtkModelC> m_model;
  bool m_isStale = true;
};

class ControlDataListIteratorAdapterC : public GtkReferencesListIteratorC {
 public:
  using GtkReferencesListIteratorC::GtkReferencesListIteratorC;

 protected:
  void Fill() override;
  void Watch() override;
};
}
