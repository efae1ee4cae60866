#pragma once
#include "measure/WPX_MeasController.h"
#include "resection/WZD_ResectionResultsModel.h"

namespace WPX {
enum ResectionResultT {
  RI_Unknown = 0,
  RI_Done,
  RI_Canceled,
  RI_TwoSolutions,
  RI_MinTargets,
  RI_BadData,
  RI_BadDistribution,
  RI_ConversionFailed,
  RI_AccuracyNotAchieved,
  RI_HasBadResiduals,
  RI_NotKept
};

// Measures known prisms once and finds the station from them. With results the user decides about the new station, else
// the tolerances do. Whatever is refused leaves the old one in force. Closes with one of ExitCodeT.
class ResectionMeasController : public MeasController {
 public:
  ResectionMeasController(std::shared_ptr<ResectionSet>, AppModel&, const RunS&);
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  void OnBeginSet() override;
  bool OnPositionMeas(const PositionPtr&, const GMPEx::Point& place) override;
  void OnPositionMeasError(const Position&, int error) override;
  void OnSetCompleted() override;
  void UpdateView() override;

 private:
  void Calculate();
  void ShowResults();
  void End(ResectionResultT);  // with nothing for the user to decide
  ResectionResultT Judge();
  ResectionResultT JudgeQuality();
  unsigned GetComponents() const;
  bool FindsHeight() const;
  void ReportResult() const;

  const std::shared_ptr<ResectionSet> m_set;
  WZD::Resection m_resection;
  const Ptr<WZD::ResectionResultsModel> m_model{new WZD::ResectionResultsModel};
  ResectionResultT m_result = RI_Canceled;
  unsigned m_quality = 0;
};

// The id of the next automatic station: "PIL1#008" follows PIL1#007. It fits into an id and is free in the job.
StringC GetNextStationId(const StringC& current, const std::function<bool(const StringC&)>& exists);
}
