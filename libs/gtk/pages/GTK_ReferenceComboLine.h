#pragma once
#include "base/Std.h"
#include "gtk/GTK_RowDataListIterator.h"
#include "gtk/model/GTK_Model.h"
#include "gui/ComboLine.h"

namespace GTK {
// The line that chooses a reference of the model.
class GtkReferenceComboLineC : public GUI::ComboLineCtrlC {
 public:
  GtkReferenceComboLineC(GtkModelC*, bool import = false);
};

// A reference in its list. A null feature is "none".
struct GtkReferenceRowDataC : RowDataC {
  StringC name, jobName;
  StringC text;  // in place of the name, where several jobs have such a line
  ODM::DbFeatureRefC feature;
  std::shared_ptr<const ODM::FeatureNoteS> ofJob;  // of a line there
  ODM::DbDatabaseC* database = nullptr;
  bool isArea = false;
};

// The references that the model wants, by name.
class GtkReferencesListIteratorC : public RowDataListIteratorC {
 public:
  explicit GtkReferencesListIteratorC(GtkModelC*);
  using GUI::ListIteratorC::Search;
  bool SearchUnique(const StringC&, bool nearest = false) override;  // also by a mere name
  bool Search(ODM::DbDatabaseC*, uint32_t featureId);
  GtkReferenceRowDataC* GetReferenceRowData() const;
  ~GtkReferencesListIteratorC() override;
  int GetItemCount() const override;
  void Refresh(bool reload) override;  // reads again when the job has changed since

 protected:
  void Fill() override;
  StringC GetRowStr(const RowDataC&) const override;
  StringC GetRowUniqueStr(const RowDataC&) const override;
  // False: the model does not want it.
  bool AddLine(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&, const StringC& jobName = {});
  void AddLines(const StringC& jobName = {});  // of the model's job
  void AddNone();
  virtual void Watch();

  GtkModelC* GetModel() const { return m_model.Get(); }

  OBS::ObserverC m_jobObserver;

 private:
  void OnJobChanged(int event, int value);
  Ptr<GtkModelC> m_model;
  bool m_isStale = true;
};

// The same out of the control data; also those of the model's job.
class ControlDataListIteratorAdapterC : public GtkReferencesListIteratorC {
 public:
  using GtkReferencesListIteratorC::GtkReferencesListIteratorC;

 protected:
  void Fill() override;
  void Watch() override;
};
}
