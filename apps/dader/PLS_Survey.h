#pragma once
#include <deque>

#include "PLS_Model.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"

namespace PLS {
// Every pulse on the receiver's event input becomes a point at once. Then, one after the other, they get their codes.
class SurveyControllerC : public GBLEx::GpsSurveyT<> {
 public:
  explicit SurveyControllerC(DaderModelC*);
  ~SurveyControllerC() override;
  bool Store() override;
  void OnEventReceived(int kind, int channel) override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  void AddOwnPages(ABLEx::SurveyTabbedDialog&) override;
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) override;
  void OnStored(ABL::MeasResultsC&) override;

 private:
  bool StoreEvent(const GBL::SurveyModelC::EventC&);
  bool WritePointResult();
  void TellRefusedEvents();
  void ShowNextPoint();

  Ptr<DaderModelC> m_model;
  std::deque<ODM::DbTechnicalPointRefC> m_toEdit;
  int m_refused = 0;
  bool m_isTelling = false;
  const std::shared_ptr<char> m_alive = std::make_shared<char>();
};
}
