#include "stakeout/ConfigController.h"

#include "app/JobHelper.h"
#include "base/HostTexts.h"
#include "gui/TabbedDialog.h"
#include "screens/PointLines.h"
#include "screens/SurveyPages.h"
#include "stakeout/ManageReference.h"

namespace STO {
namespace {
using PageT = ABL::SettingsPageC;

StringC Words(unsigned token) { return StringC(10005, token); }
YesNoT ToYesNo(bool yes) { return yes ? Yes : No; }
int GetChosen(GUI::ComboLineCtrlC* line) { return line->GetComboBoxInputCtrl()->GetSelectedId(); }

// Lines for a setting by its two functions.
template <class ModelT, class OwnerT>
GUI::CheckBoxCtrlC* AddYesNo(PageT& page, unsigned text, ModelT& model, YesNoT (OwnerT::*get)() const,
                             void (OwnerT::*set)(YesNoT)) {
  return page.AddCheck(
      Words(text), [&model, get] { return (model.*get)() == Yes; },
      [&model, set](bool on) { (model.*set)(ToYesNo(on)); });
}
template <class T>
GUI::ComboLineCtrlC* AddChoice(PageT& page, unsigned caption, const PageT::ChoicesT& choices, ConfigModelC& model,
                               T (ConfigModelC::*get)() const, void (ConfigModelC::*set)(T)) {
  return page.AddChoice(
      Words(caption), choices, [&model, get] { return int((model.*get)()); },
      [&model, set](int chosen) { (model.*set)(T(chosen)); });
}
GUI::ComboLineCtrlC* AddLength(PageT& page, unsigned caption, double low, double high, ConfigModelC& model,
                               double (ConfigModelC::*get)() const, void (ConfigModelC::*set)(double)) {
  return page.AddLength(
      Words(caption), low, high, [&model, get] { return (model.*get)(); },
      [&model, set](double value) { (model.*set)(value); });
}

using M = ConfigModelC;

std::unique_ptr<ABL::PointSelectionCtrlC> MakeStakePointLine(ODM::DbDatabaseC* job) {
  if (ABL::ControlDataC::Instance()->IsUsed()) return std::make_unique<ABL::CdatPointSelectionCtrlC>();
  return std::make_unique<ABL::DataManagementPointCtrlC>(job);
}

std::unique_ptr<PageT> MakeLookPage(ConfigModelC& m, const PageT::ChoicesT& orientations) {
  auto page = std::make_unique<PageT>();
  ABL::JobHelperC data;
  ODM::DbDatabaseC* const control = ABL::ControlDataC::Instance()->GetControlJob();
  GUI::ComboLineCtrlC* orientation =
      AddOrientationLines(*page, m, orientations, control ? control : data.Open(ABL::JobHelperC::JUT_DataJob));
  GUI::ComboLineCtrlC* mode =
      AddChoice(*page, 19, {{SM_Polar, Words(20)}, {SM_Orthogonal, Words(44)}}, m, &M::GetStakeMode, &M::SetStakeMode);
  page->Group(orientation, mode);
  auto* bullsEye = AddYesNo(*page, 109, m, &M::GetEnableBullsEyeView, &M::SetEnableBullsEyeView);
  auto* beep = AddYesNo(*page, 29, m, &M::GetBeepNearPt, &M::SetBeepNearPt);
  auto* kind = AddChoice(*page, 100, {{BD_1D, Words(105)}, {BD_2D, Words(106)}, {BD_3D, Words(107)}}, m,
                         &M::GetBeepDistType, &M::SetBeepDistType);
  auto* distance = AddLength(*page, 30, 0.01, 100, m, &M::GetBeepDist, &M::SetBeepDist);
  for (GUI::BaseCtrlC* line : {kind, distance}) page->ShowWhile(line, [=] { return beep->IsChecked(); });
  page->Group(bullsEye, distance);
  page->AddRemark(Words(128));
  return page;
}

std::unique_ptr<PageT> MakeChecksPage(ConfigModelC& m) {
  enum ChecksT { CHECK_Position = 1, CHECK_Height = 2, CHECK_Both = 3 };
  auto page = std::make_unique<PageT>();
  const auto set = [&m](int checks) {
    m.SetPosCheck(ToYesNo(checks & CHECK_Position));
    m.SetHtCheck(ToYesNo(checks & CHECK_Height));
  };
  auto* check = page->AddCheck(
      Words(145), [&m] { return m.GetPosCheck() == Yes || m.GetHtCheck() == Yes; },
      [set](bool on) { on ? void() : set(0); });
  auto* which = page->AddChoice(
      Words(146), {{CHECK_Position, Words(147)}, {CHECK_Height, Words(148)}, {CHECK_Both, Words(149)}},
      [&m] {
        if (m.GetPosCheck() == m.GetHtCheck()) return CHECK_Both;
        return m.GetPosCheck() == Yes ? CHECK_Position : CHECK_Height;
      },
      set);
  auto* position = AddLength(*page, 27, 0, 100, m, &M::GetPosLimit, &M::SetPosLimit);
  auto* height = AddLength(*page, 28, 0, 100, m, &M::GetHtLimit, &M::SetHtLimit);
  page->ShowWhile(which, [=] { return check->IsChecked(); });
  page->ShowWhile(position, [=] { return check->IsChecked() && (GetChosen(which) & CHECK_Position); });
  page->ShowWhile(height, [=] { return check->IsChecked() && (GetChosen(which) & CHECK_Height); });
  page->Group(check, height);
  page->AddRemark(Words(126));
  return page;
}

std::unique_ptr<PageT> MakeHeightsPage(ConfigModelC& m, bool offersTerrainModel) {
  auto page = std::make_unique<PageT>();
  AddYesNo(*page, 98, m, &M::GetEditHeight, &M::SetEditHeight);
  if (offersTerrainModel)
    page->AddCheck(
        Words(225), [&m] { return m.GetDtmUse() != DTM_No; }, [&m](bool on) { m.SetDtmUse(on ? DTM_Height : DTM_No); });
  auto* use = AddYesNo(*page, 103, m, &M::GetEnableHeightOffset, &M::SetEnableHeightOffset);
  auto* offset = AddLength(*page, 31, -100, 100, m, &M::GetHtOffset, &M::SetHtOffset);
  page->ShowWhile(offset, [=] { return use->IsChecked(); });
  page->Group(use, offset);
  page->AddRemark(Words(127));
  return page;
}
}

GUI::ComboLineCtrlC* AddOrientationLines(ABL::SettingsPageC& page, ConfigModelC& m,
                                         const ABL::SettingsPageC::ChoicesT& choices, ODM::DbDatabaseC* stakeJob) {
  ABL::JobHelperC measured;
  ODM::DbDatabaseC* const storeJob = measured.Open(ABL::JobHelperC::JUT_MeasJob);
  GUI::ComboLineCtrlC* orientation = AddChoice(page, 33, choices, m, &M::GetOrientation, &M::SetOrientation);
  const auto showFor = [&](GUI::BaseCtrlC* line, OrientationT value) {
    page.ShowWhile(line, [=] { return GetChosen(orientation) == value; });
  };
  using GetT = StringC (M::*)() const;
  using SetT = void (M::*)(const StringC&);
  using PointT = ABL::PointSelectionCtrlC;
  const auto addPoint = [&](std::unique_ptr<PointT> line, unsigned caption, OrientationT value, GetT get, SetT set) {
    showFor(page.AddOwnLine(
                Words(caption), std::move(line), [&m, get](PointT& l) { l.SetPointId((m.*get)()); },
                [&m, set](PointT& l) { (m.*set)(l.GetPointId()); }),
            value);
  };
  const auto addLine = [&](ODM::DbDatabaseC* job, OrientationT value, GetT get, SetT set) {
    using LineT = ManageReferenceCtrlC;
    showFor(page.AddOwnLine(
                Words(104), std::make_unique<LineT>(job), [&m, get](LineT& l) { l.SetName((m.*get)()); },
                [&m, set](LineT& l) { (m.*set)(l.GetName()); }),
            value);
  };
  addPoint(MakeStakePointLine(stakeJob), 232, OR_PointStake, &M::GetOrientPointStake, &M::SetOrientPointStake);
  addPoint(std::make_unique<ABL::DataManagementPointCtrlC>(storeJob), 233, OR_PointStore, &M::GetOrientPointStore,
           &M::SetOrientPointStore);
  addLine(stakeJob, OR_LineStake, &M::GetOrientLineStake, &M::SetOrientLineStake);
  addLine(storeJob, OR_LineStore, &M::GetOrientLineStore, &M::SetOrientLineStore);
  return orientation;
}

ConfigControllerC::ConfigControllerC(int appId) : AppConfigControllerC(appId) { SetTitle(Words(32)); }

bool ConfigControllerC::SetModel(GUI::ModelC* model) {
  const Ptr<GUI::ModelC> hold(model);
  return (!model || dynamic_cast<ConfigModelC*>(model)) && AppConfigControllerC::SetModel(model);
}
ConfigModelC& ConfigControllerC::GetConfig() const { return dynamic_cast<ConfigModelC&>(*GetModel()); }

StringC ConfigControllerC::GetAppOrientation() const { return {}; }
bool ConfigControllerC::OffersTerrainModel() const { return true; }
void ConfigControllerC::AddSensorPages() {}

std::unique_ptr<ABL::SettingsPageC> ConfigControllerC::CreateGeneralPage() {
  ConfigModelC& m = GetConfig();
  auto page = std::make_unique<PageT>();
  AddYesNo(*page, 97, m, &M::GetClosestPt, &M::SetClosestPt);
  auto* method = AddChoice(
      *page, 218,
      {{SPM_DesignId, Words(220)}, {SPM_Prefix, Words(221)}, {SPM_Suffix, Words(222)}, {SPM_Running, Words(223)}}, m,
      &M::GetStorePtIDMethod, &M::SetStorePtIDMethod);
  auto* part = page->AddText(
      Words(224), 8, [&m] { return m.GetPrefixorSuffixStr(); }, [&m](const StringC& v) { m.SetPrefixorSuffixStr(v); });
  page->ShowWhile(part, [=] { return GetChosen(method) == SPM_Prefix || GetChosen(method) == SPM_Suffix; });
  page->Group(method, part);
  auto* typed = AddYesNo(*page, 228, m, &M::GetUseManPtId, &M::SetUseManPtId);
  auto* keep = AddYesNo(*page, 227, m, &M::GetKeepManPtId, &M::SetKeepManPtId);
  page->ShowWhile(keep, [=] { return typed->IsChecked(); });
  page->Group(typed, keep);
  auto* mask = AddYesNo(*page, 226, m, &M::GetShowDisplayMask, &M::SetShowDisplayMask);
  constexpr int NO_MASK = 0;
  using MaskT = ABL::DisplayMaskCtrlC;
  auto* which = page->AddOwnLine(
      Words(230), std::make_unique<MaskT>(&m),
      [&m](MaskT& line) { line.GetComboBoxInputCtrl()->SetSelectedStr(m.GetDisplayMask()); },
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
  static constexpr unsigned ORIENTATIONS[] = {22, 39, 36, 37, 83, 38, 84, 21, 140, 35};
  PageT::ChoicesT orientations;
  for (int value : GetOrientations())
    orientations.emplace_back(value, value == OR_App ? GetAppOrientation() : Words(ORIENTATIONS[value]));
  GUI::TabbedDialogC& pages = *GetTabbedDialog();
  pages.AddPage(CreateGeneralPage(), Words(15));
  pages.AddPage(MakeLookPage(model, orientations), Words(99));
  pages.AddPage(MakeChecksPage(model), Words(16));
  pages.AddPage(MakeHeightsPage(model, OffersTerrainModel()), Words(17));
  AddSensorPages();
  pages.AddPage(std::make_unique<ABL::AppConfigLogPageC>(&model), Words(18));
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
      Words(26), [m] { return m->GetAngleUpdate() == No; }, [m](bool hold) { m->SetAngleUpdate(ToYesNo(!hold)); });
  auto* turn = AddYesNo(*page, 102, *m, &T::GetEnableAutoPos, &T::SetEnableAutoPos);
  auto* how = page->AddChoice(
      Words(23), {{AP_2D, Words(24)}, {AP_3D, Words(25)}}, [m] { return m->GetAutoPos(); },
      [m](int chosen) { m->SetAutoPos(AutoPosT(chosen)); });
  auto* message = AddYesNo(*page, 108, *m, &T::GetEnableMsgLine, &T::SetEnableMsgLine);
  auto* content = page->AddChoice(
      Words(93), {{MLI_Direction, Words(94)}, {MLI_Height, Words(95)}}, [m] { return m->GetMsgLineInfo(); },
      [m](int chosen) { m->SetMsgLineInfo(chosen); });
  page->ShowWhile(how, [=] { return turn->IsChecked(); });
  page->ShowWhile(content, [=] { return message->IsChecked(); });
  page->Group(turn, content);
  page->AddCheck(
      Words(112), [m] { return m->GetTwoFaces(); }, [m](bool on) { m->SetTwoFaces(on); });
  GetTabbedDialog()->AddPage(std::move(page), Words(129));
}
}

namespace GPS {
std::vector<int> GpsConfigControllerC::GetOrientations() const {
  return {OR_North, OR_Arrow, OR_LastPoint, OR_PointStake, OR_PointStore, OR_LineStake, OR_LineStore, OR_Sun};
}
}
}
