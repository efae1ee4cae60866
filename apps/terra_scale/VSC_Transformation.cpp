#include "VSC_Transformation.h"

#include "VSC_GroundScale.h"
#include "VSC_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/HostNumbers.h"
#include "app/SystemState.h"
#include "base/Clock.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "job/CoordSystem.h"
#include "job/KeptPoint.h"
#include "screens/DataManagement.h"

namespace VSC {
using M = TerraScaleModelC;
using LineT = GUI::ComboLineCtrlC;
namespace {
constexpr int DLG_Transformation = 1, CTL_ControlDataMng = 1;
constexpr int MSG_FactorMissing = 9005, MSG_OtherSystem = 9009;
constexpr double SECONDS_A_DAY = 86400, FRESH = 1;  // seconds

struct PlaceT {  // the items of one place
  M::ItemT type, easting, northing, longitude, latitude;
};
constexpr PlaceT SCALE_POINT{M::MI_COORD_TYPE, M::MI_EASTING, M::MI_NORTHING, M::MI_LONGITUDE, M::MI_LATITUDE};
constexpr PlaceT SITE{M::MI_SITE_COORD_TYPE, M::MI_SITE_EASTING, M::MI_SITE_NORTHING, M::MI_SITE_LONGITUDE,
                      M::MI_SITE_LATITUDE};

void Write(M& model, const PlaceT& place, const ScalePointT& point) {
  model.SetItemVal(place.northing, point.grid.GetOrd1());
  model.SetItemVal(place.easting, point.grid.GetOrd2());
  model.SetItemVal(place.latitude, point.geodetic.GetOrd1());
  model.SetItemVal(place.longitude, point.geodetic.GetOrd2());
}
void Clear(M& model, const PlaceT& place) {
  for (const auto item : {place.northing, place.easting, place.latitude, place.longitude}) model.SetItemEmpty(item);
}
SDI::PositionC Read(const M& model, const PlaceT& place, double height) {
  const bool orthometric = model.system.geoid.has_value();
  return model.GetChoice(place.type) == TYPE_Geodetic
             ? GeodeticPosition(model.GetReal(place.latitude), model.GetReal(place.longitude), height, orthometric)
             : GridPosition(model.GetReal(place.northing), model.GetReal(place.easting), height, orthometric);
}
// A benchmark lies where it was measured. The job may have a ground system already, which has another place for it.
SDI::PositionC GetPlace(const M& model, const ODM::DbTechnicalPointRefC& point) {
  SDI::PositionC place = point->GetPosition();
  const auto measured = place.GetNumOfDimensions() == 1 ? ODM::FindMeasured(point) : ODM::DbTechnicalPointRefC();
  if (!measured.IsValid()) return place;
  const SDI::PositionC plan = ConvertBoth(model.system, measured->GetPosition()).grid;
  place.GetCRS().SetSystemKind(SDI::CrsC::CS_Grid);
  place.SetCoordinates({plan.GetOrd1(), plan.GetOrd2(), place.GetOrd3()});
  return place;
}
void Report(const CVT::ErrorC& error) { GUI::ShowHostMessage(CVT::ErrorC::ToMessageNumber(error.GetErrorCode())); }
}

class TransformationDialogC : public GUI::StandardDialogC {
 public:
  explicit TransformationDialogC(TransformationControllerC& owner) : m_owner(owner) {
    AddChoice(M::MI_SCALE_METHOD, TXT_Method,
              {{TXT_MethodEntered, METHOD_Entered},
               {TXT_MethodPointHeight, METHOD_PointHeight},
               {TXT_MethodMeanHeight, METHOD_MeanHeight}});
    AddPlace(SCALE_POINT);
    AddLine(M::MI_HEIGHT, LineT::IC_Distance, Text(TXT_EllipsoidalHeight));
    AddLine(M::MI_PROJECT_MEAN_HEIGHT, LineT::IC_Distance, Text(TXT_MeanEllipsoidalHeight));
    AddFactor(M::MI_GROUND_SCALE_FACTOR, LineT::IC_Float, TXT_GroundFactor);
    AddFactor(M::MI_GROUND_PPM_FACTOR, LineT::IC_Ppm, TXT_GroundFactor);
    AddFactor(M::MI_COMBINED_SCALE_FACTOR, LineT::IC_Float, TXT_CombinedFactor);
    AddFactor(M::MI_COMBINED_PPM_FACTOR, LineT::IC_Ppm, TXT_CombinedFactor);
    QTN_ASSERT(Group(M::MI_SCALE_METHOD, M::MI_COMBINED_PPM_FACTOR));
    AddCheck(M::MI_HOLD_SCALE_POINT, TXT_HoldPoint);
    AddCheck(M::MI_HOLD_LOCAL_SITE, TXT_HoldSite);
    const int lastOfSite = AddPlace(SITE);
    QTN_ASSERT(Group(M::MI_HOLD_LOCAL_SITE, lastOfSite));
    AddCheck(M::MI_SHIFT_GROUND_COORD, TXT_Shift);
    AddOrdered({M::MI_EASTING_OFFSET, LineT::IC_Distance, Text(TXT_EastingShift)},
               {M::MI_NORTHING_OFFSET, LineT::IC_Distance, Text(TXT_NorthingShift)});
    AddLine(M::MI_HEIGHT_OFFSET, LineT::IC_Distance, Text(TXT_HeightShift));
    QTN_ASSERT(Group(M::MI_SHIFT_GROUND_COORD, M::MI_HEIGHT_OFFSET));
  }
  void OnChildFocusGot(int id) override {
    const bool takesPoint =
        (id >= M::MI_EASTING && id <= M::MI_HEIGHT) || (id >= M::MI_SITE_EASTING && id <= M::MI_SITE_LATITUDE);
    m_owner.EnablePointKeys(takesPoint);
    StandardDialogC::OnChildFocusGot(id);
  }
  void Show(M::ItemT item, bool shown) { GetCtrlAs<GUI::CtrlC>(item)->SetHidden(!shown); }
  LineT& GetLine(M::ItemT item) { return *GetCtrlAs<LineT>(item); }

 private:
  struct LineDefT {
    M::ItemT item;
    int kind;
    StringC caption;
  };
  LineT* AddLine(M::ItemT item, int kind, const StringC& caption) {
    auto* line = AddCtrl(std::make_unique<LineT>(kind));
    line->SetId(item);
    line->SetCaption(caption);
    return line;
  }
  int AddOrdered(const LineDefT& easting, const LineDefT& northing) {  // as the user reads coordinates
    const auto [first, second] = GUI::InPlanOrder(easting, northing);
    AddLine(first.item, first.kind, first.caption);
    AddLine(second.item, second.kind, second.caption);
    return second.item;
  }
  int AddPlace(const PlaceT& place) {
    AddChoice(place.type, TXT_GivenBy, {{TXT_Grid, TYPE_Grid}, {TXT_Geodetic, TYPE_Geodetic}});
    AddOrdered({place.easting, LineT::IC_Distance, HostText(HOST_Easting)},
               {place.northing, LineT::IC_Distance, HostText(HOST_Northing)});
    AddLine(place.latitude, LineT::IC_Latitude, HostText(HOST_Latitude));
    AddLine(place.longitude, LineT::IC_Longitude, HostText(HOST_Longitude));
    return place.longitude;
  }
  void AddFactor(M::ItemT item, int kind, TextTokenT caption) {
    GUI::EditValueCtrlC* input = AddLine(item, kind, Text(caption))->GetValueInputCtrl();
    const double limit = kind == LineT::IC_Ppm ? 0.9999999999 : 10;
    input->SetRangeStd(-limit, limit);
    input->SetDecimalPlaces(kind == LineT::IC_Ppm ? 4 : 10);
  }
  void AddCheck(M::ItemT item, TextTokenT caption) {
    auto* box = AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
    box->SetId(item);
    box->SetText(Text(caption));
  }
  void AddChoice(M::ItemT item, TextTokenT caption, std::initializer_list<std::pair<TextTokenT, int>> entries) {
    auto* box = AddLine(item, LineT::IC_ComboBox, Text(caption))->GetComboBoxInputCtrl();
    for (const auto& [text, value] : entries) box->AddItem(Text(text), value);
  }

  TransformationControllerC& m_owner;
};

TransformationControllerC::TransformationControllerC(TerraScaleModelC* model)
    : m_model(model), m_onConfigChanged([this](int, int) { UpdateControlStates(); }) {
  AddDialog(DLG_Transformation, std::make_unique<TransformationDialogC>(*this), true);
  QTN_ASSERT(SetModel(model));
  SetTitle(Text(TXT_Transformation));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  ShowForm();
  SetFunctionKey(GUI::FK4, Text(TXT_Control), this, false);
  if (ABL::SystemStateC::Instance()->Query1()) {
    std::shared_ptr<ABL::BusinessI> business;
    ABL::BusinessContainerC::Instance()->GetBusiness(ABL::BUSINESS_GNSS_POSITION, business);
    m_gnss = std::dynamic_pointer_cast<ABL::GpsPositionHelperI>(business);
    if (m_gnss) SetFunctionKey(GUI::FK5, Text(TXT_Gnss), this, false);
  }
  m_onConfigChanged.Attach(model->GetConfigModel().GetChangeSubject());
}
TransformationControllerC::~TransformationControllerC() {
  if (m_gnss) m_gnss->Stop();
}

TransformationDialogC& TransformationControllerC::GetPage() const {
  return dynamic_cast<TransformationDialogC&>(*GetDialog(DLG_Transformation));
}

void TransformationControllerC::OnControllerActivated() {
  const bool geoid = m_model->system.geoid.has_value();
  GetPage().GetLine(M::MI_HEIGHT).SetCaption(geoid ? HostText(HOST_Height) : Text(TXT_EllipsoidalHeight));
  GetPage().GetLine(M::MI_PROJECT_MEAN_HEIGHT).SetCaption(Text(geoid ? TXT_MeanHeight : TXT_MeanEllipsoidalHeight));
  ComputeScaleFactors(false);
  UpdateControlStates();
  if (m_gnss) {
    m_onPosition.Attach(m_gnss->GetSubject());
    m_gnss->Start();
  }
  GControllerC::OnControllerActivated();
}

void TransformationControllerC::OnControllerClosed(int result) {
  if (m_gnss) m_gnss->Stop();
  m_onPosition.Detach();
  m_position.reset();
  GControllerC::OnControllerClosed(result);
}

// ---- what is shown

void TransformationControllerC::ShowForm() {
  SetFunctionKey(GUI::FK2, Text(m_model->ppmInput ? TXT_Factor : TXT_Ppm), this);
}

void TransformationControllerC::EnablePointKeys(bool enabled) {
  EnableFunctionKey(GUI::FK4, enabled);
  if (m_gnss) EnableFunctionKey(GUI::FK5, enabled);
  RefreshFunctionKeys();
}

void TransformationControllerC::UpdateControlStates() {
  TransformationDialogC& page = GetPage();
  const int method = m_model->GetChoice(M::MI_SCALE_METHOD);
  const bool entered = method == METHOD_Entered;
  const auto showPlace = [&](const PlaceT& place, bool shown) {
    const bool geodetic = m_model->GetChoice(place.type) == TYPE_Geodetic;
    page.Show(place.type, shown);
    for (const auto item : {place.easting, place.northing}) page.Show(item, shown && !geodetic);
    for (const auto item : {place.latitude, place.longitude}) page.Show(item, shown && geodetic);
  };
  showPlace(SCALE_POINT, !entered);
  page.Show(M::MI_HEIGHT, method == METHOD_PointHeight);
  page.Show(M::MI_PROJECT_MEAN_HEIGHT, method == METHOD_MeanHeight);
  page.Show(M::MI_HOLD_SCALE_POINT, !entered);
  page.Show(M::MI_HOLD_LOCAL_SITE, entered);
  showPlace(SITE, entered && m_model->IsOn(M::MI_HOLD_LOCAL_SITE));

  const bool ppm = m_model->ppmInput, combined = m_model->GetConfigModel().displayCombinedScaleFactor;
  const std::pair<ItemT, bool> factors[] = {{M::MI_GROUND_SCALE_FACTOR, !ppm},
                                            {M::MI_GROUND_PPM_FACTOR, ppm},
                                            {M::MI_COMBINED_SCALE_FACTOR, combined && !ppm},
                                            {M::MI_COMBINED_PPM_FACTOR, combined && ppm}};
  for (const auto& [item, shown] : factors) {
    page.Show(item, shown);
    page.GetLine(item).SetCtrlState(entered ? LineT::CS_ReadWrite : LineT::CS_Disabled);
  }
  const bool shift = m_model->IsOn(M::MI_SHIFT_GROUND_COORD);
  page.Show(M::MI_EASTING_OFFSET, shift);
  page.Show(M::MI_NORTHING_OFFSET, shift);
  page.Show(M::MI_HEIGHT_OFFSET, shift && m_model->heightOffsetAllowed);
}

void TransformationControllerC::OnUserEvent(int event, int id) {
  GControllerC::OnUserEvent(event, id);
  const bool valueTaken = event == GUI::CE_EditEnd || event == GUI::CE_ValueStepped;
  const double value = m_model->GetReal(ItemT(id));
  switch (id) {
    case M::MI_GROUND_SCALE_FACTOR:
      if (valueTaken) m_model->SetGroundFactor(value);
      return;
    case M::MI_GROUND_PPM_FACTOR:
      if (valueTaken) m_model->SetGroundFactor(m_model->IsItemEmpty(id) ? 0 : 1 + value);
      return;
    case M::MI_COMBINED_SCALE_FACTOR:
      if (valueTaken) m_model->SetGroundFactor(1 / value);
      return;
    case M::MI_COMBINED_PPM_FACTOR:
      if (valueTaken) m_model->SetGroundFactor(m_model->IsItemEmpty(id) ? 0 : 1 / (1 + value));
      return;
    default:
      break;
  }
  const bool chosen = event == GUI::CE_SelectionChanged || event == GUI::CE_Toggled;
  if (chosen) UpdateControlStates();
  // Another method, looked at without a point, has emptied the factor.
  if (id == M::MI_SCALE_METHOD && m_model->IsItemEmpty(M::MI_GROUND_SCALE_FACTOR))
    m_model->SetGroundFactor(m_model->lastGroundFactor);
  if (valueTaken || id == M::MI_SCALE_METHOD) ComputeScaleFactors(false);
}

// ---- numbers

bool TransformationControllerC::Has(std::initializer_list<ItemT> items, bool interactive) {
  for (const ItemT item : items) {
    if (!m_model->IsItemEmpty(item)) continue;
    if (interactive) {
      GUI::ShowInfo(HostText(HOST_ValueMissing));
      GetPage().GetLine(item).SetFocus();
    }
    return false;
  }
  return true;
}

bool TransformationControllerC::ComputeScaleFactors(bool interactive) {
  const bool entered = m_model->GetChoice(M::MI_SCALE_METHOD) == METHOD_Entered;
  ConvertPlace(entered, false);  // also while a height or the factor is missing
  return (entered ? TakeEnteredFactor(interactive) : ComputeFactorAtPoint(interactive)) &&
         ComputeHoldShift(interactive);
}

bool TransformationControllerC::TakeEnteredFactor(bool interactive) {
  if (IsUsableFactor(m_model->GetReal(M::MI_GROUND_SCALE_FACTOR))) return true;
  if (interactive) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_FactorMissing, Text(TXT_FactorMissing));
    GetPage().GetLine(m_model->ppmInput ? M::MI_GROUND_PPM_FACTOR : M::MI_GROUND_SCALE_FACTOR).SetFocus();
  }
  return false;
}

bool TransformationControllerC::ComputeFactorAtPoint(bool interactive) {
  const bool geodetic = m_model->GetChoice(M::MI_COORD_TYPE) == TYPE_Geodetic;
  const bool ownHeight = m_model->GetChoice(M::MI_SCALE_METHOD) == METHOD_PointHeight;
  const ItemT height = ownHeight ? M::MI_HEIGHT : M::MI_PROJECT_MEAN_HEIGHT;
  const bool complete = geodetic ? Has({M::MI_LATITUDE, M::MI_LONGITUDE, height}, interactive)
                                 : Has({M::MI_NORTHING, M::MI_EASTING, height}, interactive);
  if (!complete) return m_model->SetGroundFactor(0), false;
  try {
    const ScalePointT scale = ComputeScale(m_model->system, Read(*m_model, SCALE_POINT, m_model->GetReal(height)));
    Write(*m_model, SCALE_POINT, scale);
    m_model->SetGroundFactor(1 / scale.combinedFactor);
    return !m_model->IsItemEmpty(M::MI_GROUND_SCALE_FACTOR);
  } catch (const CVT::ErrorC& error) {
    m_model->SetGroundFactor(0);
    if (interactive) Report(error);
    return false;
  }
}

// The other form of a place follows what was typed.
bool TransformationControllerC::ConvertPlace(bool isSite, bool interactive) {
  const PlaceT& place = isSite ? SITE : SCALE_POINT;
  const bool geodetic = m_model->GetChoice(place.type) == TYPE_Geodetic;
  if (!(geodetic ? Has({place.latitude, place.longitude}, interactive)
                 : Has({place.northing, place.easting}, interactive)))
    return false;
  try {
    Write(*m_model, place, ConvertBoth(m_model->system, Read(*m_model, place, 0)));
    return true;
  } catch (const CVT::ErrorC& error) {
    if (interactive) Report(error);
    return false;
  }
}

bool TransformationControllerC::ComputeHoldShift(bool interactive) {
  m_model->holdShiftEasting = m_model->holdShiftNorthing = 0;
  const bool entered = m_model->GetChoice(M::MI_SCALE_METHOD) == METHOD_Entered;
  if (!m_model->IsOn(entered ? M::MI_HOLD_LOCAL_SITE : M::MI_HOLD_SCALE_POINT)) return true;
  const PlaceT& place = entered ? SITE : SCALE_POINT;
  if (entered && !ConvertPlace(true, interactive)) return false;
  const double stretch = 1 - m_model->GetReal(M::MI_GROUND_SCALE_FACTOR);
  m_model->holdShiftEasting = m_model->GetReal(place.easting) * stretch;
  m_model->holdShiftNorthing = m_model->GetReal(place.northing) * stretch;
  return true;
}

// ---- keys

void TransformationControllerC::OnF1Pressed() {
  if (ComputeScaleFactors(true)) Close(GUI::EC_KEY_CONT);
}

void TransformationControllerC::OnF2Pressed() {
  m_model->ppmInput = !m_model->ppmInput;
  ShowForm();
  RefreshFunctionKeys();
  UpdateControlStates();
}

void TransformationControllerC::TakePosition(const SDI::PositionC& position) {
  const int method = m_model->GetChoice(M::MI_SCALE_METHOD);
  const PlaceT& place = method == METHOD_Entered ? SITE : SCALE_POINT;
  try {
    const ScalePointT point = ConvertBoth(m_model->system, position);
    Write(*m_model, place, point);
    if (method == METHOD_PointHeight) {
      if (point.grid.GetNumOfDimensions() > 2)
        m_model->SetItemVal(M::MI_HEIGHT, point.grid.GetOrd3());
      else
        m_model->SetItemEmpty(M::MI_HEIGHT);
    }
  } catch (const CVT::ErrorC& error) {
    Report(error);
    Clear(*m_model, place);
    if (method == METHOD_PointHeight) m_model->SetItemEmpty(M::MI_HEIGHT);
  }
  ComputeScaleFactors(false);
}

void TransformationControllerC::OnPosition(int event, int value) {
  SDI::PositionC position;
  SDI::GPSMeasDataC data;
  m_position.reset();
  if (!m_gnss->GetPosition(uint16_t(event), value, position, data)) return;
  m_position = position;
  m_positionTime = BSS::ClockC::Instance().Now();
}

void TransformationControllerC::OnF5Pressed() {
  const double age = (BSS::ClockC::Instance().Now() - m_positionTime) * SECONDS_A_DAY;
  if (!m_position || age > FRESH) return GUI::ShowInfo(Text(TXT_NoPosition));
  TakePosition(*m_position);
}

void TransformationControllerC::OnF4Pressed() {
  ODM::DbDatabaseC* job = ABL::ControlDataC::Instance()->GetControlJob();
  if (!job || !m_controlJob.AttachDatabase(job)) job = m_controlJob.Open(ABL::JobHelperC::JUT_DataJob);
  if (!job) return GUI::ShowInfo(HostText(HOST_ValueMissing));
  ODM::DbTransformationSetC system;
  if (!m_controlJob.GetJobTrfSet(system) || system.GetName() != m_model->GetText(M::MI_COORD_SYSTEM)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_OtherSystem, VSC_APP_ID, TXT_ControlOtherSystem,
                     GUI::MessageDialogC::MBR_Ok, -1, m_controlJob.GetJobName());
    return;
  }
  QTN_ASSERT(Run(CTL_ControlDataMng, [=] {
    auto points = std::make_unique<ABL::PointListIteratorC>(job, ABL::DMPointFilterSettingC());
    return std::make_unique<ABL::DataManagementControllerC>(job, std::move(points));
  }));
}

void TransformationControllerC::OnActiveControllerClosed(int id, int result) {
  GControllerC::OnActiveControllerClosed(id, result);
  auto* list = dynamic_cast<ABL::DataManagementControllerC*>(GetController(CTL_ControlDataMng));
  if (id != CTL_ControlDataMng || !list) return;
  try {
    const auto point = result == GUI::EC_KEY_CONT ? list->GetModel()->GetSelectedPoint() : ODM::DbTechnicalPointRefC();
    if (!point.IsNull()) TakePosition(GetPlace(*m_model, point));
  } catch (const CVT::ErrorC& error) {
    Report(error);
  } catch (const ODM::DbErrorC& error) {
    GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, error.GetText());
  }
  RemoveController(CTL_ControlDataMng);
}
}
