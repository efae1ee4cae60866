#pragma once
#include "gui/TabbedController.h"
#include "screens/SurveyPages.h"

namespace HVR {
// Code, its values and annotations of a point that is stored already. Closes with 1 when they are stored too.
class CodingControllerC : public GUI::TabbedControllerC {
 public:
  // proposed: the code for a point without one
  CodingControllerC(const ODM::DbTechnicalPointRefC&, const StringC& proposed);
  void OnInitController() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF4Pressed() override { m_page.FillValues(true); }
  void OnF5Pressed() override { m_page.FillValues(false); }
  StringC GetCode() const;  // that was stored

 private:
  const ODM::DbTechnicalPointRefC m_point;
  const StringC m_proposed;
  const Ptr<ABL::CommonSurveyModelC> m_input{new ABL::CommonSurveyModelC};
  ABL::PointCodePageC m_page;
};
}
