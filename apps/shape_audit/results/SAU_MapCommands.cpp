#include "results/SAU_MapCommands.h"

#include "SAU_Texts.h"
#include "app/HostNumbers.h"
#include "app/SystemState.h"
#include "base/Rsc.h"
#include "brannlib/math/ZETAEx_Vector.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "brannlib/survey/instrument/TBLEx_Direction.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "calculation/SAU_CalculationCommand.h"
#include "gui/Message.h"
#include "ifc/SAU_IfcCommand.h"
#include "measure/Business.h"
#include "report/SAU_XmlFile.h"
#include "surfaces/SAU_Surface.h"

namespace SAU {
namespace {
enum MenuT {
  MENU_TurnToPoint = 770,
  MENU_DefineReference,
  MENU_UseAsReference,
  MENU_Store,
  MENU_SelectTriangle,
  MENU_UseTriangle,
  MENU_ClearTriangle,
  MENU_CutReference
};

// A command that two functions make.
class ActionCommand : public ABL::TapMapCommandC {
 public:
  ActionCommand(std::function<bool()> can, std::function<void()> run) : m_can(std::move(can)), m_run(std::move(run)) {}
  bool CanExecute() override { return m_can(); }
  bool Execute() override { return m_run(), true; }

 private:
  std::function<bool()> m_can;
  std::function<void()> m_run;
};

void TurnTo(const Point& place) {
  const auto target = SDI::PositionC::InGrid(place.y, place.x, place.z);
  double hz = 0, v = 0;
  std::shared_ptr<ABL::BusinessI> business;
  ABL::BusinessContainerC::Instance()->GetBusiness(ABL::BUSINESS_TURN, business);
  const auto telescope = std::dynamic_pointer_cast<ABL::TpsPositI>(business);
  if (telescope && TBLEx::DirectionToPoint(target, 0, hz, v)) telescope->Posit(hz, v);
}

// With another reference, or another part of it. The former one comes back when this can't be done.
void ChangeReference(ResultsViewC& view, const std::function<bool()>& change) {
  FormerReference former(view.GetAppModel());
  if (!change()) return;
  view.GetAppModel().ClearDeviations();
  if (!CalculationCommand(view.GetAppModel()).Execute()) former.Restore();
  view.Refresh();
}
}

// For those who look after the app: a plane through the foot of the chosen point cuts the reference. What it
// meets is shown in the map and written into a file.
void CutReference(ResultsViewC& view) {
  constexpr double size = 10;
  Point normal{0, 3, 1};
  if (StringC text; UTL::GetSystemVariable("SA_CONTEXTMENU_CMD_CUT_SURFACE_NORMAL", &text))
    std::sscanf(text.ToUtf8().c_str(), "%lf;%lf;%lf", &normal.x, &normal.y, &normal.z);
  ZETAEx::Normalize(normal);
  const Point foot = view.GetChosen()->data.GetFoot();
  const auto section = view.GetAppModel().GetReference()->GetSection(foot, normal, size);
  if (!section) return GUI::ShowInfo(Text(M_SAU_INF_NO_SECTIONS_CREATED));
  const auto write = [&](IO::XmlStreamWriterC& writer) { section->WriteXml(writer); };
  if (!WriteXmlFile(L"CurSurfaceProfile.xml", "Profile", write)) return;
  view.DrawSection(*section, foot, normal);
}

void AddTurnCommand(ABLEx::GsvTool& menu, std::function<std::optional<Point>()> getTarget) {
  menu.AddContextMenuCommand(
      std::make_unique<ActionCommand>(
          [=] { return ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Tps) && getTarget(); },
          [=] { TurnTo(*getTarget()); }),
      HostText(HOST_TurnToPoint), MENU_TurnToPoint);
}

void AddMapCommands(ResultsViewC& view, std::function<void()> defineReference) {
  ABLEx::GsvTool menu(view.GetCanvas().GetGsvCtrl());
  const auto add = [&](MenuT id, TextTokenT text, std::function<bool()> can, std::function<void()> run) {
    menu.AddContextMenuCommand(std::make_unique<ActionCommand>(std::move(can), std::move(run)), Text(text), id);
  };
  const auto getMesh = [&view] { return std::dynamic_pointer_cast<Mesh>(view.GetAppModel().GetReference()); };
  menu.AddContextMenuItem(ABL::CMD_TURN_TO_HERE, HostText(HOST_TurnToHere));
  menu.AddContextMenuItem(ABL::CMD_TURN_TO_POINT, HostText(HOST_TurnToPoint));
  AddTurnCommand(menu, [&view]() -> std::optional<Point> {
    const bool isJobPoint = view.GetCanvas().GetGsvCtrl()->GetSelection()->GetCount(GSV::OT_Point) > 0;
    if (!view.GetChosen() || isJobPoint) return {};  // those have an entry of their own
    return view.GetChosen()->place;
  });
  menu.AddSeparator();
  add(
      MENU_Store, CM_SAU_STORE,
      [&view] { return view.GetChosen() && !view.GetChosen()->isAim; },  // what is measured has a key for it
      [&view] { view.StorePoint(); });
  menu.AddSelectionContextMenu(std::make_unique<ABLEx::IfcDetailsAsCodeCommand>());
  menu.AddContextMenuCommand(std::make_unique<ABLEx::ClearSelectedObjectCommand>(), HostText(HOST_ClearSelectedObject),
                             ABL::CMD_CLEAR_SELECTED_OBJECT);
  menu.AddContextMenuCommand(std::make_unique<ABLEx::ClearSelectedObjectsCommand>(),
                             HostText(HOST_ClearSelectedObjects), ABL::CMD_CLEAR_SELECTED_OBJECTS);
  menu.AddSeparator();
  add(
      MENU_SelectTriangle, CM_SAU_MESH_TRIANGLE_SELECT,
      [&view, getMesh] { return getMesh() && !getMesh()->GetSelectedTriangle() && !view.IsChoosingTriangle(); },
      [&view] { view.ChooseTriangle(); });
  add(
      MENU_UseTriangle, CM_SAU_MESH_TRIANGLE_USE, [&view] { return view.GetTappedTriangle() >= 0; },
      [&view, getMesh] {
        ChangeReference(view, [&] { return getMesh()->SelectTriangle(uint32_t(view.GetTappedTriangle())); });
      });
  add(
      MENU_ClearTriangle, CM_SAU_MESH_TRIANGLE_UNSELECT,
      [getMesh] { return getMesh() && getMesh()->GetSelectedTriangle(); },
      [&view, getMesh] { ChangeReference(view, [&] { return getMesh()->ClearSelectedTriangle(), true; }); });
  menu.AddSeparator();
  add(
      MENU_DefineReference, CM_SAU_DEFINE_REFERENCE, [] { return true; },
      [&view, define = std::move(defineReference)] {
        view.ClearChoice();
        define();
      });
  if (view.GetAppModel().GetConfigModel()->IsDebug())
    menu.AddContextMenuCommand(std::make_unique<ActionCommand>([&view] { return view.GetChosen().has_value(); },
                                                               [&view] { CutReference(view); }),
                               L"_CutSurface", MENU_CutReference);
  const auto getChoice = [&view] { return GetIfcChoice(*view.GetCanvas().GetGsvCtrl()); };
  add(
      MENU_UseAsReference, CM_SAU_USE_AS_REF, [getChoice] { return !getChoice().IsEmpty(); },
      [&view, getChoice] {
        ChangeReference(view, [&] {
          if (!CmdCreateRefFromIfcs(view.GetAppModel(), getChoice()).Execute()) return false;
          view.GetCanvas().GetGsvCtrl()->GetSnapManager()->Clear();
          return true;
        });
      });
}
}
