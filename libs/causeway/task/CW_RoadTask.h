#pragma once
#include "base/Std.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
struct TaskDataS;

// A task as a record of the job. A missing field reads as its default.
class DbRoadTaskAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  virtual void Store(const TaskDataS&);
  // Numbers that no task can have read as their defaults
  virtual void Load(TaskDataS&) const;

  CW_GETSET(uint32_t, SelectedLayer)  // its place in the job
  CW_GETSET(RCL::ChainageC, PlotChainage)
  // What the set-out goes on with
  CW_GETSET(RCL::ChainageC, DefSta)
  CW_GETSET(RCL::DoubleC, DefStaInc)
  CW_GETSET(RCL::DoubleC, DefHosStkRef)
  CW_GETSET(RCL::DoubleC, DefVosStkRef)
  // The manual slope: values of the set-out that belong to its tasks alone
  void StoreManualSlope(const SetoutModelC&);
  void LoadManualSlope(SetoutModelC&) const;
  CW_GETSET(uint32_t, ManualSlopeHingeDtmLayer)  // in a list of terrains, for a hinge that lies on one
  uint32_t GetSelectedLine(ObjectWizardModelC::LineT) const;
  void SetSelectedLine(uint32_t id, ObjectWizardModelC::LineT);

 protected:
  // Fields of derived records
  double ReadReal(const char* key, double initial) const;
  int ReadWhole(const char* key, int initial, int low, int high) const;
  bool ReadFlag(const char* key, bool initial) const;
  void WriteReal(const char* key, double);
  void WriteWhole(const char* key, int);  // one byte
  void WriteFlag(const char* key, bool);
  RCL::ChainageC ReadChainage(const char* key, const char* scopeKey) const;
  void WriteChainage(const char* key, const char* scopeKey, const RCL::ChainageC&);
};
}
