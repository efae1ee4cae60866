#include "inventory/files/ATY_Export.h"

#include "app/SettingsPage.h"
#include "base/HostTexts.h"
#include "brannlib/files/IO_Files.h"
#include "geometry/Cvt.h"
#include "gtk/model/GTK_Model.h"
#include "gui/Progress.h"
#include "inventory/list/ATY_Items.h"
#include "inventory/rules/ATY_Messages.h"

namespace ATY {
namespace {
constexpr int MAX_TEXT = 64;

StringC LengthText(double metres) {
  return metres > SDI::NO_HEIGHT && std::isfinite(metres) ? GUI::Value2String(metres, GUI::ComboLineCtrlC::IC_Distance)
                                                          : StringC();
}
StringC DegreeText(double radians) { return StringC::Formatted(L"%12.9lf", radians * 180 / std::numbers::pi); }

// Northing or latitude, easting or longitude, height of the grid. False: told.
bool ReadPlace(const ODM::DbTechnicalPointRefC& point, bool isGrid, std::array<StringC, 3>& texts) {
  SDI::PositionC grid;
  if (!GTK::GtkModelC::TransformToLocalGrid(point, grid)) return false;
  texts = {LengthText(grid.GetOrd1()), LengthText(grid.GetOrd2()), LengthText(grid.GetOrd3())};
  if (isGrid) return true;
  try {
    SDI::PositionC geodetic = point->GetPosition();
    CVT::ConverterC().ToWgs84Geodetic(geodetic);
    texts[0] = DegreeText(geodetic.GetOrd1());
    texts[1] = DegreeText(geodetic.GetOrd2());
    return true;
  } catch (const CVT::ErrorC& error) {
    GUI::ShowHostMessage(CVT::ErrorC::ToMessageNumber(error.GetErrorCode()));
    return false;
  }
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
    const auto isCsv = [=] { return !isDataFile(); };
    ShowWhile(AddText(Text(P_ATY_COMPANY_NAME), MAX_TEXT, s.company), isDataFile);
    ShowWhile(AddText(Text(P_ATY_COMMENT_DESCRIPTION), MAX_TEXT, comment), isDataFile);
    if (s.useItemId) ShowWhile(AddCheck(Text(P_ATY_REPLACE_POINT_ID), s.itemIdInCsv), isCsv);
    AddCheck(Text(P_ATY_INCLUDE_DATE_AND_TIME), s.withTime);
    auto* position = AddCheck(Text(s.useItemId ? P_ATY_INCLUDE_POINT_ID : P_ATY_INCLUDE_POSITION), s.withPosition);
    ShowWhile(position, isDataFile);
    auto* coordinates =
        AddChoice(Text(P_ATY_COORDINATES_TYPE),
                  {{SettingsS::Geodetic, Text(V_ATY_GEODETIC)}, {SettingsS::Grid, Text(V_ATY_GRID)}}, s.coordinates);
    ShowWhile(coordinates, [=] { return isCsv() || position->IsChecked(); });
  }
  TargetFileC& GetTarget() { return *m_target; }
  StringC comment;

 private:
  std::unique_ptr<TargetFileC> m_target;
};

// What goes into the file.
struct ExportControllerC::ContentS {
  DataFileC file;
  std::vector<StringC> lines;  // of the formats without titles
  int count = 0;
  StringC leftOut;
};

ExportControllerC::ExportControllerC(InventoryModelC* model) {
  SetModel(model);
  m_page = AddDialog(1, std::make_unique<ExportPageC>(*model), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
InventoryModelC& ExportControllerC::GetInventoryModel() const { return dynamic_cast<InventoryModelC&>(*GetModel()); }
std::vector<StringC> ExportControllerC::GetExtraTitles() const { return {}; }
std::vector<StringC> ExportControllerC::GetExtraItemValues(const ODM::DbTechnicalPointRefC&) const { return {}; }
std::vector<StringC> ExportControllerC::GetExtraCsvValues(const ODM::DbTechnicalPointRefC&) const { return {}; }

// By code, in the order of the filter, else as they come first in the list.
bool ExportControllerC::Collect(ContentS& content) const {
  InventoryModelC& model = GetInventoryModel();
  const SettingsS& s = model.settings;
  const bool isCsv = s.exportFormat != SettingsS::DataFile, isGrid = s.coordinates == SettingsS::Grid;
  const auto append = [](std::vector<StringC>& to, const std::vector<StringC>& more) {
    to.insert(to.end(), more.begin(), more.end());
  };
  std::vector<DataBlockS>& blocks = content.file.blocks;
  std::vector<std::vector<StringC>> lines;
  if (s.filter.multiple)
    for (const StringC& code : s.filter.codes) blocks.push_back({code, {}, {}});
  lines.resize(blocks.size());

  PointListIteratorC rows(model);
  rows.Reset();
  for (bool more = !rows.IsEmpty(); more; more = rows.Advance()) {
    const auto point = rows.GetPointRef();
    ItemDataS item;
    if (!ReadItem(point, item)) continue;
    const StringC pointId = point->GetPointId();
    const bool hasItemId = s.useItemId && (!isCsv || (s.itemIdInCsv && !item.itemId.IsEmpty()));
    const StringC id = hasItemId ? item.itemId : pointId;
    if (id.IsEmpty()) continue;

    std::vector<StringC> titles, values, place, time;
    for (const auto& [name, value] : item.values) {
      titles.push_back(name);
      values.push_back(GetVariantString(value));
    }
    if (s.withTime) {
      time = {GUI::Date2String(point->GetTime()), GUI::Time2String(point->GetTime())};
    }
    if (isCsv || s.withPosition) {
      std::array<StringC, 3> texts;
      if (!ReadPlace(point, isGrid, texts)) return false;
      const bool northFirst = s.exportFormat == SettingsS::NorthFirst;
      place = {texts[northFirst ? 0 : 1], texts[northFirst ? 1 : 0], texts[2]};
    }
    std::vector<StringC> all = values;
    all.push_back(id);
    const bool hasBreak =
        std::any_of(all.begin(), all.end(), [](const StringC& v) { return v.FindOneOf(L"\r\n") >= 0; });
    if (hasBreak || (!isCsv && !IsValidItemId(id))) {
      content.leftOut += (content.leftOut.IsEmpty() ? L"" : L", ") + id;
      continue;
    }

    auto block = std::find_if(blocks.begin(), blocks.end(), [&](const auto& b) { return IsSame(b.code, item.code); });
    if (block == blocks.end()) {
      block = blocks.insert(blocks.end(), {item.code, {}, {}});
      lines.emplace_back();
    }
    if (isCsv) {
      std::vector<StringC> line{id};
      append(line, place);
      append(line, time);
      append(line, GetExtraItemValues(point));
      line.push_back(item.code);
      append(line, values);
      append(line, GetExtraCsvValues(point));
      lines[size_t(block - blocks.begin())].push_back(JoinFields(std::move(line)));
    } else {
      if (s.withTime) append(titles, {HostText(HOST_Date), HostText(HOST_Time)});
      append(values, time);
      if (s.withPosition && s.useItemId) {
        titles.push_back(HostText(HOST_PointId));
        values.push_back(pointId);
      }
      if (s.withPosition && isGrid) append(titles, {HostText(HOST_Easting), HostText(HOST_Northing)});
      if (s.withPosition && !isGrid) append(titles, {HostText(HOST_Longitude), HostText(HOST_Latitude)});
      if (s.withPosition) titles.push_back(HostText(HOST_Height));
      append(values, place);
      append(titles, GetExtraTitles());
      append(values, GetExtraItemValues(point));
      block->attributes = titles;
      block->items.push_back({id, values});
    }
    ++content.count;
  }
  std::erase_if(blocks, [](const DataBlockS& block) { return block.items.empty(); });
  for (const auto& ofCode : lines) append(content.lines, ofCode);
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
      WriteLines(path, content.lines);
    }
  } catch (const IO::IOException& error) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 8453, ATY_APP_ID, M_ATY_ERR_8453, GUI::MessageDialogC::MBR_Ok, -1,
                     name, error.Message);
    return;
  } catch (const ODM::DbErrorC& error) {
    GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, error.GetText());
    return;
  }
  if (!content.leftOut.IsEmpty()) Warn(0, M_ATY_LEFT_OUT, content.leftOut);
  if (content.count == 0) {
    Warn(8455, M_ATY_WRN_8455);
    return;
  }
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 8454, ATY_APP_ID, M_ATY_INFO_8454, GUI::MessageDialogC::MBR_Ok, -1,
                   content.count, name);
  Close(GUI::EC_KEY_CONT);
}
}
