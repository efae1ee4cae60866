#include "gui/Model.h"

namespace GUI {
ModelC::~ModelC() = default;

OBS::SubjectC& ModelC::GetSubject() { return m_subject; }

void ModelC::Notify(int event, int value, const BSS::TSK::MsgPtr& message) {
  if (IsNotificationEnabled()) m_subject.Notify(event, value, message);
}

void ModelC::EnableNotification(bool on) { m_notificationOff = std::max(0, m_notificationOff + (on ? -1 : 1)); }

bool ModelC::IsNotificationEnabled() const { return m_notificationOff == 0; }

ModelHandlerC::~ModelHandlerC() = default;

bool ModelHandlerC::SetModel(ModelC* model) {
  const Ptr<ModelC> held(model);  // a fresh model that is refused is freed here
  if (model && !QTN_ASSERT(dynamic_cast<ModelHandlerC*>(model) != this)) return false;
  m_model = held;
  return true;
}

ModelC* ModelHandlerC::GetModel() const { return m_model.p; }

bool GModelC::AddItem(int id, ValueTypeT type) { return m_items.try_emplace(id, ItemT{type, {}, {}}).second; }

bool GModelC::HasItem(int id) const { return m_items.contains(id); }

bool GModelC::GetItemType(int id, ValueTypeT& out) const {
  const auto it = m_items.find(id);
  if (it == m_items.end()) return false;
  out = it->second.type;
  return true;
}

bool GModelC::SetItemEmpty(int id) { return SetItem(id, {}); }

bool GModelC::IsItemEmpty(int id) const { return GetItem(id).index() == 0; }

OBS::SubjectC& GModelC::GetItemSubject(int id) {
  static OBS::SubjectC none;  // of an unknown item: never notified
  const auto it = m_items.find(id);
  if (!QTN_ASSERT(it != m_items.end())) return none;
  if (!it->second.subject) it->second.subject = std::make_unique<OBS::SubjectC>();
  return *it->second.subject;
}

const GModelC::ItemValueT& GModelC::GetItem(int id) const {
  static const ItemValueT EMPTY;
  const auto it = m_items.find(id);
  return it == m_items.end() ? EMPTY : it->second.value;
}

bool GModelC::ToWhole(const ItemValueT& value, int64_t min, int64_t max, int64_t& out) {
  if (const bool* truth = std::get_if<bool>(&value))
    out = *truth;
  else if (const int64_t* whole = std::get_if<int64_t>(&value))
    out = *whole;
  else if (const double* real = std::get_if<double>(&value)) {
    if (!(std::abs(*real) < 9.2e18)) return false;
    out = std::llround(*real);
  } else
    return false;
  return out >= min && out <= max;
}

bool GModelC::ToReal(const ItemValueT& value, double& out) {
  if (const double* real = std::get_if<double>(&value))
    out = *real;
  else if (const int64_t* whole = std::get_if<int64_t>(&value))
    out = double(*whole);
  else
    return false;
  return true;
}

namespace {
bool IsSame(const GModelC::ItemValueT& a, const GModelC::ItemValueT& b) {
  if (a.index() != b.index()) return false;
  return std::visit(
      [&b]<class T>(const T& value) {
        if constexpr (std::is_same_v<T, std::any>)
          return false;  // opaque: taken as changed
        else if constexpr (std::is_same_v<T, double>)
          return value == std::get<T>(b) || (std::isnan(value) && std::isnan(std::get<T>(b)));
        else
          return value == std::get<T>(b);
      },
      a);
}

struct RangeT {
  int64_t min, max;
};
template <class T>
constexpr RangeT RANGE_OF = {std::numeric_limits<T>::min(), std::numeric_limits<T>::max()};
constexpr RangeT RANGES[] = {{},
                             RANGE_OF<int8_t>,
                             RANGE_OF<uint8_t>,
                             RANGE_OF<int16_t>,
                             RANGE_OF<uint16_t>,
                             RANGE_OF<int32_t>,
                             RANGE_OF<uint32_t>};  // by VT_Char to VT_ULong
}

bool GModelC::SetItem(int id, const ItemValueT& value) {
  const auto it = m_items.find(id);
  if (it == m_items.end()) return false;
  ItemT& item = it->second;
  ItemValueT stored;
  if (value.index() != 0) {
    int64_t whole;
    double real;
    switch (item.type) {
      case VT_Char:
      case VT_UChar:
      case VT_Short:
      case VT_UShort:
      case VT_Long:
      case VT_ULong:
        if (!ToWhole(value, RANGES[item.type].min, RANGES[item.type].max, whole)) return false;
        stored = whole;
        break;
      case VT_Float:
      case VT_Real:
        if (!ToReal(value, real)) return false;
        if (item.type == VT_Float && std::isfinite(real) && std::abs(real) > std::numeric_limits<float>::max())
          return false;
        stored = real;
        break;
      case VT_Boolean:
        if (std::holds_alternative<double>(value) || !ToWhole(value, 0, 1, whole)) return false;
        stored = whole != 0;
        break;
      case VT_WString:
        if (!std::holds_alternative<StringC>(value)) return false;
        stored = value;
        break;
      case VT_ASCIIString:
        if (!std::holds_alternative<std::string>(value)) return false;
        stored = value;
        break;
      default:
        if (!std::holds_alternative<std::any>(value)) return false;
        stored = value;
    }
  }
  if (IsSame(item.value, stored)) return true;
  item.value = std::move(stored);
  if (item.subject) item.subject->Notify(id, 0);
  return true;
}
}
