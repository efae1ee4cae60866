#pragma once
#include "AZF_Model.h"
#include "gui/Application.h"

namespace AZF {
constexpr int AZF_APP_ID_0 = 15027;  // the app that sets the azimuth 0 without a question

// Orients the total station on its present station: the target gets the azimuth that the user enters.
class AzimuthFixApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  explicit AzimuthFixApplicationC(bool azimuth0 = false);
  ~AzimuthFixApplicationC() override;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;

 private:
  bool CloseOtherApp(AzimuthFixModelC&);  // false: something runs that must not be disturbed

  const bool m_azimuth0;
  const int m_beneath;  // app in front when this one was made; 0: none
};
}
