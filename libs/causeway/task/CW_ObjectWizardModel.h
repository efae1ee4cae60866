#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"

namespace CW {
// The task: which layer and lines of the design job are worked on, how they are shifted, and which chainage is shown.
class ObjectWizardModelC : public GUI::ModelC {
 public:
  enum LineT {
    LINE_Mid,
    LINE_2nd,
    LINE_LftSlope,
    LINE_RgtSlope,
    LINE_LftXSlope,
    LINE_RgtXSlope,
    LINE_LftCrown,
    LINE_MidCrown,
    LINE_RgtCrown,
    LINE_Centre
  };
  enum WizardDataT { WD_All, WD_Task, WD_Shifts };
  ObjectWizardModelC();
  ~ObjectWizardModelC() override;
  virtual void Init(WizardDataT);
  // ---- Values of the task
  CW_GETSET(StringC, TaskName)
  CW_GETSET(StringC, TaskDescription1)
  CW_GETSET(StringC, TaskDescription2)
  CW_GETSET(StringC, TaskCreator)
  CW_GETSET(ShiftT, ShiftHoriz)
  CW_GETSET(ShiftT, ShiftVert)
  CW_FLAG(ApplyShiftHoriz)
  CW_FLAG(ApplyShiftVert)
  CW_GETSET(uint32_t, ShiftChainageCL)
  CW_GETSET(RCL::ChainageC, ChainageBeginHoriz)
  CW_GETSET(RCL::ChainageC, ChainageEndHoriz)
  CW_GETSET(RCL::ChainageC, ChainageBeginVert)
  CW_GETSET(RCL::ChainageC, ChainageEndVert)
  CW_GETSET(double, ShiftBeginHoriz)
  CW_GETSET(double, ShiftEndHoriz)
  CW_GETSET(double, ShiftBeginVert)
  CW_GETSET(double, ShiftEndVert)
  CW_GETSET(BeforeAfterT, BeforeAfterHoriz)
  CW_GETSET(BeforeAfterT, BeforeAfterVert)
  CW_GETSET(RefHingeLineT, RefHingeLine)
  CW_FLAG(CalcProjToSecondLine)
  bool IsEndSlopeExpanded() const;
  void SetExpandEndSlope(bool);
  bool IsApplyAdvancedSlope() const;
  void SetApplyAdvancedSlope(bool);
  CW_GETSET(int, SlopeMethod)
  CW_GETSET(int, SlopeBatterRailMethod)
  CW_GETSET(double, RailOverBatterCut)
  CW_GETSET(double, RailOverGroundCut)
  CW_GETSET(double, RailOverBatterFill)
  CW_GETSET(double, RailOverGroundFill)
  CW_GETSET(double, RefOffset)
  CW_GETSET(double, TravellerHeight)
  CW_GETSET(uint32_t, CurrentTaskId)
  CW_GETSET(int, SelectView)
  CW_FLAG(ForceCalculationDefaultDefChainage)
  virtual void InitTaskBackupData();
  virtual void RestoreTaskBackupValues();
  bool LoadSlopeStakeoutSettingsFromConfigSet();
  virtual bool StoreSlopeStakeoutSettingsToConfigSet();
  // ---- What the design job holds
  bool GetLayerFromDb();
  bool GetDTMFromDb();
  void ReloadLayer();
  size_t GetLayerCount() const;
  size_t GetSelectedLayerIndex() const;
  size_t GetDTMCount() const;
  size_t GetSelectedDTMIndex() const;
  Ptr<RCL::LayerC> GetLayer(size_t) const;
  Ptr<RCL::LayerC> GetSelectedLayer() const;
  Ptr<RCL::DtmC> GetDTM(size_t) const;
  Ptr<RCL::DtmC> GetSelectedDTM() const;
  bool SetSelectedLayer(size_t);
  bool SetSelectedLayerById(uint32_t);
  bool SetSelectedDTM(size_t);
  bool SetSelectedDTMById(uint32_t);  // another layer: its sections are dropped
  ElementIdentityC GetSelectedLineId(LineT) const;
  Ptr<RCL::StringlineC> GetSelectedLine(LineT) const;
  bool SetSelectedLine(const ElementIdentityC&, LineT);  // LINE_Centre: into the job too
  RoadStringlineC* GetSetoutStringline() const;
  RoadStringlineC* GetSecondStringline() const;
  void SetLinesExpanded(bool);
  CW_GETSET(RCL::ChainageC, PlotChainage)
  bool GetChainageBegin(double&, size_t layer) const,
      GetChainageMinMax(double&min, double&max, size_t&ranges, size_t layer) const,
      GetChainageRange(double&min, double&max, size_t layer, size_t range) const;
  void IntersectLayer(bool dropLineInfo);
  Ptr<CrossSectionC> GetCrossSection() const;
  ListT<CrossSectionC>* GetCrossSectionCollection();
  ODM::DbDatabaseC* GetSetoutDataJob() const;
  bool StoreTask(bool overwrite);
  bool LoadTask(uint32_t id);
  bool LoadAllTasks(bool reload);
  bool DeleteTask(uint32_t id);
  bool StoreSetoutData() const;

 protected:
  virtual void OnStoreTask(DbRoadTaskAccessorC&);
  virtual void OnLoadTask(DbRoadTaskAccessorC&);
  virtual std::unique_ptr<DbRoadTaskAccessorC> CreateTaskAccessor() const;

 private:
  struct DataS;
  std::unique_ptr<DataS> m;
};
class ListItemC : public UTL::RefCounterC {
 public:
  CW_GETSET(StringC, Name)
  CW_GETSET(ElementIdentityC, Identity)
  CW_GETSET(RCL::DoubleC, Offset)
  CW_GETSET(RCL::DoubleC, Height)
};  // a line to choose
}
