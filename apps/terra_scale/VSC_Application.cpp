#include "VSC_Config.h"
#include "VSC_NewSystem.h"
#include "VSC_Selection.h"
#include "VSC_Texts.h"
#include "VSC_Transformation.h"
#include "app/StandardApp.h"
#include "brannlib/run/BRANN_App.h"

namespace VSC {
// Makes a coordinate system whose distances are those on the ground, in three steps.
class TerraScaleApplicationC : public ABL::StandardAppC {
 public:
  TerraScaleApplicationC() : StandardAppC(VSC_APP_ID) {}
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  ScreenT CreateSettings() override { return std::make_unique<ConfigControllerC>(m_config.Get()); }

 private:
  enum StepT { CTL_CoordSystemSelection = 1, CTL_Transformation, CTL_NewCoordSystem };
  template <class ControllerT>
  void Show(int id) {  // a step that was left forward keeps its state
    QTN_ASSERT(Run(id, [this] { return std::make_unique<ControllerT>(&GetTerraModel()); }));
  }
  TerraScaleModelC& GetTerraModel() const { return dynamic_cast<TerraScaleModelC&>(*GetModel()); }
  const Ptr<ConfigModelC> m_config{new ConfigModelC};
};

void TerraScaleApplicationC::OnInitApplication() {
  m_config->Load();
  QTN_ASSERT(SetModel(new TerraScaleModelC(m_config.Get())));
  GetTerraModel().LoadLastSettings();
  Show<CoordSystemSelectionControllerC>(CTL_CoordSystemSelection);
  StandardAppC::OnInitApplication();
}

void TerraScaleApplicationC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  if (id == CTL_Settings) return m_config->GetChangeSubject().Notify(1);
  const bool forward = result == GUI::EC_KEY_CONT;
  if (forward)
    QTN_ASSERT(GetTerraModel().StoreLastSettings());
  else
    RemoveController(id);
  const int next = id + (forward ? 1 : -1);
  if (next == CTL_CoordSystemSelection)
    Show<CoordSystemSelectionControllerC>(next);
  else if (next == CTL_Transformation)
    Show<TransformationControllerC>(next);
  else if (next == CTL_NewCoordSystem)
    Show<NewCoordSystemControllerC>(next);
  else
    Close(result);
}
}

BRANN_APP(VSC::TerraScaleApplicationC, 16022, "TerraScale")
