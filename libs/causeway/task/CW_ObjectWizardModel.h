#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "causeway/task/CW_TaskItem.h"

namespace CW {
// The task: which layer and lines of the design job are worked on, how they are shifted, and which chainage is shown.
// CWT::TunnelObjectWizardModelC derives from it.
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
    LINE_Centre  // that of the layer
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
  // Shifts of the line: from a chainage to another, on the grid
  CW_FLAG(ApplyShiftHoriz)
  CW_FLAG(ApplyShiftVert)
  CW_GETSET(ShiftT, ShiftHoriz)
  CW_GETSET(ShiftT, ShiftVert)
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
  CW_GETSET(uint32_t, ShiftChainageCL)  // the centreline that these chainages mean
  // Slopes
  CW_GETSET(RefHingeLineT, RefHingeLine)
  bool IsEndSlopeExpanded() const;  // the outermost slopes go on beyond their lines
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
  bool LoadSlopeStakeoutSettingsFromConfigSet();  // false: nothing usable is stored
  virtual bool StoreSlopeStakeoutSettingsToConfigSet();
  CW_FLAG(CalcProjToSecondLine)
  CW_FLAG(ForceCalculationDefaultDefChainage)
  CW_GETSET(int, SelectView)
  virtual void InitTaskBackupData();
  virtual void RestoreTaskBackupValues();

  // ---- Layers and terrain of the jobs

  // Reads them when they or the job behind the role have changed; lines of other jobs each time. The task keeps its
  // layer and lines, also in a design that came again. False: there is none
  bool GetLayerFromDb();
  bool GetDTMFromDb();
  void ReloadLayer();
  const ListT<RCL::LayerC>& GetLayers() const;
  size_t GetLayerCount() const;
  size_t GetDTMCount() const;
  Ptr<RCL::LayerC> GetLayer(size_t) const;  // null past the end
  Ptr<RCL::DtmC> GetDTM(size_t) const;
  Ptr<RCL::LayerC> GetSelectedLayer() const;  // null: the design doesn't have it any more
  Ptr<RCL::DtmC> GetSelectedDTM() const;
  size_t GetSelectedLayerIndex() const;
  size_t GetSelectedDTMIndex() const;
  // False: there is no such one. Another layer: its sections are dropped
  bool SetSelectedLayer(size_t);
  bool SetSelectedLayerById(uint32_t);
  bool SetSelectedLayerByName(const StringC&);
  bool SetSelectedDTM(size_t);
  bool SetSelectedDTMById(uint32_t);

  // ---- Lines of the selected layer

  ElementIdentityC GetSelectedLineId(LineT) const;  // invalid: none
  Ptr<RCL::StringlineC> GetSelectedLine(LineT) const;
  // An id of 0 clears the choice. LINE_Centre goes into the job too. False: the layer has no such line
  bool SetSelectedLine(const ElementIdentityC&, LineT);
  RoadStringlineC* GetSetoutStringline() const;  // of the active kind of set-out; null: it has none
  RoadStringlineC* GetSecondStringline() const;
  // Which lines can be chosen: follows when another layer is selected on the map. Null: the screens ask for none
  SelectElementModelC* GetSelectElementModel() const { return m_choice; }
  void SetSelectElementModel(SelectElementModelC* choice) { m_choice = choice; }  // not owned

  // ---- Chainages of a layer. False: it has none, and the values are NaN

  bool AreCentrelinesValid() const;
  bool GetChainageBegin(double&, size_t layer) const;
  bool GetChainageMinMax(double& min, double& max, size_t& ranges, size_t layer) const;
  bool GetChainageRange(double& min, double& max, size_t layer, size_t range) const;
  bool IsChainageInValidRange(double chainage, size_t layer) const;

  // ---- Sections at the chainage that is shown

  CW_GETSET(RCL::ChainageC, PlotChainage)
  void IntersectLayer();                       // of the selected layer, or of all when the settings show them
  Ptr<CrossSectionC> GetCrossSection() const;  // of the selected layer; null: none
  ListT<CrossSectionC>* GetCrossSectionCollection();

  // ---- Tasks in the job. Each stands there for the active kind of set-out. False: nothing has changed

  ODM::DbDatabaseC* GetSetoutDataJob() const;
  CW_GETSET(uint32_t, CurrentTaskId)  // 0: none
  bool StoreTask(bool overwrite);
  bool LoadTask(uint32_t id);  // into the active set-out model too
  bool DeleteTask(uint32_t id);
  bool StoreSetoutData() const;  // chainage and offsets of the active set-out model, into the current task
  bool LoadAllTasks(bool reload);
  uint16_t GetTaskCount() const;
  const TaskItemC* GetTask(uint16_t, SortOrderT) const;  // null past the end
  bool IsTaskNameExists(const StringC&) const;
  bool SelectTaskByName(const StringC&);
  StringC GetDefaultTaskName() const;  // a free one

 protected:
  virtual const char* GetRoleNameAbbr(int setoutType) const;  // three letters
  virtual StringC GetTaskTypeStr() const;
  virtual std::unique_ptr<DbRoadTaskAccessorC> CreateTaskAccessor() const;
  virtual void OnStoreTask(DbRoadTaskAccessorC&);
  virtual void OnLoadTask(DbRoadTaskAccessorC&);

 private:
  struct DataS;
  std::unique_ptr<DataS> m;
  SelectElementModelC* m_choice = nullptr;
  void FollowLayer(const class RoadLayerC& former, bool isSameJob);
  bool SaveCentreline(uint32_t newId, uint32_t oldId);
  bool FindApplication(ODM::DbDatabaseC&);
  std::string GetRecordName() const;
};
}
