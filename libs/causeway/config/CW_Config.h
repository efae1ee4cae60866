#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"

namespace CW {
// What an application gives the library.
class ConfigI {
 public:
  virtual ~ConfigI();
  virtual RCL::LoaderC* GetLoader() = 0;
  virtual uint32_t GetApplId() const = 0;  // 10040 road, 10130 tunnel
  virtual SetoutMethodContainerC* GetSetoutMethodContainer() = 0;
  virtual bool IsSetoutTypeAvailable(int setoutType) const = 0;
  virtual uint32_t GetModelId(int kind) const = 0;  // ModelIdT of the settings (0) and of the task (1)

  // ---- For its screens. Base: none
  virtual PanelInfoC* GetPanelInfo();
  virtual PanelInfoViewEditC* GetPanelInfoViewEdit();
  virtual std::unique_ptr<GUI::ControllerC> CreateConfigurationController(int);
  virtual std::unique_ptr<GUI::ControllerC> CreateDefineController();
  virtual std::unique_ptr<GUI::ControllerC> CreateDefine2ndController();
  virtual std::unique_ptr<GUI::ControllerC> CreateDefineLineSegmentController(bool);
  virtual bool IsDefineWorkPanelAvailable() const;  // base: true
};

// Up to five applications, one of them active. Everything else is asked of the active one: 0 and null when it has none.
class ConfigContainerC {
 public:
  static ConfigContainerC* Instance();  // of the context in force; never null
  static void Cleanup();                // forgets everything

  bool AddConfig(std::unique_ptr<ConfigI>);  // and makes it the active one. False: there is one with this id
  std::unique_ptr<ConfigI> RemoveConfig(uint32_t applId);
  bool DestroyConfig(uint32_t applId);
  bool SetActiveConfig(uint32_t applId);
  uint16_t GetConfigCount() const;
  ConfigI* GetConfigByIndex(uint16_t) const;  // 0 to count - 1
  ConfigI* GetConfigByApplId(uint32_t) const;
  ConfigI* GetActiveConfig() const;

  int GetActiveSetoutType() const;
  SetoutMethodI* GetActiveSetoutMethod() const;
  InfoPageConfigC* GetActiveInfoPageConfig() const;
  SetoutModelC* GetActiveSetoutModel() const;
  RoadConfigModelC* GetActiveRoadConfigModel() const;
  ObjectWizardModelC* GetActiveObjectWizardModel() const;
  ABL::AppSystemInfoC::JobModeT GetActiveJobMode() const;
  ODM::DbDatabaseC* GetActiveJob() const;
  // This job stays active with its device, whichever comes into use; null: none does. Returns the former
  struct StayS {
    Ptr<ODM::DbDatabaseC> job;
    ABL::AppSystemInfoC::eDevicesT device = ABL::AppSystemInfoC::eNone;
  };
  StayS StayWithJob(StayS);
  ABL::AppSystemInfoC::eDevicesT GetActiveJobDevice() const;

  CW_FLAG(CheckSetoutActive)  // a point is checked, not staked
  bool ControlDataSetUsed() const;
  void SetUseControlDataSet(bool);
  // What the user had selected on the map
  bool SelectionItemsEmpty() const;
  std::shared_ptr<ABL::SelectionItemsC> GetSelectionItems();  // never null
  void SetSelectionItems(std::shared_ptr<ABL::SelectionItemsC>);
  ABL::SelectionItemsC::CommandIdT GetSelectionCmd() const;

 private:
  friend class ContextC;
  ConfigContainerC() = default;
  void Clear();
  GUI::ModelC* GetActiveModel(int kind) const;
  std::array<std::unique_ptr<ConfigI>, 5> m_configs;
  uint32_t m_active = 0;
  bool m_isCheck = false, m_useControlData = false;
  std::shared_ptr<ABL::SelectionItemsC> m_selection;
  StayS m_stay;
};

enum ModelIdT {
  MODEL_Road = 1,
  MODEL_RoadConfig,
  MODEL_ObjectWizard,
  MODEL_TunnelConfiguration = 12,
  MODEL_TunnelObjectWizard
};

class ModelManagerC {
 public:
  static ModelManagerC* Instance();  // of the context in force; never null
  static void Cleanup();
  bool AddModel(int id, const Ptr<GUI::ModelC>&);  // false: the id is taken
  bool RemoveModel(int id);
  GUI::ModelC* GetModel(int id) const;

 private:
  friend class ContextC;
  ModelManagerC() = default;
  void Clear();
  std::map<int, Ptr<GUI::ModelC>> m_models;
};

// A container and a model manager of its own, for a caller that others must not disturb. Screens use the standard one.
class ContextC {
 public:
  ContextC();
  ~ContextC();
  ContextC(const ContextC&) = delete;

 private:
  friend class ConfigContainerC;
  friend class ModelManagerC;
  struct StateS;
  std::unique_ptr<StateS> m_state;
};

// The context is in force while it lives; scopes nest.
class ContextScopeC {
 public:
  explicit ContextScopeC(ContextC&);
  ~ContextScopeC();
  ContextScopeC(const ContextScopeC&) = delete;

 private:
  ContextC* m_former;
};
}
