#pragma once
#include "base/Std.h"
#include "gtk/reference/GTK_ReferenceGeometry.h"
#include "gui/Model.h"
#include "job/Features.h"
#include "job/Points.h"
#include "app/AppSystemInfo.h"

namespace GTK {
struct ImportChoiceS {                           // on the import page
  enum SourceT { DSC_DataJob = 1, DSC_Road = 2, DSC_RoadRlx = 3, DSC_Rail = 4 };
  int source = DSC_DataJob;  ABL::AppSystemInfoC::eDevicesT device = ABL::AppSystemInfoC::eLocalMemory;
  std::string job;  StringC reference;           // unique names
  std::filesystem::path alignment, profile;      // no profile: a line without heights
};
class GtkModelC : public GUI::ModelC {           // one a purpose: the app's own, one for a preview, one for an import
 public:
  ODM::DbDatabaseC *GetDatabase() const, *GetImportToDatabase() const, *GetViewingVolumeJob() const;  // Job of the lines; job that takes imported ones; extent of the map
  void SetDatabase(ODM::DbDatabaseC *);  void SetImportToDatabase(ODM::DbDatabaseC *);  void SetViewingVolumeJob(ODM::DbDatabaseC *);
  void Set2DOnly(bool);  bool Is2DOnly() const;  void SetPolylinesOnly(bool);  bool IsPolylinesOnly() const;    // false: also lines with heights. true: no areas
  void SetLinesAndArcsOnly(bool);  bool IsLinesAndArcsOnly() const;                 // true: a line with other elements is refused (8132)
  void SetReferenceNoneOption(bool);  bool IsReferenceNoneOption() const;           // false. true: the list begins with "none" (5053)
  void SetEditReferenceEnabled(bool);  bool IsEditReferenceEnabled() const;         // true: F3 on the list
  void SetImportAreaAsPolyline(bool), SetDisplayMapAlignmentTitle(bool);  bool IsImportAreaAsPolyline() const, IsDisplayMapAlignmentTitle() const;       // false, true
  StringC GetLastReferenceName() const;  void SetLastReferenceName(const StringC&);      // apps keep it in their archive; the reference line selects it at its start

  ImportChoiceS& GetImportChoice();              // the last one; the import page begins with it

  bool CreateReferenceGeometry(bool showMessages);                             // from the selected row. Also true, without a reference, for "none"
  bool CreateReferenceGeometry(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&, const StringC& name, bool showMessages);
  bool CreateReferenceGeometry(const GMP::GeometryC&, const StringC& name);    // typed lines; silent
  bool CreateReferenceFromRlxRoadFiles();        // the files chosen on the import page
  bool TransformToReference3D();                 // heights of the vertices become a profile; 4 -> 5, 6 -> 7. False, nothing changed, when it has one already or a height is missing
  GtkReferenceGeometryC* GetReferenceGeometry() const;  void DeleteReferenceGeometry();
  ODM::DbFeatureRefC GetCurrentFeatureRef() const;  ODM::DbDatabaseC* GetCurrentDatabase() const;   // of the selected row; null
  enum StoreResultT { ST_Failed, ST_Unchanged, ST_Kept /* the user declined */, ST_Replaced, ST_New };
  StoreResultT StoreReferenceGeometry(ODM::DbDatabaseC*, bool confirmOverwrite, ODM::DbFeatureRefC& out, bool reverse = false);   // reverse: runs from its end to its start. For a new line without profile only
  OBS::SubjectC& GetModelSubject();
  bool CreateOffsetReferenceGeometry(double offset, double heightOffset);      // from the selected row, its parallel line in plan; straights and arcs only. Messages 8056 to 8060

  static ODM::DbFeatureRefC GetFeatureRef(const StringC& name, ODM::DbDatabaseC*, int type = 0);      // 0: any kind
  static bool CheckAndCreateFeatureId(StringC& name, ODM::DbDatabaseC*);       // makes it free: cut so that name and "_001", "_002" ... fit 16 characters; false after a database error
  static bool TransformToLocalGrid(const ODM::DbTechnicalPointRefC&, SDI::PositionC&, bool show = true);   // ABL's conversion with its message

  GtkModelC();  ~GtkModelC() override;
 private:
  friend class GtkReferencesListIteratorC;  friend class GtkImportControllerC;  friend class GtkReferenceControllerC;
  bool Fail(int message, bool show, int text = 0);                             // drops the reference
  Ptr<GtkReferenceGeometryC> Build(const GMP::GeometryBaseC&, int type) const; // null: a gap, not closed
  bool Accept(Ptr<GtkReferenceGeometryC>, bool show);                          // checks the kinds of elements
  bool StoreEdited(bool withGeometry);           // the changed reference, into the line and the job of the selected row
  Ptr<ODM::DbDatabaseC> m_database, m_importTo, m_viewingVolume, m_source;     // source: its points are those of the reference
  bool m_is2DOnly = false, m_isPolylinesOnly = true, m_isLinesAndArcsOnly = true, m_hasNone = false, m_isEditEnabled = true,
       m_importAreaAsPolyline = false, m_showTitle = true, m_isImport = false;
  StringC m_lastReference;
  ImportChoiceS m_import;
  Ptr<GtkReferenceGeometryC> m_reference;
  class GtkReferencesListIteratorC* m_list = nullptr;                          // of the reference line
  OBS::SubjectC m_subject;
};
}
