#include "model/MIG_PegEditor.h"

#include "MIG_Texts.h"
#include "app/HostNumbers.h"
#include "base/HostTexts.h"
#include "brannlib/jobs/ODMEx_SightedPoint.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/survey/coding/ABLEx_NewCode.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "gui/Binding.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "job/Filters.h"
#include "model/MIG_Records.h"

namespace MIG {
namespace {
using LineT = GUI::ComboLineCtrlC;
using MeasT = SDI::TPSMeasDataC;
enum ItemT {
  MI_PointId = 1,
  MI_BacksightPt,
  MI_PointClass,
  MI_Easting = 5,
  MI_Northing,
  MI_Height,
  MI_HeightGrade,
  MI_Station,
  MI_TargetHeight,
  MI_Target,
  MI_Face,
  MI_HzAngle,
  MI_VtAngle,
  MI_SlopeDist,
  MI_HorDist,
  MI_DiffHeight,
  MI_ErrHzAngle,
  MI_ErrVtAngle,
  MI_ErrHorDist,
  MI_ErrSlopeDist,
  MI_ErrHeight
};
constexpr int CTL_NewCode = 1;
enum PageT { PAGE_Point, PAGE_Measurement, PAGE_Quality };

StringC GetFaceText(int face) {
  return face == MeasT::FK_Face1   ? HostText(HOST_FaceI)
         : face == MeasT::FK_Face2 ? HostText(HOST_FaceII)
         : face == MeasT::FK_Mean  ? HostText(HOST_MeanOfBothFaces)
                                   : StringC();
}

class PegEditorModelC : public ABLEx::PointEditorModelC {
 public:
  PegEditorModelC(int mode, const ODM::DbTechnicalPointRefC& point, ABL::PointListIteratorC* pegs) {
    for (const int item : {MI_PointId, MI_BacksightPt, MI_PointClass, MI_Station, MI_Target, MI_Face})
      AddItem(item, VT_WString);
    for (int item = MI_Easting; item <= MI_ErrHeight; ++item)
      if (!HasItem(item)) AddItem(item, VT_Real);
    SetMode(mode);
    SetPoint(point);
    SetIterator(pegs);
  }
  std::function<void()> OnLoaded;

  void Reset() override {
    PointEditorModelC::Reset();
    for (int item = MI_BacksightPt; item <= MI_ErrHeight; ++item)
      if (HasItem(item)) SetItemEmpty(item);
  }
  bool LoadFromPoint(const ODM::DbTechnicalPointRefC& point) override {
    PegPointC peg;
    const bool isPeg = DatabaseHelperC::LoadPeg(point, peg);
    SetItemVal(MI_BacksightPt, peg.BacksightPointId);
    SetItemVal(MI_PointClass, HostText(peg.IsMeasured ? HOST_Measured : HOST_Control));
    SetNumber(MI_HeightGrade, peg.GradeHeight);
    if (peg.IsMeasured) LoadMeasurement(point);
    if (OnLoaded) OnLoaded();
    return isPeg;
  }

 private:
  void SetNumber(int item, double value) {
    if (!std::isnan(value)) SetItemVal(item, value);
  }
  void LoadMeasurement(const ODM::DbTechnicalPointRefC& point) {
    const ODM::DbTPSMeasurementRefC measurement = ODMEx::FindMeasurement(point);
    if (measurement.IsNull()) return;
    const MeasT& data = measurement->GetMeasData();
    const auto setup = measurement->GetInstrumentSetup();
    if (setup.IsValid() && setup->GetStationPoint().IsValid())
      SetItemVal(MI_Station, setup->GetStationPoint()->GetPointId());
    SetItemVal(MI_TargetHeight, double(data.GetReflectorHeight()));
    SetItemVal(MI_Target, data.GetReflectorName());
    SetItemVal(MI_Face, GetFaceText(data.GetFaceKind()));
    if (data.IsHorizontalAngleValid()) SetItemVal(MI_HzAngle, data.GetHzAngle());
    if (data.IsVerticalAngleValid()) SetItemVal(MI_VtAngle, data.GetVAngle());
    if (data.IsSlopeDistValid()) SetItemVal(MI_SlopeDist, data.GetSlopeDist());
    if (data.IsHorizontalDistValid()) SetItemVal(MI_HorDist, data.GetHorizontalDist());
    if (data.GetValidFlags() & MeasT::V_HeightDiff) SetItemVal(MI_DiffHeight, data.GetHeightDiff());
    TBLEx::TwoFaceMeasResultsAccessorC faces;
    if (!faces.Attach(measurement, false)) return;
    const auto differences = faces.GetDifferences();
    SetNumber(MI_ErrHzAngle, differences.Hz);
    SetNumber(MI_ErrVtAngle, differences.V);
    SetNumber(MI_ErrHorDist, differences.HorizontalDist);
    SetNumber(MI_ErrSlopeDist, differences.SlopeDist);
    SetNumber(MI_ErrHeight, differences.Height);
  }
};

std::vector<ABLEx::PointEditorControllerC::FieldT> MakeFields() {
  std::vector<ABLEx::PointEditorControllerC::FieldT> fields = {
      {MI_PointId, LineT::IC_String, HostText(HOST_PointId), true},
      {MI_Easting, LineT::IC_Distance, HostText(HOST_Easting), true},
      {MI_Northing, LineT::IC_Distance, HostText(HOST_Northing), true},
      {MI_Height, LineT::IC_Distance, HostText(HOST_Height), true},
      {MI_HeightGrade, LineT::IC_Distance, Text(P_MIG_GRADE_HEIGHT), true},
      {MI_BacksightPt, LineT::IC_String, Text(P_MIG_BACKSIGHT_POINT), false}};
  std::tie(fields[1], fields[2]) = GUI::InPlanOrder(fields[1], fields[2]);
  return fields;
}

struct ShownS {
  int item, kind;
  StringC caption;
};
std::unique_ptr<GUI::StandardDialogC> MakePage(const std::vector<ShownS>& lines) {
  auto page = std::make_unique<GUI::StandardDialogC>();
  for (const ShownS& shown : lines) GUI::AddOutput(*page, shown.kind, shown.caption)->SetId(shown.item);
  QTN_ASSERT(page->Group(lines.front().item, lines.back().item));
  return page;
}
}

PegEditorControllerC::PegEditorControllerC(ABLEx::PointCatalogueI& catalogue, ModelC& model,
                                           const UserRestrictModelC& allowed, int mode,
                                           const ODM::DbTechnicalPointRefC& point, ABL::PointListIteratorC* pegs)
    : PointEditorControllerC(catalogue, new PegEditorModelC(mode, point, pegs), MakeFields(),
                             {MI_Easting, MI_Northing, MI_Height}),
      m_model(model),
      m_allowed(allowed),
      m_onCode([this](int, int) { GetEditorModel().SetModified(true); }) {}

bool PegEditorControllerC::IsMeasured() const {
  const auto point = GetEditorModel().GetPoint();
  return point.IsValid() && point->GetCoordinateClass() == SDI::PositionC::CC_Measured;
}

// Its code alone can change, and the id of a measured one.
bool PegEditorControllerC::IsLocked() const {
  return IsMeasured() || (GetEditorModel().GetPoint().IsValid() && !m_allowed.LetEditPegPoints);
}

void PegEditorControllerC::OnInitController() {
  GetTabbedDialog()->AddPage(MakePage({{MI_Station, LineT::IC_String, HostText(HOST_Station)},
                                       {MI_TargetHeight, LineT::IC_Distance, HostText(HOST_ReflectorHeight)},
                                       {MI_Target, LineT::IC_String, HostText(HOST_Reflector)},
                                       {MI_Face, LineT::IC_String, HostText(HOST_Face)},
                                       {MI_HzAngle, LineT::IC_AngleHz, HostText(HOST_HorizontalAngle)},
                                       {MI_VtAngle, LineT::IC_AngleVt, HostText(HOST_VerticalAngle)},
                                       {MI_SlopeDist, LineT::IC_Distance, HostText(HOST_SlopeDistance)},
                                       {MI_HorDist, LineT::IC_Distance, Text(P_MIG_CNF_HZ_DIST)},
                                       {MI_DiffHeight, LineT::IC_Distance, HostText(HOST_HeightDifference)}}),
                             HostText(HOST_Observations));
  GetTabbedDialog()->AddPage(MakePage({{MI_ErrHzAngle, LineT::IC_Angle, Text(P_MIG_HZ_ANGLE_ERR)},
                                       {MI_ErrVtAngle, LineT::IC_Angle, Text(P_MIG_VT_ANGLE_ERR)},
                                       {MI_ErrHorDist, LineT::IC_Distance, Text(P_MIG_HZ_DIST_ERR)},
                                       {MI_ErrSlopeDist, LineT::IC_Distance, Text(P_MIG_SLOPE_DIST_ERR)},
                                       {MI_ErrHeight, LineT::IC_Distance, Text(P_MIG_HEIGHT_ERR)}}),
                             Text(TT_MIG_POINT_QUALITY));
  SetFunctionKey(GUI::FK6, Text(T_MIG_NEW_CODE), this);
  PointEditorControllerC::OnInitController();
  GUIEx::AddHostLine(*GetFieldsPage(), ABL::LINE_CODE, m_code.p);
  if (GetEditorModel().GetMode() == ABLEx::EDITOR_Edit)
    GUI::AddOutput(*GetFieldsPage(), LineT::IC_String, Text(P_MIG_POINT_CLASS))->SetId(MI_PointClass);
  if (auto* backsight = GetFieldsPage()->GetCtrlAs<LineT>(MI_BacksightPt)->GetStringInputCtrl())
    backsight->SetCharsCountMax(ABL::PointIdModelC::MAX_ID);
  dynamic_cast<PegEditorModelC&>(GetEditorModel()).OnLoaded = [this] { OnLoaded(); };
  OnLoaded();
}

void PegEditorControllerC::OnF6Pressed() {
  QTN_ASSERT(
      Run(CTL_NewCode, [this] { return std::make_unique<ABLEx::NewCodeControllerC>(m_code.p, Text(T_MIG_NEW_CODE)); }));
}
void PegEditorControllerC::OnActiveControllerClosed(int id, int result) {
  PointEditorControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_NewCode) RemoveController(id);
}

void PegEditorControllerC::OnF5Pressed() {
  m_allowed.CheckMeasSettings();
  PointEditorControllerC::OnF5Pressed();
}

// Another peg is on the pages.
void PegEditorControllerC::OnLoaded() {
  GUI::TabbedDialogC& pages = *GetTabbedDialog();
  const bool isMeasured = IsMeasured();
  if (!DatabaseHelperC::LoadPeg(GetEditorModel().GetPoint(), m_loaded)) m_loaded = {};
  for (const int page : {PAGE_Measurement, PAGE_Quality}) pages.SetTabInvisible(page, !isMeasured);
  if (!isMeasured && pages.GetActivePage() != PAGE_Point) pages.SetActivePage(PAGE_Point);
  for (const int item : {MI_HeightGrade, MI_BacksightPt})
    GetFieldsPage()->GetCtrlAs<LineT>(item)->SetCtrlState(IsLocked() ? LineT::CS_FocusUnable : LineT::CS_ReadWrite);
  m_onCode.Detach();
  m_storedCode.Reset();
  if (const auto point = GetEditorModel().GetPoint(); point.IsValid()) {
    ODM::DbCodeInstanceIteratorC codes;
    point->GetCodeInstances().Select(codes);
    if (codes.Last()) m_storedCode = codes.GetCurrent()->GetCodeDescriptor();
  }
  m_code->SetCode(m_storedCode);
  m_onCode.Attach(m_code->GetCodeSubject());
  GUI::ItemsToDialog(GetEditorModel(), pages);
}

bool PegEditorControllerC::Validate() {
  if (!IsLocked()) return PointEditorControllerC::Validate();
  StringC id;
  GetEditorModel().GetItemVal(MI_PointId, id);
  const auto point = GetEditorModel().GetPoint();
  const auto other = m_model.GetJob()->FindTechnicalPoint(id, SDI::PositionC::CCF_Measured);
  if (id.IsEmpty())
    GUI::ShowHostMessage(HOST_EnterValueFor, 0, HostText(HOST_PointId));
  else if (id != point->GetPointId() && other.IsValid())
    GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, id);
  else
    return true;
  return false;
}

bool PegEditorControllerC::WriteRecords(const ODM::DbTechnicalPointRefC& point, bool) {
  if (!IsLocked()) {
    const auto& items = GetEditorModel();
    PegPointC peg;
    items.GetItemVal(MI_HeightGrade, peg.GradeHeight);
    items.GetItemVal(MI_BacksightPt, peg.BacksightPointId);
    if (peg.BacksightPointId == m_loaded.BacksightPointId) peg.BacksightId = m_loaded.BacksightId;
    const auto application = m_model.GetApplicationEntry();
    point->SetApplication(application);
    DatabaseHelperC::StorePegRecord(point, peg, application);
  }
  if (m_model.ConcernsOthers(point.GetUniqueId(), point->GetPointId()))
    DatabaseHelperC::LinkBacksights(*m_model.GetJob());
  const ODM::DbCodeDescriptorRefC code = m_code->GetCode();
  return code == m_storedCode || ODMEx::Coding::StoreCodeAndAttibute(point, code);
}
}
