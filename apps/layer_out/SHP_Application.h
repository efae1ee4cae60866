#pragma once
#include "config/SHP_ConfigModel.h"
#include "export/app/EXP_BaseController.h"

namespace SHP {
class ShpModelC : public EXP::BaseModelC {  // its output file is the folder of the layers
 public:
  ShpModelC();
  StringC GetFileExtension() const override;
  unsigned GetApplicationId() const override;
};

class ShpDialogC : public EXP::BaseDialogC {
 public:
  void OnInitDialog() override;
  void OnValueChanged(int lineId, int value) override;
};

class ShpControllerC : public EXP::BaseControllerC {
 public:
  std::unique_ptr<EXP::BaseDialogC> CreateMainDialog() override;
  std::unique_ptr<EXP::BaseConfigControllerC> CreateConfigController() override;
  std::unique_ptr<EXP::BaseConverterC> CreateConverter() override;
  bool CheckExportPreconditions() override;

 private:
  ShpConfigModelC* GetConfig() const;
};

// Exports a job as layers of shapes with their tables.
using ApplicationC = EXP::ApplicationT<ShpModelC, ShpControllerC>;
}
