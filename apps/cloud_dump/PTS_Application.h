#pragma once
#include "export/app/EXP_BaseController.h"

namespace PTS {
class PTSConfigModelC : public EXP::BaseConfigModelC {  // where to; nothing of its own
 public:
  PTSConfigModelC();
};

class CloudDumpModelC : public EXP::BaseModelC {
 public:
  CloudDumpModelC();
  StringC GetFileExtension() const override;
  unsigned GetApplicationId() const override;
};

class CloudDumpDialogC : public EXP::BaseDialogC {
 public:
  std::unique_ptr<GUI::ComboLineCtrlC> CreateCtrl(int id) override;
  void OnInitDialog() override;
  void OnValueChanged(int lineId, int value) override;

 private:
  static constexpr int CTRL_Scans = 7;
  void ShowScanCount();
};

class CloudDumpControllerC : public EXP::BaseControllerC {
 public:
  void OnInitController() override;
  std::unique_ptr<EXP::BaseDialogC> CreateMainDialog() override;
  std::unique_ptr<EXP::BaseConfigControllerC> CreateConfigController() override;
  std::unique_ptr<EXP::BaseConverterC> CreateConverter() override;
  bool PrepareOutput() override;
  bool CheckExportPreconditions() override;
  bool SetupExportConfig() override;
  StringC GetFailureText(EXP::ResultT) override;
};

// Exports the scans of a job as point clouds, a text file each.
using ApplicationC = EXP::ApplicationT<CloudDumpModelC, CloudDumpControllerC>;
}
