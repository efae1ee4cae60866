#include "config/GVM_ConfigController.h"

#include "app/JobHelper.h"
#include "base/HostTexts.h"
#include "config/GVM_SettingsPage.h"
#include "gui/TabbedDialog.h"
#include "screens/PointLines.h"
#include "stakeout/GVM_StakeoutCommon.h"
#include "stakeout/ManageReference.h"

namespace GVM {
namespace {
constexpr unsigned VERSION = 1, CAPTION = 32;
enum ChecksT : unsigned { CHECK_Position = 147, CHECK_Height = 148, CHECK_Both = 149 };  // also their texts

STO::YesNoT YesNo(bool yes) { return yes ? STO::Yes : STO::No; }
GroveMarkConfigModelC& GridPart(STO::ConfigModelC& model) { return dynamic_cast<GroveMarkConfigModelC&>(model); }

// Writes and reads the values in one order.
class WriterC {
 public:
  explicit WriterC(CPI::ArchiveC& archive) : m_archive(archive) {}
  template <class T, class SetT>
  void Enum(T value, int, SetT) {
    m_archive.Write(int(value));
  }
  template <class T, class SetT>
  void Value(const T& value, SetT) {
    m_archive.Write(value);
  }

 private:
  CPI::ArchiveC& m_archive;
};
class ReaderC {
 public:
  explicit ReaderC(CPI::ArchiveC& archive) : m_archive(archive) {}
  template <class T, class SetT>
  void Enum(T current, int last, SetT set) {
    ReadEnum<T>(m_archive, last, current, set);
  }
  template <class T, class SetT>
  void Value(T value, SetT set) {
    const T former = value;
    if (!m_archive.Read(value)) return;
    if constexpr (std::is_same_v<T, double>) {
      if (!std::isfinite(value)) value = former;
    }
    set(value);
  }

 private:
  CPI::ArchiveC& m_archive;
};

template <class ArchiveT>
void Walk(STO::ConfigModelC& m, ArchiveT archive) {
#define GVM_ENUM(X, LAST) archive.Enum(m.Get##X(), LAST, [&](auto v) { m.Set##X(v); })
#define GVM_VALUE(X) archive.Value(m.Get##X(), [&](const auto& v) { m.Set##X(v); })
  GVM_ENUM(ShowDisplayMask, 1);
  GVM_VALUE(DisplayMask);
  GVM_ENUM(ClosestPt, 1);
  GVM_ENUM(PosCheck, 1);
  GVM_VALUE(PosLimit);
  GVM_ENUM(HtCheck, 1);
  GVM_VALUE(HtLimit);
  GVM_ENUM(EnableHeightOffset, 1);
  GVM_VALUE(HtOffset);
  GVM_ENUM(EditHeight, 1);
  GVM_ENUM(DtmUse, 1);
  GVM_ENUM(EnableBullsEyeView, 1);
  GVM_ENUM(StakeMode, 1);
  GVM_ENUM(Orientation, STO::OR_App);
  GVM_VALUE(OrientPointStake);
  GVM_VALUE(OrientPointStore);
  GVM_VALUE(OrientLineStake);
  GVM_VALUE(OrientLineStore);
  GVM_ENUM(BeepNearPt, 1);
  GVM_ENUM(BeepDistType, 2);
  GVM_VALUE(BeepDist);
  GVM_ENUM(EnableBullsEyeView, 1);  // stored twice
#undef GVM_ENUM
#undef GVM_VALUE
  GroveMarkConfigModelC& own = GridPart(m);
  archive.Enum(own.GetPointIdType(), 1, [&](PointIdTypeT v) { own.SetPointIdType(v); });
  archive.Value(own.IsShowSelectMenuAfterStore(), [&](bool v) { own.SetShowSelectMenuAfterStore(v); });
}

std::unique_ptr<SettingsPageC> MakeGeneralPage(STO::ConfigModelC& m) {
  auto page = std::make_unique<SettingsPageC>();
  GroveMarkConfigModelC& own = GridPart(m);
  auto* closest = page->AddCheck(
      StakeText(97), [&] { return m.GetClosestPt() == STO::Yes; }, [&](bool on) { m.SetClosestPt(YesNo(on)); });
  auto* menu = page->AddCheck(
      Text(P_GVM_CNF_AFTER_POINT_BEHAVIOUR), [&] { return own.IsShowSelectMenuAfterStore(); },
      [&](bool on) { own.SetShowSelectMenuAfterStore(on); });
  page->ShowWhile(menu, [=] { return !closest->IsChecked(); });
  page->Group(closest, menu);
  page->AddChoice(
      Text(P_GVM_POINT_ID_MODE),
      {{PIT_Template, Text(V_GVM_POINT_ID_TEMPLATE)}, {PIT_GridReference, Text(V_GVM_GRID_REFERENCE)}},
      [&] { return own.GetPointIdType(); },
      [&](int type) {
        if (type == own.GetPointIdType()) return;
        own.SetPointIdType(PointIdTypeT(type));
        m.Notify(SE_PointIdTypeChanged);
      });
  return page;
}

std::unique_ptr<SettingsPageC> MakeChecksPage(STO::ConfigModelC& m) {
  auto page = std::make_unique<SettingsPageC>();
  const auto getChecks = [&m] {
    const bool position = m.GetPosCheck() == STO::Yes, height = m.GetHtCheck() == STO::Yes;
    return position == height ? CHECK_Both : position ? CHECK_Position : CHECK_Height;
  };
  auto* check = page->AddCheck(
      StakeText(145), [&] { return m.GetPosCheck() == STO::Yes || m.GetHtCheck() == STO::Yes; }, [](bool) {});
  auto* which = page->AddChoice(StakeText(146),
                                {{CHECK_Position, StakeText(CHECK_Position)},
                                 {CHECK_Height, StakeText(CHECK_Height)},
                                 {CHECK_Both, StakeText(CHECK_Both)}},
                                getChecks, [&, check](int chosen) {
                                  m.SetPosCheck(YesNo(check->IsChecked() && chosen != CHECK_Height));
                                  m.SetHtCheck(YesNo(check->IsChecked() && chosen != CHECK_Position));
                                });
  const auto checks = [=](ChecksT other) {
    return [=] { return check->IsChecked() && which->GetComboBoxInputCtrl()->GetSelectedId() != int(other); };
  };
  auto* position = page->AddLength(
      StakeText(27), 0, 100, [&] { return m.GetPosLimit(); }, [&](double v) { m.SetPosLimit(v); });
  auto* height = page->AddLength(
      StakeText(28), 0, 100, [&] { return m.GetHtLimit(); }, [&](double v) { m.SetHtLimit(v); });
  page->ShowWhile(which, [=] { return check->IsChecked(); });
  page->ShowWhile(position, checks(CHECK_Height));
  page->ShowWhile(height, checks(CHECK_Position));
  QTN_ASSERT(page->Group(check, height));
  page->AddRemark(StakeText(126));
  return page;
}

std::unique_ptr<SettingsPageC> MakeHeightsPage(STO::ConfigModelC& m) {
  auto page = std::make_unique<SettingsPageC>();
  page->AddCheck(
      StakeText(98), [&] { return m.GetEditHeight() == STO::Yes; }, [&](bool on) { m.SetEditHeight(YesNo(on)); });
  auto* use = page->AddCheck(
      StakeText(103), [&] { return m.GetEnableHeightOffset() == STO::Yes; },
      [&](bool on) { m.SetEnableHeightOffset(YesNo(on)); });
  auto* offset = page->AddLength(
      StakeText(31), -100, 100, [&] { return m.GetHtOffset(); }, [&](double v) { m.SetHtOffset(v); });
  page->ShowWhile(offset, [=] { return use->IsChecked(); });
  QTN_ASSERT(page->Group(use, offset));
  page->AddRemark(StakeText(127));
  return page;
}

std::unique_ptr<ABL::PointSelectionCtrlC> MakeStakePointLine(ODM::DbDatabaseC* job) {
  if (ABL::ControlDataC::Instance()->IsUsed()) return std::make_unique<ABL::CdatPointSelectionCtrlC>();
  return std::make_unique<ABL::DataManagementPointCtrlC>(job);
}

std::unique_ptr<SettingsPageC> MakeVisualAudioPage(STO::ConfigModelC& m, const OrientationsT& orientations) {
  auto page = std::make_unique<SettingsPageC>();
  ABL::JobHelperC data, measured;
  ODM::DbDatabaseC* control = ABL::ControlDataC::Instance()->GetControlJob();
  ODM::DbDatabaseC* const stakeJob = control ? control : data.Open(ABL::JobHelperC::JUT_DataJob);
  ODM::DbDatabaseC* const storeJob = measured.Open(ABL::JobHelperC::JUT_MeasJob);

  GUI::ComboLineCtrlC* orientation = page->AddChoice(
      StakeText(33), orientations, [&] { return m.GetOrientation(); },
      [&](int v) { m.SetOrientation(STO::OrientationT(v)); });
  const auto showFor = [&](GUI::BaseCtrlC* line, int value) {
    page->ShowWhile(line, [=] { return orientation->GetComboBoxInputCtrl()->GetSelectedId() == value; });
  };
  // Each name is taken only with its own orientation: a hidden line may hold anything.
  const auto addPoint = [&](std::unique_ptr<ABL::PointSelectionCtrlC> line, unsigned caption, STO::OrientationT value,
                            std::function<StringC()> get, std::function<void(const StringC&)> set) {
    using LineT = ABL::PointSelectionCtrlC;
    const auto take = [&m, value, set](LineT& l) {
      if (m.GetOrientation() == value) set(l.GetPointId());
    };
    showFor(page->AddOwnLine<LineT>(
                StakeText(caption), std::move(line), [get](LineT& l) { l.SetPointId(get()); }, take),
            value);
  };
  const auto addLine = [&](ODM::DbDatabaseC* job, STO::OrientationT value, std::function<StringC()> get,
                           std::function<void(const StringC&)> set) {
    using LineT = STO::ManageReferenceCtrlC;
    const auto take = [&m, value, set](LineT& l) {
      if (m.GetOrientation() == value) set(l.GetName());
    };
    showFor(page->AddOwnLine<LineT>(
                StakeText(104), std::make_unique<LineT>(job), [get](LineT& l) { l.SetName(get()); }, take),
            value);
  };
  addPoint(
      MakeStakePointLine(stakeJob), 37, STO::OR_PointStake, [&] { return m.GetOrientPointStake(); },
      [&](const StringC& v) { m.SetOrientPointStake(v); });
  addPoint(
      std::make_unique<ABL::DataManagementPointCtrlC>(storeJob), 83, STO::OR_PointStore,
      [&] { return m.GetOrientPointStore(); }, [&](const StringC& v) { m.SetOrientPointStore(v); });
  addLine(
      stakeJob, STO::OR_LineStake, [&] { return m.GetOrientLineStake(); },
      [&](const StringC& v) { m.SetOrientLineStake(v); });
  addLine(
      storeJob, STO::OR_LineStore, [&] { return m.GetOrientLineStore(); },
      [&](const StringC& v) { m.SetOrientLineStore(v); });

  GUI::ComboLineCtrlC* mode = page->AddChoice(
      StakeText(19), {{STO::SM_Polar, StakeText(20)}, {STO::SM_Orthogonal, StakeText(44)}},
      [&] { return m.GetStakeMode(); }, [&](int v) { m.SetStakeMode(STO::StakeModeT(v)); });
  page->Group(orientation, mode);
  auto* bullsEye = page->AddCheck(
      StakeText(109), [&] { return m.GetEnableBullsEyeView() == STO::Yes; },
      [&](bool on) { m.SetEnableBullsEyeView(YesNo(on)); });
  auto* beep = page->AddCheck(
      StakeText(29), [&] { return m.GetBeepNearPt() == STO::Yes; }, [&](bool on) { m.SetBeepNearPt(YesNo(on)); });
  auto* kind = page->AddChoice(
      StakeText(100), {{STO::BD_1D, StakeText(105)}, {STO::BD_2D, StakeText(106)}, {STO::BD_3D, StakeText(107)}},
      [&] { return m.GetBeepDistType(); }, [&](int v) { m.SetBeepDistType(STO::BeepDistT(v)); });
  auto* distance = page->AddLength(
      StakeText(30), 0.01, 100, [&] { return m.GetBeepDist(); }, [&](double v) { m.SetBeepDist(v); });
  for (GUI::BaseCtrlC* line : {kind, distance}) page->ShowWhile(line, [=] { return beep->IsChecked(); });
  page->Group(bullsEye, distance);
  page->AddRemark(StakeText(128));
  return page;
}
}

GroveMarkConfigModelC::~GroveMarkConfigModelC() = default;

ConfigControllerC::ConfigControllerC(STO::ConfigModelC* model, SensorT sensor) : AppConfigControllerC(GVM_APP_ID) {
  model->SetApplicationId(GVM_APP_ID);
  model->SetArchiveKey(sensor);
  model->SetArchiveVersion(VERSION);
  model->SetSensorKind(sensor);
  model->SetCaption(StakeText(CAPTION));
  SetTitle(StakeText(CAPTION));
  QTN_ASSERT(SetModel(model));
}
ConfigControllerC::~ConfigControllerC() = default;

STO::ConfigModelC& ConfigControllerC::GetConfig() const { return dynamic_cast<STO::ConfigModelC&>(*GetModel()); }

void ConfigControllerC::AddPage(std::unique_ptr<SettingsPageC> page, unsigned caption) {
  page->RefreshControls();  // UpdateData runs for pages that nobody opened, too
  QTN_ASSERT(GetTabbedDialog()->AddPage(std::move(page), StakeText(caption)));
}

void ConfigControllerC::OnInitController() {
  AppConfigControllerC::OnInitController();
  STO::ConfigModelC& model = GetConfig();
  SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
  AddPage(MakeGeneralPage(model), 15);
  AddPage(MakeVisualAudioPage(model, GetOrientations()), 99);
  AddPage(MakeChecksPage(model), 16);
  AddPage(MakeHeightsPage(model), 17);
  AddSensorPage();
  QTN_ASSERT(GetTabbedDialog()->AddPage(std::make_unique<ABL::AppConfigLogPageC>(&model), StakeText(18)));
}

void ConfigControllerC::OnControllerActivated() {
  GetConfig().EnableNotification(false);
  AppConfigControllerC::OnControllerActivated();
  GetConfig().EnableNotification(true);
}

void ConfigControllerC::UpdateModel(unsigned, CPI::ArchiveC* archive) {
  SetFactoryDefaults();
  if (archive) Walk(GetConfig(), ReaderC(*archive));
}
void ConfigControllerC::ReadModel(unsigned, CPI::ArchiveC* archive) { Walk(GetConfig(), WriterC(*archive)); }

// The values of a new configuration, but for the orientation.
void ConfigControllerC::SetFactoryDefaults() {
  struct NewConfigC : STO::ConfigModelC, GroveMarkConfigModelC {};
  const Ptr<NewConfigC> fresh(new NewConfigC);
  fresh->SetOrientation(STO::OR_App);
  CPI::ArchiveC values;
  values.SetVersionNumber(VERSION);
  Walk(*fresh, WriterC(values));
  if (QTN_ASSERT(values.Open())) Walk(GetConfig(), ReaderC(values));
  GetConfig().SetStorePtIDMethod(STO::SPM_Running);
}
}
