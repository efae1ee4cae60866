#include "welds/CDT_Catalogues.h"

#include "ATY_Texts.h"
#include "CDT_Messages.h"
#include "item/CDT_Item.h"
#include "survey/CDT_PipeMap.h"
#include "welds/CDT_Export.h"

namespace CDT {
// ---- items

std::unique_ptr<GUI::ControllerC> ItemCatalogueC::CreateEditor(int, const PointT& point, ABL::PointListIteratorC*) {
  return std::make_unique<ItemControllerC>(m_model, ATY::IU_Edit, point);
}
std::unique_ptr<GUI::ControllerC> ItemCatalogueC::CreateExport() {
  return std::make_unique<ExportControllerC>(m_model);
}
std::unique_ptr<GSV::GeospatialViewDialogC> ItemCatalogueC::CreateMap() {
  auto page = ATY::ItemCatalogueC::CreateMap();
  GSV::GeospatialViewDialogC* map = page.get();
  PipeMapC::AddTo(*map->GetGsvCtrl(), m_model,
                  [this, map](const StringC& itemId) { ShowItemDetails(map->GetController(), m_model, itemId); });
  return page;
}

bool ItemCatalogueC::IsBend(const PointT& point, StringC& itemId) const {
  const ATY::ItemDataS item = ATY::ReadItem(point);
  itemId = item.itemId;
  return !itemId.IsEmpty() && m_model.mapping.IsOneOf({CMI_FIELD_BEND, CMI_MANUFACTURED_BEND}, item.code) &&
         !m_model.GetBends().GetPoints(itemId).empty();
}

StringC ItemCatalogueC::GetDeleteQuestion(const StringC& pointId) const {
  const PointT point = m_model.GetDatabase()->FindTechnicalPoint(pointId, SDI::PositionC::CCF_All);
  StringC itemId, question;
  if (!point.IsValid() || !IsBend(point, itemId)) return ATY::ItemCatalogueC::GetDeleteQuestion(pointId);
  question.Format(Text(M_CDT_ASK_DELETE_BEND), itemId);
  return question;
}

bool ItemCatalogueC::OnDelete(const PointT& point) {
  StringC itemId;
  if (IsBend(point, itemId)) m_model.GetBends().DeletePoints(itemId, point);
  return ATY::ItemCatalogueC::OnDelete(point);
}

// ---- welds
namespace {
enum ColumnT { COL_PointId = 0, COL_Code = 11, COL_ItemId, COL_Section, COL_Behind, COL_Ahead, COL_Date, COL_Time };

class WeldIteratorC : public ABL::PointListIteratorC {
 public:
  WeldIteratorC(PipelineModelC& model, const ATY::CodeFilterS& filter)
      : PointListIteratorC(nullptr, {}), m_model(&model), m_filter(filter) {
    SetDatabase(model.GetDatabase());
  }
  GUI::ListIteratorC* Clone() const override { return new WeldIteratorC(*this); }
  bool Reload() override {
    std::vector<uint32_t> ids;
    std::vector<StringC> names;
    const CodeMappingC& mapping = m_model->mapping;
    for (const WeldS& weld : m_model->GetWelds().GetWelds()) {
      if (!m_filter.Passes(mapping.GetCodelistName(weld.isLooseEnd ? CMI_LOOSE_END : CMI_WELD))) continue;
      ids.push_back(weld.point);
      names.push_back(weld.pointId);
    }
    SetIds(std::move(ids), std::move(names));
    return true;
  }

 private:
  Ptr<PipelineModelC> m_model;
  const ATY::CodeFilterS& m_filter;
};

class WeldEditorC : public ItemControllerC {
 public:
  WeldEditorC(PipelineModelC& model, const PointT& weld, WeldCatalogueC& welds)
      : ItemControllerC(model, ATY::IU_Edit, weld), m_welds(welds) {}

 protected:
  void OnItemStored(const ATY::ItemDataS& before, const ATY::ItemDataS& now) override {
    m_welds.OnChanged(ABLEx::CHANGE_Edited, now.point.GetUniqueId());
    ItemControllerC::OnItemStored(before, now);
  }

 private:
  WeldCatalogueC& m_welds;
};
}

bool WeldCatalogueC::IsMapped() const {
  const CodeMappingC& mapping = GetPipelineModel().mapping;
  return mapping.IsDefined(CMI_WELD) && mapping.IsDefined(CMI_WELD_JOINT_BEHIND) &&
         mapping.IsDefined(CMI_WELD_JOINT_AHEAD);
}

StringC WeldCatalogueC::GetTitle() { return Text(T_CDT_WELDS); }
StringC WeldCatalogueC::GetTableCaption() { return Text(TT_CDT_WELDS); }

int WeldCatalogueC::CountSections() const {
  int sections = 0;
  for (const WeldS& weld : GetPipelineModel().GetWelds().GetWelds()) sections = std::max(sections, weld.section);
  return sections;
}

void WeldCatalogueC::TellProblem() {
  if (!GetPipelineModel().mapping.IsDefined(CMI_WELD)) {
    Warn(8509, M_CDT_WELD_NOT_MAPPED, Text(P_CDT_WELD));
    return;
  }
  if (!IsMapped()) {
    Warn(8510, M_CDT_JOINTS_NOT_MAPPED, Text(P_CDT_WELD_JOINT_BEHIND), Text(P_CDT_WELD_JOINT_AHEAD));
    return;
  }
  m_sections = CountSections();
  if (m_sections == 0 && GetPipelineModel().GetWelds().GetWelds().size() > 1) Warn(8513, M_CDT_NO_SECTION);
  if (m_sections > 1) Warn(8514, M_CDT_SEVERAL_SECTIONS, m_sections);
}

std::unique_ptr<GUI::ControllerC> WeldCatalogueC::CreateEditor(int, const PointT& weld, ABL::PointListIteratorC*) {
  return std::make_unique<WeldEditorC>(GetPipelineModel(), weld, *this);
}
void WeldCatalogueC::OnChanged(int what, uint32_t) {
  if ((what == ABLEx::CHANGE_Edited || what == ABLEx::CHANGE_Deleted) && CountSections() != m_sections) TellProblem();
}

std::unique_ptr<ABL::PointListIteratorC> WeldCatalogueC::CreateIterator() {
  return std::make_unique<WeldIteratorC>(GetPipelineModel(), m_filter);
}
std::unique_ptr<GUI::ControllerC> WeldCatalogueC::CreateFilter() {
  return std::make_unique<ATY::ItemCodeFilterControllerC>(m_filter);
}

void WeldCatalogueC::DefineColumns(GUI::ListCtrlBaseC& list) {
  list.AddCol(HostText(HOST_PointId), COL_PointId);
  list.AddCol(HostText(HOST_Code), COL_Code);
  list.AddCol(ATY::Text(ATY::MD_ATY_ITEM_ID), COL_ItemId);
  list.AddCol(Text(MD_CDT_SECTION), COL_Section);
  list.AddCol(Text(MD_CDT_JOINT_BEHIND), COL_Behind);
  list.AddCol(Text(MD_CDT_JOINT_AHEAD), COL_Ahead);
  list.AddCol(HostText(HOST_Date), COL_Date);
  list.AddCol(HostText(HOST_Time), COL_Time);
  if (GetPipelineModel().settings.useItemId)
    list.AddColSelection(COL_PointId, COL_Code, COL_ItemId, COL_Section);
  else
    list.AddColSelection(COL_PointId, COL_Code, COL_Section);
  list.AddColSelection(COL_PointId, COL_Code, COL_Behind, COL_Ahead);
  list.AddColSelection(COL_PointId, COL_Code, COL_Date, COL_Time);
}

bool WeldCatalogueC::FillRow(const PointT& point, GUI::ListRowC& row) {
  const WeldS* weld = GetPipelineModel().GetWelds().Find(point);
  if (!weld) return false;
  const auto orNone = [](const StringC& text) { return text.IsEmpty() ? HostText(HOST_Dashes) : text; };
  const CodeMappingC& mapping = GetPipelineModel().mapping;
  return row.SetItemText(COL_PointId, weld->pointId) &&
         row.SetItemText(COL_Code, mapping.GetCodelistName(weld->isLooseEnd ? CMI_LOOSE_END : CMI_WELD)) &&
         row.SetItemText(COL_ItemId, orNone(weld->itemId)) &&
         row.SetItemText(COL_Section, orNone(weld->section ? StringC::Formatted(L"%d", weld->section) : StringC())) &&
         row.SetItemText(COL_Behind, orNone(weld->behind)) && row.SetItemText(COL_Ahead, orNone(weld->ahead)) &&
         row.SetItemText(COL_Date, GUI::Date2String(point->GetTime())) &&
         row.SetItemText(COL_Time, GUI::Time2String(point->GetTime()));
}

std::vector<ABLEx::PointCatalogueI::KeyS> WeldCatalogueC::GetKeys() {
  auto keys = ItemCatalogueC::GetKeys();
  std::erase_if(keys, [](const KeyS& key) { return key.key == GUI::SHFK4; });  // items are exported from their list
  return keys;
}
}
