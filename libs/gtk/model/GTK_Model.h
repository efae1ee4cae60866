#pragma once
#include "app/AppSystemInfo.h"
#include "base/Std.h"
#include "gtk/reference/GTK_ReferenceGeometry.h"
#include "gui/Model.h"
#include "job/Features.h"
#include "job/Points.h"

namespace GTK {
// What the user chose on the import page.
struct ImportChoiceS {
  enum SourceT { DSC_DataJob = 1, DSC_Road = 2, DSC_RoadRlx = 3, DSC_Rail = 4 };

  int source = DSC_DataJob;
  ABL::AppSystemInfoC::eDevicesT device = ABL::AppSystemInfoC::eLocalMemory, fileDevice = device;
  std::string job;
  StringC reference;                         // unique text of the list
  std::filesystem::path alignment, profile;  // no profile: a line without heights
};

// The reference line of an app, with the job and the list that it comes from. One for each purpose: the app's own, one
// for a preview, one for an import.
class GtkModelC : public GUI::ModelC {
 public:
  GtkModelC();
  ~GtkModelC() override;

  void SetDatabase(ODM::DbDatabaseC*);  // of the lines
  ODM::DbDatabaseC* GetDatabase() const;
  void SetImportToDatabase(ODM::DbDatabaseC*);  // takes imported ones
  ODM::DbDatabaseC* GetImportToDatabase() const;
  void SetViewingVolumeJob(ODM::DbDatabaseC*);  // extent of the map
  ODM::DbDatabaseC* GetViewingVolumeJob() const;

  void Set2DOnly(bool);  // false at first: also lines with heights
  bool Is2DOnly() const;
  void SetPolylinesOnly(bool);  // true: no areas
  bool IsPolylinesOnly() const;
  void SetLinesAndArcsOnly(bool);  // true: a line with other elements is refused
  bool IsLinesAndArcsOnly() const;
  void SetReferenceNoneOption(bool);  // false; true: the list begins with "none"
  bool IsReferenceNoneOption() const;
  void SetEditReferenceEnabled(bool);  // true: F3 on the list
  bool IsEditReferenceEnabled() const;
  void SetImportAreaAsPolyline(bool);  // false
  bool IsImportAreaAsPolyline() const;
  void SetDisplayMapAlignmentTitle(bool);  // true
  bool IsDisplayMapAlignmentTitle() const;

  // Unique text of the list: apps keep it in their archive. The line that chooses a reference selects it at its start.
  void SetLastReference(const StringC&);
  StringC GetLastReference() const;
  ImportChoiceS& GetImportChoice();                 // the last one; the import page begins with it
  ODM::DbFeatureRefC GetCurrentFeatureRef() const;  // of the selected row, as the next; null: none
  ODM::DbDatabaseC* GetCurrentDatabase() const;

  GtkReferenceGeometryC* GetReferenceGeometry() const;            // null: none
  ODM::DbFeatureRefC GetReferenceLine() const { return m_line; }  // that it was built from; null: typed or imported
  // From the selected row. True as well, without a reference, for "none".
  bool CreateReferenceGeometry(bool showMessages);
  bool CreateReferenceGeometry(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&, const StringC& name, bool showMessages);
  bool CreateReferenceGeometry(const GMP::GeometryC&, const StringC& name);  // typed lines; silent
  // From where the points of its line lie now. False: it stays, as it comes from no line of a job, or that is gone.
  bool RebuildReferenceGeometry();
  bool CreateReferenceFromRlxRoadFiles();  // the files chosen on the import page
  // The parallel of the selected row in plan; straights and arcs only. False: the user knows why not.
  bool CreateOffsetReferenceGeometry(double offset, double heightOffset);
  // The heights of the vertices become a profile. False, and nothing changed, when it has one already or a height is
  // missing.
  bool TransformToReference3D();
  void DeleteReferenceGeometry();

  enum StoreResultT {  // Kept: the user declined to replace a line
    ST_Failed,
    ST_Unchanged,
    ST_Kept,
    ST_Replaced,
    ST_New
  };

  // reverse: it runs from its end to its start, for a new line without profile only.
  StoreResultT StoreReferenceGeometry(ODM::DbDatabaseC*, bool confirmOverwrite, ODM::DbFeatureRefC& out,
                                      bool reverse = false);
  OBS::SubjectC& GetModelSubject();  // the reference or a setting changed

  static ODM::DbFeatureRefC GetFeatureRef(const StringC& name, ODM::DbDatabaseC*, int type = 0);  // type 0: any kind
  // Makes the name free: cut so that it and "_001", "_002" ... fit 16 characters. False after a database error.
  static bool CheckAndCreateFeatureId(StringC& name, ODM::DbDatabaseC*);
  // show: a failure is told to the user.
  static bool TransformToLocalGrid(const ODM::DbTechnicalPointRefC&, SDI::PositionC&, bool show = true);

 private:
  friend class GtkReferencesListIteratorC;
  friend class GtkImportControllerC;
  friend class GtkReferenceControllerC;
  bool Fail(int message, bool show, int text = 0);                              // drops the reference
  Ptr<GtkReferenceGeometryC> Build(const GMP::GeometryBaseC&, int type) const;  // null: a gap, or not closed
  bool Accept(Ptr<GtkReferenceGeometryC>, bool show);                           // checks the kinds of elements
  bool StoreEdited(bool withGeometry);  // the changed reference, into the line and the job of the selected row
  Ptr<ODM::DbDatabaseC> m_database, m_importTo, m_viewingVolume, m_source;  // its points are those of the reference
  ODM::DbFeatureRefC m_line;                                                // that the reference was built from
  bool m_is2DOnly = false, m_isPolylinesOnly = true, m_isLinesAndArcsOnly = true, m_hasNone = false,
       m_isEditEnabled = true, m_importAreaAsPolyline = false, m_showTitle = true, m_isImport = false;
  StringC m_lastReference;
  ImportChoiceS m_import;
  Ptr<GtkReferenceGeometryC> m_reference;
  class GtkReferencesListIteratorC* m_list = nullptr;  // of the reference line
  OBS::SubjectC m_subject;
};
}
