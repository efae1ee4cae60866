#pragma once
#include "export/app/EXP_BaseController.h"

namespace VNT {
class VantelConfigModelC : public EXP::BaseConfigModelC {
 public:
  VantelConfigModelC();  // lines only
};

class VantelModelC : public EXP::BaseModelC {
 public:
  VantelModelC();
  StringC GetFileExtension() const override;
  unsigned GetApplicationId() const override;
};

class VantelDialogC : public EXP::BaseDialogC {
 public:
  void OnInitDialog() override;
};

class VantelControllerC : public EXP::BaseControllerC {
 public:
  void OnInitController() override;
  std::unique_ptr<EXP::BaseDialogC> CreateMainDialog() override;
  std::unique_ptr<EXP::BaseConfigControllerC> CreateConfigController() override;
  std::unique_ptr<EXP::BaseConverterC> CreateConverter() override;
};

// Exports the lengths of a job's lines, segment by segment.
using ApplicationC = EXP::ApplicationT<VantelModelC, VantelControllerC>;
}
