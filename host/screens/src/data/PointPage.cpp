#include "data/PointPage.h"

#include "app/Deletion.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "data/Pole.h"
#include "geometry/Cvt.h"
#include "gui/Config.h"
#include "job/Values.h"

namespace ABL {
namespace {
using namespace Screens;
enum { CTRL_Id = 1, CTRL_Easting, CTRL_Northing, CTRL_Height, CTRL_Quality, CTRL_Code, CTRL_Pole };

void Show(LineT* line, double value) {
  if (std::isnan(value)) {
    line->GetDistanceInputCtrl()->SetEmpty();
  } else {
    line->GetDistanceInputCtrl()->SetValue(value);
  }
}
bool IsSame(double a, double b) { return a == b || (std::isnan(a) && std::isnan(b)); }

// For an attribute of that type: a text may be a number. Empty: it takes none such.
ODM::DbVariantC ToType(const ODM::DbVariantC& value, ODM::DbVariantC::ValueTypeT type) {
  using ValueT = ODM::DbVariantC;
  if (type == value.GetValueType()) return value;
  StringC text;
  double number = 0;
  if (!QVB::ValueText(value, text)) return {};
  if (value.GetValueType() == ValueT::VT_Real) text = StringC::Formatted(L"%.10g", value.GetReal());  // "1.2"
  if (type == ValueT::VT_WString) return text;
  if (!text.ToDouble(number)) return {};
  const bool fits = type == ValueT::VT_Real || (type == ValueT::VT_Long && number == std::round(number));
  return fits ? ValueT(type, number) : ValueT();
}
bool HasChoice(const ODM::DbCodeAttributeDescriptorC& attribute, const ODM::DbVariantC& value) {
  ODM::DbVariantC choice;
  for (bool more = attribute.GetFirstChoice(choice); more; more = attribute.GetNextChoice(choice))
    if (ToType(choice, value.GetValueType()) == value) return true;
  return false;
}
// The code has not brought it along.
bool IsTyped(const ODM::DbCodeDescriptorRefC& code, const QVB::AttributeT& value) {
  for (const auto& attribute : code->GetAttributeDescriptors().Select())
    if (attribute->GetName() == value.name) return !(attribute->GetDefaultValue() == value.value);
  return false;
}
// What was chosen or typed for the point stays where its new code takes the same: the page shows the code alone.
void KeepValues(const ODM::DbCodeDescriptorRefC& before, const std::vector<QVB::AttributeT>& former,
                const ODM::DbTechnicalPointRefC& point) {
  using DefinitionT = ODM::DbCodeAttributeDescriptorC;
  constexpr unsigned notTyped = DefinitionT::CAS_HasChoiceList | DefinitionT::CAS_Fixed;
  for (const auto& code : point->GetCodeInstances().Select())
    for (const auto& attribute : code->GetAttributeInstances()->Select())
      for (const QVB::AttributeT& one : former) {
        const DefinitionT& now = *attribute->GetDescriptor();
        if (now.GetName() != one.name) continue;
        const bool isTyped = !(now.GetStatus() & notTyped) && IsTyped(before, one);
        const bool isKept = isTyped || HasChoice(now, one.value);
        const ODM::DbVariantC value = isKept ? ToType(one.value, now.GetValueType()) : ODM::DbVariantC();
        if (!value.IsEmpty()) attribute->SetValue(value);
      }
}
}

PointPageC::PointPageC(ODM::DbDatabaseC* job) : m_codeModel(new CommonSurveyModelC) {
  m_id = AddLine(*this, CTRL_Id, HostText(HOST_PointId), LineT::IC_String);
  m_id->GetStringInputCtrl()->SetCharsCountMax(PointIdModelC::MAX_ID);
  m_id->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  const auto [first, second] = GUI::InPlanOrder(std::tuple(&m_easting, CTRL_Easting, HOST_Easting),
                                                std::tuple(&m_northing, CTRL_Northing, HOST_Northing));
  for (const auto& [line, id, caption] : {first, second, std::tuple(&m_height, CTRL_Height, HOST_Height)})
    *line = AddLine(*this, id, HostText(caption), LineT::IC_Distance, true);
  m_quality = GUI::AddOutput(*this, LineT::IC_Distance, HostText(HOST_Quality3D));
  m_quality->SetId(CTRL_Quality);
  if (auto code = ControlFactoryContainerC::Instance()->Create(LINE_CODE, m_codeModel.p); QTN_ASSERT(code)) {
    code->SetId(CTRL_Code);
    code->SetEmptyAllowed(true);
    auto* box = code->GetComboBoxDynInputCtrl();
    box->GetSelectedStr();  // makes the rows
    if (auto* codes = dynamic_cast<CodesIteratorC*>(box->GetListIterator()); QTN_ASSERT(codes)) codes->SetDatabase(job);
    AddCtrl(std::move(code));
  }
}

void PointPageC::ShowId(const StringC& id) {
  m_id->GetStringInputCtrl()->SetString(id);
  m_idBefore = id;
}
StringC PointPageC::GetId() const { return m_id->GetStringInputCtrl()->GetString(); }
bool PointPageC::IsRenamed() const { return GetId() != m_idBefore; }
void PointPageC::FocusId() { m_id->SetFocus(); }

void PointPageC::ShowPosition(const SDI::PositionC& position) {
  SDI::PositionC grid;
  const int dimensions = CVT::TryToLocalGrid(position, grid) ? grid.GetNumOfDimensions() : 0;
  Show(m_easting, dimensions >= 2 ? grid.GetOrd2() : GMP::NaN());
  Show(m_northing, dimensions >= 2 ? grid.GetOrd1() : GMP::NaN());
  Show(m_height, dimensions == 1 || dimensions == 3 ? grid.GetOrd3() : GMP::NaN());
  double quality = GMP::NaN();
  Show(m_quality, grid.GetQuality().GetCQ(3, quality) ? quality : GMP::NaN());
  m_placeBefore = GetPlace();
}
std::array<double, 3> PointPageC::GetPlace() const {
  const auto read = [](LineT* line) { return line->GetDistanceInputCtrl()->GetValue(); };
  return {read(m_easting), read(m_northing), read(m_height)};
}
bool PointPageC::IsMoved() const { return !std::ranges::equal(GetPlace(), m_placeBefore, IsSame); }
void PointPageC::LockPosition() {
  for (LineT* line : {m_easting, m_northing, m_height}) line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
}

bool PointPageC::ReadPosition(SDI::PositionC& position) const {
  const auto [easting, northing, height] = GetPlace();
  const bool hasHeight = !std::isnan(height);
  if (std::isnan(easting) != std::isnan(northing)) return false;
  if (std::isnan(easting) && !hasHeight) return false;
  constexpr int local = SDI::CrsC::GD_Local, orthometric = SDI::CrsC::HK_Orthometric;
  if (std::isnan(easting)) {
    position.GetCRS() = SDI::CrsC(SDI::CrsC::CS_Vertical, local, orthometric);
    position.SetCoordinates(SDI::CoordinatePointC(0, 0, height));
  } else {
    position.GetCRS() = SDI::CrsC(SDI::CrsC::CS_Grid, local, orthometric);
    position.SetCoordinates(SDI::CoordinatePointC(northing, easting, hasHeight ? height : SDI::NO_HEIGHT));
  }
  return true;
}

void PointPageC::ShowCode(const ODM::DbTechnicalPointRefC& point) {
  const auto codes = QVB::ReadCodes(point);
  m_codeBefore = codes.empty() ? ODM::DbCodeDescriptorRefC() : codes.back().instance->GetCodeDescriptor();
  m_codeModel->SetCode(m_codeBefore);
}
std::vector<ODM::DbFeatureRefC> PointPageC::AskLinesToLeave(const ODM::DbTechnicalPointRefC& point) const {
  const auto getName = [](const auto& code) { return code.IsValid() ? code->GetName() : StringC(); };
  return ABL::AskLinesToLeave(point, getName(m_codeBefore), getName(m_codeModel->GetCode()));
}
bool PointPageC::StoreCode(const ODM::DbTechnicalPointRefC& point) {
  const auto code = m_codeModel->GetCode();
  if (code == m_codeBefore) return true;
  if (code.IsNull()) return CodeHelperC::DeleteCodeInstanceOnTechPoint(point);
  // A code that the point had before another survey gave it the present one comes back with its values.
  const auto codes = QVB::ReadCodes(point);
  const bool isNew =
      std::ranges::none_of(codes, [&](const auto& one) { return one.instance->GetCodeDescriptor() == code; });
  const auto former = QVB::ReadCode(point).attributes;
  if (!CodeHelperC::SetCode(point, code, {})) return false;
  if (isNew) KeepValues(m_codeBefore, former, point);
  return true;
}

void PointPageC::ShowPole(const ODM::DbTechnicalPointRefC& point) {
  constexpr double highest = 100;
  const double height = ReadPole(point);
  if (std::isnan(height)) return;
  SDI::GPSMeasDataC epoch;
  m_pole = AddLine(*this, CTRL_Pole, HostText(point->GetGpsMeasData(epoch) ? HOST_AntennaHeight : HOST_ReflectorHeight),
                   LineT::IC_Distance);
  m_pole->GetDistanceInputCtrl()->SetRange(-highest, highest);
  m_pole->GetDistanceInputCtrl()->SetValue(height);
  m_poleBefore = m_pole->GetDistanceInputCtrl()->GetValue();
}

void PointPageC::StorePole(const ODM::DbTechnicalPointRefC& point) {
  const double height = m_pole ? m_pole->GetDistanceInputCtrl()->GetValue() : m_poleBefore;
  if (height != m_poleBefore) CorrectPole(point, height);
}

StringC PointPageC::Follow(const ODM::DbTechnicalPointRefC& point) {
  const std::array lines{m_easting, m_northing, m_height};
  const auto typed = GetPlace(), before = m_placeBefore;
  ShowPosition(point->GetPosition());
  for (size_t i = 0; i < lines.size(); ++i)
    if (!IsSame(typed[i], before[i])) Show(lines[i], typed[i]);
  if (const double pole = m_pole ? ReadPole(point) : GMP::NaN(); !std::isnan(pole)) {
    GUI::EditValueCtrlC& shown = *m_pole->GetDistanceInputCtrl();
    const double height = shown.GetValue(), former = m_poleBefore;
    shown.SetValue(pole);
    m_poleBefore = shown.GetValue();
    if (height != former) shown.SetValue(height);
  }
  if (m_codeModel->GetCode() == m_codeBefore) ShowCode(point);
  const StringC id = m_idBefore;
  if (!IsRenamed()) ShowId(point->GetPointId());
  return id;
}
}
