#pragma once
#include "base/Std.h"
#include "export/app/EXP_BaseConfigController.h"
#include "export/run/EXP_BaseConverter.h"
#include "gui/Application.h"
#include "gui/ComboLine.h"

namespace EXP {
// controller 1
class BaseApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  virtual Ptr<BaseModelC> CreateModel() = 0;
  virtual std::unique_ptr<class BaseControllerC> CreateController() = 0;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
};

class BaseControllerC : public GUI::ControllerC {
 public:
  enum { DID_Dialog = 10, CID_Config = 20, CID_Filter = 21 };

  BaseControllerC();
  ~BaseControllerC() override;
  virtual std::unique_ptr<class BaseDialogC> CreateMainDialog() = 0;
  virtual std::unique_ptr<BaseConfigControllerC> CreateConfigController() = 0;
  virtual std::unique_ptr<BaseConverterC> CreateConverter() = 0;
  BaseConverterC* GetConverter() const;
  BaseModelC* GetBaseModel() const;
  virtual BaseConfigC& GetExportConfig();  // also GetBaseConfig; base: the model's m_ExportConfig
  // device there (`UTLEx::RequestDevice`), folder made, name not empty. CloudDump appends "PTS"
  virtual bool PrepareOutput();
  virtual bool CheckExportPreconditions();  // job chosen; AskOverwrite for the output file
  virtual bool SetupExportConfig();         // opens the job, fills the run's settings. Overrides: base first
  virtual bool CloseExport();               // closes the job
  virtual StringC GetFailureText(ResultT);  // empty: the usual text
  void OnInitController() override;
  void OnF1Pressed() override;
  void OnSHF1Pressed() override;
  void OnSHF4Pressed() override;

 protected:
  // true: nothing there, or the user agreed. Deletes nothing
  bool AskOverwrite(const std::filesystem::path&, const StringC& text = {});

 private:
  friend class BaseDialogC;
  class BaseDialogC* GetMainDialog() const;
  BaseConfigControllerC* GetConfigController();
  void AddHandOverLines(BaseDialogC&);
  ResultT Run();
  void ShowResult(ResultT);
  void OnSuccess();
  void OnMailDone(int, int);
  void Upload();
  void AskClosingQuestion();
  struct StateT;
  std::unique_ptr<StateT> m;
};
}

namespace EXP {
class BaseDialogC : public GUI::StandardDialogC, public GUI::ModelHandlerC {
 public:
  enum {
    CTRL_MeasJob = 1,
    CTRL_CoordSysName = 2,
    CTRL_FileName = 3,
    CTRL_OutputFolder = 4,
    CTRL_OutputDevice = 5,
    CTRL_Option = 6
  };

  static constexpr int MAX_FILE_NAME_SIZE = 64;
  virtual std::unique_ptr<GUI::ComboLineCtrlC> CreateCtrl(int id);  // CloudDump adds 7, the number of scans
  // 1, 2 | 5, 4, 3 in two groups: four of the five exporters
  void AddUsualLines(int titleToken, int fileNameToken = 0);
  GUI::ComboLineCtrlC* GetComboLineCtrl(int id) const;
  // after each change by the user; overrides call the base
  virtual void OnValueChanged(int lineId, int value);
  void ProposeFileName();  // job name, dot, extension
  BaseDialogC();
  void OnDialogActivated() override;
  void RefreshControls() override;
  void UpdateData() override;

 private:
  // of the exporter, else of the host
  BaseModelC* GetBaseModel() const;
  StringC GetText(unsigned token) const;
  void OnCtrlEvent(int event, int id);
  void OnJobChanged();
  void TakeFileName();
  void ShowCoordSystem();
  void LockDevice();
  std::unique_ptr<GUI::ComboLineCtrlC> MakeChoice(std::initializer_list<unsigned> tokens) const;
  OBS::ObserverC m_changed{this, &BaseDialogC::OnCtrlEvent};
  // job and extension that the file name was made for
  ODM::DbDatabaseInfoC m_namedJob;
  StringC m_extension;
  bool m_hasHandOverLines = false;
};
}

namespace EXP {
// made when missing
bool GetOutputFolder(ABL::AppSystemInfoC::eDevicesT, Export2DeviceDirectoryT, const ODM::DbDatabaseInfoC* job,
                     std::filesystem::path&, const wchar_t* subFolder = L"Export");
}

namespace EXP {
bool AskAnother(const StringC& text);  // box of kind 3, number 8001, Yes and No; true: the user goes on
}
