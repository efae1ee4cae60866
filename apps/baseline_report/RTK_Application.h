#pragma once
#include "RTK_Model.h"
#include "export/app/EXP_BaseController.h"

namespace RTK {
class AsgDialogC : public EXP::BaseDialogC {
 public:
  void OnInitDialog() override;
};

class AsgControllerC : public EXP::BaseControllerC {
 public:
  void OnActiveControllerClosed(int id, int result) override;
  std::unique_ptr<EXP::BaseDialogC> CreateMainDialog() override;
  std::unique_ptr<EXP::BaseConfigControllerC> CreateConfigController() override;
  std::unique_ptr<EXP::BaseConverterC> CreateConverter() override;
  bool CheckExportPreconditions() override;

 private:
  AsgModelC& GetAsgModel() const;
};

// Reports a survey measured by GNSS: equipment, coordinate system, reference stations and points.
using ApplicationC = EXP::ApplicationT<AsgModelC, AsgControllerC>;
}
