#pragma once
#include "app/AppSystemInfo.h"
#include "base/Std.h"
#include "gtk/reference/GTK_ReferenceGeometry.h"
#include "gui/Model.h"
#include "job/Features.h"
#include "job/Points.h"

namespace GTK {
// on the import page
struct ImportChoiceS {
  enum SourceT { DSC_DataJob = 1, DSC_Road = 2, DSC_RoadRlx = 3, DSC_Rail = 4 };

  int source = DSC_DataJob;
  ABL::AppSystemInfoC::eDevicesT device = ABL::AppSystemInfoC::eLocalMemory;
  // unique names
  std::string job;
  StringC reference;
  std::filesystem::path alignment, profile;  // no profile: a line without heights
};

// one a purpose: the app's own, one for a preview, one for an import
class GtkModelC : public GUI::ModelC {
 public:
  // Job of the lines; job that takes imported ones; extent of the map
  ODM::DbDatabaseC* GetDatabase() const;
  ODM::DbDatabaseC* GetImportToDatabase() const;
  ODM::DbDatabaseC* GetViewingVolumeJob() const;
  void SetDatabase(ODM::DbDatabaseC*);
  void SetImportToDatabase(ODM::DbDatabaseC*);
  void SetViewingVolumeJob(ODM::DbDatabaseC*);
  // false: also lines with heights. true: no areas
  void Set2DOnly(bool);
  bool Is2DOnly() const;
  void SetPolylinesOnly(bool);
  bool IsPolylinesOnly() const;
  // true: a line with other elements is refused (8132)
  void SetLinesAndArcsOnly(bool);
  bool IsLinesAndArcsOnly() const;
  // false. true: the list begins with "none" (5053)
  void SetReferenceNoneOption(bool);
  bool IsReferenceNoneOption() const;
  // true: F3 on the list
  void SetEditReferenceEnabled(bool);
  bool IsEditReferenceEnabled() const;
  // false, true
  void SetImportAreaAsPolyline(bool);
  void SetDisplayMapAlignmentTitle(bool);
  bool IsImportAreaAsPolyline() const;
  bool IsDisplayMapAlignmentTitle() const;
  // apps keep it in their archive; the reference line selects it at its start
  StringC GetLastReferenceName() const;
  void SetLastReferenceName(const StringC&);

  ImportChoiceS& GetImportChoice();  // the last one; the import page begins with it

  // from the selected row. Also true, without a reference, for "none"
  bool CreateReferenceGeometry(bool showMessages);
  bool CreateReferenceGeometry(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&, const StringC& name, bool showMessages);
  bool CreateReferenceGeometry(const GMP::GeometryC&, const StringC& name);  // typed lines; silent
  bool CreateReferenceFromRlxRoadFiles();                                    // the files chosen on the import page
  // heights of the vertices become a profile; 4 -> 5, 6 -> 7. False, nothing changed, when it has one
  // already or a height is missing
  bool TransformToReference3D();
  GtkReferenceGeometryC* GetReferenceGeometry() const;
  void DeleteReferenceGeometry();
  // of the selected row; null
  ODM::DbFeatureRefC GetCurrentFeatureRef() const;
  ODM::DbDatabaseC* GetCurrentDatabase() const;

  enum StoreResultT { ST_Failed, ST_Unchanged, ST_Kept /* the user declined */, ST_Replaced, ST_New };

  // reverse: runs from its end to its start. For a new line without profile only
  StoreResultT StoreReferenceGeometry(ODM::DbDatabaseC*, bool confirmOverwrite, ODM::DbFeatureRefC& out,
                                      bool reverse = false);
  OBS::SubjectC& GetModelSubject();
  // from the selected row, its parallel line in plan; straights and arcs only. Messages 8056 to 8060
  bool CreateOffsetReferenceGeometry(double offset, double heightOffset);

  // 0: any kind
  static ODM::DbFeatureRefC GetFeatureRef(const StringC& name, ODM::DbDatabaseC*, int type = 0);
  // makes it free: cut so that name and "_001", "_002" ... fit 16 characters; false after a database error
  static bool CheckAndCreateFeatureId(StringC& name, ODM::DbDatabaseC*);
  // ABL's conversion with its message
  static bool TransformToLocalGrid(const ODM::DbTechnicalPointRefC&, SDI::PositionC&, bool show = true);

  GtkModelC();
  ~GtkModelC() override;

 private:
  friend class GtkReferencesListIteratorC;
  friend class GtkImportControllerC;
  friend class GtkReferenceControllerC;
  bool Fail(int message, bool show, int text = 0);                              // drops the reference
  Ptr<GtkReferenceGeometryC> Build(const GMP::GeometryBaseC&, int type) const;  // null: a gap, not closed
  bool Accept(Ptr<GtkReferenceGeometryC>, bool show);                           // checks the kinds of elements
  bool StoreEdited(bool withGeometry);  // the changed reference, into the line and the job of the selected row
  // source: its points are those of the reference
  Ptr<ODM::DbDatabaseC> m_database, m_importTo, m_viewingVolume, m_source;
  bool m_is2DOnly = false, m_isPolylinesOnly = true, m_isLinesAndArcsOnly = true, m_hasNone = false,
       m_isEditEnabled = true, m_importAreaAsPolyline = false, m_showTitle = true, m_isImport = false;
  StringC m_lastReference;
  ImportChoiceS m_import;
  Ptr<GtkReferenceGeometryC> m_reference;
  class GtkReferencesListIteratorC* m_list = nullptr;  // of the reference line
  OBS::SubjectC m_subject;
};
}
