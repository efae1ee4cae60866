#pragma once
#include "PRE_Config.h"
#include "export/app/EXP_BaseController.h"

namespace PRE {
class PreGeoModelC : public EXP::BaseModelC {
 public:
  PreGeoModelC();
  StringC GetFileExtension() const override;
  unsigned GetApplicationId() const override;
};

class PreGeoDialogC : public EXP::BaseDialogC {
 public:
  void OnInitDialog() override;
  void OnValueChanged(int lineId,
                      int value) override;  // another job has other points: the reference station is forgotten
};

class PreGeoControllerC : public EXP::BaseControllerC {
 public:
  std::unique_ptr<EXP::BaseDialogC> CreateMainDialog() override;
  std::unique_ptr<EXP::BaseConfigControllerC> CreateConfigController() override;
  std::unique_ptr<EXP::BaseConverterC> CreateConverter() override;
  StringC GetFailureText(EXP::ResultT) override;

 private:
  PreGeoConfigModelC* GetConfig() const;
};

// Exports the measurements of a job as a survey file for the cadastre.
using ApplicationC = EXP::ApplicationT<PreGeoModelC, PreGeoControllerC>;
}
