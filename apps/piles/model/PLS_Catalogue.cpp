#include "model/PLS_Catalogue.h"

#include "PLS_Texts.h"
#include "base/HostTexts.h"
#include "gui/Config.h"
#include "gui/ValueText.h"
#include "job/Values.h"
#include "map/PLS_PilesGsvHelper.h"
#include "model/PLS_DatabaseHelper.h"
#include "model/PLS_PileEditor.h"

namespace PLS {
namespace {
enum ColumnT {
  COL_Name = 0,
  COL_Easting,
  COL_Northing,
  COL_Height,
  COL_Direction,
  COL_ZenithAngle,
  COL_Length,
  COL_Code,
  COL_Time,
  COL_Date
};
using LineT = GUI::ComboLineCtrlC;

StringC Show(double value, int kind) {
  return std::isnan(value) ? HostText(HOST_Dashes) : GUI::Value2String(value, kind);
}
}

PileCatalogueC::PileCatalogueC(ModelC& model) : m_model(model) {}
ODM::DbDatabaseC* PileCatalogueC::GetDatabase() { return m_model.GetDesignJob(); }
std::unique_ptr<ABL::PointListIteratorC> PileCatalogueC::CreateIterator() {
  return m_model.GetDesignPiles().CreateIterator([model = Ptr<ModelC>(&m_model)] { return model->GetDesignJob(); });
}
ABL::DMPointFilterSettingC& PileCatalogueC::GetFilter() { return m_model.GetPointFilter(); }
bool PileCatalogueC::Reload() { return m_model.ReadDesignPiles(); }

void PileCatalogueC::DefineColumns(GUI::ListCtrlBaseC& list) {
  list.AddCol(HostText(HOST_Name), COL_Name);
  list.AddCol(HostText(HOST_Easting), COL_Easting);
  list.AddCol(HostText(HOST_Northing), COL_Northing);
  list.AddCol(HostText(HOST_Height), COL_Height);
  list.AddCol(HostText(HOST_Date), COL_Date);
  list.AddCol(HostText(HOST_Time), COL_Time);
  list.AddCol(HostText(HOST_Code), COL_Code);
  list.AddCol(Text(MD_PLS_DIRECTION), COL_Direction);
  list.AddCol(Text(MD_PLS_SLANTED_ANGLE), COL_ZenithAngle);
  list.AddCol(Text(MD_PLS_SLANTED_LENGTH), COL_Length);
  const auto [first, second] = GUI::InPlanOrder(COL_Easting, COL_Northing);
  list.AddColSelection(COL_Name, first, second, COL_Height);
  list.AddColSelection(COL_Name, COL_Length, COL_Direction, COL_ZenithAngle);
  list.AddColSelection(COL_Name, COL_Code, COL_Time, COL_Date);
}

bool PileCatalogueC::FillRow(const ODM::DbTechnicalPointRefC& point, GUI::ListRowC& row) {
  const DesignPileC* pile = m_model.GetDesignPiles().Find(point.GetUniqueId());
  if (!pile) return false;
  const StringC code = QVB::ReadCode(point).name;
  return row.SetItemText(COL_Name, pile->Name) && row.SetItemText(COL_Easting, Show(pile->X, LineT::IC_Distance)) &&
         row.SetItemText(COL_Northing, Show(pile->Y, LineT::IC_Distance)) &&
         row.SetItemText(COL_Height, Show(pile->Z, LineT::IC_Distance)) &&
         row.SetItemText(COL_Direction, Show(pile->Direction, LineT::IC_Azimuth)) &&
         row.SetItemText(COL_ZenithAngle, Show(pile->ZenithAngle, LineT::IC_Angle)) &&
         row.SetItemText(COL_Length, Show(pile->Length, LineT::IC_Distance)) &&
         row.SetItemText(COL_Code, code.IsEmpty() ? HostText(HOST_Dashes) : code) &&
         row.SetItemText(COL_Time, GUI::Time2String(point->GetTime())) &&
         row.SetItemText(COL_Date, GUI::Date2String(point->GetTime()));
}

std::unique_ptr<GUI::ControllerC> PileCatalogueC::CreateEditor(int mode, const ODM::DbTechnicalPointRefC& point,
                                                               ABL::PointListIteratorC* piles) {
  return std::make_unique<PileEditorControllerC>(*this, m_model, mode, point, piles);
}
std::unique_ptr<GSV::GeospatialViewDialogC> PileCatalogueC::CreateMap() {
  return std::make_unique<PilesMapDialogC>(m_model);
}
StringC PileCatalogueC::GetDeleteQuestion(const StringC& id) const { return Text(M_PLS_DELETE_POINT_CONFIRM, id); }
bool PileCatalogueC::OnDelete(const ODM::DbTechnicalPointRefC& point) {
  DatabaseHelperC::DeleteDesignRecord(point);
  return true;
}

void PileCatalogueC::OnChanged(int what, uint32_t id) {
  switch (what) {
    case ABLEx::CHANGE_New:
      return m_model.OnPileChanged(ME_PileStored, id);
    case ABLEx::CHANGE_Deleted:
      return m_model.OnPileChanged(ME_PileDeleted, id);
    case ABLEx::CHANGE_Chosen:
      if (!m_model.TakeDesignPoint(GetDatabase()->Get<ODM::DbTechnicalPointC>(id))) m_model.SetDesignPile({});
      return;
    default:
      m_model.OnPileChanged(ME_PileChanged, id);
  }
}
}
