#include "gui/Binding.h"

#include "Focus.h"
#include "gui/BaseDialog.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"

namespace GUI {
namespace {
using ItemT = GModelC::ItemValueT;

int BoundId(const CtrlC& ctrl) {
  const auto* button = dynamic_cast<const RadioButtonCtrlC*>(&ctrl);
  return button ? button->GetBoundId() : ctrl.GetId();
}

// What holds the value: the input of a line, else the control itself.
CtrlC* Holder(CtrlC& ctrl) {
  auto* line = dynamic_cast<ComboLineCtrlC*>(&ctrl);
  return line ? line->GetInputCtrl() : &ctrl;
}

bool IsEmpty(const ItemT& item) { return std::holds_alternative<std::monostate>(item); }

std::optional<double> ToNumber(const ItemT& item) {
  if (const auto* whole = std::get_if<std::int64_t>(&item)) return static_cast<double>(*whole);
  if (const auto* real = std::get_if<double>(&item)) return *real;
  return std::nullopt;
}

std::optional<int> ToInt(const ItemT& item) {
  const auto number = ToNumber(item);
  if (!number || !(std::fabs(*number) <= std::numeric_limits<int>::max())) return std::nullopt;
  return static_cast<int>(std::lround(*number));
}

std::optional<StringC> ToText(const ItemT& item) {
  if (const auto* wide = std::get_if<StringC>(&item)) return *wide;
  if (const auto* narrow = std::get_if<std::string>(&item)) return StringC(*narrow);
  return std::nullopt;
}

bool Show(const ItemT& item, CheckBoxCtrlC& box) {
  const bool* ticked = std::get_if<bool>(&item);
  if (!ticked && !IsEmpty(item)) return false;
  box.SetChecked(ticked && *ticked);
  return true;
}

bool Show(const ItemT& item, RadioButtonCtrlC& button) {
  if (const bool* selected = std::get_if<bool>(&item)) {
    if (*selected) return button.SetSelectedSibling(button.GetRadioValue());
    button.SetSelected(false);
    return true;
  }
  const auto value = ToInt(item);
  if (!value && !IsEmpty(item)) return false;
  if (!value || !button.SetSelectedSibling(*value)) button.SetSelectedSibling(-1);
  return true;
}

bool Show(const ItemT& item, EditStringCtrlC& edit) {
  if (const auto text = ToText(item)) {
    edit.SetString(*text);
  } else if (const auto* whole = std::get_if<std::int64_t>(&item)) {
    auto* address = dynamic_cast<EditIpCtrlC*>(&edit);
    address ? address->SetAddress(static_cast<std::int32_t>(*whole))
            : void(edit.SetString(StringC(std::to_wstring(*whole))));
  } else if (const auto* real = std::get_if<double>(&item)) {
    edit.SetString(StringC::Formatted(L"%f", *real));
  } else {
    if (!IsEmpty(item)) return false;
    edit.SetEmpty();
  }
  return true;
}

bool Show(const ItemT& item, EditValueCtrlC& edit) {
  const auto value = ToNumber(item);
  if (!value && !IsEmpty(item)) return false;
  value ? edit.SetValue(*value) : edit.SetEmpty();
  return true;
}

bool Show(const ItemT& item, SliderCtrlC& slider) {
  const auto value = ToInt(item);
  if (value) slider.SetPosition(*value);
  return value || IsEmpty(item);
}

bool Show(const ItemT& item, ComboBoxCtrlC& box) {  // an entry that is not offered leaves the choice as it is
  if (const auto text = ToText(item)) return box.SetSelectedStr(*text), true;
  const auto id = ToInt(item);
  if (!id && !IsEmpty(item)) return false;
  box.SetSelectedId(id.value_or(-1));
  return true;
}

bool Show(const ItemT& item, ComboBoxDynCtrlC& box) {
  const auto text = ToText(item);
  if (!text && !IsEmpty(item)) return false;
  if (!text || text->IsEmpty()) {
    box.SetNoneSelected(true);
  } else if (!box.SetSelectedStr(*text)) {
    box.SetText(*text);
  }
  return true;
}

// ---- from the control; nothing: the event is not the one that stores

using HeldT = std::optional<ItemT>;

HeldT Number(double value) { return std::isnan(value) ? ItemT() : ItemT(value); }
HeldT Text(const StringC& text) { return text.IsEmpty() ? ItemT() : ItemT(text); }

HeldT GetHeld(const CtrlC& ctrl, int event, GModelC::ValueTypeT type) {
  const auto stores = [&](std::initializer_list<int> events) {
    return event == 0 || std::find(events.begin(), events.end(), event) != events.end();
  };
  const bool text = type == GModelC::VT_WString || type == GModelC::VT_ASCIIString;
  if (const auto* c = dynamic_cast<const CheckBoxCtrlC*>(&ctrl))
    return stores({CE_Toggled}) ? HeldT(c->IsChecked()) : HeldT();
  if (const auto* c = dynamic_cast<const RadioButtonCtrlC*>(&ctrl)) {
    if (!stores({CE_RadioChanged})) return {};
    return type == GModelC::VT_Boolean ? HeldT(c->IsSelected()) : HeldT(std::int64_t(c->GetSelectedSibling()));
  }
  if (const auto* c = dynamic_cast<const EditIpCtrlC*>(&ctrl); c && !text) {
    if (!stores({CE_EditEnd})) return {};
    return c->GetString().IsEmpty() ? HeldT(ItemT()) : HeldT(std::int64_t(c->GetAddress()));
  }
  if (const auto* c = dynamic_cast<const EditStringCtrlC*>(&ctrl))
    return stores({CE_EditEnd}) ? Text(c->GetString()) : HeldT();
  if (const auto* c = dynamic_cast<const EditValueCtrlC*>(&ctrl))
    return stores({CE_ValueStepped, CE_EditEnd}) ? Number(c->GetValue()) : HeldT();
  if (const auto* c = dynamic_cast<const SliderCtrlC*>(&ctrl))
    return stores({CE_ValueStepped}) ? HeldT(std::int64_t(c->GetPosition())) : HeldT();
  if (const auto* c = dynamic_cast<const ComboBoxCtrlC*>(&ctrl)) {
    if (!stores({CE_SelectionChanged})) return {};
    if (c->IsEmpty()) return ItemT();
    return text ? ItemT(c->GetSelectedStr()) : ItemT(std::int64_t(c->GetSelectedId()));
  }
  if (const auto* c = dynamic_cast<const ComboBoxDynCtrlC*>(&ctrl))
    return stores({CE_SelectionChanged, CE_SelectionTaken}) ? Text(c->GetSelectedStr()) : HeldT();
  return {};
}

// The value as an item of that type takes it; nothing when it does not fit.
HeldT Fit(const ItemT& held, GModelC::ValueTypeT type) {
  switch (type) {
    case GModelC::VT_Boolean:
      return std::holds_alternative<bool>(held) ? HeldT(held) : HeldT();
    case GModelC::VT_WString:
    case GModelC::VT_ASCIIString: {
      const auto text = ToText(held);
      if (!text) return {};
      return type == GModelC::VT_WString ? ItemT(*text) : ItemT(text->ToAscii());
    }
    case GModelC::VT_None:
    case GModelC::VT_TechPointRef:
    case GModelC::VT_FeatureRef:
    case GModelC::VT_ObjectRef:
      return {};
    default:
      break;
  }
  auto number = ToNumber(held);
  if (const auto text = ToText(held)) {
    double parsed = 0;
    if (text->ToDouble(parsed)) number = parsed;
  }
  if (!number) return {};
  if (type == GModelC::VT_Real || type == GModelC::VT_Float) return ItemT(*number);
  return std::fabs(*number) < 9e18 ? HeldT(std::int64_t(std::llround(*number))) : HeldT();
}
}

bool ItemToCtrl(const GModelC& model, CtrlC& ctrl) {
  const int id = BoundId(ctrl);
  if (!model.HasItem(id)) return false;
  CtrlC* holder = Holder(ctrl);
  const ItemT& item = model.GetItem(id);
  const auto show = [&](auto* as) { return QTN_ASSERT(Show(item, *as)); };
  if (auto* c = dynamic_cast<CheckBoxCtrlC*>(holder)) return show(c);
  if (auto* c = dynamic_cast<RadioButtonCtrlC*>(holder)) return show(c);
  if (auto* c = dynamic_cast<EditStringCtrlC*>(holder)) return show(c);
  if (auto* c = dynamic_cast<EditValueCtrlC*>(holder)) return show(c);
  if (auto* c = dynamic_cast<SliderCtrlC*>(holder)) return show(c);
  if (auto* c = dynamic_cast<ComboBoxCtrlC*>(holder)) return show(c);
  if (auto* c = dynamic_cast<ComboBoxDynCtrlC*>(holder)) return show(c);
  return false;
}

bool CtrlToItem(GModelC& model, const CtrlC& ctrl, int event) {
  const int id = BoundId(ctrl);
  auto type = GModelC::VT_None;
  const CtrlC* holder = Holder(const_cast<CtrlC&>(ctrl));
  if (!holder || !model.GetItemType(id, type)) return false;
  const HeldT held = GetHeld(*holder, event, type);
  if (!held) return false;
  if (IsEmpty(*held)) return model.SetItemEmpty(id);
  const HeldT fitting = Fit(*held, type);
  return QTN_ASSERT(fitting.has_value()) && QTN_ASSERT(model.SetItem(id, *fitting));
}

void ItemsToDialog(const GModelC& model, BaseDialogC& dialog) {
  FocusC::Walk(
      dialog, [&](CtrlC& ctrl) { return ItemToCtrl(model, ctrl), false; }, true);
}
}
