#include "config/CDT_Config.h"

#include "CDT_Help.h"
#include "CDT_Messages.h"
#include "app/SettingsPage.h"
#include "gui/TabbedDialog.h"
#include "model/CDT_Pipe.h"
#include "screens/PointLines.h"

namespace CDT {
namespace {
using PageT = std::unique_ptr<ABL::SettingsPageC>;

PageT MakePage(HelpTopicT topic) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  SetHelp(*page, topic);
  return page;
}

PageT MakeGeneralPage(ConfigModelC& config) {
  auto page = MakePage(HELP_General);
  auto* prompt = page->AddCheck(Text(P_CDT_PROMPT_FOR_PUP), config.PromptForPUP);
  auto* limit = page->AddLength(Text(P_CDT_PUP_LENGTH_LIMIT), 0.001, 100, config.PUPLengthLimit);
  page->ShowWhile(limit, [=] { return prompt->IsChecked(); });
  page->Group(prompt, limit);
  page->AddChoice(Text(P_CDT_PUP_ID_SUFFIX),
                  {{ConfigModelC::PIS_Digits, Text(V_CDT_DIGITS)}, {ConfigModelC::PIS_Letters, Text(V_CDT_LETTERS)}},
                  config.PUPIdSuffix);
  return page;
}

PageT MakeChecksPage(ConfigModelC& config) {
  auto page = MakePage(HELP_Checks);
  auto* joints = page->AddCheck(Text(P_CDT_CHECK_JOINTS), config.CheckWeldAdjacentJointsLength);
  auto* limit = page->AddLength(Text(P_CDT_JOINTS_LIMIT), 0.001, 10, config.WeldAdjacentJointsLengthLimit);
  auto* type = page->AddChoice(Text(P_CDT_DISTANCE_TYPE),
                               {{MAT::DK_Ground, Text(V_CDT_GROUND)}, {MAT::DK_Grid, Text(V_CDT_GRID)}},
                               config.WeldAdjacentJointsLengthType);
  for (auto* line : {limit, type}) page->ShowWhile(line, [=] { return joints->IsChecked(); });
  page->Group(joints, type);
  auto* offset = page->AddCheck(Text(P_CDT_CHECK_OFFSET), config.CheckWeldReferenceLineOffset);
  auto* offsetLimit = page->AddLength(Text(P_CDT_OFFSET_LIMIT), 0.001, 20, config.WeldReferenceLineOffsetLimit);
  page->ShowWhile(offsetLimit, [=] { return offset->IsChecked(); });
  page->Group(offset, offsetLimit);
  return page;
}

GUI::BaseCtrlC* AddFixedPoint(ABL::SettingsPageC& page, PipelineModelC& model) {
  using LineT = ABL::DataManagementPointCtrlC;
  return page.AddOwnLine(
      Text(P_CDT_FIXED_POINT), std::make_unique<LineT>(model.GetDatabase()),
      [&model](LineT& line) { line.SetPointRef(model.GetCover().FindFixed()); },
      [&model](LineT& line) {  // that of another job stays until one is chosen here
        if (const PointT chosen = line.GetPointRef(); !(chosen == model.GetCover().FindFixed()))
          model.GetConfigModel().FixedHeightPoint = ODM::KeptPointC(chosen).ToText();
      });
}

PageT MakeHeightsPage(PipelineModelC& model) {
  ConfigModelC& config = model.GetConfigModel();
  auto page = MakePage(HELP_Heights);
  auto* compute = page->AddCheck(Text(P_CDT_COMPUTE_COVER), config.ComputeDepthOfCover);
  auto* reference = page->AddChoice(Text(P_CDT_COVER_REFERENCE),
                                    {{ConfigModelC::CR_LastGroundPoint, Text(V_CDT_LAST_GROUND_POINT)},
                                     {ConfigModelC::CR_NearestGroundPoint, Text(V_CDT_NEAREST_GROUND_POINT)},
                                     {ConfigModelC::CR_FixedPoint, Text(V_CDT_FIXED_POINT)},
                                     {ConfigModelC::CR_Dtm, Text(V_CDT_DTM)}},
                                    config.CoverReference);
  auto* limit = page->AddLength(Text(P_CDT_COVER_DISTANCE), 0.001, 1000, config.CoverHzDistanceLimit);
  auto* fixed = AddFixedPoint(*page, model);
  const auto isComputed = [=] { return compute->IsChecked(); };
  const auto isReference = [=](int low, int high) {
    const int chosen = reference->GetComboBoxInputCtrl()->GetSelectedId();
    return isComputed() && chosen >= low && chosen <= high;
  };
  page->ShowWhile(reference, isComputed);
  page->ShowWhile(limit,
                  [=] { return isReference(ConfigModelC::CR_LastGroundPoint, ConfigModelC::CR_NearestGroundPoint); });
  page->ShowWhile(fixed, [=] { return isReference(ConfigModelC::CR_FixedPoint, ConfigModelC::CR_FixedPoint); });
  page->Group(compute, fixed);
  auto* check = page->AddCheck(Text(P_CDT_CHECK_DEPTH), config.CheckWeldDepthOfCover);
  auto* depth = page->AddLength(Text(P_CDT_DEPTH_LIMIT), 0.1, 100, config.WeldDepthLimit);
  page->ShowWhile(check, isComputed);
  page->ShowWhile(depth, [=] { return isComputed() && check->IsChecked(); });
  page->Group(check, depth);
  return page;
}
}

ConfigControllerC::ConfigControllerC(PipelineModelC& model)
    : AppConfigControllerC(CDT_APP_ID), m_config(model.GetConfigModel()) {
  if (!Open(&m_config, Text(T_CDT_SETTINGS))) return;
  GUI::TabbedDialogC& dialog = *GetTabbedDialog();
  dialog.AddPage(MakeGeneralPage(m_config), Text(TT_CDT_GENERAL));
  dialog.AddPage(MakeChecksPage(m_config), Text(TT_CDT_CHECKS));
  dialog.AddPage(MakeHeightsPage(model), Text(TT_CDT_HEIGHTS));
}

void ConfigControllerC::OnF1Pressed() {
  AppConfigControllerC::OnF1Pressed();
  const bool isDtm = m_config.ComputeDepthOfCover && m_config.CoverReference == ConfigModelC::CR_Dtm;
  if (isDtm && !ABL::JobHelperC().Open(ABL::JobHelperC::JUT_DtmJob)) Warn(8534, M_CDT_NO_DTM_JOB);
}
}
