#include "app/AppSystemInfo.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "gui/Complaint.h"
#include "system/CoordSystemLine.h"
#include "system/Menus.h"

namespace ABL::Screens {
namespace {
using SystemT = ODM::DbTransformationSetRefC;
constexpr int NONE = 0;

std::vector<SystemT> GetSystems(ODM::DbDatabaseC* database) {
  std::vector<SystemT> systems;
  if (!database) return systems;
  for (const auto& record : ODM::DbTransformationSetExtentC(*database).Select()) systems.push_back(record);
  return systems;
}

class CoordSystemPageC : public FormC {
 public:
  CoordSystemPageC() : FormC(HostText(HOST_CoordinateSystem)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override { m_system.AddTo(page, 1); }
  bool Take() override {
    auto* info = AppSystemInfoC::Instance();
    if (!m_system.IsChanged() || info->SetCoordSystem(m_system.Get())) return true;
    if (info->CanChangeJob(AppSystemInfoC::JM_MeasJob))
      GUI::Complain(*m_page, Text(TXT_SystemKept));
    else
      TellToCloseApps();
    return false;
  }

 private:
  CoordSystemLineC m_system;
};
}

void CoordSystemLineC::AddTo(GUI::StandardDialogC& page, int id) {
  auto* info = AppSystemInfoC::Instance();
  m_systems = GetSystems(GetMeasJob());
  m_systems.resize(std::min<size_t>(m_systems.size(), 1));
  m_first = int(m_systems.size());
  const StringC own = info->GetCoordSystemName();
  const auto isOwn = [&](const SystemT& system) { return m_first > 0 && system->GetName() == own; };
  auto stored = GetSystems(info->GetCoordSystemStore());
  std::erase_if(stored, [&](const SystemT& system) {  // one that was improved since is another one
    return isOwn(system) && CVT::Describe(system->GetDefinition()) == CVT::Describe(m_systems.front()->GetDefinition());
  });
  std::sort(stored.begin(), stored.end(),
            [](const SystemT& a, const SystemT& b) { return a->GetName() < b->GetName(); });
  m_systems.insert(m_systems.end(), stored.begin(), stored.end());
  m_line = AddLine(page, id, HostText(HOST_CoordinateSystem), LineT::IC_ComboBox);
  auto* box = m_line->GetComboBoxInputCtrl();
  box->AddItem(HostText(HOST_None), NONE);
  for (size_t i = 0; i < m_systems.size(); ++i) {
    const bool isImproved = i > 0 && isOwn(m_systems[i]);
    box->AddItem(m_systems[i]->GetName() + (isImproved ? L" (" + HostText(HOST_Device) + L")" : StringC()), int(i) + 1);
  }
  box->SetSelectedId(m_first);
}
SystemT CoordSystemLineC::Get() const {
  const int chosen = GetChoice(m_line);
  return chosen > NONE ? m_systems.at(size_t(chosen - 1)) : SystemT();
}
bool CoordSystemLineC::IsChanged() const { return GetChoice(m_line) != m_first; }

std::unique_ptr<GUI::ControllerC> MakeCoordSystemPage() {
  return HasJobInUse() ? std::make_unique<CoordSystemPageC>() : nullptr;
}
}
