#pragma once
#include "base/Std.h"
#include "export/app/EXP_BaseConfigController.h"
#include "export/run/EXP_BaseConverter.h"
#include "gui/Application.h"
#include "gui/ComboLine.h"

namespace EXP {
// An exporter: it has one screen and ends with it.
class BaseApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  virtual Ptr<BaseModelC> CreateModel() = 0;
  virtual std::unique_ptr<class BaseControllerC> CreateController() = 0;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
};

// The screen of an exporter. F1 runs it: the questions before, the run with its progress, the message after, and what
// the user wants done with the files. SHIFT F1 shows the settings, SHIFT F4 the point filter.
class BaseControllerC : public GUI::ControllerC {
 public:
  enum { DID_Dialog = 10, CID_Config = 20, CID_Filter = 21 };

  BaseControllerC();
  ~BaseControllerC() override;

  // ---- What makes this exporter

  virtual std::unique_ptr<class BaseDialogC> CreateMainDialog() = 0;
  virtual std::unique_ptr<BaseConfigControllerC> CreateConfigController() = 0;
  virtual std::unique_ptr<BaseConverterC> CreateConverter() = 0;
  // For results of its own; empty: the usual text.
  virtual StringC GetFailureText(ResultT);

  BaseModelC* GetBaseModel() const;
  BaseConverterC* GetConverter() const;
  virtual BaseConfigC& GetExportConfig();  // of the run

  // ---- The steps of F1, in this order. False ends it; the user knows why.

  virtual bool PrepareOutput();             // the device is there, the folder is made, the file has a name
  virtual bool CheckExportPreconditions();  // a job is chosen, and an old file may go
  virtual bool SetupExportConfig();         // opens the job and fills in the run. False: the job cannot be opened
  virtual bool CloseExport();               // after the run, whatever came of it

  void OnInitController() override;
  void OnReturned() override;
  void OnF1Pressed() override;
  void OnSHF1Pressed() override;
  void OnSHF4Pressed() override;

 protected:
  // Asks when something stands there, and deletes nothing. True: the run may go on.
  bool AskOverwrite(const std::filesystem::path&, const StringC& question = {});

 private:
  friend class BaseDialogC;
  class BaseDialogC* GetMainDialog() const;
  void AddHandOverLines(BaseDialogC&);
  ResultT RunExport();
  void ShowResult(ResultT);
  void OnSuccess();
  void OnMailDone(int, int);
  void Upload();
  void AskClosingQuestion();
  struct StateT;
  std::unique_ptr<StateT> m;
};

// The page of an exporter. It keeps its lines and the model in step: a new job proposes a new file name, a folder
// beside the job fixes the device.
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

  BaseDialogC();

  // Title, job, coordinate system, device, folder and file name. Call it in OnInitDialog. Tokens are of the app.
  void AddUsualLines(int titleToken, int fileNameToken = 0);
  // A line by its id, for pages that are put together singly. Overrides make further ones.
  virtual std::unique_ptr<GUI::ComboLineCtrlC> CreateCtrl(int id);
  GUI::ComboLineCtrlC* GetComboLineCtrl(int id) const;  // null: the page doesn't have it

  // The user has changed a line. The value is the id of a choice, else -1. Overrides call the base.
  virtual void OnValueChanged(int lineId, int value);
  // The name of the job, with the extension.
  void ProposeFileName();
  // Another job may be measured in now, or the settings may want another extension. A page where the user chooses the
  // job keeps his.
  void FollowJob();

  void OnDialogActivated() override;
  void RefreshControls() override;
  void UpdateData() override;

 private:
  BaseModelC* GetBaseModel() const;
  StringC GetText(unsigned token) const;  // of the exporter, else of the host
  void OnCtrlEvent(int event, int id);
  void OnJobChanged();
  void TakeFileName();
  void ShowCoordSystem();
  void LockDevice();
  std::unique_ptr<GUI::ComboLineCtrlC> MakeChoice(std::initializer_list<unsigned> tokens) const;
  OBS::ObserverC m_changed{this, &BaseDialogC::OnCtrlEvent};
  ODM::DbDatabaseInfoC m_namedJob;  // that the file name was made for
  StringC m_extension;              // of that name
};

// The folder for output files; it is made when it is missing. The sub-folder is the one beside the job. False: there is
// none.
bool GetOutputFolder(ABL::AppSystemInfoC::eDevicesT, Export2DeviceDirectoryT, const ODM::DbDatabaseInfoC* job,
                     std::filesystem::path& folder, const wchar_t* subFolder = L"Export");

// The application of an exporter whose model and screen are made without arguments.
template <class ModelT, class ControllerT>
class ApplicationT : public BaseApplicationC {
 public:
  Ptr<BaseModelC> CreateModel() override { return new ModelT; }
  std::unique_ptr<BaseControllerC> CreateController() override { return std::make_unique<ControllerT>(); }
};

// Tells the result of a run and asks whether to go on with another one.
bool AskAnother(const StringC& text);
}
