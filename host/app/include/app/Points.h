#pragma once
#include "base/Std.h"
#include "job/Application.h"
#include "gui/ListIterator.h"

namespace ABL {
class DMPointFilterSettingC {  // Assignable; 13 values, stored one by one by the exporters in this order
 public:
  int16_t GetSort() const;         // start 1: id up; 2 id down (shorter ids first), 3 oldest, 4 newest first
  void SetSort(const int16_t&);
  int16_t GetPointMode() const;    // start 1: highest class of each point only; 2 all
  void SetPointMode(const int16_t&);
  StringC GetFromId() const, GetToId() const, GetIdPattern() const;  double GetFromTime() const, GetToTime() const;
  void SetFromId(const StringC&);  void SetToId(const StringC&);  void SetIdPattern(const StringC&);  void SetFromTime(double);
  void SetToTime(double);
  int32_t GetClassMask() const;    // start 254: all but unknown; bits 2 control ... 128
  void SetClassMask(int32_t);
  int16_t GetInstrument() const;   // start 0: any
  void SetInstrument(const int16_t&);
  int16_t GetMode() const;         // start 5: not deleted; 1 id range, 2 pattern, 3 time, 6 id list, 7 not deleted and not filtered, 8 status flag clear, 12 graphic (list of point ids)
  void SetMode(const int16_t&);
  double GetRadius() const;  StringC GetCentreId() const, GetCodeName() const;
  void SetRadius(double);  void SetCentreId(const StringC&);  void SetCodeName(const StringC&);
  void Reset();  void SetIds(const uint32_t* zeroTerminated); };
class DMPointFilterAccessorC : public ODM::DbGenericResultAccessorC {  // the same values plus IsOn and SavedMode: the job's active filter
 public: static uint16_t GetGraphicFilterStringMaxLen();       // 4096
  static ODM::DbGenericResultRefC GetJobRecord(ODM::DbDatabaseC*); };  // one record a job, made on first use
class CommonDbListIteratorC : public GUI::ListIteratorC {      // base over records of a job: holds their ids, reloads on the job's notice; WatchPost derives
 public: bool Advance() override;  bool StepBack() override;  void Reset(bool toEnd = false) override;  bool IsAtBegin() const override;  bool IsAtEnd() const override;  const StringC& GetElementStr() const override;  int GetItemCount() const override;
  bool SetDatabase(ODM::DbDatabaseC*);  bool IsUsable() const;  virtual bool Reload() = 0;   // hook: SetIds from the job
 protected: void SetIds(std::vector<uint32_t>);  uint32_t GetCurrentId() const;  void RemoveCurrent(); };
class PointListIteratorC : public CommonDbListIteratorC {
 public:
  PointListIteratorC(ODM::DbDatabaseC*, const DMPointFilterSettingC&);  PointListIteratorC(const PointListIteratorC&);
  ODM::DbTechnicalPointRefC GetPointRef() const;  ODM::DbDatabaseC* GetDatabase() const;  bool Reload() override;
};                                                             // element text: point id; unique text: record id as "%u". Clone, IsChecked, SetChecked are overridden
class CodesIteratorC : public CommonDbListIteratorC { public: bool Reload() override;  ODM::DbCodeDescriptorRefC GetCode() const; };    // by name
class ScanListIteratorC : public CommonDbListIteratorC { public: bool Reload() override;  ODM::DbScanRefC GetScan() const; };        // by name, newest last
}

namespace ABL {
struct CodeHelperC {                           // both inside the caller's transaction, or one of their own
  static bool SetCode(const ODM::DbTechnicalPointRefC&, const ODM::DbCodeDescriptorRefC&, const std::vector<ODM::DbVariantC>& values);   // in the descriptors' order;
                                               // the new code stands before the old one goes. How an edited item is stored
  static bool DeleteCodeInstanceOnTechPoint(const ODM::DbTechnicalPointRefC&); };   // with its attribute values
class QuickFeatureC { public: void Load();  void SetLineCode(const StringC&);  void SetAreaCode(const StringC&);  bool Store(); };   // argument of 38 and 39
class LinesAreasManagerC {
 public: static LinesAreasManagerC* Instance();
  enum { AR_Ok = 1, AR_Error = 0 };
  unsigned GetOpenLineCount() const, GetOpenAreaCount() const;  ODM::DbFeatureRefC GetOpenLine(unsigned) const, GetOpenArea(unsigned) const;
  ODM::DbFeatureRefC OpenLine(ODM::DbDatabaseC*, const StringC& name, const StringC& code), OpenArea(ODM::DbDatabaseC*, const StringC& name, const StringC& code);
  bool CloseLine(const ODM::DbFeatureRefC&), CloseArea(const ODM::DbFeatureRefC&);
  int AddPointToLine(const ODM::DbTechnicalPointRefC&, const ODM::DbFeatureRefC&, ODM::DbDatabaseC*), AddPointToArea(const ODM::DbTechnicalPointRefC&, const ODM::DbFeatureRefC&, ODM::DbDatabaseC*);
  bool NeedsUpdate(const ODM::DbFeatureRefC&) const;  bool Update(const ODM::DbFeatureRefC&);   // geometry again from its points, when a point moved
  void SelectFeatures(ODM::DbDatabaseC*, unsigned kindMask, std::vector<ODM::DbFeatureRefC>&) const;  ODM::DbFeatureRefC GetNewest(ODM::DbDatabaseC*, unsigned kindMask) const;
};
}
