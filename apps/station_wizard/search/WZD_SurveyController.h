#pragma once
#include "search/WZD_PrismSearch.h"
#include "survey/WZD_SurveyControllerBase.h"

namespace WZD {
// For instruments that search in one band: the telescope turns once around, stops at each prism, and it is measured.
class SurveyController : public SurveyControllerBase {
 public:
  using SurveyControllerBase::SurveyControllerBase;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  void OnStart() override;
  void OnReflectorStored() override;
  void OnKnownReflector() override;
  void OnPositioned(bool there) override;
  void Resume() override;

 private:
  void FindNextTarget();
  void OnSearchClosed();
  void OnPrismFound();
  void OnSearchCompleted();
  PrismSearchProcedure m_procedure;
};
}
