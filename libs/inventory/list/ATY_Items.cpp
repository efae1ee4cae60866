#include "inventory/list/ATY_Items.h"

#include "base/HostTexts.h"
#include "brannlib/jobs/ODMEx_Mean.h"
#include "gui/Progress.h"
#include "inventory/files/ATY_Export.h"
#include "inventory/rules/ATY_Messages.h"
#include "job/Filters.h"
#include "job/PointList.h"
#include "job/Values.h"

namespace ATY {
namespace {
enum ColumnT { COL_PointId = 0, COL_Code = 11, COL_ItemId, COL_Date, COL_Time };
using PositionT = SDI::PositionC;

using IdsT = std::unordered_set<uint32_t>;
IdsT SelectPoints(ODM::DbDatabaseC& job, ODM::FilterC<ODM::DbTechnicalPointC>* further = nullptr) {
  ODM::DbTechPointStatusFilterC present(0, ODM::DbTechnicalPointC::TS_Deleted);
  ODM::DbTechPointCoordinateClassFilterC surveyed(ITEM_CLASSES);
  ODM::DbTechnicalPointFilterListC filters{&present, &surveyed};
  if (further) filters.Add(further);
  IdsT ids;
  for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(&filters)) ids.insert(point.GetUniqueId());
  return ids;
}

IdsT SelectListed(ODM::DbDatabaseC& job, const CodeFilterS& filter) {
  if (filter.GetNames().empty()) return SelectPoints(job);
  IdsT ids;
  for (const StringC& name : filter.GetNames()) {
    const auto code = FindPointCode(job, name);
    if (code.IsNull()) continue;
    ODM::DbTechPointCodeFilterC withCode(code);
    ids.merge(SelectPoints(job, &withCode));
  }
  for (const auto& [id, codes] : ODM::GetPointCodes(job))
    if (codes.size() > 1 && ids.contains(id) && !filter.Passes(ReadItem(job.Get<ODM::DbTechnicalPointC>(id)).code))
      ids.erase(id);
  return ids;
}

// A height, or a sight to a mark, as each station setup takes it, is no further item. Nor has it the time and the notes
// of one that was surveyed, here most of all: setups in sets look like a survey.
enum OriginT { OfCheck, WithoutFix, OfSurvey, OfItem };
OriginT GetOrigin(const ODM::DbTechnicalPointRefC& point, int appId) {
  const auto record = point->GetApplication();
  if (IsLevelled(point) || (record.IsValid() && record->GetInstrumentSetup().IsValid())) return OfCheck;
  if (point->GetCoordinateClass() == PositionT::CC_Navigated) return WithoutFix;
  return record.IsValid() && int(record->GetApplType()) == appId ? OfItem : OfSurvey;
}

// The map beside the table: only what is listed, with the item id of the selected point over it.
class ItemMapC : public GSV::GeospatialViewDialogC {
 public:
  ItemMapC(InventoryModelC& model, ItemCatalogueC& catalogue) : m_model(&model), m_catalogue(catalogue) {
    GSV::GeospatialViewCtrlC& map = *GetGsvCtrl();
    QTN_ASSERT(GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate4(map, ABL::JobHelperRefC(model.GetDatabase()), {}));
    map.GetSelection()->SetSelectableTypes({GSV::OT_Point});
    m_onShown.Attach(map.GetShownSubject());
    m_onSelection.Attach(map.GetSelection()->GetSubject());
  }

 private:
  void OnShown(int, int) {
    const auto rows = m_catalogue.CreateIterator();
    std::vector<GSV::UniqueObjectIdT> listed;
    rows->Reset();
    for (bool more = !rows->IsEmpty(); more; more = rows->Advance())
      listed.push_back({m_model->GetDatabase(), GSV::OT_Point, rows->GetPointRef().GetUniqueId()});
    GetGsvCtrl()->SetActiveObjects(listed);
    ShowItemId(0, 0);
  }
  void ShowItemId(int, int) {
    const GSV::SelectionC& selection = *GetSelection();
    StringC id;
    if (m_model->settings.useItemId && selection.GetCount(GSV::OT_Point) == 1)
      id = GetItemId(
          m_model->GetDatabase()->Get<ODM::DbTechnicalPointC>(selection.GetItem(GSV::OT_Point, 0).GetUniqueId()));
    GetGsvCtrl()->SetInfoText(id);
    GetGsvCtrl()->ShowInfoText(!id.IsEmpty());
  }
  Ptr<InventoryModelC> m_model;
  ItemCatalogueC& m_catalogue;
  OBS::ObserverC m_onShown{this, &ItemMapC::OnShown}, m_onSelection{this, &ItemMapC::ShowItemId};
};
}

// ---- rows

PointListIteratorC::PointListIteratorC(InventoryModelC& model) : ABL::PointListIteratorC(nullptr, {}), m_model(&model) {
  SetDatabase(model.GetDatabase());  // reads the rows; the base would read all points of the job
}
GUI::ListIteratorC* PointListIteratorC::Clone() const { return new PointListIteratorC(*this); }

bool PointListIteratorC::Reload() {
  if (!GetDatabase()) return true;
  struct RowS {
    std::wstring key;
    StringC name;
    uint32_t id;
  };
  std::vector<RowS> rows;
  try {
    const GUI::BusyC busy;
    ODM::DbDatabaseC& job = *GetDatabase();
    IdsT averaged, known;
    ODM::ForEachPointRow(job, [&](const ODM::PointRowS& row) {
      if (row.status & ODM::DbTechnicalPointC::TS_Deleted) return;
      if (row.coordinateClass == PositionT::CC_Averaged) averaged.insert(row.pointId);
      if (row.coordinateClass == PositionT::CC_Control) known.insert(row.pointId);
    });
    IdsT placed;
    std::map<uint32_t, std::pair<OriginT, uint32_t>> checked;  // by point that is one item: its best position
    const auto add = [&](const ODM::DbAbstractPointRefC& named, uint32_t id) {
      rows.push_back({ToKey(named->GetPointId()), named->GetPointId(), id});
    };
    for (const uint32_t id : SelectListed(job, m_model->settings.filter)) {
      const auto point = job.Get<ODM::DbTechnicalPointC>(id);
      const auto named = point->GetAbstractPoint();
      if (point->GetCoordinateClass() == PositionT::CC_Measured && averaged.contains(named.GetUniqueId())) {
        if (!GetItemId(point).IsEmpty()) GetItemPoint(point);  // the mean of another survey takes the id over
        continue;
      }
      const bool isKnown = known.contains(named.GetUniqueId());
      if (m_model->settings.useItemId ? (IsLevelled(point) || isKnown) && GetItemId(point).IsEmpty()
                                      : point->GetCoordinateClass() != PositionT::CC_Averaged) {
        auto& best = checked[named.GetUniqueId()];
        const OriginT origin = GetOrigin(point, m_model->GetSetup().appId);
        best = std::max(best, {isKnown ? origin : std::min(origin, OfSurvey), id});  // else where it was measured last
        continue;
      }
      placed.insert(named.GetUniqueId());
      add(named, id);
    }
    for (const auto& [named, best] : checked)
      if (!placed.contains(named)) add(job.Get<ODM::DbAbstractPointC>(named), best.second);
  } catch (const ODM::DbErrorC& error) {
    GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, error.GetText());
    return false;
  }
  std::sort(rows.begin(), rows.end(),
            [](const RowS& a, const RowS& b) { return std::tie(a.key, b.id) < std::tie(b.key, a.id); });
  std::vector<uint32_t> ids;
  std::vector<StringC> names;
  for (RowS& row : rows) {
    ids.push_back(row.id);
    names.push_back(std::move(row.name));
  }
  SetIds(std::move(ids), std::move(names));
  return true;
}

// ---- table and map

ItemCatalogueC::ItemCatalogueC(InventoryModelC& model) : m_model(model) {}
ODM::DbDatabaseC* ItemCatalogueC::GetDatabase() { return m_model.GetDatabase(); }
StringC ItemCatalogueC::GetTitle() { return Text(T_ATY_ITEMS); }
std::unique_ptr<ABL::PointListIteratorC> ItemCatalogueC::CreateIterator() {
  return std::make_unique<PointListIteratorC>(m_model);
}
ABL::DMPointFilterSettingC& ItemCatalogueC::GetFilter() { return m_noFilter; }
bool ItemCatalogueC::Reload() { return true; }
bool ItemCatalogueC::MayCreate() const { return false; }
void ItemCatalogueC::OnChanged(int, uint32_t) {}

void ItemCatalogueC::DefineColumns(GUI::ListCtrlBaseC& list) {
  list.AddCol(HostText(HOST_PointId), COL_PointId);
  list.AddCol(HostText(HOST_Code), COL_Code);
  list.AddCol(Text(MD_ATY_ITEM_ID), COL_ItemId);
  list.AddCol(HostText(HOST_Date), COL_Date);
  list.AddCol(HostText(HOST_Time), COL_Time);
  if (m_model.settings.useItemId) list.AddColSelection(COL_PointId, COL_Code, COL_ItemId);
  list.AddColSelection(COL_PointId, COL_Code, COL_Date, COL_Time);
}
bool ItemCatalogueC::FillRow(const ODM::DbTechnicalPointRefC& point, GUI::ListRowC& row) {
  const auto orNone = [](const StringC& text) { return text.IsEmpty() ? HostText(HOST_Dashes) : text; };
  return row.SetItemText(COL_PointId, point->GetPointId()) && row.SetItemText(COL_Code, orNone(ReadItem(point).code)) &&
         row.SetItemText(COL_ItemId, orNone(GetItemId(point))) &&
         row.SetItemText(COL_Date, GUI::Date2String(point->GetTime())) &&
         row.SetItemText(COL_Time, GUI::Time2String(point->GetTime()));
}

std::unique_ptr<GUI::ControllerC> ItemCatalogueC::CreateEditor(int, const ODM::DbTechnicalPointRefC& point,
                                                               ABL::PointListIteratorC*) {
  return std::make_unique<ItemControllerC>(&m_model, IU_Edit, point);
}
std::unique_ptr<GSV::GeospatialViewDialogC> ItemCatalogueC::CreateMap() {
  return std::make_unique<ItemMapC>(m_model, *this);
}
std::unique_ptr<GUI::ControllerC> ItemCatalogueC::CreateFilter() {
  return std::make_unique<ItemCodeFilterControllerC>(m_model.settings.filter);
}
std::unique_ptr<GUI::ControllerC> ItemCatalogueC::CreateExport() {
  return std::make_unique<ExportControllerC>(&m_model);
}

StringC ItemCatalogueC::GetDeleteQuestion(const StringC& id) const {
  StringC question;
  question.Format(GUI::GetHostMessage(MESSAGE_AskDelete, 0), id);
  return question;
}
bool ItemCatalogueC::OnDelete(const ODM::DbTechnicalPointRefC& point) {
  for (auto result : point->GetPointResults().Select())
    if (int(result->GetApplication()->GetApplType()) == m_model.GetSetup().appId) result.Delete();
  if (GetItemId(point).IsEmpty()) return true;
  // Else a known point would go on as that item. Its own code stays, and so does that of another row.
  ItemDataS left = HadCode(point) ? ReadItem(point) : ItemDataS();
  const auto parts = ODMEx::GetMeasurements(point);
  for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select())
    if (PositionT::ClassToMask(one->GetCoordinateClass()) & ITEM_CLASSES && !(one == point) &&
        !std::ranges::count(parts, one))
      left = ReadItem(point);
  left.itemId.Empty();
  left.isCodeKept = true;
  return StoreItem(point, left);
}

std::vector<ABLEx::PointCatalogueI::KeyS> ItemCatalogueC::GetKeys() {
  std::vector<KeyS> keys;
  if (m_model.settings.useItemId)
    keys.push_back({GUI::FK2, Text(K_ATY_FIND), true,
                    [this] { return std::make_unique<FindItemControllerC>(&m_model, false); },
                    [](GUI::ControllerC& page, int result) {
                      return result == GUI::EC_KEY_CONT ? dynamic_cast<FindItemControllerC&>(page).GetFound().point
                                                        : ODM::DbTechnicalPointRefC();
                    }});
  keys.push_back({GUI::SHFK4, Text(K_ATY_EXPORT), true, [this] { return CreateExport(); }, nullptr});
  return keys;
}
}
