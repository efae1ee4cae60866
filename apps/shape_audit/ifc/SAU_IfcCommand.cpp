#include "ifc/SAU_IfcCommand.h"

#include "SAU_Texts.h"
#include "app/Helpers.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_Space.h"
#include "ifc/SAU_IfcReferenceBuilder.h"
#include "model/SAU_Messages.h"
#include "surfaces/SAU_ReferenceComposite.h"

namespace SAU {
IfcChoiceS GetIfcChoice(GSV::GeospatialViewCtrlC& map) {
  IfcChoiceS choice;
  const GSV::SelectionC& selection = *map.GetSelection();
  for (int i = 0; i < selection.GetCount(GSV::OT_Ifc); ++i)
    choice.objects.push_back(selection.GetItem(GSV::OT_Ifc, i).GetUniqueId());
  choice.faces = map.GetSnapManager()->GetCurrentElements();
  return choice;
}

IfcChoiceS GetViewerChoice() {
  enum ItemTypeT { IT_Object = 1, IT_Face };
  IfcChoiceS choice;
  const auto* manager = ABL::SelectionManagerC::Instance();
  const auto selection = manager ? manager->GetSelection() : nullptr;
  if (!selection || selection->Command != ABL::SelectionItemsC::CI_3dViewer) return choice;
  for (const auto& item : selection->Items) {
    if (item.Type == IT_Object) choice.objects.push_back(item.UniqueId);
    if (item.Type == IT_Face) choice.faces.push_back(item.UniqueId);
  }
  return choice;
}

CmdCreateRefFromIfcs::CmdCreateRefFromIfcs(AppModel& model, IfcChoiceS choice, const StringC& name)
    : m_model(model), m_choice(std::move(choice)), m_name(name) {}

CmdCreateRefFromIfcs::StateT CmdCreateRefFromIfcs::Build(std::vector<std::shared_ptr<ReferenceI>>& members) const {
  constexpr uint64_t perObject = 102400, reserve = 41943040;
  ABL::IfcEngineI* const engine = ABL::InterfaceAccessorC::GetIfcEngine();
  if (!engine) return ST_Nothing;
  std::vector<ABL::IfcObjectApi*> objects;
  for (const uint32_t id : m_choice.objects) {
    if (ABL::IfcObjectApi* object = engine->GetObject(id)) objects.push_back(object);
  }
  if (objects.size() < m_choice.objects.size()) return ST_Nothing;  // a part of them would be another reference
  if (m_choice.all) objects = FindIfcObjects(*engine->GetAll());
  UTLEx::CmdCheckFreeMemory memory("SAU_ShapeAudit");
  if (memory.Execute() && memory.GetAvailable() <= reserve + perObject * objects.size()) return ST_TooMany;

  GUIEx::ProgressDialog dialog;
  dialog.ShowCancelKey();
  GUIEx::ProgressManager progress(&dialog);
  progress.SetMaximum(objects.size() + m_choice.faces.size());
  const auto goOn = [&] {
    if (!progress.Increment()) return ST_Cancelled;
    return memory.Measure() && memory.GetAvailable() < reserve ? ST_NoMemory : ST_Done;
  };
  for (ABL::IfcObjectApi* object : objects) {
    if (auto shape = CreateIfcShape(*object))
      members.push_back(std::make_shared<IfcObject>(*object, std::move(shape), uint32_t(members.size() + 1),
                                                    engine->shared_from_this()));
    if (const StateT state = goOn(); state != ST_Done) return state;
  }
  std::vector<Point> vertices;
  std::vector<uint32_t> corners;
  for (const uint32_t face : m_choice.faces) {
    auto mesh = engine->GetSurfacePart(face, vertices, corners) ? IfcMesh::Create(vertices, corners) : nullptr;
    if (mesh) members.push_back(std::move(mesh));
    if (const StateT state = goOn(); state != ST_Done) return state;
  }
  return members.empty() ? ST_Nothing : ST_Done;
}

StringC CmdCreateRefFromIfcs::GetName(const std::vector<std::shared_ptr<ReferenceI>>& members) const {
  if (!m_name.IsEmpty()) return m_name;
  if (members.size() > 1) return L"IFCs";
  const auto* object = dynamic_cast<const IfcObject*>(members[0].get());
  return object ? object->GetObject().name : StringC(L"IFC Surfaces");
}

bool CmdCreateRefFromIfcs::Execute() {
  StateT state = ST_NoMemory;
  std::vector<std::shared_ptr<ReferenceI>> members;
  try {
    state = Build(members);
    if (state == ST_Done) {
      const StringC name = GetName(members);
      m_model.SetReference(std::make_shared<ReferenceComposite>(std::move(members)), name, RS_Ifc);
    }
  } catch (const std::bad_alloc&) {
    state = ST_NoMemory;
  }
  static const std::map<StateT, TextTokenT> messages{{ST_NoMemory, M_SAU_ERR_NOT_RAM_ENOUGHT},
                                                     {ST_TooMany, M_SAU_ERR_TOO_MUCH_ELEMENTS},
                                                     {ST_Nothing, M_SAU_ERR_NO_ELEMENTS_SELECTED}};
  constexpr int MSG_NoObjects = 8025;
  if (const auto message = messages.find(state); message != messages.end()) Warn(MSG_NoObjects, Text(message->second));
  return state == ST_Done;
}
}
