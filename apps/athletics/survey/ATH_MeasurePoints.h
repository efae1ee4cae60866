#pragma once
#include "gui/StandardDialog.h"
#include "survey/ATH_BaseController.h"

namespace ATH {
// Ends of a line that are no farther apart were measured at one place: their direction is chance.
constexpr double SAME_PLACE = 0.1;

class MeasurePointsDialogC : public GUI::StandardDialogC {
 public:
  MeasurePointsDialogC(TBL::SurveyModelC*, const StringC& info, bool withReflectorHeight);
};

// Measures so many points, one after another, and closes with EC_KEY_CONT after the last one. F6 goes back by one.
class MeasurePointsControllerC : public MeasuringControllerC {
 public:
  struct SeriesT {
    size_t Count;
    StringC Title, Info;
  };
  MeasurePointsControllerC(AppModelC*, const SeriesT&);
  const std::vector<GMPEx::Point>& GetPoints() const { return m_points; }
  void OnF6Pressed() override;
  bool Store() override;

 private:
  void ShowNumber();
  size_t m_count, m_index = 0;
  StringC m_seriesTitle;
  std::vector<GMPEx::Point> m_points;
};
}
