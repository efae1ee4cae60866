#include "VIZ_GpsSurvey.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"

namespace VIZ::GPS {
namespace {
// The next point on top, below it where the antenna is and how good that is.
class SurveyPageC : public BaseSurveyDialogC {
 public:
  explicit SurveyPageC(BaseSurveyModelC* common) : BaseSurveyDialogC(common, common->GetGpsSurveyModel()) {
    constexpr int sideBySide = 1, lines = 3;
    GUI::LayoutC* const all = SetLayout(std::make_unique<GUI::LayoutC>(lines));
    all->Add(CreateCtrl(CTRL_PointId));
    all->Add(CreateHostCtrl(ABL::LINE_ANTENNA_HEIGHT, ABL::LINE_ANTENNA_HEIGHT));
    all->Add(CreateCtrl(CTRL_ClassCode));
    all->Add(CreateCtrl(CTRL_LineCode));
    GUI::LayoutC* const both = all->Add(std::make_unique<GUI::LayoutC>(sideBySide));
    GUI::LayoutC *const left = both->Add(std::make_unique<GUI::LayoutC>(lines)), *const right = both->Add(
                                                                                     std::make_unique<GUI::LayoutC>(
                                                                                         lines));
    const std::pair<int, const wchar_t*> place[] = {
        {ABL::LINE_EASTING, L"X"}, {ABL::LINE_NORTHING, L"Y"}, {ABL::LINE_HEIGHT, L"Z"}};
    for (const auto& [line, caption] : place) left->Add(CreateHostCtrl(line, line, caption));
    for (const int line :
         {ABL::LINE_QUALITY_2D, ABL::LINE_QUALITY_3D, ABL::LINE_POSITIONS_LEFT, ABL::LINE_POSITIONS_TAKEN})
      right->Add(CreateHostCtrl(line, line));
  }

 protected:
  int GetCtrlAboveLineCode() const override { return ABL::LINE_ANTENNA_HEIGHT; }
};
}

GpsSurveyControllerC::GpsSurveyControllerC(BaseSurveyModelC* common, bool isForHiddenPoint)
    : SurveyT(common, isForHiddenPoint, {1, TOOL_HiddenPoint}) {}

std::unique_ptr<BaseSurveyDialogC> GpsSurveyControllerC::CreatePage() {
  return std::make_unique<SurveyPageC>(GetCommon());
}

void GpsSurveyControllerC::RefreshSurveyScreen() {
  SurveyC::RefreshSurveyScreen();
  SetFunctionKey(GUI::FK3, HostText(HOST_Data), this);
  if (GetMeasState() == GBL::SS_Ready && !IsForHiddenPoint())
    SetFunctionKey(GUI::FK5, HostText(HOST_HiddenPoint), this);
  else
    RemoveFunctionKey(GUI::FK5);
}

void GpsSurveyControllerC::OnF3Pressed() {
  QTN_ASSERT(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_DATA_MANAGEMENT));
}
}
