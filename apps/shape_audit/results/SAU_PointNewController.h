#pragma once
#include "results/SAU_ResultsView.h"
#include "screens/DataManagement.h"

namespace SAU {
// Makes the chosen point of the results a point of the job, with its deviation.
class PointNewController : public ABL::DMPointNewControllerC {
 public:
  explicit PointNewController(ResultsViewC&);

 protected:
  void OnPointStored() override;

 private:
  ResultsViewC& m_view;
};
}
