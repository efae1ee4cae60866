#include "base/HostTexts.h"
#include "brannlib/survey/points/ABLEx_PointCatalogue.h"
#include "gui/ListCtrls.h"
#include "gui/Progress.h"
#include "gui/SimpleCtrls.h"
#include "gui/TableDialog.h"
#include "inventory/item/ATY_Item.h"
#include "inventory/rules/ATY_Messages.h"

namespace ATY {
namespace {
enum { DLG_Ending = 1, DLG_Choose = 2, COL_ItemId = 1, COL_Code = 2 };
constexpr size_t MAX_MATCHES = 20;
constexpr int MAX_ENDING = 30;

// Enter is enough after the only line.
class EndingDialogC : public GUI::StandardDialogC {
 public:
  bool OnKeyPress(GUI::Key key) override {
    constexpr GUI::Key keyReturn = 0x01000004, keyEnter = 0x01000005, keyF1 = 0x01000030;
    return StandardDialogC::OnKeyPress(key == keyReturn || key == keyEnter ? keyF1 : key);
  }
};
}

FindItemControllerC::FindItemControllerC(InventoryModelC* model, bool alsoInDataFile)
    : m_alsoInDataFile(alsoInDataFile), m_onList([this](int event, int) {
        if (event == GUI::CE_RowConfirmed) OnF1Pressed();
      }) {
  SetModel(model);
  auto page = std::make_unique<EndingDialogC>();
  page->SetTitle(Text(T_ATY_FIND_ITEM_ID));
  page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_ATY_ENTER_ENDING_STRING));
  m_ending = page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
  m_ending->SetId(1);
  m_ending->SetCaption(Text(P_ATY_ENDING_STRING));
  m_ending->GetStringInputCtrl()->SetCharsCountMax(MAX_ENDING);
  AddDialog(DLG_Ending, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
}

const ItemDataS& FindItemControllerC::GetFound() const { return m_found; }

void FindItemControllerC::OnF1Pressed() {
  if (GetActiveDialogID() == DLG_Choose) {
    const int row = m_list->GetSelectedId();
    if (row < 0) return;
    m_found = m_matches[size_t(row)];
    Close(GUI::EC_KEY_CONT);
  } else if (dynamic_cast<GUI::StandardDialogC&>(*GetDialog(DLG_Ending)).ConfirmInput()) {
    Search(m_ending->GetStringInputCtrl()->GetString());
  }
}

void FindItemControllerC::Search(const StringC& ending) {
  auto& model = dynamic_cast<InventoryModelC&>(*GetModel());
  const auto* list = dynamic_cast<ABLEx::DataMngPointTabbedControllerC*>(GetParent());
  {
    const GUI::BusyC busy;
    // A copy: the user's row stays.
    const std::unique_ptr<GUI::ListIteratorC> rows(list ? list->GetTableDlg()->GetList().GetPoints().Clone() : nullptr);
    m_matches = model.FindItemsByEnding(ending, m_alsoInDataFile, MAX_MATCHES + 1, rows.get());
  }
  std::sort(m_matches.begin(), m_matches.end(),
            [](const ItemDataS& a, const ItemDataS& b) { return ToKey(a.itemId) < ToKey(b.itemId); });
  if (m_matches.size() > MAX_MATCHES) {
    Warn(8438, M_ATY_WRN_8438, ending);
  } else if (m_matches.empty() && list) {
    Warn(8436, M_ATY_WRN_8436, ending);
  } else if (m_matches.empty()) {
    const bool hasFile = m_alsoInDataFile && !model.GetDataFile().blocks.empty();
    Warn(hasFile ? 8442 : 8441, hasFile ? M_ATY_WRN_8442 : M_ATY_WRN_8441, ending);
  } else if (m_matches.size() == 1) {
    m_found = m_matches.front();
    Close(GUI::EC_KEY_CONT);
  } else {
    Warn(8437, M_ATY_WRN_8437, ending);
    auto page = std::make_unique<GUI::TableDialogC>();
    page->SetTitle(Text(T_ATY_CHOOSE_ITEM));
    m_list = page->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
    m_list->AddCol(Text(MD_ATY_ITEM_ID), COL_ItemId);
    m_list->AddCol(HostText(HOST_Code), COL_Code);
    m_list->AddColSelection(COL_ItemId, COL_Code);
    for (int row = 0; row < int(m_matches.size()); ++row) {
      m_list->AddRow(row);
      m_list->SetCellText(COL_ItemId, row, m_matches[size_t(row)].itemId);
      m_list->SetCellText(COL_Code, row, m_matches[size_t(row)].code);
    }
    m_onList.Attach(m_list->GetSubject());
    QTN_ASSERT(AddDialog(DLG_Choose, std::move(page), true));
  }
}

void FindItemControllerC::OnActiveDialogClosed(int id, int result) {
  ControllerC::OnActiveDialogClosed(id, result);
  if (id == DLG_Choose) RemoveDialog(id);
}
}
