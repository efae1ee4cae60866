#include "MIG_Texts.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "gui/Config.h"
#include "model/MIG_Records.h"
#include "setout/MIG_MiningSurvey.h"
#include "setout/MIG_OffsetsModel.h"
#include "setout/MIG_Survey.h"

namespace MIG {
namespace {
using LineC = GUI::ComboLineCtrlC;

class OffsetsPageC : public GUI::StandardDialogC {
  using M = OffsetsModelC;

 public:
  OffsetsPageC(M& offsets, TBL::SurveyModelC& survey, bool hasDrive, std::function<void()> changed)
      : m_offsets(offsets), m_changed(std::move(changed)) {
    GUIEx::AddHostLine(*this, ABL::LINE_POINT_ID, &survey);
    m_offset = AddCtrl(std::make_unique<LineC>(LineC::IC_Distance));
    m_offset->SetCaption(Text(P_MIG_OFFSET_VALUE));
    QTN_ASSERT(m_offset->GetValueInputCtrl()->SetRangeStd(0, 10000));
    m_direction = AddCtrl(std::make_unique<LineC>(LineC::IC_ComboBox));
    m_direction->SetCaption(Text(P_MIG_OFFSET_DIRECTION));
    auto* directions = m_direction->GetComboBoxInputCtrl();
    if (hasDrive) {
      directions->AddItem(Text(V_MIG_OFFSET_LEFT), M::OD_Left);
      directions->AddItem(Text(V_MIG_OFFSET_RIGHT), M::OD_Right);
    }
    directions->AddItem(Text(V_MIG_OFFSET_DOWN), M::OD_Down);
    directions->AddItem(Text(V_MIG_OFFSET_UP), M::OD_Up);
    QTN_ASSERT(Group(m_offset, m_direction));
    if (!ABL::CodingSettingsC::IsOn()) GUIEx::AddHostLine(*this, ABL::LINE_CODE, &survey);
    m_onOffset.Attach(m_offset->GetSubject());
    m_onDirection.Attach(m_direction->GetSubject());
  }
  void RefreshControls() override {
    m_offset->GetValueInputCtrl()->SetValue(m_offsets.GetOffset());
    m_direction->GetComboBoxInputCtrl()->SetSelectedId(m_offsets.GetDirection());
  }

 private:
  void OnOffset(int event, int) {
    if (event != GUI::CE_EditEnd) return;
    const double typed = m_offset->GetValueInputCtrl()->GetValue();
    TPI::MeasConfigC config;
    m_offsets.TakeOffset(std::isnan(typed) ? 0 : typed, config.Get() && config.GetEDMKind() == TPI::MeasDataC::EK_RL);
    m_changed();
  }
  void OnDirection(int event, int) {
    if (event != GUI::CE_SelectionChanged && event != GUI::CE_SelectionTaken) return;
    m_offsets.SetItemVal(M::MI_DefOffsetDir, m_direction->GetComboBoxInputCtrl()->GetSelectedId());
    m_changed();
  }
  M& m_offsets;
  const std::function<void()> m_changed;
  LineC *m_offset, *m_direction;
  OBS::ObserverC m_onOffset{this, &OffsetsPageC::OnOffset}, m_onDirection{this, &OffsetsPageC::OnDirection};
};

class OffsetsSurveyC final : public MiningSurveyC {
  using M = OffsetsModelC;

 public:
  OffsetsSurveyC(ModelC& model, const UserRestrictModelC& allowed) : MiningSurveyC(model, allowed, WF_Offsets) {
    AddActivateListener(std::make_unique<TBLEx::OwnMeasConfigC>(TBLEx::MeasConfigGuardC::Measuring,
                                                                [] { CountFromTarget(TPI::MeasDataC::EK_IR); }));
    if (const SetupT* setup = model.GetSetup().GetStored()) m_azimuth = setup->ForesightAzimuth;
    m_onSettings.Attach(m_survey->GetSubject());
  }

  // The offset takes the place of the reflector height.
  void OnInitController() override {
    SetTitle(Text(T_MIG_MINING_OFFSETS));
    TPI::MeasConfigC config;
    m_offsets->Begin(config.Get() && config.SetEDMKind(TPI::MeasDataC::EK_IR) ? double(config.GetReflectorHeight())
                                                                              : 0);
    MiningSurveyC::OnInitController();
  }
  bool CheckBeforeMeas() override {
    CountFromTarget();  // the user can type a height on another page
    return MiningSurveyC::CheckBeforeMeas();
  }

 protected:
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override { return MakeMap(nullptr); }

  void AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) override {
    m_page = dialog.AddPage(
        std::make_unique<OffsetsPageC>(*m_offsets, *m_survey, !std::isnan(m_azimuth), [this] { Show(m_measured); }),
        Text(TT_MIG_SURVEY), GetIcon(L"Survey"));
    auto info = std::make_unique<ValuesPageC>(*m_offsets, *m_survey);
    auto* first = info->AddHost(ABL::LINE_HZ);
    QTN_ASSERT(info->Group(first, info->AddHost(ABL::LINE_HORIZONTAL_DISTANCE)));
    const auto [coordinate, other] =
        GUI::InPlanOrder(std::pair(M::MI_Easting, HOST_Easting), std::pair(M::MI_Northing, HOST_Northing));
    first = info->AddValue(coordinate.first, HostText(coordinate.second));
    info->AddValue(other.first, HostText(other.second));
    QTN_ASSERT(info->Group(first, info->AddValue(M::MI_Height, HostText(HOST_Height))));
    m_info = dialog.AddPage(std::move(info), Text(TT_MIG_INFO), GetIcon(L"info"));
  }

  void UpdateCurrentPoint(const SDI::PositionC& position, bool) override {
    m_measured.SetEmpty();
    if (position.GetNumOfDimensions() >= 2) ABL::DBCommonFunctionsC::MapPosition2GeoPoint(position, m_measured);
    Show(m_measured);
  }

  bool OnStorePrepared(ABL::MeasResultsC&) override {
    const GMP::Point3DC point = m_offsets->Calculate(m_measured, m_azimuth);
    if (point.IsEmpty()) return false;
    SDI::PositionC position = m_survey->GetPosition();
    m_position = position;
    position.SetCoordinates(GMP::ToPosition(point).GetCoordinates());
    m_survey->SetPosition(position);
    TellSight(point);
    return true;
  }
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& point, const ODM::DbApplicationRefC& run) override {
    const auto record = DatabaseHelperC::GetPointRecord(point, run);
    PointResultsAccessorC(&*record).SetOffset(m_offsets->GetDirection(), m_offsets->GetOffset());
    return true;
  }
  // While distances keep coming the next store begins with the reflector again.
  void OnStored(ABL::MeasResultsC&) override {
    if (GetMeasState() == TBL::SS_Tracking) m_survey->SetPosition(m_position);
  }

 private:
  // The measurement itself leads to the stored point, too, and not to the target.
  void TellSight(const GMP::Point3DC& point) {
    const GMP::Point3DC station = GMP::ToPoint(m_survey->GetSetup().GetStationPosition());
    const double sight = std::atan2(m_measured.GetX() - station.GetX(), m_measured.GetY() - station.GetY());
    const double east = point.GetX() - m_measured.GetX(), north = point.GetY() - m_measured.GetY();
    TPI::MeasDataC data = m_survey->GetMeasData();
    data.SetOffsetLength(east * std::sin(sight) + north * std::cos(sight));
    data.SetOffsetRight(east * std::cos(sight) - north * std::sin(sight));
    data.SetOffsetUp(std::isfinite(point.GetZ()) ? point.GetZ() - m_measured.GetZ() : 0);
    data.SetValidFlags(data.GetValidFlags() | TPI::MeasDataC::V_Offsets);
    m_survey->SetMeasData(data);
  }
  void Show(const GMP::Point3DC& measured) {
    const GMP::Point3DC point = measured.IsEmpty() ? GMP::Point3DC() : m_offsets->Calculate(measured, m_azimuth);
    if (measured.IsEmpty()) m_offsets->ForgetPoint();
    if (m_info) m_info->RefreshControls();
    if (m_map) m_map->DrawOffset(measured, point);
  }
  void OnSettings(int event, int) {
    if (event != ABL::SE_MeasConfig || m_isReflectorless == IsReflectorless()) return;
    m_isReflectorless = !m_isReflectorless;
    m_offsets->UseOffsetOf(m_isReflectorless);
    if (m_page) m_page->RefreshControls();
    Show(m_measured);
  }

  const Ptr<M> m_offsets{new M};
  double m_azimuth = GMP::NaN();
  GMP::Point3DC m_measured;
  SDI::PositionC m_position;
  OffsetsPageC* m_page = nullptr;
  ValuesPageC* m_info = nullptr;
  bool m_isReflectorless = false;
  OBS::ObserverC m_onSettings{this, &OffsetsSurveyC::OnSettings};
};
}

std::unique_ptr<GUI::ControllerC> MakeOffsetsSurvey(ModelC& model, const UserRestrictModelC& allowed) {
  return std::make_unique<OffsetsSurveyC>(model, allowed);
}
}
