#include "app/Registry.h"

#include "base/HostTexts.h"
#include "base/Log.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"

namespace ABL {
namespace {
LOG::ChannelC& Log() { return LOG::ChannelC::Get("Registry"); }

template <class F>
bool AddFactory(std::map<int, F*>& factories, int id, F* factory, const char* kind) {
  if (!factory || !factories.try_emplace(id, factory).second) {
    Log().Write(LOG::Warning, "%s %d is registered already; the first one stays", kind, id);
    return false;
  }
  return true;
}

template <class F>
void RemoveFactory(std::map<int, F*>& factories, int id, const F* factory) {
  auto it = factories.find(id);
  if (it != factories.end() && (!factory || it->second == factory)) factories.erase(it);
}

template <class F>
F* FindFactory(const std::map<int, F*>& factories, int id) {
  auto it = factories.find(id);
  return it == factories.end() ? nullptr : it->second;
}

// The containers are never destroyed: static objects of 55 libraries use them in any order.
template <class C>
C& Immortal() {
  static C& container = *new C;
  return container;
}
}

ControllerFactoryI::~ControllerFactoryI() = default;

ControllerFactoryContainerC* ControllerFactoryContainerC::Instance() {
  return &Immortal<ControllerFactoryContainerC>();
}
bool ControllerFactoryContainerC::Register(int id, ControllerFactoryI* factory) {
  return AddFactory(m_factories, id, factory, "Controller");
}
void ControllerFactoryContainerC::Unregister(int id, const ControllerFactoryI* factory) {
  RemoveFactory(m_factories, id, factory);
}
std::unique_ptr<GUI::ControllerC> ControllerFactoryContainerC::Create(int id, GUI::ModelC* model) {
  Ptr<GUI::ModelC> keep(model);  // a fresh model must outlive a controller that refuses it
  ControllerFactoryI* factory = FindFactory(m_factories, id);
  if (!factory) Log().Write(LOG::Info, "Nobody offers controller %d", id);
  return factory ? factory->Create(model) : nullptr;
}

ControlFactoryContainerC* ControlFactoryContainerC::Instance() { return &Immortal<ControlFactoryContainerC>(); }
bool ControlFactoryContainerC::Register(int kind, int captionToken, MakerT make) {
  if (!make || !m_lines.try_emplace(kind, EntryT{{0, captionToken}, std::move(make)}).second) {
    Log().Write(LOG::Warning, "Line %d is registered already; the first one stays", kind);
    return false;
  }
  return true;
}
void ControlFactoryContainerC::Unregister(int kind) { m_lines.erase(kind); }
std::unique_ptr<GUI::ComboLineCtrlC> ControlFactoryContainerC::Create(int kind, GUI::ModelC* model) {
  auto it = m_lines.find(kind);
  if (it == m_lines.end()) {
    Log().Write(LOG::Info, "Nobody offers line %d", kind);
    return nullptr;
  }
  Ptr<GUI::ModelC> keep(model);
  auto line = it->second.Make(model);
  if (line && line->GetCaption().IsEmpty()) {
    line->SetCaption(StringC(unsigned(it->second.Caption.AppId), unsigned(it->second.Caption.Token)));
  }
  return line;
}
const ControlFactoryContainerC::InfoItemT* ControlFactoryContainerC::FindInfoItem(int kind, int appId) const {
  static const InfoItemT unused{0, HOST_UnusedLine}, separator{0, HOST_Separator};
  if (appId != 0) return nullptr;
  if (kind == SMC_TYP_UnusedLine) return &unused;
  if (kind == SMC_TYP_Separator) return &separator;
  auto it = m_lines.find(kind);
  return it == m_lines.end() ? nullptr : &it->second.Caption;
}

std::vector<int> ControlFactoryContainerC::GetKinds() const {
  std::vector<int> kinds{SMC_TYP_UnusedLine, SMC_TYP_Separator};
  for (const auto& line : m_lines) kinds.push_back(line.first);
  return kinds;
}

BusinessI::~BusinessI() = default;
BusinessFactoryI::~BusinessFactoryI() = default;
bool BusinessFactoryI::IsPermitted() const { return true; }

BusinessContainerC* BusinessContainerC::Instance() { return &Immortal<BusinessContainerC>(); }
bool BusinessContainerC::Register(int id, BusinessFactoryI* factory) {
  return AddFactory(m_factories, id, factory, "Business");
}
void BusinessContainerC::Unregister(int id, const BusinessFactoryI* factory) {
  RemoveFactory(m_factories, id, factory);
}
bool BusinessContainerC::GetBusiness(int id, std::shared_ptr<BusinessI>& out) {
  BusinessFactoryI* factory = FindFactory(m_factories, id);
  out = factory && factory->IsPermitted() ? factory->CreateShared() : nullptr;
  return out != nullptr;
}

namespace {
IfcEngineI* s_ifcEngine = nullptr;
void (*s_updateIfc)() = nullptr;
}
IfcEngineI* InterfaceAccessorC::GetIfcEngine() {
  if (s_updateIfc) s_updateIfc();
  return s_ifcEngine;
}
void InterfaceAccessorC::SetIfcSource(void (*update)()) { s_updateIfc = update; }
void InterfaceAccessorC::SetIfcEngine(IfcEngineI* engine) { s_ifcEngine = engine; }

DataExchangeC::~DataExchangeC() = default;
void DataExchangeC::Set(const char* name, bool v) { m_values.insert_or_assign(name, v); }
void DataExchangeC::Set(const char* name, int v) { m_values.insert_or_assign(name, v); }
void DataExchangeC::Set(const char* name, double v) { m_values.insert_or_assign(name, v); }
void DataExchangeC::Set(const char* name, const StringC& v) { m_values.insert_or_assign(name, v); }
void DataExchangeC::Set(const char* name, const wchar_t* v) { Set(name, StringC(v)); }

template <class T>
bool DataExchangeC::Read(const char* name, T& value) const {
  auto it = m_values.find(std::string_view(name));
  const T* held = it == m_values.end() ? nullptr : std::get_if<T>(&it->second);
  if (held) value = *held;
  return held != nullptr;
}
bool DataExchangeC::Get(const char* name, bool& v) const { return Read(name, v); }
bool DataExchangeC::Get(const char* name, int& v) const { return Read(name, v); }
bool DataExchangeC::Get(const char* name, double& v) const { return Read(name, v); }
bool DataExchangeC::Get(const char* name, StringC& v) const { return Read(name, v); }
}
