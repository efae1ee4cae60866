#include "checks/HYB_TaskCmd.h"

#include "base/HostTexts.h"
#include "gui/Message.h"
#include "gui/ValueText.h"

namespace HYB {
using PersistenceT = GUIEx::GModelQvbPersistence;

namespace {
// From a column to itself everything would be right.
bool AreDifferent(const ColumnsT& columns) {
  for (size_t i = 0; i < columns.size(); ++i)
    for (size_t j = 0; j < i; ++j)
      if (columns[i]->GetTechPoint() == columns[j]->GetTechPoint()) return false;
  return true;
}

// Fills a text with what stands for each "%s", in order.
StringC FillIn(StringC text, std::span<const StringC> values) {
  std::wstring filled = text.str();
  for (size_t at = 0, i = 0; i < values.size() && (at = filled.find(L"%s", at)) != std::wstring::npos; ++i) {
    filled.replace(at, 2, values[i].str());
    at += values[i].str().size();
  }
  return StringC(filled);
}
}

void TaskCmd::DrawChoice() const {
  m_canvas.ClearResults();
  m_check.Draw(m_model, m_canvas, false);
}

void TaskCmd::Reset() {
  std::vector<int> entered;
  for (const CheckT::InputT& input : m_check.Inputs) entered.push_back(input.Item);
  m_model.SetResultsEmpty(entered);
}

bool TaskCmd::Run() {
  m_canvas.ClearResults();
  const bool isComputed = AreDifferent(m_model.TaskColumns) && m_check.Compute(m_check, m_model);
  if (!isComputed) Reset();
  m_check.Draw(m_model, m_canvas, isComputed);
  return isComputed;
}

bool TaskCmd::ConfirmStore() const {
  const auto& verdicts = m_check.Verdicts;
  if (std::all_of(verdicts.begin(), verdicts.end(), [&](const auto& one) { return IsWithin(m_model, one); }))
    return true;
  std::vector<StringC> values;
  for (const CheckT::VerdictT& verdict : verdicts)
    for (const int item : {verdict.Delta, verdict.Tolerance})
      values.push_back(GUI::Value2String(m_model.GetNumber(item), GUI::ComboLineCtrlC::IC_Distance, true));
  StringC details;
  for (const TextTokenT text : m_check.WarningDetails) details += (details.IsEmpty() ? L"" : L"\n") + Text(text);
  const StringC question =
      Text(m_check.Warning) + L"\n\n" + FillIn(details, values) + L"\n\n" + Text(M_HYB_WRN_CONTINUE_STORE);
  return GUI::Ask(0, question);
}

// ---- the job

PersistenceT TaskCmd::MakeRecord(int kind) const {
  PersistenceT record(kind);
  for (const CheckT::FieldT& field : m_check.Fields) record.AddItem(field.Item, field.Name, field.Unit);
  if (m_check.AddValues) m_check.AddValues(m_model, record);
  return record;
}

bool TaskCmd::Store() const {
  bool isRefused = false;
  const bool isStored = ABL::WriteToJob(m_model.GetMeasJob(), [&] {
    const auto application = PersistenceT::CreateDbApplication(HYB_APP_ID, m_check.Record);
    isRefused = application.IsNull() || !MakeRecord(PersistenceT::Results).Save(&m_model, application);
    return !isRefused;
  });
  if (isRefused) GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, Text(m_check.ResultTitle));
  return isStored;
}

bool TaskCmd::StoreAt(const ODM::DbTechnicalPointRefC& point, const ODM::DbApplicationRefC& application) const {
  const auto result = PersistenceT::CreatePointResult(m_check.PointRole, point, application);
  return !result.IsNull() && MakeRecord(PersistenceT::PointResults).SavePointResult(&m_model, result);
}
}
