#include "stakeout/ConfigController.h"

#include "STO_Texts.h"
#include "app/JobHelper.h"
#include "gui/TabbedDialog.h"
#include "screens/PointLines.h"
#include "screens/SurveyPages.h"
#include "stakeout/ManageReference.h"

namespace STO {
namespace {
using PageT = ABL::SettingsPageC;

YesNoT ToYesNo(bool yes) { return yes ? Yes : No; }
int GetChosen(GUI::ComboLineCtrlC* line) { return line->GetComboBoxInputCtrl()->GetSelectedId(); }

// Lines for a setting by its two functions.
template <class ModelT, class OwnerT>
GUI::CheckBoxCtrlC* AddYesNo(PageT& page, TextTokenT text, ModelT& model, YesNoT (OwnerT::*get)() const,
                             void (OwnerT::*set)(YesNoT)) {
  return page.AddCheck(
      Text(text), [&model, get] { return (model.*get)() == Yes; },
      [&model, set](bool on) { (model.*set)(ToYesNo(on)); });
}
template <class T>
GUI::ComboLineCtrlC* AddChoice(PageT& page, TextTokenT caption, const PageT::ChoicesT& choices, ConfigModelC& model,
                               T (ConfigModelC::*get)() const, void (ConfigModelC::*set)(T)) {
  return page.AddChoice(
      Text(caption), choices, [&model, get] { return int((model.*get)()); },
      [&model, set](int chosen) { (model.*set)(T(chosen)); });
}
GUI::ComboLineCtrlC* AddLength(PageT& page, TextTokenT caption, double low, double high, ConfigModelC& model,
                               double (ConfigModelC::*get)() const, void (ConfigModelC::*set)(double)) {
  return page.AddLength(
      Text(caption), low, high, [&model, get] { return (model.*get)(); },
      [&model, set](double value) { (model.*set)(value); });
}

using M = ConfigModelC;

std::unique_ptr<ABL::PointSelectionCtrlC> MakeStakePointLine(ODM::DbDatabaseC* job) {
  if (job && job == ABL::ControlDataC::Instance()->GetControlJob())  // else the app has a job of its own
    return std::make_unique<ABL::CdatPointSelectionCtrlC>();
  return std::make_unique<ABL::DataManagementPointCtrlC>(job);
}

std::unique_ptr<PageT> MakeLookPage(ConfigModelC& m, const PageT::ChoicesT& orientations, const StringC& appReference) {
  auto page = std::make_unique<PageT>();
  ABL::JobHelperC data;
  ODM::DbDatabaseC* const control = ABL::ControlDataC::Instance()->GetControlJob();
  GUI::ComboLineCtrlC* orientation =
      AddOrientationLines(*page, m, orientations, control ? control : data.Open(ABL::JobHelperC::JUT_DataJob));
  if (!appReference.IsEmpty()) {
    auto* reference = page->AddText(
        Text(STO_ReferenceLine), appReference.GetLength(), [=] { return appReference; }, [](const StringC&) {});
    reference->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    page->ShowWhile(reference, [=] { return GetChosen(orientation) == OR_App; });
  }
  GUI::ComboLineCtrlC* mode =
      AddChoice(*page, STO_StakeMode, {{SM_Polar, Text(STO_Polar)}, {SM_Orthogonal, Text(STO_Orthogonal)}}, m,
                &M::GetStakeMode, &M::SetStakeMode);
  page->Group(orientation, mode);
  auto* bullsEye = AddYesNo(*page, STO_BullsEye, m, &M::GetEnableBullsEyeView, &M::SetEnableBullsEyeView);
  auto* beep = AddYesNo(*page, STO_BeepNearPoint, m, &M::GetBeepNearPt, &M::SetBeepNearPt);
  auto* kind =
      AddChoice(*page, STO_BeepDistance,
                {{BD_1D, Text(STO_HeightAlone)}, {BD_2D, Text(STO_PlanDistance)}, {BD_3D, Text(STO_SlopeDistance)}}, m,
                &M::GetBeepDistType, &M::SetBeepDistType);
  auto* distance = AddLength(*page, STO_BeepWithin, 0.01, 100, m, &M::GetBeepDist, &M::SetBeepDist);
  for (GUI::BaseCtrlC* line : {kind, distance}) page->ShowWhile(line, [=] { return beep->IsChecked(); });
  page->Group(bullsEye, distance);
  page->AddRemark(Text(STO_OrientationInfo));
  return page;
}

using AddLinesT = std::function<void(PageT&, std::function<bool()> isPositionChecked)>;

std::unique_ptr<PageT> MakeChecksPage(ConfigModelC& m, bool offersHeight, const AddLinesT& addLines) {
  enum ChecksT { CHECK_Position = 1, CHECK_Height = 2, CHECK_Both = 3 };
  auto page = std::make_unique<PageT>();
  const auto set = [&m](int checks) {
    m.SetPosCheck(ToYesNo(checks & CHECK_Position));
    m.SetHtCheck(ToYesNo(checks & CHECK_Height));
  };
  auto* check = page->AddCheck(
      Text(STO_CheckDifferences), [&m] { return m.GetPosCheck() == Yes || m.GetHtCheck() == Yes; },
      [set](bool on) { on ? void() : set(0); });
  PageT::ChoicesT checks{{CHECK_Position, Text(STO_CheckPosition)}};
  if (offersHeight)
    checks.insert(checks.end(), {{CHECK_Height, Text(STO_CheckHeight)}, {CHECK_Both, Text(STO_CheckBoth)}});
  auto* which = page->AddChoice(
      Text(STO_Check), checks,
      [&m, offersHeight] {
        if (!offersHeight) return CHECK_Position;
        if (m.GetPosCheck() == m.GetHtCheck()) return CHECK_Both;
        return m.GetPosCheck() == Yes ? CHECK_Position : CHECK_Height;
      },
      set);
  auto* position = AddLength(*page, STO_PositionLimit, 0, 100, m, &M::GetPosLimit, &M::SetPosLimit);
  auto* height = AddLength(*page, STO_HeightLimit, 0, 100, m, &M::GetHtLimit, &M::SetHtLimit);
  page->ShowWhile(which, [=] { return check->IsChecked(); });
  const auto isPositionChecked = [=] { return check->IsChecked() && (GetChosen(which) & CHECK_Position); };
  page->ShowWhile(position, isPositionChecked);
  page->ShowWhile(height, [=] { return check->IsChecked() && (GetChosen(which) & CHECK_Height); });
  page->Group(check, height);
  addLines(*page, isPositionChecked);
  page->AddRemark(Text(STO_LimitsInfo));
  return page;
}

std::unique_ptr<PageT> MakeHeightsPage(ConfigModelC& m, bool offersTerrainModel) {
  auto page = std::make_unique<PageT>();
  AddYesNo(*page, STO_EditDesignHeight, m, &M::GetEditHeight, &M::SetEditHeight);
  if (offersTerrainModel)
    page->AddCheck(
        Text(STO_HeightFromTerrain), [&m] { return m.GetDtmUse() != DTM_No; },
        [&m](bool on) { m.SetDtmUse(on ? DTM_Height : DTM_No); });
  auto* use = AddYesNo(*page, STO_UseHeightOffset, m, &M::GetEnableHeightOffset, &M::SetEnableHeightOffset);
  auto* offset = AddLength(*page, STO_HeightOffset, -100, 100, m, &M::GetHtOffset, &M::SetHtOffset);
  page->ShowWhile(offset, [=] { return use->IsChecked(); });
  page->Group(use, offset);
  page->AddRemark(Text(STO_OffsetInfo));
  return page;
}
}

GUI::ComboLineCtrlC* AddOrientationLines(ABL::SettingsPageC& page, ConfigModelC& m,
                                         const ABL::SettingsPageC::ChoicesT& choices, ODM::DbDatabaseC* stakeJob,
                                         const std::function<bool()>& isFree) {
  ABL::JobHelperC measured;
  ODM::DbDatabaseC* const storeJob = measured.Open(ABL::JobHelperC::JUT_MeasJob);
  GUI::ComboLineCtrlC* orientation =
      AddChoice(page, STO_Orientation, choices, m, &M::GetOrientation, &M::SetOrientation);
  page.EnableWhile(orientation, isFree);
  const auto showFor = [&](GUI::BaseCtrlC* line, OrientationT value) {
    page.ShowWhile(line, [=] { return GetChosen(orientation) == value; });
    page.EnableWhile(line, isFree);
  };
  using GetT = StringC (M::*)() const;
  using SetT = void (M::*)(const StringC&);
  using PointT = ABL::PointSelectionCtrlC;
  const auto addPoint = [&](std::unique_ptr<PointT> line, TextTokenT caption, OrientationT value, GetT get, SetT set) {
    showFor(page.AddOwnLine(
                Text(caption), std::move(line), [&m, get](PointT& l) { l.SetPointId((m.*get)()); },
                [&m, set](PointT& l) { (m.*set)(l.GetPointId()); }),
            value);
  };
  const auto addLine = [&](ODM::DbDatabaseC* job, OrientationT value, GetT get, SetT set) {
    using LineT = ManageReferenceCtrlC;
    showFor(page.AddOwnLine(
                Text(STO_ReferenceLine), std::make_unique<LineT>(job), [&m, get](LineT& l) { l.SetLine((m.*get)()); },
                [&m, set](LineT& l) { (m.*set)(l.GetLine()); }),
            value);
  };
  addPoint(MakeStakePointLine(stakeJob), STO_StakePoint, OR_PointStake, &M::GetOrientPointStake,
           &M::SetOrientPointStake);
  addPoint(std::make_unique<ABL::DataManagementPointCtrlC>(storeJob), STO_MeasuredPoint, OR_PointStore,
           &M::GetOrientPointStore, &M::SetOrientPointStore);
  addLine(stakeJob, OR_LineStake, &M::GetOrientLineStake, &M::SetOrientLineStake);
  addLine(storeJob, OR_LineStore, &M::GetOrientLineStore, &M::SetOrientLineStore);
  return orientation;
}

ConfigControllerC::ConfigControllerC(int appId) : AppConfigControllerC(appId) { SetTitle(Text(STO_Settings)); }

bool ConfigControllerC::SetModel(GUI::ModelC* model) {
  const Ptr<GUI::ModelC> hold(model);
  return (!model || dynamic_cast<ConfigModelC*>(model)) && AppConfigControllerC::SetModel(model);
}
ConfigModelC& ConfigControllerC::GetConfig() const { return dynamic_cast<ConfigModelC&>(*GetModel()); }

StringC ConfigControllerC::GetAppOrientation() const { return {}; }
StringC ConfigControllerC::GetAppReference() const { return {}; }
bool ConfigControllerC::OffersTerrainModel() const { return true; }
bool ConfigControllerC::OffersHeightCheck() const { return true; }
void ConfigControllerC::AddSensorPages() {}
void ConfigControllerC::AddCheckLines(ABL::SettingsPageC&, std::function<bool()>) {}

std::unique_ptr<ABL::SettingsPageC> ConfigControllerC::CreateGeneralPage() {
  ConfigModelC& m = GetConfig();
  auto page = std::make_unique<PageT>();
  AddYesNo(*page, STO_ClosestNext, m, &M::GetClosestPt, &M::SetClosestPt);
  auto* method = AddChoice(*page, STO_StoreIdMethod,
                           {{SPM_DesignId, Text(STO_DesignId)},
                            {SPM_Prefix, Text(STO_PrefixAndDesignId)},
                            {SPM_Suffix, Text(STO_DesignIdAndSuffix)},
                            {SPM_Running, Text(STO_RunningId)}},
                           m, &M::GetStorePtIDMethod, &M::SetStorePtIDMethod);
  auto* part = page->AddText(
      Text(STO_PrefixOrSuffix), 8, [&m] { return m.GetPrefixorSuffixStr(); },
      [&m](const StringC& v) { m.SetPrefixorSuffixStr(v); });
  part->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  part->GetStringInputCtrl()->SetKeepsBlanks();
  page->ShowWhile(part, [=] { return GetChosen(method) == SPM_Prefix || GetChosen(method) == SPM_Suffix; });
  page->Group(method, part);
  auto* typed = AddYesNo(*page, STO_TypeStoredId, m, &M::GetUseManPtId, &M::SetUseManPtId);
  auto* keep = AddYesNo(*page, STO_KeepTypedId, m, &M::GetKeepManPtId, &M::SetKeepManPtId);
  page->ShowWhile(keep, [=] { return typed->IsChecked(); });
  page->Group(typed, keep);
  auto* mask = AddYesNo(*page, STO_ShowMask, m, &M::GetShowDisplayMask, &M::SetShowDisplayMask);
  constexpr int NO_MASK = 0;
  using MaskT = ABL::DisplayMaskCtrlC;
  auto* which = page->AddOwnLine(
      Text(STO_DisplayMask), std::make_unique<MaskT>(&m), [&m](MaskT& line) { line.Select(m.GetDisplayMask()); },
      [&m](MaskT& line) {
        const GUI::ComboBoxCtrlC& box = *line.GetComboBoxInputCtrl();
        m.SetDisplayMask(box.GetSelectedId() == NO_MASK ? StringC() : box.GetSelectedStr());
      });
  which->SetEmptyAllowed(true);
  page->ShowWhile(which, [=] { return mask->IsChecked(); });
  page->Group(mask, which);
  return page;
}

void ConfigControllerC::OnInitController() {
  AppConfigControllerC::OnInitController();
  if (!QTN_ASSERT(GetModel())) return;
  ConfigModelC& model = GetConfig();
  if (!HasFunctionKey(GUI::FK1)) SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
  static constexpr TextTokenT ORIENTATIONS[] = {
      STO_ToNorth,     STO_AlongArrow,     STO_ToLastPoint, STO_ToStakePoint, STO_ToMeasuredPoint,
      STO_ToStakeLine, STO_ToMeasuredLine, STO_ToStation,   STO_FromStation,  STO_ToSun};
  PageT::ChoicesT orientations;
  for (int value : GetOrientations())
    orientations.emplace_back(value, value == OR_App ? GetAppOrientation() : Text(ORIENTATIONS[value]));
  GUI::TabbedDialogC& pages = *GetTabbedDialog();
  pages.AddPage(CreateGeneralPage(), Text(STO_General));
  pages.AddPage(MakeLookPage(model, orientations, GetAppReference()), Text(STO_VisualAudio));
  const auto addLines = [this](PageT& page, std::function<bool()> isPositionChecked) {
    AddCheckLines(page, std::move(isPositionChecked));
  };
  pages.AddPage(MakeChecksPage(model, OffersHeightCheck(), addLines), Text(STO_Checks));
  pages.AddPage(MakeHeightsPage(model, OffersTerrainModel()), Text(STO_Heights));
  AddSensorPages();
  pages.AddPage(std::make_unique<ABL::AppConfigLogPageC>(&model), Text(STO_Log));
}

namespace TPS {
std::vector<int> TpsConfigControllerC::GetOrientations() const {
  return {OR_North,     OR_Arrow,     OR_LastPoint, OR_PointStake, OR_PointStore,
          OR_LineStake, OR_LineStore, OR_ToStation, OR_FromStation};
}
void TpsConfigControllerC::AddSensorPages() {
  auto* m = dynamic_cast<TpsConfigModelC*>(GetModel());
  if (!m) return;
  using T = TpsConfigModelC;
  auto page = std::make_unique<PageT>();
  page->AddCheck(
      Text(STO_HoldResults), [m] { return m->GetAngleUpdate() == No; },
      [m](bool hold) { m->SetAngleUpdate(ToYesNo(!hold)); });
  auto* turn = AddYesNo(*page, STO_TurnAutomatically, *m, &T::GetEnableAutoPos, &T::SetEnableAutoPos);
  auto* how = page->AddChoice(
      Text(STO_TurnIn), {{AP_2D, Text(STO_TurnInPlan)}, {AP_3D, Text(STO_TurnInPlanAndHeight)}},
      [m] { return m->GetAutoPos(); }, [m](int chosen) { m->SetAutoPos(AutoPosT(chosen)); });
  auto* message = AddYesNo(*page, STO_MessageLine, *m, &T::GetEnableMsgLine, &T::SetEnableMsgLine);
  auto* content = page->AddChoice(
      Text(STO_MessageLineShows),
      {{MLI_Direction, Text(STO_DirectionAndDistance)}, {MLI_Height, Text(STO_HeightDifference)}},
      [m] { return m->GetMsgLineInfo(); }, [m](int chosen) { m->SetMsgLineInfo(chosen); });
  page->ShowWhile(how, [=] { return turn->IsChecked(); });
  page->ShowWhile(content, [=] { return message->IsChecked(); });
  page->Group(turn, content);
  page->AddCheck(
      Text(STO_TwoFaces), [m] { return m->GetTwoFaces(); }, [m](bool on) { m->SetTwoFaces(on); });
  GetTabbedDialog()->AddPage(std::move(page), Text(STO_TotalStation));
}
}

namespace GPS {
std::vector<int> GpsConfigControllerC::GetOrientations() const {
  return {OR_North, OR_Arrow, OR_LastPoint, OR_PointStake, OR_PointStore, OR_LineStake, OR_LineStore, OR_Sun};
}
}
}
