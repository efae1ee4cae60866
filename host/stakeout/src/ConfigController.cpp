#include "stakeout/ConfigController.h"

#include "SettingsPage.h"
#include "app/JobHelper.h"
#include "base/HostTexts.h"
#include "gui/TabbedDialog.h"
#include "screens/PointLines.h"
#include "screens/SurveyPages.h"
#include "stakeout/ManageReference.h"

namespace STO {
namespace {
YesNoT ToYesNo(bool yes) { return yes ? Yes : No; }
enum CheckT { CK_None, CK_Position, CK_Height, CK_Both };

// All values of the common part, in the order in which they are kept.
template <class F>
void Walk(ConfigModelC& m, F&& value) {
#define VIREO_KEPT(X) value([&] { return m.Get##X(); }, [&](auto v) { m.Set##X(v); })
  VIREO_KEPT(ShowDisplayMask), VIREO_KEPT(ClosestPt), VIREO_KEPT(PosCheck), VIREO_KEPT(PosLimit), VIREO_KEPT(HtCheck),
      VIREO_KEPT(HtLimit);
  VIREO_KEPT(EnableHeightOffset), VIREO_KEPT(HtOffset), VIREO_KEPT(EditHeight), VIREO_KEPT(DtmUse),
      VIREO_KEPT(EnableBullsEyeView);
  VIREO_KEPT(StakeMode), VIREO_KEPT(Orientation), VIREO_KEPT(OrientPointStake), VIREO_KEPT(OrientPointStore),
      VIREO_KEPT(OrientLineStake);
  VIREO_KEPT(OrientLineStore), VIREO_KEPT(BeepNearPt), VIREO_KEPT(BeepDistType), VIREO_KEPT(BeepDist),
      VIREO_KEPT(StorePtIDMethod);
  VIREO_KEPT(PrefixorSuffixStr), VIREO_KEPT(UseManPtId), VIREO_KEPT(KeepManPtId);
}
template <class F>
void Walk(TPS::TpsConfigModelC& m, F&& value) {
  VIREO_KEPT(EnableAutoPos), VIREO_KEPT(AngleUpdate), VIREO_KEPT(EnableMsgLine), VIREO_KEPT(AutoPos),
      VIREO_KEPT(MsgLineInfo), VIREO_KEPT(TwoFaces);
#undef VIREO_KEPT
}
template <class ModelT>
void Load(ModelT& model, CPI::ArchiveC& archive) {
  Walk(model, [&](auto get, auto set) {
    using ValueT = decltype(get());
    if constexpr (std::is_enum_v<ValueT>) {
      int stored = 0;
      if (archive.Read(stored)) set(static_cast<ValueT>(stored));
    } else {
      ValueT stored{};
      if (archive.Read(stored)) set(stored);
    }
  });
}
template <class ModelT>
void Save(ModelT& model, CPI::ArchiveC& archive) {
  Walk(model, [&](auto get, auto) {
    if constexpr (std::is_enum_v<decltype(get())>) {
      archive.Write(static_cast<int>(get()));
    } else {
      archive.Write(get());
    }
  });
}
}

bool ConfigControllerC::SetModel(GUI::ModelC* model) {
  const Ptr<GUI::ModelC> hold(model);
  return (!model || dynamic_cast<ConfigModelC*>(model)) && AppConfigControllerC::SetModel(model);
}

void ConfigControllerC::UpdateModel(unsigned, CPI::ArchiveC* archive) {
  auto* model = dynamic_cast<ConfigModelC*>(GetModel());
  if (!model) return;
  ConfigModelC defaults;
  if (archive) {
    Load(*model, *archive);
  } else {
    CPI::ArchiveC values;
    values.SetVersionNumber(1);
    Save(defaults, values);
    if (values.Open()) Load(*model, values);
  }
}
void ConfigControllerC::ReadModel(unsigned, CPI::ArchiveC* archive) {
  if (auto* model = dynamic_cast<ConfigModelC*>(GetModel())) Save(*model, *archive);
}

void ConfigControllerC::AddSensorPages() {}
StringC ConfigControllerC::GetAppOrientation() const { return {}; }
void ConfigControllerC::OnInitController() {
  AppConfigControllerC::OnInitController();
  auto* m = dynamic_cast<ConfigModelC*>(GetModel());
  if (!QTN_ASSERT(m)) return;
  if (!HasFunctionKey(GUI::FK1)) SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
  const auto add = [&](std::unique_ptr<SettingsPageC> page, unsigned token) {
    page->RefreshControls();  // a page that nobody opens is validated all the same
    GetTabbedDialog()->AddPage(std::move(page), StringC(10005, token));
  };

  auto general = std::make_unique<SettingsPageC>();
  general->AddCheck(
      97, [m] { return m->GetClosestPt() == Yes; }, [m](bool on) { m->SetClosestPt(ToYesNo(on)); });
  general->AddChoice(
      218, {{SPM_DesignId, 220}, {SPM_Prefix, 221}, {SPM_Suffix, 222}, {SPM_Running, 223}},
      [m] { return m->GetStorePtIDMethod(); }, [m](int v) { m->SetStorePtIDMethod(static_cast<StorePtIDMethodT>(v)); });
  general->AddText(
      224, 8, [m] { return m->GetPrefixorSuffixStr(); }, [m](const StringC& v) { m->SetPrefixorSuffixStr(v); });
  general->AddCheck(
      228, [m] { return m->GetUseManPtId() == Yes; }, [m](bool on) { m->SetUseManPtId(ToYesNo(on)); });
  general->AddCheck(
      227, [m] { return m->GetKeepManPtId() == Yes; }, [m](bool on) { m->SetKeepManPtId(ToYesNo(on)); });
  general->AddCheck(
      226, [m] { return m->GetShowDisplayMask() == Yes; }, [m](bool on) { m->SetShowDisplayMask(ToYesNo(on)); });
  constexpr int NO_MASK = 0;
  general->AddOwnLine(
      std::make_unique<ABL::DisplayMaskCtrlC>(m), 230,
      [m](ABL::DisplayMaskCtrlC& line) { line.GetComboBoxInputCtrl()->SetSelectedStr(m->GetDisplayMask()); },
      [m](ABL::DisplayMaskCtrlC& line) {
        const GUI::ComboBoxCtrlC& box = *line.GetComboBoxInputCtrl();
        m->SetDisplayMask(box.GetSelectedId() == NO_MASK ? StringC() : box.GetSelectedStr());
      });
  add(std::move(general), 15);

  auto look = std::make_unique<SettingsPageC>();
  static constexpr unsigned ORIENTATIONS[] = {22, 39, 36, 37, 83, 38, 84, 21, 140, 35};
  std::vector<std::pair<int, SettingsPageC::WordsS>> orientations;
  for (int value : GetOrientations())
    orientations.emplace_back(value, value == OR_App ? GetAppOrientation() : StringC(10005, ORIENTATIONS[value]));
  ABL::JobHelperC stake, store;
  ODM::DbDatabaseC* const stakeJob = stake.Open(ABL::JobHelperC::JUT_DataJob);
  ODM::DbDatabaseC* const storeJob = store.Open(ABL::JobHelperC::JUT_MeasJob);
  look->AddChoice(
      19, {{SM_Polar, 20}, {SM_Orthogonal, 44}}, [m] { return m->GetStakeMode(); },
      [m](int v) { m->SetStakeMode(static_cast<StakeModeT>(v)); });
  look->AddChoice(
      33, orientations, [m] { return m->GetOrientation(); },
      [m](int v) { m->SetOrientation(static_cast<OrientationT>(v)); });
  using PointLineT = ABL::DataManagementPointCtrlC;
  look->AddOwnLine(
      std::make_unique<PointLineT>(stakeJob), 232, [m](PointLineT& l) { l.SetPointId(m->GetOrientPointStake()); },
      [m](PointLineT& l) { m->SetOrientPointStake(l.GetPointId()); });
  look->AddOwnLine(
      std::make_unique<PointLineT>(storeJob), 233, [m](PointLineT& l) { l.SetPointId(m->GetOrientPointStore()); },
      [m](PointLineT& l) { m->SetOrientPointStore(l.GetPointId()); });
  using LineLineT = ManageReferenceCtrlC;
  look->AddOwnLine(
      std::make_unique<LineLineT>(stakeJob), 234, [m](LineLineT& l) { l.SetName(m->GetOrientLineStake()); },
      [m](LineLineT& l) { m->SetOrientLineStake(l.GetName()); });
  look->AddOwnLine(
      std::make_unique<LineLineT>(storeJob), 235, [m](LineLineT& l) { l.SetName(m->GetOrientLineStore()); },
      [m](LineLineT& l) { m->SetOrientLineStore(l.GetName()); });
  look->AddCheck(
      109, [m] { return m->GetEnableBullsEyeView() == Yes; }, [m](bool on) { m->SetEnableBullsEyeView(ToYesNo(on)); });
  look->AddCheck(
      29, [m] { return m->GetBeepNearPt() == Yes; }, [m](bool on) { m->SetBeepNearPt(ToYesNo(on)); });
  look->AddChoice(
      100, {{BD_1D, 105}, {BD_2D, 106}, {BD_3D, 107}}, [m] { return m->GetBeepDistType(); },
      [m](int v) { m->SetBeepDistType(static_cast<BeepDistT>(v)); });
  look->AddLength(
      30, 0, 100, [m] { return m->GetBeepDist(); }, [m](double v) { m->SetBeepDist(v); });
  look->AddRemark(128);
  add(std::move(look), 99);

  auto checks = std::make_unique<SettingsPageC>();
  checks->AddChoice(
      145, {{CK_None, 229}, {CK_Position, 147}, {CK_Height, 148}, {CK_Both, 149}},
      [m] { return (m->GetPosCheck() == Yes ? CK_Position : 0) + (m->GetHtCheck() == Yes ? CK_Height : 0); },
      [m](int v) { m->SetPosCheck(ToYesNo(v & CK_Position)), m->SetHtCheck(ToYesNo(v & CK_Height)); });
  checks->AddLength(
      27, 0, 100, [m] { return m->GetPosLimit(); }, [m](double v) { m->SetPosLimit(v); });
  checks->AddLength(
      28, 0, 100, [m] { return m->GetHtLimit(); }, [m](double v) { m->SetHtLimit(v); });
  checks->AddRemark(126);
  add(std::move(checks), 16);

  auto heights = std::make_unique<SettingsPageC>();
  heights->AddCheck(
      98, [m] { return m->GetEditHeight() == Yes; }, [m](bool on) { m->SetEditHeight(ToYesNo(on)); });
  heights->AddCheck(
      225, [m] { return m->GetDtmUse() != DTM_No; }, [m](bool on) { m->SetDtmUse(on ? DTM_Height : DTM_No); });
  heights->AddCheck(
      103, [m] { return m->GetEnableHeightOffset() == Yes; }, [m](bool on) { m->SetEnableHeightOffset(ToYesNo(on)); });
  heights->AddLength(
      31, -1000, 1000, [m] { return m->GetHtOffset(); }, [m](double v) { m->SetHtOffset(v); });
  heights->AddRemark(127);
  add(std::move(heights), 17);

  AddSensorPages();
  GetTabbedDialog()->AddPage(std::make_unique<ABL::AppConfigLogPageC>(m), StringC(10005, 18));
}

namespace TPS {
void TpsConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  ConfigControllerC::UpdateModel(key, archive);
  auto* model = dynamic_cast<TpsConfigModelC*>(GetModel());
  if (!model) return;
  if (archive) return Load(*model, *archive);
  model->SetEnableAutoPos(No), model->SetAngleUpdate(Yes), model->SetEnableMsgLine(No);
  model->SetAutoPos(AP_2D), model->SetMsgLineInfo(0), model->SetTwoFaces(false);
}
void TpsConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  ConfigControllerC::ReadModel(key, archive);
  if (auto* model = dynamic_cast<TpsConfigModelC*>(GetModel())) Save(*model, *archive);
}
std::vector<int> TpsConfigControllerC::GetOrientations() const {
  return {OR_North,     OR_Arrow,     OR_LastPoint, OR_PointStake, OR_PointStore,
          OR_LineStake, OR_LineStore, OR_ToStation, OR_FromStation};
}
void TpsConfigControllerC::AddSensorPages() {
  auto* m = dynamic_cast<TpsConfigModelC*>(GetModel());
  if (!m) return;
  auto page = std::make_unique<SettingsPageC>();
  page->AddCheck(
      26, [m] { return m->GetAngleUpdate() == No; }, [m](bool hold) { m->SetAngleUpdate(ToYesNo(!hold)); });
  page->AddCheck(
      102, [m] { return m->GetEnableAutoPos() == Yes; }, [m](bool on) { m->SetEnableAutoPos(ToYesNo(on)); });
  page->AddChoice(
      23, {{AP_2D, 24}, {AP_3D, 25}}, [m] { return m->GetAutoPos(); },
      [m](int v) { m->SetAutoPos(static_cast<AutoPosT>(v)); });
  page->AddCheck(
      108, [m] { return m->GetEnableMsgLine() == Yes; }, [m](bool on) { m->SetEnableMsgLine(ToYesNo(on)); });
  page->AddChoice(
      93, {{0, 94}, {1, 95}}, [m] { return m->GetMsgLineInfo(); }, [m](int v) { m->SetMsgLineInfo(v); });
  page->AddCheck(
      112, [m] { return m->GetTwoFaces(); }, [m](bool on) { m->SetTwoFaces(on); });
  page->RefreshControls();
  GetTabbedDialog()->AddPage(std::move(page), StringC(10005, 129));
}
}
namespace GPS {
std::vector<int> GpsConfigControllerC::GetOrientations() const {
  return {OR_North, OR_Arrow, OR_LastPoint, OR_PointStake, OR_PointStore, OR_LineStake, OR_LineStore, OR_Sun};
}
}
}
