#include "RTK_Config.h"
#include "RTK_Converter.h"
#include "RTK_Model.h"
#include "RTK_Texts.h"
#include "brannlib/run/BRANN_App.h"
#include "export/app/EXP_BaseController.h"

namespace RTK {
class ReportDialogC : public EXP::BaseDialogC {
 public:
  void OnInitDialog() override {
    BaseDialogC::OnInitDialog();
    AddUsualLines(T_RTK_MAINDLG);
  }
};

class ReportControllerC : public EXP::BaseControllerC {
 public:
  std::unique_ptr<EXP::BaseDialogC> CreateMainDialog() override { return std::make_unique<ReportDialogC>(); }
  std::unique_ptr<EXP::BaseConfigControllerC> CreateConfigController() override {
    return std::make_unique<ReportConfigControllerC>(GetReportModel().GetReportConfig());
  }
  std::unique_ptr<EXP::BaseConverterC> CreateConverter() override {
    return std::make_unique<ReportConverterC>(GetReportModel());
  }
  bool CheckExportPreconditions() override {
    if (!BaseControllerC::CheckExportPreconditions()) return false;
    const ReportModelC& model = GetReportModel();
    constexpr int BOTH = ReportConfigModelC::F_Ascii | ReportConfigModelC::F_Html;
    return model.GetReportConfig()->GetFormats() != BOTH || AskOverwrite(model.ComposePathHtmlFile().ToPath());
  }

 private:
  ReportModelC& GetReportModel() const { return dynamic_cast<ReportModelC&>(*GetModel()); }
};

// Reports a survey measured by GNSS: equipment, coordinate system, reference stations and points.
using ApplicationC = EXP::ApplicationT<ReportModelC, ReportControllerC>;
}

BRANN_APP(RTK::ApplicationC, 14054, "BaselineReport")
