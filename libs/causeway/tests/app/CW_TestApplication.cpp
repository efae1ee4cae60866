#include "CW_TestApplication.h"

#include <fstream>

#include "CW_Texts.h"
#include "FillDesign.h"
#include "app/AblTest.h"
#include "app/Helpers.h"
#include "brannlib/run/BRANN_App.h"
#include "causeway/business/CW_Business.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "gui/Script.h"
#include "gui/StandardDialog.h"
#include "measure/TblMeasurement.h"

namespace CW {
namespace {
class CheckPointC : public TBL::MeasuringT<GUI::ControllerC> {
 public:
  CheckPointC() {
    SetSurveyModel(MakePtr<TBL::SurveyModelC>());
    AddGuardController(2, CreateMeasStartController());
    auto page = std::make_unique<GUI::StandardDialogC>();
    page->SetTitle(Text(T_CW_CHECK_LAYER_TOK));
    m_layer = page->AddCtrl(std::make_unique<LineT>(LineT::IC_ComboBox));
    m_layer->SetCaption(Text(P_CW_NAM_LAY_TOK));
    for (const auto& layer : m_business.LoadLayers())
      m_layer->GetComboBoxInputCtrl()->AddItem(layer.Name, int(layer.UniqueId));
    if (m_layer->GetComboBoxInputCtrl()->GetItemCount() > 0)
      m_layer->GetComboBoxInputCtrl()->SetSelectedId(m_layer->GetComboBoxInputCtrl()->GetItemId(0));
    for (auto& [item, line] : m_values) {
      const ItemInfoS* info = FindItem(item);
      line = page->AddCtrl(std::make_unique<LineT>(info->input));
      line->SetCaption(StringC(CW_APP_ID, info->promptToken));
      line->SetCtrlState(LineT::CS_FocusUnable);
    }
    page->SetFunctionKey(GUI::FK2, HostText(HOST_Distance), this);
    AddDialog(1, std::move(page));
  }
  void UpdateDisplay(TBL::SurveyStateT) override {}  // one key is enough here
  void OnF2Pressed() override { StartMeas({TBL::STEP_Measure}); }
  void OnTargetPointMeasFinished(int result) override {
    MeasuringT::OnTargetPointMeasFinished(result);
    GMP::Point3DC point;
    const int layer = m_layer->GetComboBoxInputCtrl()->GetSelectedId();
    if (result != TBL::MR_Ok || layer < 0 ||
        !ABL::DBCommonFunctionsC::MapPosition2GeoPoint(GetSurveyModel()->GetPosition(), point) ||
        !m_business.LoadLayer(uint32_t(layer), ABL::AppSystemInfoC::JM_RoadJob)) {
      return;
    }
    const SetoutModelC* values = m_business.CalculateProjection(point);
    for (const auto& [item, line] : m_values) {
      const bool isChainage = item == MVI_ActSta;
      line->GetValueInputCtrl()->SetValue(
          (isChainage ? values->GetChainage(item).GetValue() : values->GetDouble(item)).GetDbl());
    }
  }

 private:
  using LineT = GUI::ComboLineCtrlC;
  RoadBusinessC m_business;
  LineT* m_layer;
  std::array<std::pair<int, LineT*>, 3> m_values{
      {{MVI_ActSta, nullptr}, {MVI_ActHosPntCtl, nullptr}, {MVI_ActVosPntLay, nullptr}}};
};

[[maybe_unused]] const bool s_word = [] {
  GUI::ScriptC::AddWord("design", [](GUI::ScriptC& script, std::string_view file) -> std::string {
    std::ifstream text(std::filesystem::path(CW_TEST_DESIGNS) / file);
    if (!text) return "there is no such file";
    bool isFilled = false;
    script.Invoke([&] {
      ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("Design", ABL::AppSystemInfoC::JM_RoadJob);
      isFilled = job && RCL::FillDesign(*job, text);
    });
    return isFilled ? "" : "the design can't be read";
  });
  return true;
}();
}

TestApplicationC::TestApplicationC() : StandardAppC(CW_APP_ID) {}
ABL::StandardAppC::ScreenT TestApplicationC::CreateMain() { return std::make_unique<CheckPointC>(); }
}

BRANN_APP(CW::TestApplicationC, 10040, "CausewayTestApp")
