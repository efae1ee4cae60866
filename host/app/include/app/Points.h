#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "gui/ListIterator.h"
#include "job/Application.h"

namespace QVB {
struct AttributeT;
}

namespace ABL {
enum PointSortT : int16_t { PS_Id = 1 /* shorter ones first */, PS_IdDown = 2, PS_OldestFirst = 3, PS_NewestFirst = 4 };
enum PositionsT : int16_t { PM_HighestClass = 1 /* one of each point */, PM_All = 2 };
// What a point must fulfil. Deleted ones pass in no mode.
enum PointFilterModeT : int16_t {
  PFM_IdRange = 1,
  PFM_Pattern = 2,
  PFM_Time = 3,
  PFM_Radius = 4,
  PFM_NotDeleted = 5,
  PFM_RecordIds = 6,
  PFM_NotFiltered = 7,
  PFM_FlagClear = 8,
  PFM_Code = 9,
  PFM_Graphic = 12  // chosen on the map
};

// Which points of a job a list shows, and in what order. Exporters store the 13 values one by one.
class DMPointFilterSettingC {
 public:
  int16_t GetSort() const;  // PointSortT, start PS_Id
  void SetSort(int16_t);
  int16_t GetPointMode() const;  // PositionsT, start PM_HighestClass
  void SetPointMode(int16_t);
  int16_t GetMode() const;  // PointFilterModeT, start PFM_NotDeleted
  void SetMode(int16_t);

  // ---- The values for the modes. Those of other modes are kept and do not count

  StringC GetFromId() const;
  void SetFromId(const StringC&);
  StringC GetToId() const;
  void SetToId(const StringC&);
  StringC GetIdPattern() const;  // with * and ?; for PFM_Graphic the ids, separated by commas
  void SetIdPattern(const StringC&);
  double GetFromTime() const;
  void SetFromTime(double);
  double GetToTime() const;
  void SetToTime(double);
  double GetRadius() const;  // metres around the point of GetCentreId
  void SetRadius(double);
  StringC GetCentreId() const;  // the text of an ODM::KeptPointC, or a mere id
  void SetCentreId(const StringC&);
  StringC GetCodeName() const;
  void SetCodeName(const StringC&);
  // What an app offers: no others, whatever the mode; mode 6 has all of them. A 0 ends them.
  void SetIds(const uint32_t* zeroTerminated);
  void AddId(uint32_t);  // to these; without them all are there
  const std::optional<std::set<uint32_t>>& GetIds() const;
  // Shows also what the active filter of the job holds back. None of the 13.
  void PassOverJobFilter();
  bool PassesOverJobFilter() const;

  // ---- What counts in every mode

  int32_t GetClassMask() const;  // coordinate classes: bits 2 control ... 128. Start 254: all but unknown
  void SetClassMask(int32_t);
  int16_t GetInstrument() const;  // 0: any (start)
  void SetInstrument(int16_t);

  void Reset();

 private:
  int16_t m_sort = PS_Id, m_pointMode = PM_HighestClass, m_instrument = 0, m_mode = PFM_NotDeleted;
  int32_t m_classMask = 254;
  StringC m_fromId, m_toId, m_idPattern, m_centreId, m_codeName;
  double m_fromTime = 0, m_toTime = 0, m_radius = 0;
  std::optional<std::set<uint32_t>> m_ids;
  bool m_passesOver = false;
};

// The active filter of a job, as it is stored there.
class DMPointFilterAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  static uint16_t GetGraphicFilterStringMaxLen();                   // 4096
  static ODM::DbGenericResultRefC GetJobRecord(ODM::DbDatabaseC*);  // one record a job, made on first use
  explicit DMPointFilterAccessorC(ODM::DbGenericResultC* = nullptr);
  const char* GetAccessorName() const override;
  DMPointFilterSettingC GetSetting() const;
  bool SetSetting(const DMPointFilterSettingC&);
  bool IsOn() const;
  bool SetOn(bool);
};

// Base of iterators whose rows have numbers from 0.
class IndexedListIteratorC : public GUI::ListIteratorC {
 public:
  bool Advance() override;
  bool StepBack() override;
  void Reset(bool toEnd = false) override;
  bool IsAtBegin() const override;
  bool IsAtEnd() const override;

 protected:
  int GetIndex() const;
  void SetIndex(int);  // beyond an end: the last row there

 private:
  int m_index = 0;
};

// Base of iterators over records of a job. Holds their ids, and reads them again when it is next asked after a change
// of the job; the current record stays current.
class CommonDbListIteratorC : public IndexedListIteratorC {
 public:
  CommonDbListIteratorC();
  CommonDbListIteratorC(const CommonDbListIteratorC&);

  bool SetDatabase(ODM::DbDatabaseC*);
  ODM::DbDatabaseC* GetDatabase() const;  // null once the job is closed
  bool IsUsable() const;
  // For a line that shows one of the rows: when its record is deleted, another one of that name takes its place or
  // none, not the next row. Copies are lists again.
  void StayWithRecord();
  virtual bool Reload() = 0;  // hook: SetIds from the job

  const StringC& GetElementStr() const override;
  const StringC& GetUniqueStr() const override;  // the record id
  int GetItemCount() const override;
  bool Search(const StringC&, bool nearest = true) override;
  bool SearchUnique(const StringC&, bool nearest = false) override;

 protected:
  void SetIds(std::vector<uint32_t>, std::vector<StringC> texts = {});  // without texts the ids show
  uint32_t GetCurrentId() const;

  template <class T>
  ODM::RefC<T> GetCurrentRecord() const {  // the rows first: when they are read again, none may be selected any more
    return GetDatabase() && GetItemCount() > 0 && !IsNoneSelected() ? GetDatabase()->template Get<T>(GetCurrentId())
                                                                    : ODM::RefC<T>();
  }

 private:
  void OnJobChanged(int event, int value);
  void ReloadWhenStale() const;
  mutable bool m_isStale = false;
  bool m_staysWithRecord = false;
  Ptr<ODM::DbDatabaseC> m_database;
  std::vector<uint32_t> m_ids;
  std::vector<StringC> m_texts;
  mutable StringC m_unique;
  OBS::ObserverC m_jobObserver{this, &CommonDbListIteratorC::OnJobChanged};
};

// Points by id. What the job's active filter holds back is left out, too, but keeps its tick.
class PointListIteratorC : public CommonDbListIteratorC {
 public:
  PointListIteratorC(ODM::DbDatabaseC*, const DMPointFilterSettingC&);
  PointListIteratorC(const PointListIteratorC&);
  const DMPointFilterSettingC& GetFilter() const;
  void SetFilter(const DMPointFilterSettingC&);
  ODM::DbTechnicalPointRefC GetPointRef() const;
  bool Reload() override;
  GUI::ListIteratorC* Clone() const override;
  bool IsChecked() const override;
  bool SetChecked(bool) override;
  std::vector<ODM::DbTechnicalPointRefC> GetChecked() const;

 private:
  DMPointFilterSettingC m_filter;
  std::set<uint32_t> m_checked;
  std::unordered_map<uint32_t, uint32_t> m_shown;  // the record of each point
};

// Codes by name.
class CodesIteratorC : public CommonDbListIteratorC {
 public:
  explicit CodesIteratorC(unsigned kindMask = 8);  // 4 free, 8 point, 16 line, 32 area codes
  bool Reload() override;
  ODM::DbCodeDescriptorRefC GetCode() const;

 private:
  unsigned m_kindMask;
};

// Scans by name, newest last.
class ScanListIteratorC : public CommonDbListIteratorC {
 public:
  bool Reload() override;
  ODM::DbScanRefC GetScan() const;
};

// Lines and areas by name.
class FeatureListIteratorC : public CommonDbListIteratorC {
 public:
  explicit FeatureListIteratorC(unsigned kindMask);  // 48 lines, 192 areas
  bool Reload() override;
  ODM::DbFeatureRefC GetFeature() const;

 private:
  unsigned m_kindMask;
};

// The code of a stored point. In the caller's transaction, or in one of its own.
struct CodeHelperC {
  // The point has this code alone. Values by name; those not named stay, when it had the code already.
  static bool SetCode(const ODM::DbTechnicalPointRefC&, const ODM::DbCodeDescriptorRefC&,
                      const std::vector<QVB::AttributeT>& values);
  static bool DeleteCodeInstanceOnTechPoint(const ODM::DbTechnicalPointRefC&);  // with its values
};
// These positions of one point get another id, which may be in use. Their code goes along, and stays with what is left
// of the point. In the caller's transaction.
void RenamePositions(const std::vector<ODM::DbTechnicalPointRefC>&, const StringC& id);

// The codes with which commands 38 and 39 open a line and an area.
class QuickFeatureC {
 public:
  void Load();
  bool Store();
  const StringC& GetLineCode() const;
  void SetLineCode(const StringC&);
  const StringC& GetAreaCode() const;
  void SetAreaCode(const StringC&);

 private:
  StringC m_lineCode, m_areaCode;
};

// The lines and areas to which points are being added.
class LinesAreasManagerC {
 public:
  static LinesAreasManagerC* Instance();

  enum { AR_Ok = 1, AR_Error = 0 };

  // ---- The open ones: the next survey takes them

  unsigned GetOpenLineCount() const;
  ODM::DbFeatureRefC GetOpenLine(unsigned) const;
  unsigned GetOpenAreaCount() const;
  ODM::DbFeatureRefC GetOpenArea(unsigned) const;
  ODM::DbFeatureRefC OpenLine(ODM::DbDatabaseC*, const StringC& name, const StringC& code);
  ODM::DbFeatureRefC OpenArea(ODM::DbDatabaseC*, const StringC& name, const StringC& code);
  bool CloseLine(const ODM::DbFeatureRefC&);
  bool CloseArea(const ODM::DbFeatureRefC&);
  // Closes the open one with the code of QuickFeatureC and opens the next, in the measuring job. Null when it cannot.
  ODM::DbFeatureRefC BeginQuickLine();
  ODM::DbFeatureRefC BeginQuickArea();

  // ---- Those of an app: its own surveys add points, and those that GetAppWithLines leads to it, with either
  // instrument, until it ends, also after the program was killed. They wait while another job is the measuring one

  void KeepForApp(int appId, const ODM::DbFeatureRefC&);  // an open one; closes the app's former one of that code
  void KeepOpenForApp(int appId);                         // all open ones
  std::vector<ODM::DbFeatureRefC> GetOfApp(int appId) const;
  void GiveToApp(int appId, std::vector<ODM::DbFeatureRefC>);  // that comes back after it had to make room
  ODM::DbFeatureRefC GetLastOfApp(int appId) const;            // begun last, and not back at its beginning
  // To those with its code. Where it or the shape has none, only to the last one. In the caller's transaction.
  bool AddPoint(int appId, const ODM::DbTechnicalPointRefC&);
  void TellShapeOf(const ODM::DbTechnicalPointRefC&);  // after the commit: which one the point has just joined, if any
  // Those that the point has just joined without a code of its own, while it is the one that was added last. An app
  // that knows the code only now moves it from them to its own of that code, and the user reads so.
  std::vector<ODM::DbFeatureRefC> GetJoinedWithoutCode(const ODM::DbTechnicalPointRefC&) const;
  void MoveToLinesOfCode(int appId, const ODM::DbTechnicalPointRefC&, const StringC& code,
                         const std::vector<ODM::DbFeatureRefC>& from);
  void EndApp(int appId);

  // ---- Any of them

  // Named by the code and a counter, not among the open ones: only the caller adds points.
  ODM::DbFeatureRefC BeginLine(ODM::DbDatabaseC*, const StringC& code);
  int AddPointToLine(const ODM::DbTechnicalPointRefC&, const ODM::DbFeatureRefC&, ODM::DbDatabaseC*);
  int AddPointToArea(const ODM::DbTechnicalPointRefC&, const ODM::DbFeatureRefC&, ODM::DbDatabaseC*);
  // Whether the point stands there and was only measured once more. A second sight to the first one closes the shape.
  static bool HasCorner(const ODM::DbFeatureRefC&, const ODM::DbTechnicalPointRefC&);
  static ODM::DbAbstractPointRefC GetFirstCorner(const ODM::DbFeatureRefC&);  // null: it has none yet
  // Without a coordinate system the shape leaves out what satellites have measured.
  static bool HasAllCorners(const ODM::DbFeatureRefC&);
  // The corners that were one of these positions of a point, in all lines and areas, go to where it lies now. Null:
  // they stay, and belong to no point. In the caller's transaction.
  static void MoveCorners(const std::vector<ODM::DbTechnicalPointRefC>& former, const ODM::DbTechnicalPointRefC& now);
  // The lines and areas that have this position of a point as a corner.
  static std::vector<ODM::DbFeatureRefC> GetWithCorner(const ODM::DbTechnicalPointRefC&);
  // Its neighbours are joined by a straight. In the caller's transaction.
  static void RemoveCorner(const ODM::DbFeatureRefC&, const ODM::DbTechnicalPointRefC&);

 private:
  LinesAreasManagerC();
  std::vector<ODM::DbFeatureRefC> m_lines, m_areas;
  struct {
    ODM::DbTechnicalPointRefC point;  // that was added last
    std::vector<ODM::DbFeatureRefC> features, withoutCode;
  } m_joined;
  std::map<int, std::vector<Ptr<ODM::DbDatabaseC>>> m_jobsOfApps;  // where it has some; open until it ends
  OBS::ObserverC m_jobObserver{this, &LinesAreasManagerC::OnJobChanged};
  void OnJobChanged(int mode, int before);
};
}
