#include "sections/SAU_SectionsCommand.h"

#include "SAU_Texts.h"
#include "calculation/SAU_Vector.h"
#include "gui/Message.h"
#include "primitives/SAU_Cylinder.h"

namespace SAU {
namespace {
enum MessageT { MSG_NoMesh = 8009 };
}

SectionsCommand::SectionsCommand(const AppModel& model, SectionsModel& sections)
    : m_model(model), m_sections(sections) {}

bool SectionsCommand::MakeSurface() {
  if (m_sections.Compared) return true;
  const auto rules = m_model.GetRules();
  std::vector<Point> points;
  for (const VectorPointCloud* cloud : {m_model.GetComparedCloud(), m_model.GetSurveyCloud()}) {
    if (!cloud || !cloud->IsCalculated()) continue;
    const auto deviations = cloud->GetScalars(ProjectionData::S_Distance);
    for (size_t i = 0; i < deviations.size(); ++i) {
      if (rules.IsWithin(deviations[i])) points.push_back(cloud->GetPoints()[i]);
    }
  }
  const auto surface = std::make_shared<Surface>(std::move(points));
  PrepareResultT result = PR_Failed;
  {
    GUIEx::ProgressDialog progress;
    progress.SetCaption(Text(L_SAU_CALC_MESHING));
    progress.ShowCancelKey();
    result = surface->Prepare(m_model.GetConfigModel()->GetMeshSettings(), &progress);
  }
  if (result == PR_Ready) {
    m_sections.Compared = surface;
    return true;
  }
  if (result != PR_Cancelled)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_NoMesh,
                     Text(result == PR_NoMemory ? M_SAU_ERR_MESHER_MEMORY_LIMIT : M_SAU_CALC_SURFACE_EMPTY));
  return false;
}

double SectionsCommand::GetReach() const {
  constexpr double widest = 500;
  const auto* solid = dynamic_cast<const RoundSolid*>(m_model.GetReference().get());
  Point from, to;
  if (!solid || !solid->GetAxis(from, to)) return widest;
  return m_model.GetRules().high + std::max(solid->GetRadiusAt(0), solid->GetRadiusAt(Length(to - from)));
}

bool SectionsCommand::Execute() {
  const Point axis = m_sections.AxisEnd - m_sections.AxisStart;
  if (!QTN_ASSERT(m_model.GetReference() && Length(axis) > 0) || !MakeSurface()) return false;
  double start = 0, end = 0, interval = 0;
  bool removeEmpty = true;
  m_sections.GetItemVal(MI_SecStartDist, start);
  m_sections.GetItemVal(MI_SecEndDist, end);
  m_sections.GetItemVal(MI_SecInterval, interval);
  m_sections.GetItemVal(MI_SecRemoveEmpty, removeEmpty);
  const std::vector<double> stations = GetStations(start, end, interval);
  GUIEx::ProgressDialog dialog;
  dialog.SetCaption(Text(L_SAU_GENERATING_SECTIONS));
  dialog.ShowCancelKey();
  GUIEx::ProgressManager progress(&dialog);
  progress.SetMaximum(stations.size());
  std::vector<std::shared_ptr<Section>> made;
  const double reach = GetReach();
  for (const double station : stations) {
    if (!progress.Increment()) return false;
    auto section = MakeSection(station, 1 / Length(axis) * axis, reach);
    if (!removeEmpty || section->cloud.GetPointCount() > 0) made.push_back(std::move(section));
  }
  m_sections.Sections = std::move(made);
  return true;
}

std::shared_ptr<Section> SectionsCommand::MakeSection(double station, const Point& direction, double reach) const {
  auto section = std::make_shared<Section>();
  section->chainage = station;
  section->origin = m_sections.AxisStart + station * direction;
  section->normal = direction;
  section->reference = m_model.GetReference()->GetSection(section->origin, direction, reach);
  if (!section->reference) return section;
  const auto rules = m_model.GetRules();
  std::vector<ProjectionData> projections;
  for (auto& chain : m_sections.Compared->Cut(section->origin, direction)) {
    std::vector<Point> line;
    const auto endLine = [&] {
      if (line.size() > 1) section->lines.push_back(std::move(line));
      line.clear();
    };
    for (size_t i = 0; i < chain.size(); ++i) {
      const ProjectionData data = section->Project(chain[i], rules);
      if (Length(chain[i] - section->origin) > reach || !rules.IsWithin(data[ProjectionData::S_Distance])) {
        endLine();
        continue;
      }
      line.push_back(chain[i]);
      const bool isFirstAgain = i > 0 && i + 1 == chain.size() && Length(chain[i] - chain[0]) == 0;
      if (isFirstAgain) continue;
      section->cloud.AddPoint(chain[i]);
      projections.push_back(data);
    }
    endLine();
  }
  section->cloud.PrepareScalars(SCALARS_Projection | SCALARS_Chainage);
  for (size_t i = 0; i < projections.size(); ++i) section->cloud.SetProjection(i, projections[i]);
  return section;
}
}
