#include "CDT_Messages.h"
#include "inventory/rules/ATY_Messages.h"
#include "item/CDT_Item.h"

namespace CDT {
namespace {
class DetailsControllerC : public GUI::ControllerC {
 public:
  DetailsControllerC(PipelineModelC& model, const ATY::ItemDataS& item) : m_itemId(item.itemId) {
    auto* page = AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
    page->SetTitle(Text(K_CDT_DETAILS));
    const auto add = [page](const StringC& caption, const StringC& text) {
      if (text.IsEmpty()) return;
      GUI::AddOutput(*page, GUI::ComboLineCtrlC::IC_String, caption)->GetStringInputCtrl()->SetString(text);
    };
    add(HostText(HOST_PointId), item.point.IsValid() ? item.point->GetPointId() : StringC());
    add(ATY::Text(ATY::P_ATY_ITEM_ID), item.itemId);
    add(HostText(HOST_Code), item.code.IsEmpty() ? HostText(HOST_None) : item.code);
    m_lines = std::make_unique<ATY::AttributeLinesC>(*page, model, true);
    m_lines->SetCode(item.code);
    m_misfits = m_lines->SetValues(item);
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnControllerActivated() override {
    ControllerC::OnControllerActivated();
    if (!m_misfits.empty()) ATY::Warn(8440, ATY::M_ATY_WRN_8440, m_itemId, ATY::JoinNames(m_misfits));
  }
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }

 private:
  const StringC m_itemId;
  std::vector<StringC> m_misfits;  // stored before the rules that hold now
  std::unique_ptr<ATY::AttributeLinesC> m_lines;
};
}

std::unique_ptr<GUI::ControllerC> CreateItemDetails(PipelineModelC& model, const StringC& itemId) {
  ATY::ItemDataS item;
  if (itemId.IsEmpty() || !model.FindItem(itemId, item)) {
    Warn(8504, M_CDT_NO_SUCH_ITEM, itemId);
    return nullptr;
  }
  item.itemId = itemId;
  return std::make_unique<DetailsControllerC>(model, item);
}
}
