#include "columns/HYB_ColumnLine.h"

#include "columns/HYB_DataManagementColumnCtrl.h"

namespace HYB {
class DataManagementColumnComboBox : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
 public:
  DataManagementColumnComboBox(AppModel& model, SourceT source)
      : m_model(model), m_source(source), m_rows(model, source) {
    m_onModel.Attach(model.GetSubject());
  }
  ColumnListIterator& GetRows() { return m_rows; }

  // Left by Escape the table changes nothing here.
  void OnActiveControllerClosed(int id, int result) override {
    const auto* table = dynamic_cast<DataManagementColumnController*>(GetController(id));
    if (const ColumnPtrT column = table && result == GUI::EC_KEY_CONT ? table->GetColumn() : nullptr)
      m_rows.Select(*column);
    GUI::ControllerC::OnActiveControllerClosed(id, result);
    RemoveController(id);
  }

 protected:
  GUI::ListIteratorC* CreateListIterator() override { return &m_rows; }
  GUI::BaseDialogC* ActivateSelection() override {
    constexpr int table = 1;
    auto page = std::make_unique<DataManagementColumnController>(m_model, m_source);
    if (const ColumnPtrT column = m_rows.GetColumn()) page->Select(*column);
    if (!AddController(table, std::move(page)) || !SetActiveController(table)) return nullptr;
    return GetController(table)->GetActiveDialog();
  }

 private:
  void OnModel(int event, int) {
    if (event != AppModel::ME_Columns) return;
    m_rows.Reload();
    RefreshItems();
  }
  AppModel& m_model;
  SourceT m_source;
  ColumnListIterator m_rows;
  OBS::ObserverC m_onModel{this, &DataManagementColumnComboBox::OnModel};
};

DataManagementColumnComboLine::DataManagementColumnComboLine(AppModel& model, SourceT source, int id,
                                                             const StringC& caption)
    : m_box(SetInputCtrl(std::make_unique<DataManagementColumnComboBox>(model, source), IC_ComboBoxDyn)) {
  SetId(id);
  SetCaption(caption);
  m_box->GetSelectedStr();  // makes the rows known to the box
}
ColumnPtrT DataManagementColumnComboLine::GetColumn() const {
  return IsHidden() ? nullptr : m_box->GetRows().GetColumn();
}
bool DataManagementColumnComboLine::SetColumn(const Column* column) {
  if (column && !m_box->GetRows().Select(*column)) return false;
  m_box->SetNoneSelected(!column);
  m_box->RefreshItems();
  return true;
}
void DataManagementColumnComboLine::SetRow(int row) {
  ColumnListIterator& rows = m_box->GetRows();
  rows.Reset();
  while (row-- > 0 && rows.Advance()) {
  }
  m_box->RefreshItems();
}

GUI::ComboLineCtrlC* FindLine(const GUI::WidgetC& page, const StringC& caption) {
  for (GUI::WidgetC* child = page.GetFirstChild(); child; child = child->GetNextSibling()) {
    auto* line = dynamic_cast<GUI::ComboLineCtrlC*>(child);
    if (line && line->GetCaption() == caption) return line;
    if ((line = FindLine(*child, caption))) return line;
  }
  return nullptr;
}
}
