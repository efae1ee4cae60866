#include "ATY_Texts.h"
#include "CDT_Messages.h"
#include "item/CDT_Item.h"

namespace CDT {
namespace {
class DetailsControllerC : public GUI::ControllerC {
 public:
  DetailsControllerC(PipelineModelC& model, const ATY::ItemDataS& item) {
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
    m_lines->SetValues(item);
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }

 private:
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
