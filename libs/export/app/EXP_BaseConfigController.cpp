#include "export/app/EXP_BaseConfigController.h"

#include <bit>

#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "gui/TabbedDialog.h"

namespace EXP {
namespace {

// The stored record, in this order: one function for reading and writing.
template <class V>
bool VisitRecord(BaseConfigModelC& config, V&& value) {
  ABL::DMPointFilterSettingC& filter = *config.GetPointFilterSetting();
  using FilterT = ABL::DMPointFilterSettingC;
  const auto own = [&](auto get, auto set) { return value(config, get, set); };
  const auto of = [&](auto get, auto set) { return value(filter, get, set); };
  return own(&BaseConfigModelC::GetExportFlag, &BaseConfigModelC::SetExportFlag) &&
         of(&FilterT::GetSort, &FilterT::SetSort) && of(&FilterT::GetPointMode, &FilterT::SetPointMode) &&
         of(&FilterT::GetFromId, &FilterT::SetFromId) && of(&FilterT::GetToId, &FilterT::SetToId) &&
         of(&FilterT::GetIdPattern, &FilterT::SetIdPattern) && of(&FilterT::GetFromTime, &FilterT::SetFromTime) &&
         of(&FilterT::GetToTime, &FilterT::SetToTime) && of(&FilterT::GetClassMask, &FilterT::SetClassMask) &&
         of(&FilterT::GetInstrument, &FilterT::SetInstrument) && of(&FilterT::GetMode, &FilterT::SetMode) &&
         of(&FilterT::GetRadius, &FilterT::SetRadius) && of(&FilterT::GetCentreId, &FilterT::SetCentreId) &&
         of(&FilterT::GetCodeName, &FilterT::SetCodeName) &&
         own(&BaseConfigModelC::GetOutputFolderType, &BaseConfigModelC::SetOutputFolderType) &&
         own(&BaseConfigModelC::GetExportDevice, &BaseConfigModelC::SetExportDevice);
}

template <class T>
struct StoredT {
  using Type = T;
};
template <class T>
requires std::is_enum_v<T>
struct StoredT<T> {
  using Type = int32_t;
};
}

BaseConfigControllerC::BaseConfigControllerC(GUI::ControllerC* parent, GUI::ModelC* config)
    : AppConfigControllerC(parent) {
  QTN_ASSERT(SetModel(config));
}

void BaseConfigControllerC::OnInitController() {
  AppConfigControllerC::OnInitController();
  SetTitle(HostText(HOST_Settings));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK1, HostText(NO_TEXT), nullptr, false);
}

void BaseConfigControllerC::EnsureLoaded() {
  const auto* config = dynamic_cast<const BaseConfigModelC*>(GetModel());
  if (config && !config->IsConfigLoaded()) QTN_ASSERT(LoadConfigData());
}

bool BaseConfigControllerC::AddConfigPage(int dialogId, std::unique_ptr<GUI::BaseDialogC> page,
                                          const StringC& caption) {
  if (!QTN_ASSERT(page)) return false;
  page->SetId(dialogId);
  return GetTabbedDialog()->AddPage(std::move(page), caption) != nullptr;
}

void BaseConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::UpdateModel(key, archive);
  auto* config = dynamic_cast<BaseConfigModelC*>(GetModel());
  if (!QTN_ASSERT(config) || int(key) != config->GetArchiveKey()) return;
  if (!archive) return config->SetDefaults();
  VisitRecord(*config, [&](auto& object, auto get, auto set) {
    using ValueT = std::remove_cvref_t<std::invoke_result_t<decltype(get), decltype(object)>>;
    typename StoredT<ValueT>::Type stored{};
    if (!archive->Read(stored)) return false;
    std::invoke(set, object, ValueT(stored));
    return true;
  });
  // A folder or device that does not exist: from another version, or damaged.
  const auto folder = config->GetOutputFolderType();
  if (folder != E2D_UserAsciiFolder && folder != E2D_JobFolder) config->SetOutputFolderType(E2D_UserAsciiFolder);
  constexpr unsigned devices = CPI::deviceLocalMemory | CPI::deviceSDCard | CPI::deviceUSB;
  const unsigned device = config->GetExportDevice();
  if (!std::has_single_bit(device) || !(device & devices)) config->SetExportDevice(ABL::AppSystemInfoC::eLocalMemory);
}

void BaseConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::ReadModel(key, archive);
  auto* config = dynamic_cast<BaseConfigModelC*>(GetModel());
  if (!QTN_ASSERT(config) || !archive || int(key) != config->GetArchiveKey()) return;
  VisitRecord(*config, [&](auto& object, auto get, auto) {
    using ValueT = std::remove_cvref_t<std::invoke_result_t<decltype(get), decltype(object)>>;
    return archive->Write(typename StoredT<ValueT>::Type(std::invoke(get, object)));
  });
}

bool BaseConfigControllerC::UpdateModelMigrated(unsigned, CPI::ArchiveC*, unsigned, unsigned) { return false; }
}
