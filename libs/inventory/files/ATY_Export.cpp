#include "inventory/files/ATY_Export.h"

#include "base/HostTexts.h"
#include "brannlib/files/IO_Files.h"
#include "geometry/Cvt.h"
#include "gtk/model/GTK_Model.h"
#include "gui/Progress.h"
#include "inventory/list/ATY_Items.h"
#include "inventory/rules/ATY_Messages.h"
#include "job/KeptPoint.h"

namespace ATY {
namespace {
constexpr int MAX_TEXT = 64;

StringC LengthText(double metres) {
  return metres > SDI::NO_HEIGHT && std::isfinite(metres) ? GetLengthText(metres) : StringC();
}
StringC DegreeText(double radians) { return StringC::Formatted(L"%12.9lf", radians * 180 / std::numbers::pi); }

// In the order of the format; the height is that of the grid. False: told.
bool ReadPlace(const ODM::DbTechnicalPointRefC& listed, const SettingsS& settings, std::vector<StringC>& texts) {
  const auto newest = listed->GetDatabase()->FindTechnicalPoint(listed->GetPointId(), SDI::PositionC::CCF_Measured);
  const bool isMeasured = listed->GetCoordinateClass() == SDI::PositionC::CC_Measured;
  const auto item = isMeasured && newest.IsValid() && IsLevelled(newest) ? newest : listed;
  const auto mark = item->GetDatabase()->FindTechnicalPoint(item->GetPointId(), SDI::PositionC::CCF_Control);
  const auto correction = ODM::FindCorrection(item);
  const auto count = [](const auto& one) { return one.IsValid() ? one->GetPosition().GetNumOfDimensions() : 0; };
  auto point = count(correction) > 1 ? correction : item;
  if (count(point) < 2) point = count(listed) > 1 ? listed : count(mark) > 1 ? mark : item;
  SDI::PositionC grid, withHeight;
  if (!GTK::GtkModelC::TransformToLocalGrid(point, grid) ||
      !GTK::GtkModelC::TransformToLocalGrid(count(correction) > 2 ? correction : item, withHeight))
    return false;
  const bool hasPlan = grid.GetNumOfDimensions() > 1;
  StringC north = hasPlan ? LengthText(grid.GetOrd1()) : L"", east = hasPlan ? LengthText(grid.GetOrd2()) : L"";
  if (settings.coordinates == SettingsS::Geodetic && hasPlan) {
    try {
      SDI::PositionC geodetic = point->GetPosition();
      CVT::ConverterC().ToWgs84Geodetic(geodetic);
      north = DegreeText(geodetic.GetOrd1());
      east = DegreeText(geodetic.GetOrd2());
    } catch (const CVT::ErrorC& error) {
      GUI::ShowHostMessage(CVT::ErrorC::ToMessageNumber(error.GetErrorCode()));
      return false;
    }
  }
  if (settings.exportFormat != SettingsS::NorthFirst) std::swap(north, east);
  texts = {north, east, LengthText(withHeight.GetOrd3())};
  return true;
}

void Append(std::vector<StringC>& to, const std::vector<StringC>& more) {
  to.insert(to.end(), more.begin(), more.end());
}

std::vector<DataBlockS>::iterator AddBlock(std::vector<DataBlockS>& blocks, const StringC& code,
                                           ODM::DbDatabaseC& job) {
  DataBlockS block{code, {}, {}};
  for (const auto& attribute : GetAttributes(FindPointCode(job, code)))
    block.attributes.push_back(attribute->GetName());
  return blocks.insert(blocks.end(), std::move(block));
}
}

class ExportPageC : public ABL::SettingsPageC {
 public:
  explicit ExportPageC(InventoryModelC& model) {
    SettingsS& s = model.settings;
    SetTitle(Text(T_ATY_EXPORT_ITEMS_DATA));
    auto* format = AddChoice(Text(P_ATY_EXPORT_FORMAT),
                             {{SettingsS::DataFile, Text(V_ATY_INVENTORY)},
                              {SettingsS::NorthFirst, Text(V_ATY_PNEZC)},
                              {SettingsS::EastFirst, Text(V_ATY_PENZC)}},
                             s.exportFormat);
    PlaceS place = s.exportTo;
    place.name = model.GetDatabase()->GetJob()->GetName();
    place.name.ReplaceInvalidFileChars();
    m_target = std::make_unique<TargetFileC>(*this, model, place, Text(P_ATY_OUTPUT_INVENTORY_FILE));
    const auto isDataFile = [=] { return format->GetComboBoxInputCtrl()->GetSelectedId() == SettingsS::DataFile; };
    isCsv = [=] { return !isDataFile(); };
    ShowWhile(AddText(Text(P_ATY_COMPANY_NAME), MAX_TEXT, s.company), isDataFile);
    ShowWhile(AddText(Text(P_ATY_COMMENT_DESCRIPTION), MAX_TEXT, comment), isDataFile);
    if (s.useItemId) ShowWhile(AddCheck(Text(P_ATY_REPLACE_POINT_ID), s.itemIdInCsv), isCsv);
    AddCheck(Text(P_ATY_INCLUDE_DATE_AND_TIME), s.withTime);
    auto* position = AddCheck(Text(s.useItemId ? P_ATY_INCLUDE_POINT_ID : P_ATY_INCLUDE_POSITION), s.withPosition);
    ShowWhile(position, isDataFile);
    auto* coordinates =
        AddChoice(Text(P_ATY_COORDINATES_TYPE),
                  {{SettingsS::Geodetic, Text(V_ATY_GEODETIC)}, {SettingsS::Grid, Text(V_ATY_GRID)}}, s.coordinates);
    ShowWhile(coordinates, [=] { return !isDataFile() || position->IsChecked(); });
  }
  TargetFileC& GetTarget() { return *m_target; }
  StringC comment;
  std::function<bool()> isCsv;

 private:
  std::unique_ptr<TargetFileC> m_target;
};

// What goes into the file. In the formats without titles an item has all fields of its line.
struct ExportControllerC::ContentS {
  DataFileC file;
  int count = 0;
  std::vector<StringC> leftOut, withoutId;  // ids of the points
  std::set<StringC> itemIds, pointIds;      // what stands before the lines
};

ExportControllerC::ExportControllerC(InventoryModelC* model) {
  SetModel(model);
  m_page = AddDialog(1, std::make_unique<ExportPageC>(*model), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
void ExportControllerC::OnInitController() {
  AddOwnLines(*m_page, m_page->isCsv);
  ControllerC::OnInitController();
}
void ExportControllerC::AddOwnLines(ABL::SettingsPageC&, const std::function<bool()>&) {}
InventoryModelC& ExportControllerC::GetInventoryModel() const { return dynamic_cast<InventoryModelC&>(*GetModel()); }
std::vector<StringC> ExportControllerC::GetExtraTitles() const { return {}; }
std::vector<StringC> ExportControllerC::GetExtraItemValues(const ODM::DbTechnicalPointRefC&) const { return {}; }
std::vector<StringC> ExportControllerC::GetExtraCsvValues(const ODM::DbTechnicalPointRefC&) const { return {}; }

// Behind the attributes in a data file.
std::vector<StringC> ExportControllerC::GetOptionalTitles() const {
  const SettingsS& s = GetInventoryModel().settings;
  std::vector<StringC> titles;
  if (s.withTime) Append(titles, {HostText(HOST_Date), HostText(HOST_Time)});
  if (s.withPosition && s.useItemId) titles.push_back(HostText(HOST_PointId));
  const bool isGrid = s.coordinates == SettingsS::Grid;
  if (s.withPosition)
    Append(titles, {HostText(isGrid ? HOST_Easting : HOST_Longitude), HostText(isGrid ? HOST_Northing : HOST_Latitude),
                    HostText(HOST_Height)});
  Append(titles, GetExtraTitles());
  return titles;
}

// By code, in the order of the filter, else as they come first in the list.
bool ExportControllerC::Collect(ContentS& content) const {
  InventoryModelC& model = GetInventoryModel();
  const SettingsS& s = model.settings;
  const bool isCsv = s.exportFormat != SettingsS::DataFile;
  std::vector<DataBlockS>& blocks = content.file.blocks;
  if (s.filter.multiple)
    for (const StringC& code : s.filter.codes) AddBlock(blocks, code, *model.GetDatabase());

  PointListIteratorC rows(model);
  rows.Reset();
  for (bool more = !rows.IsEmpty(); more; more = rows.Advance()) {
    const auto point = rows.GetPointRef();
    const ItemDataS item = ReadItem(point);
    if (item.code.IsEmpty()) continue;
    const bool hasItemId = s.useItemId && (!isCsv || (s.itemIdInCsv && !item.itemId.IsEmpty()));
    const StringC id = hasItemId ? item.itemId : point->GetPointId();
    if (id.IsEmpty()) {
      content.withoutId.push_back(point->GetPointId());
      continue;
    }

    auto block = std::find_if(blocks.begin(), blocks.end(), [&](const auto& b) { return b.code == item.code; });
    if (block == blocks.end()) block = AddBlock(blocks, item.code, *model.GetDatabase());
    std::vector<StringC> values, place, time;
    for (const StringC& attribute : block->attributes) {
      const StringC value = GetVariantString(item.Get(attribute));
      values.push_back(value == HostText(HOST_Dashes) ? StringC() : value);  // typed in another app for none
    }
    const auto hasBreak = [](const StringC& text) { return text.FindOneOf(L"\r\n") >= 0; };
    if (hasBreak(id) || std::any_of(values.begin(), values.end(), hasBreak) || (!isCsv && !IsValidItemId(id))) {
      content.leftOut.push_back(id);
      continue;
    }
    if (s.withTime) time = {GUI::Date2String(point->GetTime()), GUI::Time2String(point->GetTime())};
    if ((isCsv || s.withPosition) && !ReadPlace(point, s, place)) return false;

    std::vector<StringC> fields;
    if (isCsv) {
      fields = place;
      Append(fields, time);
      Append(fields, GetExtraItemValues(point));
      fields.push_back(item.code);
      Append(fields, values);
      Append(fields, GetExtraCsvValues(point));
    } else {
      fields = values;
      Append(fields, time);
      if (s.withPosition && s.useItemId) fields.push_back(point->GetPointId());
      Append(fields, place);
      Append(fields, GetExtraItemValues(point));
    }
    (hasItemId ? content.itemIds : content.pointIds).insert(id);
    block->items.push_back({id, std::move(fields)});
    ++content.count;
  }
  std::erase_if(blocks, [](const DataBlockS& block) { return block.items.empty(); });
  for (DataBlockS& block : blocks) Append(block.attributes, GetOptionalTitles());
  return true;
}

void ExportControllerC::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  m_page->UpdateData();
  InventoryModelC& model = GetInventoryModel();
  SettingsS& settings = model.settings;
  const bool isDataFile = settings.exportFormat == SettingsS::DataFile;
  const StringC path = m_page->GetTarget().Confirm(isDataFile ? L"aty" : L"csv");
  if (path.IsEmpty()) return;
  settings.exportTo = m_page->GetTarget().GetPlace();
  model.StoreApplConfigData();  // another job may be chosen above the list: the app begins anew then
  const StringC name = IO::Path::GetFileName(path);
  ContentS content;
  try {
    const GUI::BusyC busy;
    if (!Collect(content)) return;
    if (content.count > 0 && isDataFile) {
      content.file.company = settings.company;
      content.file.comment = m_page->comment;
      content.file.Write(path);
    } else if (content.count > 0) {
      std::vector<StringC> lines;
      for (const DataBlockS& block : content.file.blocks)
        std::transform(block.items.begin(), block.items.end(), std::back_inserter(lines), &ToLine);
      WriteLines(path, lines);
    }
  } catch (const IO::IOException& error) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 8453, Text(M_ATY_ERR_8453, name, error.Message));
    return;
  } catch (const ODM::DbErrorC& error) {
    GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, error.GetText());
    return;
  }
  if (!content.leftOut.empty()) Warn(0, M_ATY_LEFT_OUT, JoinNames(content.leftOut));
  StringC rest;
  if (const auto codes = settings.filter.GetNames(); !codes.empty())  // perhaps of another day
    rest = L"\n" + Text(M_ATY_ONLY_CODES, JoinNames(codes));
  if (!content.withoutId.empty())
    rest += L"\n" + Text(M_ATY_WITHOUT_ID, int(content.withoutId.size()), content.withoutId.front());
  std::vector<StringC> twice;
  std::ranges::set_intersection(content.itemIds, content.pointIds, std::back_inserter(twice));
  if (!twice.empty()) rest += L"\n" + Text(M_ATY_TWICE, int(twice.size()), twice.front());
  if (content.count == 0) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 8455, Text(M_ATY_WRN_8455) + rest);
    return;
  }
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 8454, Text(M_ATY_INFO_8454, content.count, name) + rest);
  Close(GUI::EC_KEY_CONT);
}
}
