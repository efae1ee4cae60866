#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "gui/ListIterator.h"
#include "job/Application.h"

namespace ABL {
// Assignable; 13 values, stored one by one by the exporters in this order
class DMPointFilterSettingC {
 public:
  // start 1: id up (shorter ids first, so 9 comes before 10); 2 id down, 3 oldest, 4 newest first
  int16_t GetSort() const;
  int16_t GetPointMode() const;  // start 1: highest class of each point only; 2 all
  StringC GetFromId() const;
  StringC GetToId() const;
  StringC GetIdPattern() const;
  double GetFromTime() const;
  double GetToTime() const;
  int32_t GetClassMask() const;   // start 254: all but unknown; bits 2 control ... 128
  int16_t GetInstrument() const;  // start 0: any
  // start 5: not deleted; 1 id range, 2 pattern (* and ?), 3 time, 4 within the radius of a point, 6 record
  // ids, 7 and 8 not filtered out, 9 code, 12 graphic: point ids separated by commas, as the pattern.
  // Deleted points pass in none
  int16_t GetMode() const;
  double GetRadius() const;
  StringC GetCentreId() const;
  StringC GetCodeName() const;
  void SetSort(int16_t);
  void SetPointMode(int16_t);
  void SetFromId(const StringC&);
  void SetToId(const StringC&);
  void SetIdPattern(const StringC&);
  void SetFromTime(double);
  void SetToTime(double);
  void SetClassMask(int32_t);
  void SetInstrument(int16_t);
  void SetMode(int16_t);
  void SetRadius(double);
  void SetCentreId(const StringC&);
  void SetCodeName(const StringC&);
  // for mode 6; not one of the 13
  void Reset();
  void SetIds(const uint32_t* zeroTerminated);
  const std::vector<uint32_t>& GetIds() const;

 private:
  int16_t m_sort = 1, m_pointMode = 1, m_instrument = 0, m_mode = 5;
  int32_t m_classMask = 254;
  StringC m_fromId, m_toId, m_idPattern, m_centreId, m_codeName;
  double m_fromTime = 0, m_toTime = 0, m_radius = 0;
  std::vector<uint32_t> m_ids;
};

// the same values plus IsOn and SavedMode: the job's active filter
class DMPointFilterAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  static uint16_t GetGraphicFilterStringMaxLen();                   // 4096
  static ODM::DbGenericResultRefC GetJobRecord(ODM::DbDatabaseC*);  // one record a job, made on first use
  explicit DMPointFilterAccessorC(ODM::DbGenericResultC* = nullptr);
  const char* GetAccessorName() const override;
  DMPointFilterSettingC GetSetting() const;
  bool SetSetting(const DMPointFilterSettingC&);
  // the mode to go back to after a filter for a while
  bool IsOn() const;
  bool SetOn(bool);
  int GetSavedMode() const;
  bool SetSavedMode(int);
};

// base over rows that are counted
class IndexedListIteratorC : public GUI::ListIteratorC {
 public:
  bool Advance() override;
  bool StepBack() override;
  void Reset(bool toEnd = false) override;
  bool IsAtBegin() const override;
  bool IsAtEnd() const override;

 protected:
  // the latter clamps
  int GetIndex() const;
  void SetIndex(int);

 private:
  int m_index = 0;
};

// base over records of a job: holds their ids; after a change of the job it reloads when it is next asked.
// WatchPost derives
class CommonDbListIteratorC : public IndexedListIteratorC {
 public:
  CommonDbListIteratorC();
  CommonDbListIteratorC(const CommonDbListIteratorC&);
  // unique text: record id
  const StringC& GetElementStr() const override;
  const StringC& GetUniqueStr() const override;
  int GetItemCount() const override;
  bool Search(const StringC&, bool nearest = true) override;
  bool SearchUnique(const StringC&, bool nearest = false) override;
  // hook: SetIds from the job
  bool SetDatabase(ODM::DbDatabaseC*);
  bool IsUsable() const;
  virtual bool Reload() = 0;
  ODM::DbDatabaseC* GetDatabase() const;  // null once the job is closed

 protected:
  // without texts the ids show. The current record stays current
  void SetIds(std::vector<uint32_t>, std::vector<StringC> texts = {});
  uint32_t GetCurrentId() const;
  void RemoveCurrent();

  template <class T>
  ODM::RefC<T> GetCurrentRecord() const {
    return GetDatabase() && !IsNoneSelected() && GetItemCount() > 0 ? GetDatabase()->template Get<T>(GetCurrentId())
                                                                    : ODM::RefC<T>();
  }

 private:
  void OnJobChanged(int event, int value);
  void ReloadWhenStale() const;
  mutable bool m_isStale = false;
  Ptr<ODM::DbDatabaseC> m_database;
  std::vector<uint32_t> m_ids;
  std::vector<StringC> m_texts;
  mutable StringC m_unique;
  OBS::ObserverC m_jobObserver{this, &CommonDbListIteratorC::OnJobChanged};
};

class PointListIteratorC : public CommonDbListIteratorC {
 public:
  PointListIteratorC(ODM::DbDatabaseC*, const DMPointFilterSettingC&);
  PointListIteratorC(const PointListIteratorC&);
  ODM::DbTechnicalPointRefC GetPointRef() const;
  bool Reload() override;
  GUI::ListIteratorC* Clone() const override;
  bool IsChecked() const override;
  bool SetChecked(bool) override;
  const DMPointFilterSettingC& GetFilter() const;
  void SetFilter(const DMPointFilterSettingC&);

 private:
  DMPointFilterSettingC m_filter;
  std::set<uint32_t> m_checked;
};  // element text: point id. What the job's active filter holds back is left out too

// by name; 4 free, 8 point, 16 line and area codes
class CodesIteratorC : public CommonDbListIteratorC {
 public:
  explicit CodesIteratorC(unsigned kindMask = 8);
  bool Reload() override;
  ODM::DbCodeDescriptorRefC GetCode() const;

 private:
  unsigned m_kindMask;
};

// by name, newest last
class ScanListIteratorC : public CommonDbListIteratorC {
 public:
  bool Reload() override;
  ODM::DbScanRefC GetScan() const;
};

// by name; 48 lines, 192 areas
class FeatureListIteratorC : public CommonDbListIteratorC {
 public:
  explicit FeatureListIteratorC(unsigned kindMask);
  bool Reload() override;
  ODM::DbFeatureRefC GetFeature() const;

 private:
  unsigned m_kindMask;
};
}

namespace ABL {
// both inside the caller's transaction, or one of their own
struct CodeHelperC {
  // in the descriptors' order; the new code stands before the old one goes. How an edited item is stored
  static bool SetCode(const ODM::DbTechnicalPointRefC&, const ODM::DbCodeDescriptorRefC&,
                      const std::vector<ODM::DbVariantC>& values);
  // with its attribute values
  static bool DeleteCodeInstanceOnTechPoint(const ODM::DbTechnicalPointRefC&);
};

// argument of 38 and 39
class QuickFeatureC {
 public:
  void Load();
  void SetLineCode(const StringC&);
  void SetAreaCode(const StringC&);
  bool Store();
  const StringC& GetLineCode() const;
  const StringC& GetAreaCode() const;

 private:
  StringC m_lineCode, m_areaCode;
};

class LinesAreasManagerC {
 public:
  static LinesAreasManagerC* Instance();

  enum { AR_Ok = 1, AR_Error = 0 };

  unsigned GetOpenLineCount() const;
  unsigned GetOpenAreaCount() const;
  ODM::DbFeatureRefC GetOpenLine(unsigned) const;
  ODM::DbFeatureRefC GetOpenArea(unsigned) const;
  ODM::DbFeatureRefC OpenLine(ODM::DbDatabaseC*, const StringC& name, const StringC& code);
  ODM::DbFeatureRefC OpenArea(ODM::DbDatabaseC*, const StringC& name, const StringC& code);
  bool CloseLine(const ODM::DbFeatureRefC&);
  bool CloseArea(const ODM::DbFeatureRefC&);
  int AddPointToLine(const ODM::DbTechnicalPointRefC&, const ODM::DbFeatureRefC&, ODM::DbDatabaseC*);
  int AddPointToArea(const ODM::DbTechnicalPointRefC&, const ODM::DbFeatureRefC&, ODM::DbDatabaseC*);
  // geometry again from its points, when a point moved
  bool NeedsUpdate(const ODM::DbFeatureRefC&) const;
  bool Update(const ODM::DbFeatureRefC&);
  void SelectFeatures(ODM::DbDatabaseC*, unsigned kindMask, std::vector<ODM::DbFeatureRefC>&) const;
  ODM::DbFeatureRefC GetNewest(ODM::DbDatabaseC*, unsigned kindMask) const;
  // named by the code and a counter, not among the open ones: only the caller adds points
  ODM::DbFeatureRefC BeginLine(ODM::DbDatabaseC*, const StringC& code);
  // closes the open one of the code in QuickFeatureC and opens the next, in the measuring job; null when it
  // cannot
  ODM::DbFeatureRefC BeginQuickLine();
  ODM::DbFeatureRefC BeginQuickArea();

 private:
  LinesAreasManagerC();
  std::vector<ODM::DbFeatureRefC> m_lines, m_areas;
  OBS::ObserverC m_jobObserver{this, &LinesAreasManagerC::OnJobChanged};
  void OnJobChanged(int mode, int before);
};
}
