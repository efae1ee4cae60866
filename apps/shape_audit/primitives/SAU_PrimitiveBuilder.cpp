#include "primitives/SAU_PrimitiveBuilder.h"

#include "SAU_Texts.h"
#include "app/Helpers.h"
#include "base/Archive.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "gui/TabbedDialog.h"
#include "model/SAU_AppDbSettings.h"
#include "model/SAU_Messages.h"
#include "primitives/SAU_ArcCommand.h"
#include "primitives/SAU_Cylinder.h"
#include "primitives/SAU_Planes.h"

namespace SAU {
namespace {
constexpr unsigned ARCHIVE_LastTab = 104, VERSION = 1;
constexpr int MSG_NoShape = 8008;
constexpr double SHORTEST = 0.001, LONGEST = 500;
constexpr const char* LAYER = "Preview";

template <class T>
std::shared_ptr<PrimitiveI> Make() {
  return std::make_shared<T>();
}
const std::vector<PrimitiveKindS> KINDS{
    {RS_PlaneHz,
     T_SAU_REF_PRIM_PLANEHZ,
     L_SAU_REF_PRIM_PLANEHZ,
     V_SAU_REF_PLANEHZ,
     M_SAU_ERR_CREATING_PLANE,
     {{P_SAU_REF_PRIM_PLANE_PT, I_SAU_REF_PRIM_PLANE_PT, "PrimPlaneHzPt"}},
     {},
     Make<PlaneHz>},
    {RS_PlaneVt,
     T_SAU_REF_PRIM_PLANEVT,
     L_SAU_REF_PRIM_PLANEVT,
     V_SAU_REF_PLANEVT,
     M_SAU_ERR_CREATING_PLANE,
     {{P_SAU_REF_PRIM_PLANE_PT1, I_SAU_REF_PRIM_PLANE_PT1, "PrimPlaneVtPt1"},
      {P_SAU_REF_PRIM_PLANE_PT2, I_SAU_REF_PRIM_PLANE_PT2, "PrimPlaneVtPt2"}},
     {},
     Make<PlaneVt>},
    {RS_Plane,
     T_SAU_REF_PRIM_PLANE,
     L_SAU_REF_PRIM_PLANE,
     V_SAU_REF_PLANE,
     M_SAU_ERR_CREATING_PLANE,
     {{P_SAU_REF_PRIM_PLANE_PT1, I_SAU_REF_PRIM_PLANE_PT1, "PrimPlanePt1"},
      {P_SAU_REF_PRIM_PLANE_PT2, I_SAU_REF_PRIM_PLANE_PT2, "PrimPlanePt2"},
      {P_SAU_REF_PRIM_PLANE_PT3, I_SAU_REF_PRIM_PLANE_PT3, "PrimPlanePt3"}},
     {},
     Make<Plane>},
    {RS_Cylinder,
     T_SAU_REF_PRIM_CYLINDER,
     L_SAU_REF_PRIM_CYLINDER,
     V_SAU_REF_CYLINDER,
     M_SAU_ERR_CREATING_CYLINDER,
     {{P_SAU_REF_PRIM_CYLINDER_PT1, I_SAU_REF_PRIM_CYLINDER_PT1, "PrimCylAxisPt1"},
      {P_SAU_REF_PRIM_CYLINDER_PT2, I_SAU_REF_PRIM_CYLINDER_PT2, "PrimCylAxisPt2"}},
     {{P_SAU_REF_PRIM_CYLINDER_RADIUS, "PrimCylRadius"}},
     Make<Cylinder>},
    {RS_Cone,
     T_SAU_REF_PRIM_CONE,
     L_SAU_REF_PRIM_CONE,
     V_SAU_REF_CONE,
     M_SAU_ERR_CREATING_CONE,
     {{P_SAU_REF_PRIM_CYLINDER_PT1, I_SAU_REF_PRIM_CYLINDER_PT1, "PrimConeAxisPtA"},
      {P_SAU_REF_PRIM_CYLINDER_PT2, I_SAU_REF_PRIM_CYLINDER_PT2, "PrimConeAxisPtB"}},
     {{P_SAU_REF_PRIM_CYLINDER_RADIUS, "PrimConeRadiusA"}, {P_SAU_REF_PRIM_CYLINDER_RADIUS, "PrimConeRadiusB"}},
     Make<Cone>}};

StringC Words(unsigned token) { return {SAU_APP_ID, token}; }
bool CanDefine(const PrimitiveI& shape, const ABL::DataManagementPointCtrlC& line) {
  return shape.IsEnough(GetKnownPlace(line.GetPointRef()));
}
}

const PrimitiveKindS* FindPrimitiveKind(int source) {
  const auto found = std::find_if(KINDS.begin(), KINDS.end(), [=](const auto& kind) { return kind.source == source; });
  return found == KINDS.end() ? nullptr : &*found;
}

PrimitiveBuilderController::PrimitiveBuilderController(AppModel& model, const PrimitiveKindS& kind, TakeT take)
    : m_model(model),
      m_kind(kind),
      m_take(std::move(take)),
      m_map(GetTabbedDialog()->SetMapCtrl(std::make_unique<GSV::GeospatialViewCtrlC>())),
      m_canvas(m_map) {
  SetTitle(Words(kind.title));
  auto input = std::make_unique<GUI::StandardDialogC>();
  input->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Words(kind.info));
  const bool isPaired = kind.lengths.size() == kind.points.size();
  for (size_t i = 0; i < kind.points.size(); ++i) {
    AddPointLine(*input, i);
    if (isPaired) AddLengthLine(*input, i), input->Group(m_points[i], m_lengths[i]);
  }
  if (!isPaired) input->Group(m_points.front(), m_points.back());
  for (size_t i = isPaired ? kind.lengths.size() : 0; i < kind.lengths.size(); ++i) AddLengthLine(*input, i);
  GetTabbedDialog()->AddPage(std::move(input), Text(TT_SAU_REF_PRIM_INPUT));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetUpMap();
}

void PrimitiveBuilderController::AddPointLine(GUI::StandardDialogC& page, size_t index) {
  const auto& point = m_kind.points[index];
  ODM::DbDatabaseC* const job = m_model.GetJob().GetDatabase();
  auto* line = page.AddCtrl(std::make_unique<ABL::DataManagementPointCtrlC>(job));
  line->SetId(int(page.GetFirstChild() ? 1 + m_points.size() + m_lengths.size() : 1));
  line->SetCaption(Words(point.caption));
  const auto stored = AppDbSettings(job).GetPoint(point.field);
  const auto shape = m_kind.make();
  if (!stored.IsValid() || !line->SetPointRef(stored) || !CanDefine(*shape, *line)) {
    line->GoToFirst();
    for (size_t i = 0; i < index && line->StepForward(); ++i) {
    }
    while (!CanDefine(*shape, *line) && line->StepForward()) {
    }
  }
  m_points.push_back(line);
  m_binding.AddCtrl(line, Words(point.prompt));
  m_changes.Attach(line->GetSubject());
}

void PrimitiveBuilderController::AddLengthLine(GUI::StandardDialogC& page, size_t index) {
  const auto& length = m_kind.lengths[index];
  auto* line = page.AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Distance));
  line->SetId(int(1 + m_points.size() + m_lengths.size()));
  line->SetCaption(Words(length.caption));
  line->GetDistanceInputCtrl()->SetRangeStd(SHORTEST, LONGEST);
  line->GetDistanceInputCtrl()->SetValueStd(AppDbSettings(m_model.GetJob().GetDatabase()).GetLength(length.field));
  m_lengths.push_back(line);
  m_changes.Attach(line->GetSubject());
}

void PrimitiveBuilderController::SetUpMap() {
  ABLEx::SurveyMapT options;
  options.Menu = 0;
  options.Selectable = m_lengths.empty() ? GSV::ObjectTypeSetC{GSV::OT_Point, GSV::OT_CadPoint}
                                         : GSV::ObjectTypeSetC{GSV::OT_Point,    GSV::OT_Line,    GSV::OT_Area,
                                                               GSV::OT_CadPoint, GSV::OT_CadLine, GSV::OT_CadArea};
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*m_map, options));
  m_map->GetSelection()->SetMultiSelectionMode(true);
  for (const int option : {1, 2}) m_binding.SetOption(option);
  m_binding.AttachGsv(m_map);
  m_mapShown.Attach(m_map->GetShownSubject());
  ABLEx::GsvTool menu(m_map);
  const auto add = [&menu](std::initializer_list<std::pair<int, unsigned>> entries) {
    for (const auto& [id, text] : entries) menu.AddContextMenuItem(id, HostText(text));
    menu.AddSeparator();
  };
  add({{ABL::CMD_IMPORT_CAD_ENTITY, HOST_ImportObject},
       {ABL::CMD_SHOW_CAD_ENTITY_INFORMATION, HOST_ObjectInformation},
       {ABL::CMD_MANAGE_CAD_LAYERS, HOST_ManageLayers}});
  add({{ABL::CMD_CREATE_POINT_HERE, HOST_CreatePointHere},
       {ABL::CMD_TURN_TO_HERE, HOST_TurnToHere},
       {ABL::CMD_TURN_TO_POINT, HOST_TurnToPoint}});
  add({{ABL::CMD_EDIT_POINT, HOST_EditPoint}, {ABL::CMD_DELETE_POINT, HOST_DeletePoint}});
  if (!m_lengths.empty()) {
    add({{ABL::CMD_EDIT_FEATURE, HOST_EditLine}, {ABL::CMD_DELETE_FEATURE, HOST_DeleteLine}});
    AddArcCommands(menu, m_points, m_lengths);
  }
  add({{ABL::CMD_CLEAR_SELECTED_OBJECT, HOST_ClearSelectedObject},
       {ABL::CMD_CLEAR_SELECTED_OBJECTS, HOST_ClearSelectedObjects}});
  m_canvas.AddLayer(LAYER, GSV::GSV_Orbital, GSV::ADF_NotInExtents);
}

void PrimitiveBuilderController::ShowPrompt() const {
  const auto focused = std::ranges::find_if(m_points, [](const auto* line) { return line->HasFocus(); });
  const size_t index = focused == m_points.end() ? 0 : size_t(focused - m_points.begin());
  GUI::ShowInfo(Words(m_kind.points[index].prompt));
}

void PrimitiveBuilderController::OnControllerActivated() {
  CPI::ConfigSetArchiveC archive(SAU_APP_ID, ARCHIVE_LastTab);
  int tab = 0;
  if (archive.Open() && archive.Read(tab) && tab != 0) GetTabbedDialog()->ShowMap();
  TabbedControllerC::OnControllerActivated();
}
void PrimitiveBuilderController::OnShown() { UpdatePreview(); }  // points may have been corrected

std::shared_ptr<PrimitiveI> PrimitiveBuilderController::Build() const {
  auto primitive = m_kind.make();
  for (const auto* line : m_points) {
    if (CanDefine(*primitive, *line))
      primitive->AddPoint(GetKnownPlace(line->GetPointRef()), line->GetPointId(), line->GetPointRef());
  }
  for (size_t i = 0; i < m_lengths.size(); ++i)
    primitive->SetLength(i, m_lengths[i]->GetDistanceInputCtrl()->GetValueStd());
  return primitive;
}

void PrimitiveBuilderController::UpdatePreview() {
  const auto primitive = Build();
  m_canvas.BeginLayer(LAYER);
  if (primitive->Compute()) GetDrawer(*primitive).DrawModel(m_canvas, *primitive);
  m_canvas.EndLayer();
}

void PrimitiveBuilderController::OnF1Pressed() {
  if (std::ranges::any_of(m_points, [](const auto* line) { return line->GetPointRef().IsNull(); })) {
    GUI::ShowHostMessage(MESSAGE_NoSuchPoint);
    return;
  }
  auto primitive = Build();
  if (!primitive->Compute()) {
    Warn(MSG_NoShape, Words(m_kind.error));
    return;
  }
  if (m_take)
    m_take(std::move(primitive));
  else
    m_model.SetReference(std::move(primitive), Words(m_kind.name), m_kind.source);
  if (StoreInput()) Close(GUI::EC_KEY_CONT);
}

bool PrimitiveBuilderController::StoreInput() const {
  std::vector<std::pair<const char*, ODM::DbTechnicalPointRefC>> points;
  std::vector<std::pair<const char*, double>> lengths;
  for (size_t i = 0; i < m_points.size(); ++i) points.emplace_back(m_kind.points[i].field, m_points[i]->GetPointRef());
  for (size_t i = 0; i < m_lengths.size(); ++i)
    lengths.emplace_back(m_kind.lengths[i].field, m_lengths[i]->GetDistanceInputCtrl()->GetValueStd());
  CPI::ConfigSetArchiveC archive(SAU_APP_ID, ARCHIVE_LastTab);
  archive.SetVersionNumber(VERSION);
  archive.Write(int(GetTabbedDialog()->IsMapShown()));
  QTN_ASSERT(archive.Store());
  return AppDbSettings(m_model.GetJob().GetDatabase()).Store(points, lengths);
}
}
