#include "events/ATH_HzJumps.h"

#include "gui/Message.h"
#include "survey/ATH_Measure.h"

namespace ATH {
namespace {
enum StepIdT { MI_MeasFoulLine = 1, MI_MeasJumps };
constexpr int MSG_Resume = 8602;
}

double HzJumpsModelC::ComputeMark(const GMPEx::Point& landing) const {
  const HzJumpConfigModelC& line = GetConfig().HzJump;
  if (!line.IsMeasured) return NO_MARK;
  const double inGrid = landing.Distance2DTo(GMPEx::Line{line.Start, line.End}.Project2D(landing));
  return TruncateMark(inGrid * GetGroundScale(), 4);
}

bool HzJumpsModelC::LogSetup() const {
  const HzJumpConfigModelC& line = GetConfig().HzJump;
  return Log("\n\nJump distance setup (" + GetTimeText() + "):\n Foul line:\n" +
             GetPlaceText("  Point 1:", line.Start) + GetPlaceText("  Point 2:", line.End));
}

HzJumpsControllerC::HzJumpsControllerC(AppConfigModelC* config)
    : EventControllerC(new HzJumpsModelC(config), {.Title = Text(P_ATH_LONG_JUMP),
                                                   .Question = Text(M_ATH_RESUM_HZJUMPS),
                                                   .QuestionNumber = MSG_Resume,
                                                   .Steps = {{L_ATH_HZJ_MEAS_FOULLINE, L"LongJump/MeasureFoulLine"},
                                                             {L_ATH_HZJ_MEAS_JUMPS, L"LongJump/MeasureJumps"}},
                                                   .FreeSteps = 1}) {}

int HzJumpsControllerC::GetLastStep() const { return GetConfig().HzJump.IsMeasured ? MI_MeasJumps : MI_MeasFoulLine; }

void HzJumpsControllerC::OnStep(int step) {
  if (step == MI_MeasJumps) return Show(step, std::make_unique<MeasureControllerC>(&GetAppModel()));
  GetConfig().HzJump.IsMeasured = false;
  Show(step, std::make_unique<MeasurePointsControllerC>(
                 &GetAppModel(),
                 MeasurePointsControllerC::SeriesT{2, Text(T_ATH_HZJ_FOULLINE_TITLE), Text(L_ATH_HZJ_AIN_FOUL)}));
}

void HzJumpsControllerC::OnStepDone(int step) {
  const auto points = GetPoints(step);
  if (step != MI_MeasFoulLine || points.size() != 2) return;
  if (!(points[0].Distance2DTo(points[1]) > SAME_PLACE)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_ATH_LINE_TOO_SHORT));
    return;
  }
  GetConfig().HzJump = {true, points[0], points[1]};
  GetConfig().TakeStation();
  TakeSetup();
  TellLog(dynamic_cast<HzJumpsModelC&>(GetAppModel()).LogSetup());
}
}
