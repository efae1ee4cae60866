#include "model/MIG_Catalogue.h"

#include "MIG_Texts.h"
#include "base/HostTexts.h"
#include "gui/Config.h"
#include "gui/ValueText.h"
#include "job/Codes.h"
#include "model/MIG_PegEditor.h"
#include "model/MIG_PegMap.h"

namespace MIG {
namespace {
enum ColumnT {
  CI_PointId = 0,
  CI_Easting,
  CI_Northing,
  CI_Height,
  CI_GradeElevation,
  CI_BacksightPoint,
  CI_PointCode,
  CI_Time,
  CI_Date
};

StringC Show(double length) {
  return std::isnan(length) ? HostText(HOST_Dashes) : GUI::Value2String(length, GUI::ComboLineCtrlC::IC_Distance);
}
StringC Show(const StringC& text) { return text.IsEmpty() ? HostText(HOST_Dashes) : text; }
}

PegCatalogueC::PegCatalogueC(ModelC& model, const UserRestrictModelC& allowed) : m_model(model), m_allowed(allowed) {}
ODM::DbDatabaseC* PegCatalogueC::GetDatabase() { return m_model.GetJob(); }
ABL::DMPointFilterSettingC& PegCatalogueC::GetFilter() { return m_model.GetPointFilter(); }
bool PegCatalogueC::Reload() { return m_model.ReadPegs(); }

std::unique_ptr<ABL::PointListIteratorC> PegCatalogueC::CreateIterator() {
  return m_model.GetPegs().CreateIterator([model = Ptr<ModelC>(&m_model)] { return model->GetJob(); });
}

void PegCatalogueC::DefineColumns(GUI::ListCtrlBaseC& list) {
  list.AddCol(HostText(HOST_PointId), CI_PointId);
  list.AddCol(HostText(HOST_Easting), CI_Easting);
  list.AddCol(HostText(HOST_Northing), CI_Northing);
  list.AddCol(HostText(HOST_Height), CI_Height);
  list.AddCol(HostText(HOST_Date), CI_Date);
  list.AddCol(HostText(HOST_Time), CI_Time);
  list.AddCol(HostText(HOST_Code), CI_PointCode);
  list.AddCol(Text(MD_MIG_BACKSIGHT_POINT), CI_BacksightPoint);
  list.AddCol(Text(MD_MIG_GRADE_HEIGHT), CI_GradeElevation);
  const auto [first, second] = GUI::InPlanOrder(CI_Easting, CI_Northing);
  list.AddColSelection(CI_PointId, first, second, CI_Height, CI_GradeElevation);
  list.AddColSelection(CI_PointId, CI_BacksightPoint, CI_Time, CI_Date, CI_PointCode);
}

bool PegCatalogueC::FillRow(const ODM::DbTechnicalPointRefC& point, GUI::ListRowC& row) {
  const PegPointC* peg = m_model.GetPegs().Find(point.GetUniqueId());
  if (!peg) return false;
  ODM::DbCodeInstanceIteratorC codes;
  point->GetCodeInstances().Select(codes);
  const StringC code = codes.Last() ? codes.GetCurrent()->GetCodeDescriptor()->GetName() : StringC();
  return row.SetItemText(CI_PointId, peg->PointId) && row.SetItemText(CI_Easting, Show(peg->X)) &&
         row.SetItemText(CI_Northing, Show(peg->Y)) && row.SetItemText(CI_Height, Show(peg->Z)) &&
         row.SetItemText(CI_GradeElevation, Show(peg->GradeHeight)) &&
         row.SetItemText(CI_BacksightPoint, Show(peg->BacksightPointId)) && row.SetItemText(CI_PointCode, Show(code)) &&
         row.SetItemText(CI_Time, GUI::Time2String(point->GetTime())) &&
         row.SetItemText(CI_Date, GUI::Date2String(point->GetTime()));
}

std::unique_ptr<GUI::ControllerC> PegCatalogueC::CreateEditor(int mode, const ODM::DbTechnicalPointRefC& point,
                                                              ABL::PointListIteratorC* pegs) {
  return std::make_unique<PegEditorControllerC>(*this, m_model, m_allowed, mode, point, pegs);
}
std::unique_ptr<GSV::GeospatialViewDialogC> PegCatalogueC::CreateMap() {
  return std::make_unique<PegMapDialogC>(m_model);
}
bool PegCatalogueC::MayCreate() const { return m_allowed.LetManualDataInput; }
bool PegCatalogueC::MayChange() const { return m_allowed.LetEditPegPoints; }

StringC PegCatalogueC::GetDeleteQuestion(const StringC& id) const { return Text(M_MIG_DELETE_POINT_CONFIRM, id); }
bool PegCatalogueC::OnDelete(const ODM::DbTechnicalPointRefC& point) {
  DatabaseHelperC::DeletePegRecord(point);
  return true;
}

void PegCatalogueC::OnChanged(int what, uint32_t id) {
  if (what == ABLEx::CHANGE_Chosen) return;
  m_model.OnPegChanged(what == ABLEx::CHANGE_New       ? ME_PegCreated
                       : what == ABLEx::CHANGE_Deleted ? ME_PegDeleted
                                                       : ME_PegChanged,
                       id);
}
}
