#include "columns/HYB_ColumnListIterator.h"

#include "HYB_Texts.h"
#include "gui/Menu.h"

namespace HYB {
namespace {
const wchar_t* GetPicture(const Column& column) {
  const size_t count = column.GetPointCount();
  switch (column.Type) {
    case Column::MT_Flanges:
      return count == Column::MOST_FLANGES ? L"ColumnFlanges" : L"ColumnFlangesIncomplete";
    case Column::MT_Corners:
      if (count == 4) return L"ColumnCorners4";
      if (count == 3) return L"ColumnCorners3";
      if (count < 2) return L"ColumnCornersIncomplete";
      return column.GetSubType() == Column::MST_DiagonalCorners ? L"ColumnCorners2D" : L"ColumnCorners2F";
    default:
      return L"ColumnDesign";
  }
}

// Points that belong to a column say so, the others what kind they are.
const wchar_t* GetPointPicture(const ODM::DbTechnicalPointRefC& point) {
  if (!point.IsValid()) return L"IndefinitePoint";
  const auto maker = point->GetApplication();
  const StringC name = maker.IsValid() ? maker->GetName() : StringC();
  if (name == RECORD_CORNERS) return L"Corner";
  if (name == RECORD_FLANGES) return L"Flange";
  using PositionT = SDI::PositionC;
  switch (point->GetPosition().GetCoordinateClass()) {
    case PositionT::CC_Control:
      return L"ControlPoint";
    case PositionT::CC_Adjusted:
      return L"AdjustedPoint";
    case PositionT::CC_Reference:
      return L"BasePoint";
    case PositionT::CC_Averaged:
      return L"AveragePoint";
    case PositionT::CC_Measured:
      return L"MeasuredPoint";
    case PositionT::CC_Navigated:
      return L"NavigatedPoint";
    case PositionT::CC_Estimated:
      return L"EstimatedPoint";
    default:
      return L"IndefinitePoint";
  }
}
}

ColumnListIterator::ColumnListIterator(AppModel& model, SourceT source)
    : m_model(model), m_source(source), m_columns(model.GetColumns(source)) {}

ColumnPtrT ColumnListIterator::GetRow() const {
  const size_t row = size_t(GetIndex());
  return row < m_columns.size() ? m_columns[row] : nullptr;
}
ColumnPtrT ColumnListIterator::GetColumn() const { return IsNoneSelected() ? nullptr : GetRow(); }

bool ColumnListIterator::Select(const Column& column) { return SearchUnique(GetUniqueText(m_model, column)); }

void ColumnListIterator::Reload() {
  const ColumnPtrT chosen = GetColumn(), former = chosen ? chosen : m_deleted;
  m_columns = m_model.GetColumns(m_source);
  const ColumnPtrT now = former ? FindAgain(m_columns, *former) : nullptr;
  m_deleted = now ? nullptr : former;
  if (!now || !Select(*now)) SelectNone(true);
}

const StringC& ColumnListIterator::GetElementStr() const {
  static const StringC none;
  const ColumnPtrT column = GetRow();
  return column ? column->Name : none;
}
const StringC& ColumnListIterator::GetUniqueStr() const {
  const ColumnPtrT column = GetRow();
  return m_unique = column ? GetUniqueText(m_model, *column) : StringC();
}

bool ColumnListIterator::SearchUnique(const StringC& text, bool nearest) {
  const uint32_t id = uint32_t(std::wcstoul(text.Mid(text.Find(L'#') + 1).c_str(), nullptr, 10));
  for (size_t row = 0; row < m_columns.size(); ++row) {
    const Column& column = *m_columns[row];
    if (column.GetTechPoint().GetUniqueId() != id || GetUniqueText(m_model, column) != text) continue;
    SetIndex(int(row));
    SelectNone(false);
    return true;
  }
  if (nearest && !m_columns.empty()) SetIndex(0);
  return nearest && !m_columns.empty();
}

bool ColumnListIterator::GetElementImage(StringC& url) const {
  const ColumnPtrT column = GetRow();
  if (!column) return false;
  const bool isMeasured = column->GetMeasuredPoints();
  StringC picture = column->Type == Column::MT_Single ? GetPointPicture(column->CenterMeasured) : GetPicture(*column);
  if (isMeasured && column->CenterDesign.IsNull()) picture += L"NoDesign";
  url = GUI::GetAppResourceUrl(HYB_APP_ID, L"TableIcons/" + picture + L".png");
  return true;
}

ODM::DbTechnicalPointRefC ColumnListIterator::GetTechPointRef() const {
  const ColumnPtrT column = GetColumn();
  return column ? column->GetTechPoint() : ODM::DbTechnicalPointRefC();
}
ODM::DbDatabaseC* ColumnListIterator::GetDatabase() const {
  const ColumnPtrT column = GetColumn();
  return column ? m_model.GetJobOf(*column) : m_model.GetMeasJob();
}
StringC ColumnListIterator::GetUniqueStrOf(const GSV::ItemT& item) const {
  const bool isOfDataJob = item.GetDatabase() != m_model.GetMeasJob();
  return StringC::Formatted(L"%d#%d", int(isOfDataJob), int(item.GetUniqueId()));
}
}
